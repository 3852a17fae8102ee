import { markRaw, type Raw } from 'vue'
import type {
  AccountType,
  DmAccount,
  DmBalanceKm,
  DmCommon,
  DmDept,
  DmEmployee,
  DmGoodsType,
  DmMoneyRate,
  DmPartner,
  DmProject,
  DmSalerman,
  DmUser,
  GoodsTypeList,
} from '@/api/masterData'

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

/** Vue does not look into it: a list changes as a whole. */
type ById<T, Id = number> = Raw<ReadonlyMap<Id, T>>

type Records<T> = readonly T[] | Record<string, T>

/** Keeps the order of the records. Frozen entries are neither changed by a screen nor watched by Vue. */
export function entries<T extends object, Keys extends object>(
  records: Records<T> | undefined,
  id: keyof T,
  keysOf: (record: T) => Keys,
): ById<Readonly<T & Keys>> {
  // With thousands of records `Object.assign` takes a tenth of the time of a spread.
  const entry = (record: T) => Object.freeze(Object.assign({}, record, keysOf(record)))
  return markRaw(new Map(Object.values(records ?? []).map((record) => [Number(record[id]), entry(record)])))
}

/** A text in which a missing member leaves nothing. */
export const text = (parts: TemplateStringsArray, ...values: (string | number | null | undefined)[]) =>
  values.reduce<string>((line, value, index) => line + (value ?? '') + parts[index + 1], parts[0])

const treeKeys = (id: number, name: string, { firstSpell, hasChild }: DmBalanceKm | DmGoodsType): PickerKeys => ({
  _key: String(id),
  _label: text`${name}`,
  _show: text`${id} - ${name}`,
  _search: text`${id},${name},${firstSpell}`,
  _disabled: hasChild,
})

/** Larger order numbers first, equal ones by id. */
export const subjects = (records: Record<string, DmBalanceKm> = {}) =>
  entries(
    Object.values(records).sort((one, other) => other.orderby - one.orderby),
    'dmBalanceKmId',
    (subject) => treeKeys(subject.dmBalanceKmId, subject.balanceKmName, subject),
  )

/** What stands in its place for records without one. Lists are asked for these by the id 0, reports tell of them under lower ones. */
export const noSubject = {
  balanceKmName: '未选科目',
  fullKmName4show: '未选科目',
  _label: '未选科目',
  parentDmBalanceKmId: 0,
  hasChild: false,
  isAvalible: 1,
}

/** The pinned ones first. Their ids are sorted as texts: "12" stands before "9". */
export function goodsTypes({ goodsType = {}, topOrder }: Partial<GoodsTypeList> = {}) {
  const all = Object.values(goodsType)
  const pins = (topOrder ?? '').split(';').filter(Boolean).sort().map(Number)
  const pinned = pins.flatMap((id) => all.find((category) => category.goodsType === id) ?? [])
  return entries([...pinned, ...all], 'goodsType', (category) => treeKeys(category.goodsType, category.goodsTypeName, category))
}

export const projects = (records?: Records<DmProject>) =>
  entries(records, 'dmProjectId', ({ dmProjectId, projectName, firstSpell }): PickerKeys => ({
    _key: String(dmProjectId),
    _label: text`${projectName}`,
    _show: text`${projectName}`,
    _search: text`${firstSpell},${projectName}`,
  }))

export const partners = (records?: Records<DmPartner>) =>
  entries(records, 'dmPartnerId', ({ dmPartnerId, partnerName, partnerLxr, firstSpell }): PickerKeys => ({
    _key: String(dmPartnerId),
    _label: text`${partnerName}`,
    _show: partnerLxr ? text`${partnerName}   -   ${partnerLxr}` : text`${partnerName}`,
    _search: text`${firstSpell},${partnerName}`,
  }))

export const depts = (records?: Records<DmDept>) =>
  entries(records, 'dmDeptId', ({ dmDeptId, deptName, firstSpell }): PickerKeys => ({
    _key: String(dmDeptId),
    _label: text`${deptName}`,
    _show: text`${deptName}`,
    _search: text`${firstSpell},${deptName}`,
  }))

export const codes = (records?: Records<DmCommon>) =>
  entries(records, 'dmId', ({ dmId, dmName, firstSpell }): PickerKeys<number> => ({
    _key: dmId,
    _label: text`${dmName}`,
    _search: text`${firstSpell},${dmName}`,
  }))

export const goodsNames = (records?: Records<DmCommon>) =>
  entries(records, 'dmId', ({ dmId, dmName, firstSpell }): PickerKeys => ({
    _key: String(dmId),
    _label: text`${dmName}`,
    _search: text`${dmId},${firstSpell},${dmName}`,
  }))

export const salesmen = (records?: Records<DmSalerman>) =>
  entries(records, 'employeeId', ({ employeeId, employeeName, firstSpell }): PickerKeys => ({
    _key: String(employeeId),
    _label: text`${employeeName}`,
    _search: text`${employeeId},${firstSpell},${employeeName}`,
  }))

/** `_value` is the department's name. */
export const employees = (records?: Records<DmEmployee>, inDepts: ReadonlyMap<number, DmDept> = new Map()) =>
  entries(records, 'employeeId', ({ employeeId, employeeName, dmDeptId, firstSpell }): PickerKeys & { _value?: string } => {
    const _value = inDepts.get(dmDeptId)?.deptName
    return {
      _key: String(employeeId),
      _label: text`${employeeName}`,
      _show: _value ? text`${employeeName}   -   ${_value}` : text`${employeeName}`,
      _search: text`${firstSpell},${employeeName}`,
      _value,
    }
  })

export const accounts = (records?: Records<DmAccount>) =>
  entries(records, 'accountId', ({ accountId, accountTypeName, accountName, firstSpell }): PickerKeys => ({
    _key: String(accountId),
    _label: text`${accountTypeName}  /  ${accountName}`,
    _search: text`${accountTypeName}${accountName},${firstSpell}`,
  }))

export const users = (records?: Records<DmUser>) =>
  entries(records, 'userId', ({ userId, userName, userAlias, mobileShow, roleName, firstSpell }) => {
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

export const moneyRates = (records?: Records<DmMoneyRate>) =>
  entries(records, 'dmMoneyRateId', ({ dmMoneyRateId, moneyJldw }) => ({ _id: dmMoneyRateId, _label: text`${moneyJldw}` }))

export const accountTypes = (names: Partial<Record<AccountType, string>> = {}) =>
  markRaw(
    new Map(Object.entries(names).map(([_key, _label]) => [_key as AccountType, Object.freeze({ _key: _key as AccountType, _label })])),
  )

export const deptTypes = (names: Record<string, string> = {}) => markRaw(new Map(Object.entries(names)))
