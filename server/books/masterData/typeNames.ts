import type { AccountType, DmType } from '@/api/masterData'

/** In the order in which they are offered. */
export const accountTypeNames: Record<AccountType, string> = {
  BANK: '银行',
  CASH: '现金',
  ZHIFUBAO: '支付宝',
  WEIXIN: '微信',
  LICAI: '理财',
  MEIYUAN: '美元',
  WAIBI: '外币',
  OTHER: '其他',
}

export const deptTypeNames: Record<string, string> = {
  1: '管理部门',
  2: '销售部门',
  3: '采购部门',
  4: '生产部门',
  5: '仓储部门',
  6: '其他部门',
}

/** The user-defined fields with options of their own, for entries, receivables and payables. */
export const userFieldTypes = ([1, 2, 3, 4, 5] as const).flatMap((field) => [
  { dmType: `BALANCEUSERFIELD${field}`, of: 'journal', field } as const,
  { dmType: `SHOULDINCUSERFIELD${field}`, of: 'inc', field } as const,
  { dmType: `SHOULDPAYUSERFIELD${field}`, of: 'pay', field } as const,
])

/** Every code list there is. */
export const codeTypes: readonly DmType[] = [
  'YSYFYJTYPE',
  'BAOXIAODAN_TYPE',
  'BAOXIAOFEE_TYPE',
  'PROJECTTYPE',
  'BALANCEHW',
  ...userFieldTypes.map(({ dmType }) => dmType),
]
