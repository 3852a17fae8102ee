/*
 * Describes the entries that menus are built from: caption, icon and the switch by which a company
 * does without them. `areas` is keyed by route name, and `cells` turns chosen names into entries
 * with a destination. Nothing is filtered here; `hiddenBy` merely travels along for whoever shows
 * the menu.
 */
import type { IconName } from '@/icons/names'
import { routeTo, type Destination, type RouteName } from './routeTable'

/** What a company can do without, by the switches of its menu configuration. */
export const switchable = {
  ysyfyj_invalid: '预收预付',
  should_invalid: '应收应付',
  goods_invalid: '物品管理',
  mysp_invalid: '我的审批',
  baoxiao_invalid: '费用报销',
  apply_invalid: '用款申请',
  assets_invalid: '固定资产',
  partner_invalid: '客户管理',
  project_invalid: '项目管理',
  dept_invalid: '部门管理',
  worklog_invalid: '工作周记',
  outreport_invalid: '外部报表',
  invoice_invalid: '发票管理',
  salary_invalid: '工资管理',
}

/**
 * Derived from the keys above, so a new switch can be used in `hiddenBy` at once. A switch may
 * cover several areas, as `should_invalid` does, or none in this table, as `goods_invalid`.
 */
export type Switch = keyof typeof switchable

export interface Area {
  text: string
  icon: IconName
  /**
   * Left out where no switch applies, as for `index`.
   */
  hiddenBy?: Switch
}

/** The areas of everyday work, by their first screen. All menus pick from here. */
export const areas = {
  index: { text: '首页', icon: 'jxc-navicon-jgsz' },
  OrderGhManage: { text: '购货订单', icon: 'jxc-navicon-cgrkd' },
  OrderXhManage: { text: '销货订单', icon: 'jxc-navicon-xsckd' },
  StoreRkdManage: { text: '入库单', icon: 'jxc-navicon-rkyw' },
  StoreCkdManage: { text: '出库单', icon: 'jxc-navicon-ckyw' },
  StoreStockManage: { text: '仓库库存', icon: 'jxc-navicon-ckdasz' },
  GoodsManage: { text: '商品管理', icon: 'jxc-navicon-spjh' },
  TypeManage: { text: '商品类型', icon: 'jxc-navicon-ctsz' },
  WarehouseManage: { text: '仓库管理', icon: 'jxc-navicon-kcgl' },
  JldwManage: { text: '计量单位', icon: 'jxc-navicon-jldwsz' },
  FzsxManage: { text: '辅助属性', icon: 'jxc-navicon-pgbgdy' },
  FylbManage: { text: '费用类型', icon: 'jxc-navicon-dsrwpz' },
  AccountBalanceIndex: { text: '日记账', icon: 'jxc-navicon-jbxxsz' },
  ReportBalanceMain: { text: '报表', icon: 'jxc-navicon-bbmbgl' },
  ShenpiMain: { text: '我的审批', icon: 'jxc-navicon-pdsp', hiddenBy: 'mysp_invalid' },
  BaoxiaoMain: { text: '费用报销', icon: 'jxc-navicon-bbmbgl', hiddenBy: 'baoxiao_invalid' },
  UserManageMain: { text: '账号角色', icon: 'jxc-navicon-grkh' },
  SystemSetting: { text: '设置', icon: 'jxc-navicon-xtpz' },
  PartnerIndex: { text: '客户管理', icon: 'partner', hiddenBy: 'partner_invalid' },
  ProjectIndex: { text: '项目管理', icon: 'project', hiddenBy: 'project_invalid' },
  DeptIndex: { text: '部门管理', icon: 'bmgl', hiddenBy: 'dept_invalid' },
  ShouldIncList: { text: '应收账', icon: 'yingshou', hiddenBy: 'should_invalid' },
  ShouldPayList: { text: '应付账', icon: 'yingfu', hiddenBy: 'should_invalid' },
  YsyfyjIndex: { text: '预收预付', icon: 'yushouyufu', hiddenBy: 'ysyfyj_invalid' },
  ApplyIndex: { text: '用款申请', icon: 'yksq', hiddenBy: 'apply_invalid' },
  SalaryMain: { text: '工资管理', icon: 'gzgl', hiddenBy: 'salary_invalid' },
  InvoiceIndex: { text: '发票管理', icon: 'invoice', hiddenBy: 'invoice_invalid' },
  AssetsMain: { text: '固定资产', icon: 'assets', hiddenBy: 'assets_invalid' },
  WorkLogMain: { text: '工作周记', icon: 'workLog', hiddenBy: 'worklog_invalid' },
  DashboardTabs: { text: '收支', icon: 'shouzhi' },
} satisfies Partial<Record<RouteName, Area>>

/**
 * Just the keys listed above: `satisfies` checks them against `RouteName` without widening the
 * table to every route.
 */
export type AreaName = keyof typeof areas

export interface MenuCell extends Area {
  to: Destination
}

/**
 * Keeps the order of the names; no names give an empty array. Each cell is a fresh object, so
 * changing one leaves `areas` as it is. `cells('ShouldIncList')` gives one cell with 应收账,
 * `yingshou`, `should_invalid` and the route's destination.
 */
export const cells = (...names: AreaName[]) => names.map((name): MenuCell => ({ ...areas[name], to: routeTo(name) }))
