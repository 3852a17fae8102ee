/*
 * Pairs the codes of the rights with the words shown for them, grouped by type, and derives from
 * that table the codes a check can name. Codes come from `right`, those of goods from
 * `goodsCodes`, which are joined to their words by position. Because the table is `as const`, each
 * code keeps its literal type: a code that is not listed here is no `RightCode` unless
 * `GoodsRight` has it.
 */
import { goodsCodes, type GoodsRight } from './goodsRights'
import { right } from './rightNames'

/**
 * Matched by index with what `goodsCodes` returns, so the order here must follow the order there:
 * a word that is moved would name another right, with no error to tell.
 */
const goodsRights = ['物品管理', '查看流水', '入库登记', '修改入库记录', '删除入库记录', '出库领用登记', '修改领用记录', '删除领用记录']

/**
 * Gives pairs in the form of those written out below, where the table takes menu 0. Without `as
 * const` a pair would be a plain array, and `[0]` in `RightCode` could no longer tell codes from
 * words.
 */
export const rightsOfMenu = (menu: number) => goodsCodes(menu).map((code, index) => [code, goodsRights[index]] as const)

/** What a role can hold, by type, in the order in which it is shown. */
export const rightsByType = {
  首页: [
    [right.overview, '账面总览'],
    [right.accountTypes, '账户类型余额'],
  ],
  报表: [
    [right.reports, '日记账报表'],
    [right.readReports, '日记账报表（查阅）'],
    [right.configureReports, '报表配置'],
  ],
  日记账: [
    [right.journal, '日记账管理'],
    [right.queryJournal, '日记账查询'],
    [right.book, '记一笔、账户间转账'],
    [right.changeEntries, '修改日记账'],
    [right.removeEntries, '删除日记账'],
    [right.reconcile, '对账'],
  ],
  应收账: [
    [right.receivables, '应收账管理'],
    [right.settleReceivables, '应收账核销'],
  ],
  应付账: [
    [right.payables, '应付账管理'],
    [right.settlePayables, '应付账核销'],
  ],
  预收预付: [
    [right.readAdvances, '读取挂账记录'],
    [right.writeOffAdvances, '预收预付核销'],
  ],
  费用报销: [
    [right.payClaims, '出纳付款'],
    [right.claimStatistics, '查询统计'],
    [right.handOverClaims, '直接交出纳付款'],
  ],
  审批与用款申请: [
    [right.approve, '我的审批'],
    [right.payApplications, '付款记账'],
    [right.returnApplications, '退回给申请人'],
  ],
  物品管理: rightsOfMenu(0),
  固定资产: [[right.assets, '固定资产管理']],
  客户管理: [[right.customers, '客户管理']],
  项目管理: [
    [right.projects, '项目管理'],
    [right.projectIncome, '项目收入'],
    [right.projectSpending, '项目支出'],
    [right.projectDebts, '项目应收应付'],
    [right.projectAdvances, '项目预收预付'],
    [right.projectReports, '项目报表'],
    [right.projectGoods, '项目物品'],
  ],
  部门管理: [
    [right.assignDepts, '部门管辖分配'],
    [right.deptIncome, '部门收入'],
    [right.deptSpending, '部门支出'],
    [right.deptDebts, '部门应收应付'],
    [right.deptAdvances, '部门预收预付'],
    [right.deptGoods, '部门物品'],
    [right.deptReports, '部门报表'],
    [right.deptDetails, '部门详情'],
  ],
  发票管理: [
    [right.invoices, '发票管理'],
    [right.linkInvoices, '发票关联'],
  ],
  工资管理: [
    [right.salary, '工资管理'],
    [right.lockSalary, '工资表锁定'],
  ],
  工作周记: [
    [right.workLogs, '工作周记'],
    [right.allWorkLogs, '管辖权限'],
  ],
  系统管理: [
    [right.members, '账号角色'],
    [right.settings, '系统设置'],
    [right.partners, '对方单位'],
    [right.projectRecords, '项目信息'],
    [right.depts, '部门信息'],
    [right.employees, '人员信息'],
    [right.allData, '全部数据管理权限'],
  ],
} as const

/** Checks compare codes one by one: none includes another. */
export type RightCode = (typeof rightsByType)[keyof typeof rightsByType][number][0] | GoodsRight
