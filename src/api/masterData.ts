import { asList, defineApi, ofCompany, post } from './kit'

/** A stopped record (`isAvalible` 0) stays in its list: older entries go on showing its name. */
interface Listed {
  isAvalible: number
  /** Initials of the name in pinyin. */
  firstSpell: string
}

/** Beside the master records, partners, projects and departments have a management of their own. */
interface Managed {
  /** 1: it is kept there, too. */
  isFromCrm: number
  createUserid: number
  /** There the user may not change it: it is another group's. */
  isForeign?: boolean
}

interface LastUpdate {
  lastupdate_userId: number
  lastupdate_time: string
}

export type IncomeOrExpense = '收入' | '支出'

/** An income or expense subject. */
export interface DmBalanceKm extends Listed {
  dmBalanceKmId: number
  /** 0 at the top. */
  parentDmBalanceKmId: number
  balanceKmName: string
  kmLb: IncomeOrExpense
  /** A larger number comes first. */
  orderby: number
  hasChild: boolean
  /** With the parent's name before its own. */
  fullKmName4show: string
  /** 0: a subject that all companies share. The next three say what a company may do with it. */
  companyId: number
  companyKmType: string
  isAllowAddChild: number
  nodbIsAllowStop: number
  lastupdateTime?: string
}

export type AccountType = 'BANK' | 'CASH' | 'ZHIFUBAO' | 'WEIXIN' | 'LICAI' | 'MEIYUAN' | 'WAIBI' | 'OTHER'

/** What is on an account: left out for those who may not see it. */
export interface BalanceOfAccount {
  accountYe: number
  /** The balance under another name. */
  nodbAccountYe: number
  /** Empty while the account has no journal entry. */
  lastBalanceRq: string
  lastupdateBalanceTime: string
}

export interface DmAccount extends Listed, LastUpdate, Partial<BalanceOfAccount> {
  accountId: number
  accountType: AccountType
  accountTypeName: string
  accountName: string
  accountCode: string
  accountBank: string
  dmMoneyRateId: number
  moneyJldw: string
  lastMoneyRate: number
  accountBzu: string
  /** 0: of no department. */
  dmDeptId: number
  /** The user may not book on it. */
  isBarred?: boolean
  orderby: number
  checkcode: string
}

/** The other party of an entry or a document. */
export interface DmPartner extends Listed, Managed, LastUpdate {
  dmPartnerId: number
  partnerName: string
  nameKeys: string
  partnerLxr: string
  partnerTel: string
  partnerAddress: string
  partnerBzu: string
  /** Nor is the user shown it there: records and pickers name it, and no more is told. */
  isHidden?: boolean
  checkcode: string
}

export interface DmProject extends Listed, Managed, LastUpdate {
  dmProjectId: number
  projectName: string
  nameKeys: string
  projectBzu: string
  checkcode: string
}

export interface DmDept extends Listed, Managed, LastUpdate {
  dmDeptId: number
  deptName: string
  /** Name of a department category. */
  deptType: string
  deptBzu: string
  orderby: number
  checkcode: string
}

export interface DmEmployee extends Listed, LastUpdate {
  employeeId: number
  employeeName: string
  /** 0: in no department. */
  dmDeptId: number
  employeeBzu: string
}

/** Any employee may be a salesman. */
export type DmSalerman = DmEmployee

/** A user who belongs to the company, or did. */
export interface DmUser {
  userId: number
  userName: string
  /** The user's name in this company. */
  userAlias: string
  userName4Show: string
  /** With digits masked. */
  mobileShow: string
  roleName: string
  /** The employee that this user is; 0 when none. */
  employeeId: number
  firstSpell: string
  /** Left, or was removed: named on what he did, but in no list. */
  isFormer: boolean
}

/** Who changed a currency unit or a code item last, and when. */
interface LastEdit {
  lastupdateUserid: number
  lastupdateTime: string
}

export interface DmMoneyRate extends LastEdit {
  dmMoneyRateId: number
  /** "元", "美元" */
  moneyJldw: string
  /** Yuan for one unit. */
  lastMoneyRate: number
  bzu: string
  isAvalible: number
  /** 0: a unit that all companies share. */
  companyId: number
  /** The company's journal has entries in it. */
  isUsed: boolean
}

export type DmType =
  | 'YSYFYJTYPE'
  | 'BAOXIAODAN_TYPE'
  | 'BAOXIAOFEE_TYPE'
  | 'PROJECTTYPE'
  | 'BALANCEHW'
  | `${'BALANCE' | 'SHOULDINC' | 'SHOULDPAY'}USERFIELD${1 | 2 | 3 | 4 | 5}`

/** An item of one of the company's code lists. */
export interface DmCommon extends Listed, LastEdit {
  dmId: number
  dmType: DmType
  dmName: string
  dmBzu: string
  dmBj: string
  dmOrderby: number
}

/** A goods category. */
export interface DmGoodsType extends Listed {
  goodsType: number
  goodsTypeName: string
  /** 0 at the top. */
  parentGoodsType: number
  hasChild: boolean
}

export interface GoodsTypeList {
  goodsType: Record<string, DmGoodsType>
  /** Ids of the pinned categories: "12;9". */
  topOrder?: string
}

export const {
  getBalanceKmByCompanyId,
  getAccountsByCompanyId,
  getProjectsByCompanyId,
  getPartnersByCompanyId,
  getDeptsByCompanyId,
  getEmployeesByCompanyId,
  getUsersByCompanyId,
  getAccountTypeNamesByCompanyId,
  getMoneyRateByCompanyId,
  getDeptTypeNamesByCompanyId,
  getYsyfyjTypeNames,
  getBaoxiaodanTypeNames,
  getBxFeeTypeNames,
  getGoodsTypeList,
  getProjectTypes,
  getUsersByRightId,
  getSalermansByCompanyId,
  getBalanceHwsByCompanyId,
} = defineApi(
  {
    GetBalanceKmByCompanyId: ofCompany<Record<string, DmBalanceKm>>()('/app/dm/getBalanceKmByCompanyId'),
    GetAccountsByCompanyId: ofCompany<DmAccount[]>()('/app/dm/getAccountsByCompanyId'),
    GetProjectsByCompanyId: ofCompany<DmProject[]>()('/app/dm/getProjectsByCompanyId'),
    GetPartnersByCompanyId: ofCompany<DmPartner[]>()('/app/dm/getPartnersByCompanyId'),
    GetDeptsByCompanyId: ofCompany<DmDept[]>()('/app/dm/getDeptsByCompanyId'),
    GetEmployeesByCompanyId: ofCompany<DmEmployee[]>()('/app/dm/getEmployeesByCompanyId'),
    GetUsersByCompanyId: ofCompany<DmUser[]>()('/app/dm/getUsersByCompanyId'),
    GetAccountTypeNamesByCompanyId: ofCompany<Partial<Record<AccountType, string>>>()('/api/dm/getAccountTypeNamesByCompanyId'),
    GetMoneyRateByCompanyId: ofCompany<DmMoneyRate[]>()('/api/dm/getMoneyRateByCompanyId'),
    GetDeptTypeNamesByCompanyId: ofCompany<Record<string, string>>()('/api/dm/getDeptTypeNamesByCompanyId'),
    GetYsyfyjTypeNames: ofCompany<DmCommon[]>()('/api/ysyfyj/ysyfyj-dm-types-get'),
    GetBaoxiaodanTypeNames: post<[companyId: number], Record<string, DmCommon> | undefined>()('/api/baoxiao/get-bx-types', (companyId) => ({
      companyId,
      dmType: 'BAOXIAODAN_TYPE',
    })),
    GetBxFeeTypeNames: ofCompany<DmCommon[]>()('/api/baoxiao/get-bx-fee-types'),
    GetGoodsTypeList: post<{ companyId: number; goodsMenu: number }, GoodsTypeList | undefined>()('/api/goods/goods-type-list'),
    GetProjectTypes: ofCompany<DmCommon[]>()('/api/project/pm-get-project-types'),
    GetUsersByRightId: post<[companyId: number, rightId: string], DmUser[] | undefined>()(
      '/api/dm/getUsersByRightId',
      (companyId, rightId) => ({
        companyId,
        rightId,
      }),
    ),
    GetSalermansByCompanyId: ofCompany<DmSalerman[]>()('/api/dm/getSalermansByCompanyId'),
    GetBalanceHwsByCompanyId: ofCompany<DmCommon[]>()('/api/dm/getBalanceHwsByCompanyId'),
  },
  asList,
)
