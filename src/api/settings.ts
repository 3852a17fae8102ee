/*
 * Typed calls for a company's master data, from partners and departments to money accounts and the
 * shared `DmCommon` entries. A form picks the editable fields of a record, `Sent` turns it into
 * what goes over the wire, and `New` or `Fields` makes that the request of a create or an update.
 * Updates and removals name their record through `One`, which adds its id to the company. The
 * types exist for the compiler alone; at run time there is just the table of routes handed to
 * `defineApi` and the functions taken out of its result.
 */
import { defineApi, post, type InCompany } from './kit'
import type { DmAccount, DmBalanceKm, DmCommon, DmDept, DmEmployee, DmMoneyRate, DmPartner, DmProject, DmType } from './masterData'

/** Names one record of the company: `One<'dmPartnerId'>`. */
type One<Id extends string> = InCompany & Record<Id, number>

/** Fields that requests spell otherwise than records do. */
interface SentAs {
  /**
   * The left side is the spelling in records and forms, the right side the one in requests. A
   * form's `isAvalible: 1` therefore has to leave as `isAvailable: 1`, and a request object
   * written with the record's spelling doesn't fit the type.
   */
  isAvalible: 'isAvailable'
  orderby: 'orderBy'
  dmOrderby: 'dmOrderBy'
}

/** A form as it is sent, numbers also as typed. */
export type Sent<Form> = {
  /**
   * The `as` clause renames the keys found in `SentAs` and keeps the others. The value is judged
   * as a whole: a plain `number`, or a union such as `0 | 1`, widens to `number | string`, so that
   * the text of an input needs no conversion. Anything else, a nullable number included, keeps its
   * type and merely gains the empty string. For `DeptForm` this turns `orderby` into `orderBy` and
   * leaves `deptName` under its own name.
   */
  [K in keyof Form as K extends keyof SentAs ? SentAs[K] : K]: Form[K] extends number ? number | string : Form[K] | ''
}

/** A field left out stays as it is, an empty one is cleared. */
type Fields<Form> = Partial<Sent<Form>>

/**
 * `Fields` makes the whole form optional, and the intersection with `Pick` makes the `Needed`
 * fields compulsory again. These are given in the request's spelling, so `orderBy` would be
 * accepted here and `orderby` not. Needed means present: the type still lets an empty string
 * through.
 */
type New<Form, Needed extends keyof Sent<Form>> = InCompany & Fields<Form> & Pick<Sent<Form>, Needed> & { requestKey?: string }

/** What the forms hold of a record. */
export type PartnerForm = Pick<
  DmPartner,
  'partnerName' | 'partnerLxr' | 'partnerTel' | 'nameKeys' | 'partnerAddress' | 'partnerBzu' | 'isAvalible' | 'isFromCrm'
>
export type ProjectForm = Pick<DmProject, 'projectName' | 'projectBzu' | 'nameKeys' | 'isAvalible' | 'isFromCrm'>
/**
 * The order number is part of the form, and a new department may go without one, since
 * `createDept` insists on `deptName` alone. `getMaxDeptOrder` supplies a number for it.
 */
export type DeptForm = Pick<DmDept, 'deptName' | 'deptBzu' | 'deptType' | 'isAvalible' | 'isFromCrm' | 'orderby'>
/**
 * Also the form of the `Salerman` calls, so a field added here widens their requests too. The user
 * bound to an employee isn't in it: that changes through `bindEmployee` and `unbindEmployee`.
 */
export type EmployeeForm = Pick<DmEmployee, 'employeeName' | 'dmDeptId' | 'employeeBzu' | 'isAvalible'>
/**
 * A create needs both the unit and the rate, while an update may send either one by itself.
 */
export type MoneyRateForm = Pick<DmMoneyRate, 'moneyJldw' | 'lastMoneyRate' | 'bzu' | 'isAvalible'>
/**
 * The managers are left out on purpose of the type: `createAccount` and `updateAccount` can't
 * carry them, `masterUserSet` does. A new account needs its name and its `dmMoneyRateId`.
 */
export type AccountForm = Pick<
  DmAccount,
  'accountType' | 'accountName' | 'accountCode' | 'accountBank' | 'dmMoneyRateId' | 'accountBzu' | 'dmDeptId' | 'isAvalible' | 'orderby'
>
/**
 * A create must give `kmLb` and the name; the parent may be left out. Pinning and stopping have
 * calls of their own, which take the subject's id instead of this form.
 */
type BalanceKmForm = Pick<DmBalanceKm, 'parentDmBalanceKmId' | 'kmLb' | 'balanceKmName' | 'isAvalible'>
/**
 * Shared by three groups of calls: `BalanceHw`, `YsyfyjType` and `DmCommon`. The last two must
 * name the `dmType` when they create an entry, because their routes serve several types;
 * `createBalanceHw` has a route of its own and needs just `dmName`.
 */
type CommonForm = Pick<DmCommon, 'dmType' | 'dmName' | 'dmBzu' | 'dmBj' | 'dmOrderby' | 'isAvalible'>

/** An account with those who manage it. */
export interface ManagedAccount extends DmAccount {
  /** User ids: "18,25". */
  accountMasterIds: string
  /**
   * For reading: `masterUserSet` takes ids and no names.
   */
  accountMasterNames: string
  /** Of one that is asked for by itself: some of what its entries have written off, in its currency. */
  writtenOff: { title: string; code: string; je: number }[]
}

/**
 * The answer of `getBalanceKmList`, which unlike the other list calls brings two strings of ids
 * and no records. They are joined by semicolons, where the managers of an account are joined by
 * commas, so the two can't be split by the same code.
 */
interface BalanceKmMarks {
  /** Ids of the pinned subjects: "5100000;1300000". */
  topOrderConfig: string
  /** Ids of the stopped ones. */
  invalidConfig: string
}

/** The highest order number of a list, raised by `step`. */
type Step = InCompany & { step?: number }
/**
 * The type is compulsory because one route numbers the entries of different types. If the highest
 * number within the type is 30, a `step` of 10 gives 40. No id is taken, in spite of the names of
 * the two calls that use this.
 */
type StepOfType = Step & { dmType: DmType }

/**
 * Callers can import just the names in this pattern, so an entry added to the table needs a line
 * here as well. Partner and project calls are renamed on the way out, from `createPartner` to
 * `createDmPartner` and so on; the key in the table keeps the short form. Some entries post to the
 * same route, such as `updateYsyfyjTypeById` and `updateDmCommonById`: a change to the request of
 * one concerns the other.
 */
export const {
  createPartner: createDmPartner,
  updatePartner: updateDmPartner,
  removePartner: removeDmPartner,
  createProject: createDmProject,
  updateProject: updateDmProject,
  removeProject: removeDmProject,
  getMaxDeptOrder,
  createDept,
  updateDept,
  removeDept,
  createEmployee,
  updateEmployee,
  removeEmployee,
  bindEmployee,
  unbindEmployee,
  batchImportEmployee,
  createMoneyRate,
  updateMoneyRate,
  removeMoneyRate,
  getAccountList,
  getAccountListById,
  createAccount,
  updateAccount,
  removeAccount,
  getMaxAccountOrder,
  masterUserSet,
  removeYsyfyjTypeById,
  getMaxYsyfyjTypeOrderById,
  updateYsyfyjTypeById,
  getBalanceKmList,
  getBalanceKmListById,
  createBalanceKm,
  updateBalanceKm,
  removeBalanceKm,
  removeCommonBalanceKm,
  changeStatusBalanceKm,
  changeTopBalanceKm,
  getAllDmCommonsList,
  getDmCommonsListByType,
  getDmCommonsListById,
  updateDmCommonById,
  createDmCommon,
  removeDmCommonById,
  getMaxOrderById,
} = defineApi({
  getPartnerList: post<InCompany, DmPartner[]>()('/api/partner/list-for-setting'),
  getPartnerListById: post<One<'dmPartnerId'>, DmPartner>()('/api/partner/get-by-id'),
  createPartner: post<New<PartnerForm, 'partnerName'>>()('/api/partner/create'),
  updatePartner: post<One<'dmPartnerId'> & Fields<PartnerForm>>()('/api/partner/update'),
  removePartner: post<One<'dmPartnerId'>>()('/api/partner/remove'),

  getProjectList: post<InCompany, DmProject[]>()('/api/project/list-for-setting'),
  getProjectListById: post<One<'dmProjectId'>, DmProject>()('/api/project/get-by-id'),
  createProject: post<New<ProjectForm, 'projectName'>>()('/api/project/create'),
  updateProject: post<One<'dmProjectId'> & Fields<ProjectForm>>()('/api/project/update'),
  removeProject: post<One<'dmProjectId'>>()('/api/project/remove'),

  getDeptList: post<InCompany, DmDept[]>()('/api/dept/list-for-setting'),
  getDeptListById: post<One<'dmDeptId'>, DmDept>()('/api/dept/get-by-id'),
  getMaxDeptOrder: post<Step, number>()('/api/dept/get-max-order-by'),
  createDept: post<New<DeptForm, 'deptName'>>()('/api/dept/create'),
  updateDept: post<One<'dmDeptId'> & Fields<DeptForm>>()('/api/dept/update'),
  removeDept: post<One<'dmDeptId'>>()('/api/dept/remove'),

  getEmployeeList: post<InCompany, DmEmployee[]>()('/api/employee/list-for-setting'),
  getEmployeeListById: post<One<'employeeId'>, DmEmployee>()('/api/employee/get-by-id'),
  createEmployee: post<New<EmployeeForm, 'employeeName'>>()('/api/employee/create'),
  updateEmployee: post<One<'employeeId'> & Fields<EmployeeForm>>()('/api/employee/update'),
  removeEmployee: post<One<'employeeId'>>()('/api/employee/remove'),
  bindEmployee: post<One<'employeeId' | 'userId'>>()('/api/employee/bind-user'),
  unbindEmployee: post<One<'employeeId'>>()('/api/employee/unbind-user'),
  /** Makes an employee of every user who is none yet. */
  batchImportEmployee: post<InCompany>()('/api/employee/batch-make-employee-no-bind-user', { catch: true }),

  getBalanceHwList: post<InCompany, DmCommon[]>()('/api/balanceHw/list-for-setting'),
  getBalanceHwListById: post<One<'dmId'>, DmCommon>()('/api/balanceHw/get-by-id'),
  getMaxBalanceHwOrder: post<Step, number>()('/api/balanceHw/get-max-order-by'),
  createBalanceHw: post<New<CommonForm, 'dmName'>>()('/api/balanceHw/create'),
  updateBalanceHw: post<One<'dmId'> & Fields<CommonForm>>()('/api/balanceHw/update'),
  removeBalanceHw: post<One<'dmId'>>()('/api/balanceHw/remove'),

  getSalermanList: post<InCompany, DmEmployee[]>()('/api/salerman/list-for-setting'),
  getSalermanListById: post<One<'employeeId'>, DmEmployee>()('/api/salerman/get-by-id'),
  getMaxSalermanOrder: post<Step, number>()('/api/salerman/get-max-order-by'),
  createSalerman: post<New<EmployeeForm, 'employeeName'>>()('/api/salerman/create'),
  updateSalerman: post<One<'employeeId'> & Fields<EmployeeForm>>()('/api/salerman/update'),
  removeSalerman: post<One<'employeeId'>>()('/api/salerman/remove'),

  getMoneyRate: post<InCompany, DmMoneyRate[]>()('/api/money-rate/list-for-setting'),
  getMoneyRateById: post<One<'dmMoneyRateId'>, DmMoneyRate>()('/api/money-rate/get-by-id'),
  createMoneyRate: post<New<MoneyRateForm, 'moneyJldw' | 'lastMoneyRate'>>()('/api/money-rate/create'),
  updateMoneyRate: post<One<'dmMoneyRateId'> & Fields<MoneyRateForm>>()('/api/money-rate/update'),
  removeMoneyRate: post<One<'dmMoneyRateId'>>()('/api/money-rate/remove'),

  getAccountList: post<InCompany, ManagedAccount[]>()('/api/account/list-for-setting'),
  getAccountListById: post<One<'accountId'>, ManagedAccount>()('/api/account/get-by-id'),
  createAccount: post<New<AccountForm, 'accountName' | 'dmMoneyRateId'>>()('/api/account/create'),
  updateAccount: post<One<'accountId'> & Fields<AccountForm>>()('/api/account/update'),
  removeAccount: post<One<'accountId'>>()('/api/account/remove'),
  getMaxAccountOrder: post<Step, number>()('/api/account/get-max-order-by'),
  /** `rightUserIds` are all managers from now on: "18,25". */
  masterUserSet: post<One<'accountId'> & { accountIdCheckCode: string; rightUserIds: string }>()('/api/account/set-master-users'),

  removeYsyfyjTypeById: post<One<'dmId'>>()('/api/setting/dm-commons-remove'),
  getMaxYsyfyjTypeOrderById: post<StepOfType, number>()('/api/setting/dm-commons-get-max-order-by'),
  updateYsyfyjTypeById: post<One<'dmId'> & Fields<CommonForm>>()('/api/setting/dm-commons-update'),
  createYsyfyjType: post<New<CommonForm, 'dmType' | 'dmName'>>()('/api/setting/dm-commons-create'),

  getBalanceKmList: post<InCompany, BalanceKmMarks>()('/api/balance-km/list-for-setting'),
  getBalanceKmListById: post<One<'dmBalanceKmId'>, DmBalanceKm>()('/api/balance-km/get-by-id'),
  createBalanceKm: post<New<BalanceKmForm, 'kmLb' | 'balanceKmName'>>()('/api/balance-km/create'),
  updateBalanceKm: post<One<'dmBalanceKmId'> & Fields<BalanceKmForm>>()('/api/balance-km/update'),
  removeBalanceKm: post<One<'dmBalanceKmId'>>()('/api/balance-km/remove'),
  /** Takes a subject that all companies share out of this one. */
  removeCommonBalanceKm: post<One<'dmBalanceKmId'> & Pick<DmBalanceKm, 'companyKmType'>>()('/api/balance-km/remove-common-km'),
  changeStatusBalanceKm: post<One<'dmBalanceKmId'>>()('/api/balance-km/toggle-dead-status'),
  changeTopBalanceKm: post<One<'dmBalanceKmId'> & { isCancelTop: 0 | 1 | '' }>()('/api/balance-km/change-top-order'),

  getAllDmCommonsList: post<InCompany, { commonsDmType: Partial<Record<DmType, string>> }>()('/api/setting/dm-commons-list-all'),
  getDmCommonsListByType: post<InCompany & { dmType: DmType }, { dmTypeData?: Record<string, DmCommon> } | undefined>()(
    '/api/setting/dm-commons-list-by-type',
  ),
  getDmCommonsListById: post<One<'dmId'>, DmCommon>()('/api/setting/dm-commons-get-by-id'),
  updateDmCommonById: post<One<'dmId'> & Fields<CommonForm>>()('/api/setting/dm-commons-update'),
  createDmCommon: post<New<CommonForm, 'dmType' | 'dmName'>>()('/api/setting/dm-commons-create'),
  removeDmCommonById: post<One<'dmId'>>()('/api/setting/dm-commons-remove'),
  getMaxOrderById: post<StepOfType, number>()('/api/setting/dm-commons-get-max-order-by'),
})
