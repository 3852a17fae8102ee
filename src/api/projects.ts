import type { YsyfyjQuery, YsyfyjRecord } from './advances'
import type { CompanyConfig } from './kit'
import type { ExternalDebtQuery, ShouldIncPayRecord } from './debts'
import type { GoodsInoutQuery, OwnedGoodsInout } from './goods'
import type { InvoiceLinkSummary } from './invoices'
import type { JournalExternalQuery, OwnedBalance } from './journal'
import { configDocument, defineApi, post, takeBack, type InCompany, type OlderOpen, type Page, type PagedResult, type Typed } from './kit'
import type { DmProject } from './masterData'
import type { ProjectForm } from './settings'

type Side = 'Inc' | 'Pay'

/** What a project comes to, in yuan, by its mode and the company's configuration. */
type ProjectFigures = Record<`sum${Side}${'ShouldJe' | 'ShouldedJe' | 'ShouldYe'}4show`, number> & { profitJe4show: number }
/** Null is what the configuration hides. */
export type ShownFigures = { [Key in keyof ProjectFigures]: number | null }

/** A project as those see it who run it. Ids are 0 where nothing is named. */
export interface PmProject extends Omit<DmProject, 'nameKeys'>, InvoiceLinkSummary, ProjectFigures {
  /** 1 sale, 2 purchase, 3 the company's own. */
  saleBuySelf: 1 | 2 | 3
  projectTypeId: number
  dmPartnerId: number
  partnerName: string
  beginRq: string
  endRq: string
  projectJe: number
  /** How it is paid. */
  jeType: string
  /** What its figures are made of: a key of `projectShouldTypeMap`. */
  projectShouldType: 0 | 1 | 2 | 3
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  projectPics: string
  /** 1: finished. */
  projectFinishDate: 0 | 1
  /** When money was last received for it. */
  lastIncBalanceRq: string
  lastBalanceRq4show: string
  /** What the journal has for it, in yuan. */
  sumIncBalanceJe: number
  sumPayBalanceJe: number
  createUserid: number
  createTime: string
}

type DistributedProject = PmProject & { nodbBelongToUserIds: number[] }
/** One project with one of those who look after it. */
type AssignedProject = PmProject & { belongtoUserId: number }

export interface ProjectConfigAnswer {
  companyConfig: CompanyConfig
  /** By `projectShouldType`. */
  projectShouldTypeMap: Record<string, string>
  invoiceYeTypeMap: Record<string, { _key: string; _label: string }>
}

export interface ProjectDetail {
  project: Omit<PmProject, keyof ProjectFigures> & ShownFigures
  canRecalculateSumBalance: 0 | 1
  canRecalculateShould: 0 | 1
  project_belongToUserList: { userId: number }[]
}

interface OneProject extends InCompany {
  dmProjectId: number
}

type Choice = 'saleBuySelf' | 'projectTypeId' | 'dmPartnerId' | 'userId' | 'orderByAscDesc'

interface DistributeQuery extends InCompany, Page, Partial<Record<Choice, Typed>> {
  projectName?: string
  /** Days that its own time touches. */
  beginRq?: string
  endRq?: string
}

interface ProjectQuery extends DistributeQuery, Partial<Record<'projectShouldType' | 'invoiceYeType' | 'projectFinishDate', Typed>> {
  /** Empty all, 1 in use, 0 stopped. */
  isAvailable: Typed
  partnerName?: string
}

/** What the form sends; what is empty is cleared. */
interface ProjectFields
  extends
    InCompany,
    Omit<ProjectForm, 'nameKeys' | 'isAvalible' | 'isFromCrm'>,
    Record<'saleBuySelf' | 'projectTypeId' | 'dmPartnerId' | 'projectJe' | 'projectShouldType', Typed>,
    Record<'beginRq' | 'endRq' | 'jeType' | 'projectPics', string> {
  requestKey?: string
}

/** The owner of a tab is known by its check code; an id narrows further. */
interface OfProject {
  dmProjectIdCheckCode: string
}

const configCode = 'ccc_project_jsons'
const document = configDocument(configCode)

export const {
  projectConfigGet,
  projectConfigSet,
  getProjectConfig,
  queryProject,
  pmGetProjectById,
  pmCreateProject,
  pmUpdateProject,
  pmRemoveProject,
  getProjectDetailById,
  recalculateProjectBalance,
  recalculateProjectShould,
  queryProjectDistribute,
  updateProjectDistribute,
  queryProjectUnDistribute,
  updateProjectUnDistribute,
  queryProjectBalance,
  queryProjectShouldIncPay,
  queryOlderProjectDebts,
  queryOlderProjectAdvances,
  queryProjectYsyfyj,
  queryProjectGoodsInout,
} = defineApi({
  ProjectConfigGet: document.get,
  ProjectConfigSet: document.set,
  getProjectConfig: post<[companyId: number], ProjectConfigAnswer>()('/api/project/pm-get-config', (companyId) => ({
    companyId,
    configCode,
  })),
  queryProject: post<ProjectQuery, PagedResult<PmProject>>()('/api/project/pm-query'),
  pmGetProjectById: post<OneProject, PmProject>()('/api/project/pm-get-by-id'),
  pmCreateProject: post<ProjectFields, { dmProjectId: number }>()('/api/project/pm-create'),
  pmUpdateProject: post<ProjectFields & OneProject & Record<'projectFinishDate' | 'isAvailable', 0 | 1>, undefined>()(
    '/api/project/pm-update',
  ),
  pmRemoveProject: post<OneProject, undefined>()('/api/project/pm-remove'),
  getProjectDetailById: post<OneProject, ProjectDetail>()('/api/project/pm-detail-get'),
  recalculateProjectBalance: post<OneProject, undefined>()('/api/project/pm-recalculate-sum-balance'),
  recalculateProjectShould: post<OneProject, undefined>()('/api/project/pm-recalculate-should-inc-pay-je'),

  queryProjectDistribute: post<DistributeQuery, PagedResult<DistributedProject>>()('/api/project/pm-distribute-query'),
  /** The ids are joined by commas. */
  updateProjectDistribute: post<InCompany & { userId: Typed; dmProjectIds: string }, undefined>()('/api/project/pm-distribute-save'),
  queryProjectUnDistribute: post<DistributeQuery, PagedResult<AssignedProject>>()('/api/project/pm-un-distribute-query'),
  updateProjectUnDistribute: takeBack('/api/project/pm-un-distribute-save'),

  queryProjectBalance: post<JournalExternalQuery & OfProject, PagedResult<OwnedBalance>>()('/api/project/pm-balance-query'),
  queryProjectShouldIncPay: post<ExternalDebtQuery & OfProject, PagedResult<ShouldIncPayRecord>>()('/api/project/pm-should-inc-pay-query'),
  queryOlderProjectDebts: post<Omit<ExternalDebtQuery, keyof Page> & OfProject, OlderOpen[]>()(
    '/api/project/pm-should-inc-pay-query-older',
    { catch: true },
  ),
  queryOlderProjectAdvances: post<Omit<YsyfyjQuery, keyof Page> & OfProject, OlderOpen[]>()('/api/project/pm-ys-yf-yj-query-older', {
    catch: true,
  }),
  queryProjectYsyfyj: post<YsyfyjQuery & OfProject, PagedResult<YsyfyjRecord>>()('/api/project/pm-ys-yf-yj-query'),
  queryProjectGoodsInout: post<GoodsInoutQuery & OfProject, PagedResult<OwnedGoodsInout>>()('/api/project/pm-goods-inout-query'),
})
