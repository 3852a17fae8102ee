import type { AccountType } from '@/api/masterData'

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
