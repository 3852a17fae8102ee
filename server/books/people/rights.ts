import { goodsCode } from '@/utils/goodsRights'
import { goodsMenus } from '../config/defaults'
import { isOn, type Config } from '../config/documents'

export { goodsCodes } from '@/utils/goodsRights'

const goodsRights = ['物品管理', '查看流水', '入库登记', '修改入库记录', '删除入库记录', '出库领用登记', '修改领用记录', '删除领用记录']

const rightsOfMenu = (menu: number) => goodsRights.map((name, index) => [goodsCode(menu, index + 1), name] as const)

/** By type, in the order in which they are shown. */
const rightsByType = {
  首页: [
    ['1012', '账面总览'],
    ['1014', '账户类型余额'],
  ],
  报表: [
    ['1021', '日记账报表'],
    ['1022', '日记账报表（查阅）'],
    ['1023', '报表配置'],
  ],
  日记账: [
    ['3011', '日记账管理'],
    ['3012', '日记账查询'],
    ['301111', '记一笔、账户间转账'],
    ['301112', '修改日记账'],
    ['301113', '删除日记账'],
    ['3013', '对账'],
  ],
  应收账: [
    ['4011', '应收账管理'],
    ['4013', '应收账核销'],
  ],
  应付账: [
    ['4021', '应付账管理'],
    ['4023', '应付账核销'],
  ],
  预收预付: [
    ['6011', '读取挂账记录'],
    ['6013', '预收预付核销'],
  ],
  费用报销: [
    ['8561', '出纳付款'],
    ['8562', '查询统计'],
    ['8564', '直接交出纳付款'],
  ],
  审批与用款申请: [
    ['502100', '我的审批'],
    ['502103', '付款记账'],
    ['502105', '退回给申请人'],
  ],
  物品管理: rightsOfMenu(0),
  固定资产: [['5021', '固定资产管理']],
  客户管理: [['7011', '客户管理']],
  项目管理: [
    ['8011', '项目管理'],
    ['801301', '项目收入'],
    ['801302', '项目支出'],
    ['801303', '项目应收应付'],
    ['801304', '项目预收预付'],
    ['801306', '项目报表'],
    ['801305', '项目物品'],
  ],
  部门管理: [
    ['8032', '部门管辖分配'],
    ['803301', '部门收入'],
    ['803302', '部门支出'],
    ['803303', '部门应收应付'],
    ['803304', '部门预收预付'],
    ['803305', '部门物品'],
    ['803306', '部门报表'],
    ['803307', '部门详情'],
  ],
  发票管理: [
    ['8511', '发票管理'],
    ['8512', '发票关联'],
  ],
  工资管理: [
    ['8551', '工资管理'],
    ['8554', '工资表锁定'],
  ],
  工作周记: [
    ['8531', '工作周记'],
    ['8532', '管辖权限'],
  ],
  系统管理: [
    ['9011', '账号角色'],
    ['9021', '系统设置'],
    ['9023', '对方单位'],
    ['9025', '项目信息'],
    ['9027', '部门信息'],
    ['9029', '人员信息'],
    ['9901', '全部数据管理权限'],
  ],
} as const

/** Checks compare codes one by one: none includes another. */
export type RightCode = (typeof rightsByType)[keyof typeof rightsByType][number][0] | ReturnType<typeof goodsCode>

export interface Right {
  code: RightCode
  name: string
  type: string
}

type Group = readonly [type: string, rights: readonly (readonly [RightCode, string])[]]

/** What a company's roles can hold. Each further goods menu in use adds a type named after it. */
export function rightsFor(goods: Config<'ccc_goods_menu_jsons'>) {
  const furtherMenus = goodsMenus.slice(1).flatMap((menu): Group[] => {
    const { is_avalible, title } = goods[`menu_${menu}`] ?? {}
    return isOn(is_avalible) ? [[`${title}管理`, rightsOfMenu(menu)]] : []
  })
  const groups = Object.entries(rightsByType).flatMap((group): Group[] => (group[0] === '物品管理' ? [group, ...furtherMenus] : [group]))
  return {
    rightTypes: [...new Set(groups.map(([type]) => type))],
    rights: groups.flatMap(([type, rights]) => rights.map(([code, name]): Right => ({ code, name, type }))),
  }
}
