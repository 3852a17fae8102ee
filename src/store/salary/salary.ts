import { defineStore } from 'pinia'
import type { CompanyConfig } from '@/api/kit'
import type { AccountBalance } from '@/api/journal'
import type { Page } from '@/api/kit'
import {
  checkSalaryByQuery,
  checkSalaryByTplId,
  getSalaryConfig,
  getSalaryDefTemplateList,
  getSalaryStatDetail,
  getSalaryStatList,
  getSalaryTemplateList,
  querySalary,
  querySalaryDetail,
  querySalaryRelatedBalance,
  type SalaryConfig,
  type SalaryMain,
  type SalaryTemplate,
} from '@/api/salary'
import { decimalAdd } from '@/utils/decimals'
import { documentOf } from '@/utils/optionTables'
import {
  defaultRowQuery,
  defaultSheetQuery,
  defaultStatDetailQuery,
  defaultStatQuery,
  type RowsAsked,
  type SheetsAsked,
  type StatAsked,
  type StatDetailAsked,
} from './query'
import { columnTotals, sheetOf } from './sheet'
import { currentRecord } from '../kit/currentRecord'
import { isHeld, loadList } from '../kit/heldList'
import { pagedList, wholeList } from '../kit/pagedList'
import { withNames } from '../kit/shownNames'
import { useCompanyStore } from '../masterData/company'
import { companyId } from '../session/user'

/** Who wrote, changed and checked them is read while they are on their way. */
async function withUsers<T>(answer: Promise<T>): Promise<T> {
  const [result] = await Promise.all([answer, useCompanyStore().need('dmUsers')])
  return result
}

function sheetRow(sheet: SalaryMain) {
  const { getUserNameShow } = useCompanyStore()
  return {
    ...sheet,
    createUserName: getUserNameShow(sheet.createUserid),
    updateUserName: getUserNameShow(sheet.lastupdateUserid),
    checkUserName: getUserNameShow(sheet.checkUserId),
    user1CheckName: getUserNameShow(sheet.user1CheckId),
    user2CheckName: getUserNameShow(sheet.user2CheckId),
  }
}
export type SalaryMainRow = ReturnType<typeof sheetRow>

const templateRow = (template: SalaryTemplate) => ({
  ...template,
  updateUserName: useCompanyStore().getUserNameShow(template.lastupdateUserid),
})
export type SalaryTemplateRow = ReturnType<typeof templateRow>

export type SalaryEntry = ReturnType<typeof withNames<AccountBalance>>

const sheetRows = (sheets: SalaryMain[]) => sheets.map(sheetRow)

interface SheetAsked {
  query: RowsAsked
  /** The sheets to compare with, or a word for what was changed last; empty for none. */
  compareMainIds: string
}

/** Pay lists, their templates and what they come to. Whoever changes a sheet or its rows calls `outdate`. */
export const useSalaryStore = defineStore('salary', {
  state: () => ({
    /** Empty until it is loaded. Whoever has changed it empties it. */
    salaryConfig: {} as { companyConfig?: CompanyConfig },
    queryParams: defaultSheetQuery(),
    queryData: pagedList(
      (page: Page, query: SheetsAsked) => withUsers(querySalary({ ...query, ...page, companyId: companyId() })),
      sheetRows,
    ),
    /** Each empty until it is loaded. */
    templateList: [] as SalaryTemplateRow[],
    defTemplateList: [] as SalaryTemplate[],
    /** The sheets that the shown one can be compared with. */
    templateOptionalList: currentRecord(async ({ tplId, checkcode }: Pick<SalaryTemplate, 'tplId' | 'checkcode'>) =>
      sheetRows((await withUsers(checkSalaryByTplId({ companyId: companyId(), tplId, tplIdCheckCode: checkcode }))).data),
    ),
    completeQueryParams: defaultRowQuery(),
    /** A sheet with its rows, as they were asked for. */
    completeData: currentRecord(async ({ query, compareMainIds }: SheetAsked) => {
      const asked = { ...query, companyId: companyId() }
      if (!compareMainIds) return sheetOf((await querySalaryDetail(asked)).data, '')
      const { data } = await checkSalaryByQuery({ ...asked, compareMainIds })
      return sheetOf(data, Number.isNaN(parseInt(compareMainIds)) ? 'changes' : 'months')
    }),
    /** Its rows, or the entries that pay them: what is in sight when the user comes back from one of those. */
    balanceTab: 'salaryDetail',
    /** The entries that pay the rows of a sheet. */
    queryBalanceData: currentRecord(async (asked: { salaryMainId: number | string; balanceIds: number[] }): Promise<SalaryEntry[]> => {
      const balanceIds = [...new Set(asked.balanceIds.filter(Boolean))].join(',')
      const { data } = await withUsers(querySalaryRelatedBalance({ companyId: companyId(), salaryMainId: asked.salaryMainId, balanceIds }))
      return data.map(withNames)
    }),
    queryStatParams: defaultStatQuery(),
    queryStatList: wholeList((query: StatAsked) => getSalaryStatList({ ...query, companyId: companyId() })),
    queryStatDetailParams: defaultStatDetailQuery(),
    queryStatDetailList: pagedList((page: Page, query: StatDetailAsked) =>
      getSalaryStatDetail({ ...query, ...page, companyId: companyId() }),
    ),
  }),

  getters: {
    config: ({ salaryConfig }): Partial<SalaryConfig> => documentOf(salaryConfig.companyConfig?.configValue),

    completeTotalData: ({ completeData }) => (completeData.data ? columnTotals(completeData.data) : {}),

    balanceTotalData({ queryBalanceData: { data = [] } }) {
      const [balanceJfTotal, balanceDfTotal] = (['balanceJf', 'balanceDf'] as const).map((key) =>
        decimalAdd(...data.map((entry) => entry[key] ?? 0)),
      )
      return { balanceJfTotal, balanceDfTotal, balanceTotal: decimalAdd(balanceJfTotal, -balanceDfTotal) }
    },
  },

  actions: {
    /** Only while there is none, unless it is wanted anew. */
    async salaryConfigLoad(isForced = false) {
      if (isForced || !isHeld(this.salaryConfig))
        await loadList(this, 'salaryConfig', async () => (await getSalaryConfig(companyId())).data)
      return this.config
    },

    getTemplateList() {
      return loadList(this, 'templateList', async () =>
        (await withUsers(getSalaryTemplateList({ companyId: companyId() }))).data.map(templateRow),
      )
    },
    getDefTemplateList() {
      return loadList(this, 'defTemplateList', async () => (await getSalaryDefTemplateList({ companyId: companyId() })).data)
    },

    /** The next screen reads them anew. */
    outdate() {
      for (const held of [this.queryData, this.completeData, this.queryBalanceData]) held.clear()
    },
  },
})
