import { markRaw, type Raw } from 'vue'
import type { Answer } from '@/api/request'
import {
  getAccountsByCompanyId,
  getAccountTypeNamesByCompanyId,
  getBalanceHwsByCompanyId,
  getBalanceKmByCompanyId,
  getBaoxiaodanTypeNames,
  getBxFeeTypeNames,
  getDeptsByCompanyId,
  getDeptTypeNamesByCompanyId,
  getEmployeesByCompanyId,
  getGoodsTypeList,
  getMoneyRateByCompanyId,
  getPartnersByCompanyId,
  getProjectsByCompanyId,
  getProjectTypes,
  getSalermansByCompanyId,
  getUsersByCompanyId,
  getUsersByRightId,
  getYsyfyjTypeNames,
  type AccountType,
  type DmAccount,
  type DmBalanceKm,
  type DmCommon,
  type DmDept,
  type DmEmployee,
  type DmGoodsType,
  type DmMoneyRate,
  type DmPartner,
  type DmProject,
  type DmSalerman,
  type DmUser,
} from '@/api/masterData'
import { useUserStore } from './user'

/** What pickers read of any record. */
export interface PickerKeys<Key = string> {
  _key: Key
  _label: string
  /** The longer text of a list row. */
  _show?: string
  /** A typed text finds the record when it occurs in here. */
  _search: string
  /** Not to be chosen: it stands for those below it. */
  _disabled?: boolean
}

/** A record as the store `company` holds it. All screens share it: whoever changes or adds a member takes a copy. */
export type DmOption<T = object, Key = string> = Readonly<T & PickerKeys<Key>>

/** Vue does not watch the entries: a list changes as a whole. */
type Entries<T, Id = number> = Raw<ReadonlyMap<Id, T>>

interface UserNames {
  _showNameMobileAlias: string
  _showNameAliasRolename: string
  _showNameMobileAliasRolename: string
}

const none = <T, Id = number>(): Entries<T, Id> => markRaw(new Map())

export const emptyLists = () => ({
  /** Stopped subjects included. */
  dmBalanceAllKm: none<DmOption<DmBalanceKm>>(),
  /** Of the goods menu asked for last. */
  dmGoodsType: none<DmOption<DmGoodsType>>(),
  dmProjects: none<DmOption<DmProject>>(),
  dmPartners: none<DmOption<DmPartner>>(),
  dmDepts: none<DmOption<DmDept>>(),
  dmDeptTypeNames: none<string, string>(),
  dmAccountTypeNames: none<Readonly<{ _key: AccountType; _label: string }>, AccountType>(),
  dmYsyfyjTypeNames: none<DmOption<DmCommon, number>>(),
  dmBaoxiaodanTypeNames: none<DmOption<DmCommon, number>>(),
  dmBxFeeTypeNames: none<DmOption<DmCommon, number>>(),
  dmProjectTypes: markRaw([]) as Raw<readonly DmOption<DmCommon, number>[]>,
  dmMoneyRates: none<Readonly<DmMoneyRate & { _id: number; _label: string }>>(),
  dmBalanceHws: none<DmOption<DmCommon>>(),
  dmSalermans: none<DmOption<DmSalerman>>(),
  /** `_value`: the department's name. */
  dmEmployees: none<DmOption<DmEmployee & { _value?: string }>>(),
  dmAccounts: none<DmOption<DmAccount>>(),
  dmUsers: none<DmOption<DmUser & UserNames>>(),
  /** Who holds the right asked for last. */
  dmTargetUsers: none<DmOption<DmUser & UserNames>>(),
})

export type MasterLists = ReturnType<typeof emptyLists>

/** A text in which missing members leave nothing. */
const text = (parts: TemplateStringsArray, ...values: unknown[]) => String.raw({ raw: parts }, ...values.map((value) => value ?? ''))

type Records<T> = readonly T[] | Record<string, T> | undefined

function entries<T, Keys extends object>(records: Records<T>, id: keyof T, keysOf: (record: T) => Keys): Entries<Readonly<T & Keys>> {
  return markRaw(new Map(Object.values(records ?? []).map((record) => [Number(record[id]), Object.freeze({ ...record, ...keysOf(record) })])))
}

const codeKeys = ({ dmId, dmName, firstSpell }: DmCommon) => ({ _key: dmId, _label: text`${dmName}`, _search: text`${firstSpell},${dmName}` })
const codes = (records: Records<DmCommon>) => entries(records, 'dmId', codeKeys)

const treeKeys = (id: number, name: string, { firstSpell, hasChild }: { firstSpell: string; hasChild: boolean }) => ({
  _key: String(id),
  _label: text`${name}`,
  _show: text`${id} - ${name}`,
  _search: text`${id},${name},${firstSpell}`,
  _disabled: hasChild,
})

function users(records: Records<DmUser>) {
  return entries(records, 'userId', ({ userId, userName, userAlias, mobileShow, roleName, firstSpell }) => {
    const nameWith = (...parts: string[]) => [text`${userName}`, ...parts.filter(Boolean)].join('  /  ')
    return {
      _key: String(userId),
      _label: nameWith(userAlias),
      _show: nameWith(userAlias),
      _search: text`${mobileShow}${firstSpell},${userName}`,
      _showNameMobileAlias: nameWith(mobileShow, userAlias),
      _showNameAliasRolename: nameWith(userAlias, roleName),
      _showNameMobileAliasRolename: nameWith(mobileShow, userAlias, roleName),
    }
  })
}

const employees = (records: Records<DmEmployee>, depts: MasterLists['dmDepts']) =>
  entries(records, 'employeeId', ({ employeeId, employeeName, dmDeptId, firstSpell }) => {
    const _value = depts.get(dmDeptId)?.deptName
    return {
      _key: String(employeeId),
      _label: text`${employeeName}`,
      _show: _value ? text`${employeeName}   -   ${_value}` : text`${employeeName}`,
      _search: text`${firstSpell},${employeeName}`,
      _value,
    }
  })

const byId = <T>(records: Record<string, T> = {}) => Object.values(records)

const list =
  <Data, List>(ask: (companyId: number) => Promise<Answer<Data>>, make: (data: Data) => List) =>
  async () =>
    make((await ask(useUserStore().getCurrentCompanyId())).data)

/** How each list is asked for and what its entries carry, in the order of the answer where nothing else is said. */
export const lists = {
  dmBalanceAllKm: list(getBalanceKmByCompanyId, (subjects) =>
    entries(
      byId(subjects).sort((one, other) => other.orderby - one.orderby),
      'dmBalanceKmId',
      (subject) => treeKeys(subject.dmBalanceKmId, subject.balanceKmName, subject),
    ),
  ),
}
