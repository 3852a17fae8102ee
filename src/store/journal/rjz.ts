import { defineStore } from 'pinia'
import {
  accountBalanceConfigGet,
  accountBalanceGetById,
  accountBalanceQuery,
  accountBalanceQueryFromExternal,
  accountBalanceRemove,
  type ExternalBalance,
} from '@/api/journal'
import type { Page, PagedResult } from '@/api/kit'
import type { Answer } from '@/api/request'
import { thisMonthRange } from '@/utils/dateUtil'
import { splitFieldConfigs, type FieldConfig } from '@/utils/optionTables'
import { useCompanyStore } from '../masterData/company'
import { journalDocument, journalFields, withFieldOptions, type JournalConfig } from './config'
import { journalQuery, type JournalAsked } from './query'
import { externalRow, journalDetail, journalRow, type JournalDetail, type JournalRow } from './rows'
import { journalTotals } from './totals'
import { currentRecord } from '../kit/currentRecord'
import { entryRules } from '../kit/entryRules'
import { isHeld, loadList } from '../kit/heldList'
import { pagedList } from '../kit/pagedList'
import { companyId } from '../session/user'

type Id = string | number

/** What another screen has begun a new entry with. */
const newFormModel = () => ({ balanceZy: '', balanceRq: '', balanceJe: '' })

const userFields = (): JournalConfig['userFieldMap'] | undefined => useRjzStore().rjzConfig.userFieldMap

/** Rows name their users and the options of their user-defined fields: both are read while the rows are on their way. */
async function withLookups<T>(answer: Promise<T>): Promise<T> {
  const [result] = await Promise.all([answer, useRjzStore().needConfig(), useCompanyStore().need('dmUsers')])
  return result
}

/** A list of entries that other areas ask for. */
export const externalList = <Query extends object, Row extends ExternalBalance>(
  ask: (query: Query & Page) => Promise<Answer<PagedResult<Row>>>,
) =>
  pagedList(
    (page: Page, query: Query) => withLookups(ask({ ...query, ...page })),
    (rows) => rows.map((row) => externalRow(row, userFields())),
  )

type Flags = Record<string, true | undefined>
const flags = (fields: object): Flags => Object.fromEntries(Object.keys(fields).map((field) => [field, true]))

/**
 * The cash journal. A list is begun anew with `queryData.clear()` and `queryDataLoad()`, which brings the next page after that;
 * another query begins it anew by itself.
 */
export const useRjzStore = defineStore('rjz', {
  state: () => ({
    /** Empty until it is loaded. Whoever has changed it empties it. */
    rjzConfig: {} as Partial<JournalConfig>,
    queryParams: journalQuery(),
    queryData: pagedList(
      (page: Page, query: JournalAsked) => withLookups(accountBalanceQuery({ ...query, ...page, companyId: companyId() })),
      (rows) => rows.map((row) => journalRow(row, userFields())),
    ),
    /** What other areas ask of the journal, beside the journal's own list. */
    queryExternalParams: { ...journalQuery(), queryFrom: '' },
    queryExternalData: externalList((query: JournalAsked & { queryFrom: string } & Page) =>
      accountBalanceQueryFromExternal({ ...query, companyId: companyId() }),
    ),
    /** The entries of this month, as they are sent. */
    totalData: pagedList((page: Page, query: Partial<JournalAsked>) => accountBalanceQuery({ ...query, ...page, companyId: companyId() })),
    detailData: currentRecord(async ({ accountId, balanceId }: { accountId?: Id; balanceId: Id }): Promise<JournalDetail> => {
      const [{ data }] = await Promise.all([accountBalanceGetById(companyId(), accountId, balanceId), useCompanyStore().need('dmUsers')])
      return journalDetail(data, userFields())
    }),
    formModel: newFormModel(),
  }),

  getters: {
    conf: ({ rjzConfig }) => journalDocument(rjzConfig),
    /** The fields of an entry, in their fixed order, as the company uses them. */
    listConf: ({ rjzConfig }) => journalFields(journalDocument(rjzConfig)),

    /** By the member of the record that holds the field; so are the next three. Only fields in use are there. */
    formItemMap(): Record<string, FieldConfig> {
      return splitFieldConfigs(this.listConf).enable
    },
    formItemEnable(): Flags {
      return flags(this.formItemMap)
    },
    formItemRulesRequired(): Flags {
      return flags(splitFieldConfigs(this.listConf).required)
    },
    /** Those that the form asks about when they are empty. */
    formItemRulesTips(): Flags {
      return flags(splitFieldConfigs(this.listConf).tip)
    },
    formRules(): ReturnType<typeof entryRules> {
      return entryRules(this.formItemRulesRequired)
    },

    /** Rows that the company wants at a time. */
    pageSize: ({ rjzConfig }) => Number(journalDocument(rjzConfig).list_def_count) || undefined,

    /** In yuan, over the rows that are there. */
    queryDataTotal: ({ queryData }) => journalTotals(queryData.data),
    queryExternalDataTotal: ({ queryExternalData }) => journalTotals(queryExternalData.data),
    currentMonthDataTotal: ({ totalData }) => journalTotals(totalData.data),
  },

  actions: {
    rjzConfigLoad() {
      return loadList(this, 'rjzConfig', async () => withFieldOptions((await accountBalanceConfigGet(companyId())).data))
    },

    /** Loads the configuration only while there is none. */
    async needConfig() {
      return isHeld(this.rjzConfig) ? this.rjzConfig : this.rjzConfigLoad()
    },

    queryDataLoad() {
      return this.queryData.load(this.queryParams, this.pageSize)
    },

    queryExternalDataLoad() {
      return this.queryExternalData.load(this.queryExternalParams, this.pageSize)
    },

    currentMonthDataLoad() {
      const { startDate, endDate } = thisMonthRange()
      return this.totalData.load({ beginBalanceRq: startDate, endBalanceRq: endDate, isOrderByDesc: 1 }, 100)
    },

    /** `detailData` shows nothing until this entry is there. Its account may be unknown. */
    detailDataLoad(accountId: Id | undefined, balanceId: Id) {
      return this.detailData.open({ accountId, balanceId })
    },

    async doDeleteRecord({ accountId, balanceId, lastupdateTime }: Pick<JournalRow, 'accountId' | 'balanceId' | 'lastupdateTime'>) {
      return (await accountBalanceRemove({ companyId: companyId(), accountId, balanceId, lastupdateTime })).data
    },

    initFormModelByAdd() {
      this.formModel = newFormModel()
    },
  },
})
