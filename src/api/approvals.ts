import type { CompanyConfig } from './kit'
import { defineApi, post, type InCompany, type OlderOpen, type Page, type PagedResult } from './kit'

/** What can be approved: expense claims and fund applications. */
export type ApprovedType = 'BAOXIAO' | 'APPLY_M'

/** -1, 0 and 1: open; -1 while nobody was asked yet, 1 while an approver holds it. 4 approved, 8 rejected, 9 cancelled. */
export type SpStatus = -1 | 0 | 1 | 4 | 8 | 9

/** 2 returned, 4 agreed, 8 disagreed; -1 undecided. */
export type OperStatus = -1 | 2 | 4 | 8

/** Where an approval stands. */
interface ApprovalState {
  shenpiId: number
  spStatus: SpStatus
  spTime: string | null
  /** 0 while no approver holds it. */
  curOperStepid: number
  curOperUserid: number | null
  /** The last decision; while an approver holds it, the time is that of the hand-over. */
  preOperUserid: number | null
  preOperTime: string | null
  preOperStatus: OperStatus
  preOperSm: string | null
  /** Why it went back to the submitter although nobody has decided: the approver can't any more. */
  releasedSm: string | null
}

/** The state of an approval on the record that is approved: null while it has none. */
export type ApprovalOfRecord = { [Key in keyof Omit<ApprovalState, 'curOperStepid'>]: ApprovalState[Key] | null } & {
  curOperStepid: number
  shenpiCheckcode: string | null
}

export interface ShenpiRecord extends ApprovalState {
  checkcode: string
  ywType: ApprovedType
  ywId: number
  ywTitle: string
  /** The submitter. */
  ywUserid: number
}

export interface ShenpiStep {
  stepId: number
  shenpiId: number
  checkcode: string
  operUserid: number
  operStatus: OperStatus
  operTime: string | null
  operSm: string
  /** "1": agreement on this step completes the approval. */
  isAutoFinishSp: '0' | '1'
  /** Why he can't be asked, who hasn't decided yet: another one takes his place. */
  objection?: string
}

export interface ShenpiDetail {
  record: ShenpiRecord
  stepList: ShenpiStep[]
  /** Whether the caller may do so now. */
  allowRollback: boolean
  allowAddNextStep: boolean
}

export interface ShenpiTemplate {
  tplId: number
  title: string
  ywType: ApprovedType
  /** The approvers in their order. */
  nodbListUserid: number[]
  hasLast: 0 | 1
}

export interface ShenpiPendingItem extends Pick<
  ShenpiRecord,
  'shenpiId' | 'ywType' | 'ywId' | 'ywTitle' | 'ywUserid' | 'preOperTime' | 'preOperStatus' | 'preOperSm'
> {
  /** The user's own latest opinion on it. */
  jsonBackOperSm: { sj: string; sm: string } | null
}

export interface SalaryCheckItem {
  salaryMainId: number
  checkTitle: string
  createUserId: number
  preOperTime: string
}

interface OneApproval extends InCompany {
  shenpiId: number
  shenpiIdCheckCode: string
}

interface OneStep extends InCompany {
  stepId: number
  stepIdCheckCode: string
}

/** The record that is to be approved. */
interface Submitted extends InCompany {
  ywType: ApprovedType
  ywId: number
  ywIdCheckCode: string
  ywUserId: number
  ywUserIdCheckCode: string
  ywTitle?: string
}

interface HandledQuery extends InCompany, Page {
  begRq?: string
  endRq?: string
}

export const {
  getAllShenpiListById,
  removeShenpiStep,
  editShenpiStep,
  addShenpiStep,
  submitShenpiStep,
  cancelShenpi,
  backOrRollBackShenpiStep,
  finishOrReturnShenpi,
  queryWillShenpiList,
  queryFinishedShenpiList,
  markFinishbaoxiaoSp,
  getShenpiConfig,
  getShenpiTplList,
  saveShenpiTplList,
  selectShenpiTplList,
  removeShenpiTplList,
  queryWillCommonsShenpiList,
  queryWillSalaryCheckShenpiList,
  queryOlderWaiting,
} = defineApi({
  getAllShenpiListById: post<InCompany & { shenpiId: number }, ShenpiDetail>()('/api/shenpi/get-all-by-id'),
  removeShenpiStep: post<OneStep, undefined>()('/api/shenpi/remove-step'),
  editShenpiStep: post<OneStep & { operUserId: number; shenpiId: number }, undefined>()('/api/shenpi/edit-step'),
  /** Without `shenpiId` it opens the approval. */
  addShenpiStep: post<Submitted & { operUserId: number; shenpiId?: number | null; shenpiCheckcode?: string | null }, undefined>()(
    '/api/shenpi/add-step',
  ),
  submitShenpiStep: post<OneApproval & { spStatus: 'yes' | 'no'; spSm?: string }, undefined>()('/api/shenpi/submit-next-step'),
  cancelShenpi: post<OneApproval, undefined>()('/api/shenpi/cancel-sp'),
  backOrRollBackShenpiStep: post<OneApproval & { backOrRollback: 'back' | 'rollback'; spSm?: string }, undefined>()(
    '/api/shenpi/back-rollback-step',
  ),
  finishOrReturnShenpi: post<OneApproval, undefined>()('/api/shenpi/finish-or-rerun'),
  queryWillShenpiList: post<HandledQuery, { commonsData: PagedResult<ShenpiPendingItem>; salaryCheckData: PagedResult<SalaryCheckItem> }>()(
    '/api/shenpi/list-will',
  ),
  queryFinishedShenpiList: post<HandledQuery, PagedResult<ShenpiPendingItem>>()('/api/shenpi/list-finished'),
  markFinishbaoxiaoSp: post<OneApproval & { flag: 0 | 1 }, undefined>()('/api/shenpi/mark-auto-finish-sp'),
  getShenpiConfig: post<InCompany, { companyConfig: CompanyConfig }>()('/api/shenpi/get-config'),
  getShenpiTplList: post<InCompany & { ywType: ApprovedType }, ShenpiTemplate[]>()('/api/shenpi/sp-tpl-list'),
  /** With `tplId` it overwrites that template. Answers its id. */
  saveShenpiTplList: post<InCompany & { shenpiId: number; title: string; tplId?: number }, number>()('/api/shenpi/sp-tpl-save'),
  selectShenpiTplList: post<Submitted & { shenpiId: 0; tplId: number }, undefined>()('/api/shenpi/sp-tpl-select'),
  removeShenpiTplList: post<InCompany & { tplId: number }, undefined>()('/api/shenpi/sp-tpl-remove'),
  queryWillCommonsShenpiList: post<HandledQuery, PagedResult<ShenpiPendingItem>>()('/api/shenpi/list-will-commons'),
  queryWillSalaryCheckShenpiList: post<HandledQuery, PagedResult<SalaryCheckItem>>()('/api/shenpi/list-will-salary-check'),
  queryOlderWaiting: post<Omit<HandledQuery, keyof Page>, OlderOpen[]>()('/api/shenpi/list-will-older', { catch: true }),
})
