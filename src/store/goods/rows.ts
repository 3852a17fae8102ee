/*
 * Turns goods records from the API into rows for lists: each row is the record itself plus names
 * looked up by id, and a flag for whether the user may edit it. The names come from the company
 * store as it is at the time of the call, so its lists have to be loaded before rows are made.
 * Worth and quantity texts follow the menu's section. `flowTotals` works on plain records and
 * needs no store.
 */
import type { GoodsFlowRow, GoodsInoutMain, GoodsItem, GoodsSection } from '@/api/goods'
import { decimalAdd } from '@/utils/decimals'
import { goodsWorth, quantityText } from './section'
import { isOperable } from '../kit/dataScope'
import { useCompanyStore } from '../masterData/company'

type Id = number | null

/**
 * The store is fetched inside the function, because Pinia has to be active before a store can be
 * used; at module level this would run on import.
 */
function names(dmPartnerId: Id, dmProjectId: Id, dmDeptId: Id, employeeId: Id) {
  const { getDmPartnerName, getDmProjectName, getDmDeptName, getDmEmployeeName } = useCompanyStore()
  return {
    dmPartnerName: getDmPartnerName(dmPartnerId),
    dmProjectName: getDmProjectName(dmProjectId),
    dmDeptName: getDmDeptName(dmDeptId),
    employeeName: getDmEmployeeName(employeeId),
  }
}

/** Who wrote it, who changed it, and whether the user may. */
function authors(createUserid: number, updateUserid: number, section: GoodsSection) {
  const { getUserNameShow } = useCompanyStore()
  // `edit_self` goes through `Number` first, since the text "0" would be true as a Boolean: "0"
  // and "" give false, "1" gives true.
  return {
    createUserName: getUserNameShow(createUserid),
    updateUserName: getUserNameShow(updateUserid),
    extOperable: isOperable(createUserid, Boolean(Number(section.edit_self)), false),
  }
}

/**
 * Empty for a category that the store doesn't hold, so a row can still be shown.
 */
const categoryName = (goodsType: number) => useCompanyStore().dmGoodsType.get(goodsType)?._label ?? ''

/** An item with the names of those who had it last. */
export const itemRow = (item: GoodsItem, section: GoodsSection) => ({
  ...item,
  ...names(item.lastOutDmPartnerId, item.lastOutDmProjectId, item.lastOutDmDeptId, item.lastOutEmployeeId),
  ...authors(item.createUserid, item.lastupdateUserId ?? item.lastupdate_userId, section),
  total: goodsWorth(item, section),
  extGoodsSlye: quantityText(item.goodsSlye, section),
  extGoodsTypeName: categoryName(item.goodsType),
  lastupdateTime: item.lastupdate_time,
})
export type GoodsItemRow = ReturnType<typeof itemRow>

/** `goodsName`: of a line, where these are listed one by one. */
export const flowRow = (row: GoodsInoutMain & { goodsName?: string }, section: GoodsSection) => ({
  ...row,
  ...names(row.dmPartnerId, row.dmProjectId, row.dmDeptId, row.employeeId),
  ...authors(row.createUserid, row.lastupdateUserId ?? row.lastupdateUserid, section),
})
export type GoodsInoutRow = ReturnType<typeof flowRow>

/**
 * The categories are read from the nested `goods4show`, not from the row itself. The names of
 * partner, project, department and employee are not looked up here.
 */
export const externalRow = (row: GoodsFlowRow, section: GoodsSection) => ({
  ...row,
  ...authors(row.createUserid, row.lastupdate_userId, section),
  lastupdateTime: row.lastupdate_time,
  extGoodsTypeName: categoryName(row.goods4show.goodsType),
  parentGoodsTypeName: categoryName(row.goods4show.parentGoodsType),
})
export type ExternalGoodsRow = ReturnType<typeof externalRow>

/** What came in and what went out, over these rows. */
export function flowTotals(rows: readonly Pick<GoodsInoutMain, 'inOrOut' | 'mainSl' | 'mainJe'>[]) {
  // A missing figure counts as 0, and a row with neither 1 nor -1 as its direction is in no sum.
  // `decimalAdd` keeps 0.1 and 0.2 at 0.3, where plain addition gives 0.30000000000000004.
  const sum = (direction: 1 | -1, key: 'mainSl' | 'mainJe') =>
    decimalAdd(...rows.filter(({ inOrOut }) => inOrOut === direction).map((row) => row[key] ?? 0))
  // What went out is summed as stored, without a change of sign: rows of 5 in and 2 out give 5 and
  // 2, not a balance of 3.
  return {
    totalGoodsInNum: sum(1, 'mainSl'),
    totalGoodsOutNum: sum(-1, 'mainSl'),
    totalGoodsInJe: sum(1, 'mainJe'),
    totalGoodsOutJe: sum(-1, 'mainJe'),
  }
}
