import { defineStore } from 'pinia'
import { accountBalanceConfigGet, accountBalanceGetById, accountBalanceQuery, type AccountBalance, type RjzConfig } from '@/api/journal'
import type { Page } from '@/api/kit'
import { lastNDaysRange } from '@/utils/dateUtil'
import type { FieldConfig } from '@/utils/optionTables'
import { readPics } from '@/utils/picsPreview'
import { useCompanyStore } from '../masterData/company'
import { parseJournalConfig } from './config'
import { journalQuery, type JournalAsked } from './query'
import { journalTotals } from './totals'
import { currentRecord } from '../kit/currentRecord'
import { isHeld, loadList } from '../kit/heldList'
import { pagedList } from '../kit/pagedList'
import { companyId } from '../session/user'

interface One {
  accountId: number
  balanceId: number
}

/** With the accounts, which the rows are named after. */
async function entries(query: Parameters<typeof accountBalanceQuery>[0]) {
  const [answer] = await Promise.all([accountBalanceQuery(query), useCompanyStore().need('dmAccounts')])
  return answer
}

const withAccount = (row: AccountBalance) => ({ ...row, accountName: useCompanyStore().dmAccounts.get(row.accountId)?._label ?? '' })

async function detailOf({ accountId, balanceId }: One) {
  const company = useCompanyStore()
  const [{ data }] = await Promise.all([accountBalanceGetById(companyId(), accountId, balanceId), company.need('dmUsers')])
  const { accountBalance, projects, list_abdetail } = data
  return {
    ...accountBalance,
    list_abdetail,
    projects: projects ?? [],
    balancePics: readPics(accountBalance.balancePics, accountBalance.companyId),
    createUserName: company.getUserNameShow(accountBalance.createUserid),
    updateUserName: company.getUserNameShow(accountBalance.lastupdate_userId),
  }
}

/** The journal as a tab beside other records: its query and its rows are the same wherever the tab is shown. */
export const useTabsRjzStore = defineStore('tabsRjz', {
  state: () => ({
    config: {} as Partial<RjzConfig>,
    queryParams: journalQuery() as JournalAsked & { countLimit?: number },
    queryData: pagedList(
      (page: Page, query: JournalAsked) => entries({ ...query, ...page, companyId: companyId() }),
      (rows) => rows.map(withAccount),
    ),
    detail: currentRecord(detailOf),
  }),

  getters: {
    loading: ({ queryData }) => queryData.view.dataLoading,
    finished: ({ queryData }) => !queryData.hasMore,
    /** In yuan, over the rows that are there. */
    statistics: ({ queryData }) => journalTotals(queryData.data),
    conf: ({ config }) => parseJournalConfig(config),

    /** Whether a field is in use, and whether lists show it: named by the member of the record that holds it, or by another key. */
    enableItem(): (name: string, key?: keyof FieldConfig) => boolean {
      return (name, key = 'field') => this.conf.fields?.find((field) => field[key] === name)?.enable ?? false
    },
    showItem(): (name: string, key?: keyof FieldConfig) => boolean {
      return (name, key = 'field') => this.enableItem(name, key) && Boolean(this.conf.fields?.find((field) => field[key] === name)?.show)
    },
  },

  actions: {
    configLoad() {
      return loadList(this, 'config', async () => (await accountBalanceConfigGet(companyId())).data)
    },

    async needConfig() {
      if (isHeld(this.config)) return
      this.queryData.failed = false
      try {
        await this.configLoad()
      } catch (error) {
        this.queryData.failed = true
        throw error
      }
    },

    /** From when on entries are listed, unless somebody has said so, and how many at a time. */
    async fillDefaultValue(fetch = false) {
      await this.needConfig()
      // The company has changed meanwhile.
      if (!isHeld(this.config)) return
      this.queryParams.beginBalanceRq ||= lastNDaysRange(this.conf.listQueryLastday).startDate
      this.queryParams.countLimit = this.conf.listPageSize
      if (fetch) await this.fetchList('refresh', false)
    },

    /** The next page, or the first one anew. What goes wrong the request client tells. */
    async fetchList(mode?: 'refresh', resetConfig = true) {
      if (mode) this.queryData.clear()
      try {
        if (mode && resetConfig && isHeld(this.config)) this.configLoad().catch(() => {})
        await this.needConfig()
        const { countLimit, ...query } = this.queryParams
        await this.queryData.load(query, countLimit || this.conf.listPageSize || undefined)
      } catch {
        // The list says that it failed.
      }
    },

    /** `detail` shows nothing until this entry is there. */
    fetchDetail({ accountId, balanceId }: One) {
      return this.detail.open({ accountId, balanceId }).catch(() => undefined)
    },
  },
})
