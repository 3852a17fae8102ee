/*
 * Reads goods documents and shapes them for the app. Two queries feed the rows: selectMains gives
 * one for each document, selectLines one for each line with its document and item. Neither limits
 * what the member may see; the exported readers add the readable condition of goodsInoutScope, or
 * first fetch the document through it. The rows then pass through mainRow, lineRow or the
 * functions built on them.
 */
import { and, asc, desc, eq, type SQL } from 'drizzle-orm'
import type { GoodsFlowRow, GoodsInoutLine, GoodsInoutMain, OwnedGoodsInout } from '@/api/goods'
import { orNone } from '../../db/columns'
import { goodsInoutDetail, goodsInoutMain, goodsItem } from '../../db/goods'
import { employee, goodsType } from '../../db/masterData'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { timeText } from '../../time'
import { referencedNames } from '../masterData/references'
import { goodsInoutScope } from './held'
import { itemRow } from './itemRows'
import { summaryOf } from './lines'

/** Documents and their lines as the app gets them. */

const numberOrNone = (value: string | null) => (value === null ? null : Number(value))

/**
 * Sums are stored as text to keep their decimals, hence Number. References that are not set become
 * 0, while mainYhje and mainYsje keep null apart from 0. Some values stand under several
 * spellings, such as lastupdateUserId and lastupdate_userId, which must stay in step.
 */
const mainRow = ({ main, employeeName }: { main: typeof goodsInoutMain.$inferSelect; employeeName: string | null }): GoodsInoutMain => ({
  mainId: main.mainId,
  companyId: main.companyId,
  goodsMenu: main.goodsMenu,
  mainCode: String(main.mainCode),
  inOrOut: main.inOrOut,
  nodbInOrOutTitle: main.inOrOut === 1 ? '入库' : '领用',
  inoutRq: main.inoutRq,
  inoutZy: main.inoutZy,
  mainSl: Number(main.mainSl),
  mainJe: Number(main.mainJe),
  mainYhje: numberOrNone(main.mainYhje),
  mainYsje: numberOrNone(main.mainYsje),
  dmPartnerId: main.dmPartnerId ?? 0,
  dmProjectId: main.dmProjectId ?? 0,
  dmDeptId: main.dmDeptId ?? 0,
  employeeId: main.employeeId ?? 0,
  employeeName: employeeName ?? '',
  dmMoneyRateId: main.dmMoneyRateId ?? 0,
  sendgoodsStatus: main.sendgoodsStatus,
  sendgoodsIsShowJe: main.sendgoodsIsShowJe,
  sendgoodsLinkmanId: main.sendgoodsLinkmanId,
  sendgoodsLinkmanName: main.sendgoodsLinkmanName,
  sendgoodsLinkmanTel: main.sendgoodsLinkmanTel,
  sendgoodsLinkmanAddress: main.sendgoodsLinkmanAddress,
  mainPics: main.mainPics,
  detailMsg: main.detailMsg,
  isAvalible: 1,
  createUserid: main.createUserId,
  createTime: timeText(main.createTime),
  lastupdateUserId: main.lastupdateUserId,
  lastupdateUserid: main.lastupdateUserId,
  lastupdate_userId: main.lastupdateUserId,
  lastupdate_time: timeText(main.lastupdateTime),
  lastupdateTime: timeText(main.lastupdateTime),
})

/**
 * The left join keeps documents without an employee; their employeeName is null here and becomes
 * an empty text in mainRow.
 */
const selectMains = ({ tx }: Member, where: SQL | undefined) =>
  tx
    .select({ main: goodsInoutMain, employeeName: employee.employeeName })
    .from(goodsInoutMain)
    .leftJoin(employee, eq(employee.employeeId, goodsInoutMain.employeeId))
    .where(where)

/** Lines with their documents and items. */
const selectLines = ({ tx }: Member, where: SQL | undefined) =>
  tx
    .select({
      line: goodsInoutDetail,
      main: goodsInoutMain,
      employeeName: employee.employeeName,
      item: goodsItem,
      parentGoodsType: orNone(goodsType.parentGoodsType),
      goodsTypeName: goodsType.goodsTypeName,
    })
    .from(goodsInoutDetail)
    .innerJoin(goodsInoutMain, eq(goodsInoutMain.mainId, goodsInoutDetail.mainId))
    .innerJoin(goodsItem, eq(goodsItem.goodsId, goodsInoutDetail.goodsId))
    .leftJoin(employee, eq(employee.employeeId, goodsInoutMain.employeeId))
    .leftJoin(goodsType, eq(goodsType.goodsType, goodsItem.goodsType))
    .where(where)

/**
 * Follows the query, so that the functions below are checked against whatever selectLines selects.
 */
type Line = Awaited<ReturnType<typeof selectLines>>[number]

/**
 * The line has a name, model and type of its own, while goods4show and goodsType4show are read
 * from the item. The quantity goes to one of two columns by direction: 5 coming in give inoutSljf
 * 5 and inoutSldf 0, 5 handed out give 0 and 5.
 */
const lineRow = ({ line, item, parentGoodsType, goodsTypeName }: Line): GoodsInoutLine => ({
  inoutId: line.inoutId,
  mainId: line.mainId,
  goodsId: line.goodsId,
  goodsName: line.goodsName,
  goodsSpec: line.goodsSpec,
  goodsType: line.goodsType ?? 0,
  goodsJldw: line.goodsJldw,
  goodsCgdj: Number(line.goodsCgdj),
  goodsXsdj: Number(line.goodsXsdj),
  goodsSlye: Number(line.goodsSlye),
  inoutSl: Number(line.inoutSl),
  goodsJe: Number(line.goodsJe),
  inoutZy: line.inoutZy,
  inoutSljf: line.inOrOut === 1 ? Number(line.inoutSl) : 0,
  inoutSldf: line.inOrOut === 1 ? 0 : Number(line.inoutSl),
  goods4show: itemRow(item, parentGoodsType, null),
  goodsType4show: item.goodsType ? { goodsType: item.goodsType, goodsTypeName: goodsTypeName ?? '', parentGoodsType } : null,
})

/**
 * Many documents can share a day; mainId gives them a fixed order, without which pages could
 * overlap.
 */
const newestFirst = [desc(goodsInoutMain.inoutRq), desc(goodsInoutMain.mainId)]

/**
 * The caller's condition can only narrow what is readable. If it is undefined, the member gets
 * everything of the menu that the scope allows.
 */
export async function goodsInoutPage(member: Member, menu: number, where: SQL | undefined, asked: Page) {
  const { readable } = await goodsInoutScope(menu).of(member)
  const { data, ...more } = await pageOf(selectMains(member, and(readable, where)).orderBy(...newestFirst), asked)
  return { data: data.map(mainRow), ...more }
}

/** With the names of what they belong to, as a project or department lists them. */
export async function namedGoodsInouts({ tx }: Member, found: GoodsInoutMain[]): Promise<OwnedGoodsInout[]> {
  // Asked once for the whole list, not for each document. No rights are checked here, so the
  // documents passed in must already be ones the member may see.
  const nameOf = await referencedNames(tx, found)
  return found.map((inout) => ({
    ...inout,
    goodsPics: inout.mainPics,
    dmPartnerName: nameOf('dmPartnerId', inout.dmPartnerId),
    dmProjectName: nameOf('dmProjectId', inout.dmProjectId),
    dmDeptName: nameOf('dmDeptId', inout.dmDeptId),
  }))
}

/** A document as if it had but this line: its quantity, its amount, its remark. */
export function asDocument(row: Line): GoodsInoutMain {
  // With lines of 2 for 10.00 and 3 for 30.00, the second gives mainSl 3 and mainJe 30, not 5 and
  // 40. The other amounts, mainYhje and mainYsje, stay those of the whole document, so they must
  // not be added up over its rows.
  const { line } = row
  const main = mainRow(row)
  const own = { mainSl: Number(line.inoutSl), mainJe: Number(line.goodsJe), detailMsg: summaryOf([line]) }
  return { ...main, ...own, inoutZy: line.inoutZy || main.inoutZy }
}

/**
 * Both spreads have an inoutZy, and the later one wins: a line without a remark shows that of its
 * document. The sums of the whole document remain in goodsInOutMain.
 */
export const asFlow = (row: Line): GoodsFlowRow => ({ ...lineRow(row), ...asDocument(row), goodsInOutMain: mainRow(row) })

/** A row for each line, as one of the functions above shows it. */
export async function linePage<Row>(member: Member, menu: number, where: SQL | undefined, asked: Page, shown: (row: Line) => Row) {
  const { readable } = await goodsInoutScope(menu).of(member)
  // Lines of one document share its day and mainId, so inoutId has to settle their order;
  // otherwise a page that ends within a document could repeat or skip lines.
  const query = selectLines(member, and(readable, where)).orderBy(...newestFirst, asc(goodsInoutDetail.inoutId))
  const { data, ...more } = await pageOf(query, asked)
  return { data: data.map(shown), ...more }
}

export async function goodsInoutRow(member: Member, menu: number, mainId: number) {
  const scope = goodsInoutScope(menu)
  const { readable } = await scope.of(member)
  const [found] = await selectMains(member, and(readable, eq(goodsInoutMain.mainId, mainId)))
  // A document that does not exist and one the member may not read end in the same refusal.
  return found ? mainRow(found) : scope.refuseUnknown()
}

export async function goodsInoutWithLines(member: Member, menu: number, mainId: number) {
  // Has to come first: it refuses documents the member may not read, whereas the query of the
  // lines goes by mainId alone.
  const inoutMain = await goodsInoutRow(member, menu, mainId)
  const lines = await selectLines(member, eq(goodsInoutDetail.mainId, mainId)).orderBy(asc(goodsInoutDetail.inoutId))
  return { inoutMain, inoutList: lines.map(lineRow) }
}
