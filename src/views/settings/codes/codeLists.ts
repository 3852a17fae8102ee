import type { DmType } from '@/api/masterData'
import type { RouteName } from '@/app/routeTable'
import type { MasterListName } from '@/store/masterData/company'

type EditRoute = Extract<RouteName, `Setting${string}TypeEdit`>

/** One of the company's code lists. */
export interface CodeList {
  title: string
  /** Of its items, unless the address names another. */
  type?: DmType
  /** New and changed items are of that type, whatever the address says. */
  ownType?: true
  /** What leaving is reported as, if not by the title. */
  leaving?: string
  edit: EditRoute
  /** The address also names the user-defined field whose items these are. */
  subtitle?: true
  /** The dialog for a new item keeps what was typed in it. */
  keepsInput?: true
  /** Lists of the store `company` that are outdated when an item is added, removed or changed. */
  added?: MasterListName[]
  removed?: MasterListName[]
  changed?: MasterListName[]
  /** The alert when the next order number can't be had. */
  orderFailed?: string
}

const outdates = (...lists: MasterListName[]) => ({ added: lists, removed: lists, changed: lists })
const userField = { leaving: '退出日记账自定义类别页面', subtitle: true } as const

export const codeLists = {
  feeTypes: {
    title: '报销单费用类别',
    type: 'BAOXIAOFEE_TYPE',
    leaving: '退出报销费用类别页面',
    edit: 'SettingBaoxiaodanFeeTypeEdit',
    orderFailed: '修改失败',
    ...outdates('dmBxFeeTypeNames'),
  },
  claimTypes: {
    title: '报销单类型',
    type: 'BAOXIAODAN_TYPE',
    edit: 'SettingBaoxiaodanTypeEdit',
    orderFailed: '修改失败',
    ...outdates('dmBaoxiaodanTypeNames'),
  },
  projectTypes: {
    title: '项目分类',
    type: 'PROJECTTYPE',
    ownType: true,
    edit: 'SettingProjectTypeEdit',
    keepsInput: true,
    added: ['dmProjectTypes'],
  },
  advanceTypes: {
    title: '预收预付类别',
    type: 'YSYFYJTYPE',
    ownType: true,
    edit: 'SettingYsyfyjTypeEdit',
    keepsInput: true,
    added: ['dmYsyfyjTypeNames'],
  },
  goodsNames: { title: '货物名称', type: 'BALANCEHW', edit: 'SettingCustomBalanceTypeEdit', ...userField },
  journalFields: { title: '自定义日记账类别', edit: 'SettingCustomBalanceTypeEdit', ...userField },
  incomeFields: { title: '自定义应收类别', edit: 'SettingCustomShouldIncTypeEdit', ...userField },
  paymentFields: { title: '自定义应付类别', edit: 'SettingCustomShouldPayTypeEdit', ...userField },
} satisfies Record<string, CodeList>

/** The type that a list reads, and that of the items which it adds or changes. */
export function typesOf({ type, ownType }: CodeList, asked: unknown) {
  const read = (asked || type) as DmType
  return { read, written: (ownType && type) || read }
}
