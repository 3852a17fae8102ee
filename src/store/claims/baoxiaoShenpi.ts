import { defineStore } from 'pinia'
import { queryFinishedShenpiList, queryOlderWaiting, queryWillCommonsShenpiList, queryWillSalaryCheckShenpiList } from '@/api/approvals'
import {
  getAllBaoxiaoFeeListById,
  getCnfkBalanceListByBaoxiao,
  getCnfkRecordByBaoxiao,
  getCnfkYsyfListByBaoxiao,
  queryBaoxiaoCnfk,
  queryBaoxiaoTjBybxd,
  queryBaoxiaoTjBybxf,
  queryOlderClaims,
  queryOlderOwnClaims,
  querySelfBaoxiao,
  type BaoxiaoFeeLine,
  type BaoxiaoRecord,
} from '@/api/claims'
import type { OlderOpen, Page, PagedResult } from '@/api/kit'
import type { Answer } from '@/api/request'
import {
  defaultApprovalQuery,
  defaultCnfkQuery,
  defaultOwnClaimQuery,
  defaultReportQuery,
  type ApprovalsAsked,
  type CnfkAsked,
  type OwnClaimsAsked,
  type ReportAsked,
} from './query'
import { approvalItem, claimRow, offsetAdvance, reportRow, salaryCheckItem } from './rows'
import { approvalTemplates, currentApproval, withApproval, type NamedTemplate } from '../approvals'
import { externalRow } from '../journal/rows'
import { currentRecord } from '../kit/currentRecord'
import { loadList } from '../kit/heldList'
import { withOlder } from '../kit/older'
import { pagedList } from '../kit/pagedList'
import { useCompanyStore } from '../masterData/company'
import { companyId } from '../session/user'

/** Records are shown with the names of what they name. */
async function withNames<T>(answer: Promise<T>): Promise<T> {
  const lists = ['dmUsers', 'dmPartners', 'dmProjects', 'dmDepts', 'dmBaoxiaodanTypeNames', 'dmBxFeeTypeNames'] as const
  const [result] = await Promise.all([answer, useCompanyStore().need(...lists)])
  return result
}

const approvalsOf = <Row, Shown>(
  ask: (query: ApprovalsAsked & Page & { companyId: number }) => Promise<Answer<PagedResult<Row> & { older?: OlderOpen[] }>>,
  show: (row: Row) => Shown,
) =>
  pagedList(
    async (page: Page, query: ApprovalsAsked) => {
      const [answer] = await Promise.all([ask({ ...query, ...page, companyId: companyId() }), useCompanyStore().need('dmUsers')])
      return answer
    },
    (rows: Row[]) => rows.map(show),
  )

/**
 * Expense claims, their approval and their payment, and whatever waits for the user's own approval. What is opened is
 * asked for by its id, and holds nothing of another one. Whoever changes a claim calls `outdate`.
 */
export const useBaoxiaoShenpiStore = defineStore('baoxiaoShenpi', {
  state: () => ({
    /** The user's own claims. */
    queryParams: defaultOwnClaimQuery(),
    queryData: pagedList(
      (page: Page, query: OwnClaimsAsked) => {
        const { beginRq } = query
        const list = querySelfBaoxiao({ ...query, ...page, companyId: companyId() })
        return withNames(withOlder(list, page, beginRq, () => queryOlderOwnClaims({ beginRq, companyId: companyId() })))
      },
      (rows) => rows.map(claimRow),
    ),

    /** What waits for the user. */
    queryWillShenpiParams: defaultApprovalQuery(),
    queryWillShenpiData: {
      commonsData: approvalsOf(
        (asked) => withOlder(queryWillCommonsShenpiList(asked), asked, asked.begRq, () => queryOlderWaiting(asked)),
        approvalItem,
      ),
      salaryCheckData: approvalsOf(queryWillSalaryCheckShenpiList, salaryCheckItem),
    },
    /** What the user has decided. */
    queryFinishedShenpiParams: defaultApprovalQuery(),
    queryFinishedShenpiData: approvalsOf(queryFinishedShenpiList, approvalItem),

    /** What the cashier has to pay, or has paid. */
    queryCnfkParams: defaultCnfkQuery(),
    queryCnfkData: pagedList(
      (page: Page, query: CnfkAsked) => {
        const asked = { ...query, companyId: companyId() }
        return withNames(withOlder(queryBaoxiaoCnfk({ ...asked, ...page }), page, query.beginRq, () => queryOlderClaims(asked)))
      },
      (rows) => rows.map(claimRow),
    ),

    queryBxTjParams: defaultReportQuery(),
    queryBxTjData: pagedList(
      (page: Page, { baoxiaoTjType, baoxiaoTypeDmId, feeTypeDmId, ...query }: ReportAsked) => {
        const asked = { ...query, ...page, companyId: companyId() }
        return withNames<Answer<PagedResult<BaoxiaoRecord & Partial<BaoxiaoFeeLine>>>>(
          baoxiaoTjType === '费用明细'
            ? queryBaoxiaoTjBybxf({ ...asked, feeTypeDmId })
            : queryBaoxiaoTjBybxd({ ...asked, baoxiaoTypeDmId }),
        )
      },
      (rows) => rows.map(reportRow),
    ),

    detailData: currentRecord(async (baoxiaoId: number) => {
      const { data } = await withNames(getAllBaoxiaoFeeListById({ companyId: companyId(), baoxiaoId }))
      return { ...claimRow(data.baoxiao), feeList: data.feeList }
    }),
    /** By its `shenpiId`. */
    shenpiData: currentApproval(),
    templateList: [] as NamedTemplate[],

    /** How a claim is paid: by these entries and advances. */
    cnfkDetailData: currentRecord(async (baoxiaoId: number) => {
      const { data } = await withNames(getCnfkRecordByBaoxiao({ companyId: companyId(), baoxiaoId }))
      const { record, ...more } = data
      return { ...claimRow(record), ...more }
    }),
    rjzCancelList: currentRecord(async (baoxiaoId: number) => {
      const { data } = await withNames(getCnfkBalanceListByBaoxiao({ companyId: companyId(), baoxiaoId }))
      return data.balanceList.map((row) => ({ ...externalRow(row, {}), balanceType: data.balanceTypeMap[row.balanceId] }))
    }),
    ysyfyjCancelList: currentRecord(async (baoxiaoId: number) => {
      const { data } = await withNames(getCnfkYsyfListByBaoxiao({ companyId: companyId(), baoxiaoId }))
      return data.ysyfyjList.map((row) => offsetAdvance(row, data.ysyfyjCancelMap[row.ysyfyjId]?.cancelJe))
    }),

    /** What was filled in for a new claim, or what the copy of another one begins with. */
    formModel: {} as object,
    /** What was typed of a fee that isn't added yet. */
    feeList: {} as object,
  }),

  actions: {
    templateListLoad() {
      return loadList(this, 'templateList', () => approvalTemplates('BAOXIAO'))
    },

    claimLoad(baoxiaoId: number) {
      return withApproval(this.detailData, this.shenpiData, baoxiaoId)
    },

    /** The next screen reads them anew. Lists do so whenever they are shown. */
    outdate() {
      for (const record of [this.detailData, this.shenpiData, this.cnfkDetailData, this.rjzCancelList, this.ysyfyjCancelList])
        record.clear()
    },
  },
})
