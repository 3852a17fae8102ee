/*
 * Creates, changes and removes goods documents with their lines. Each of these calls takeBooksTurn
 * before it reads or writes anything else, and ends by giving countGoodsMoved the lines as they
 * were and as they are. Creating and changing share completed, which checks the input and works
 * out what is stored, and writeLines, which brings the lines into the table.
 */
import { and, eq, getTableColumns, inArray, max, sql } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { InOrOut } from '@/api/goods'
import { total } from '@/utils/decimals'
import { goodsCodes } from '@/utils/goodsRights'
import { goodsInoutDetail, goodsInoutMain } from '../../db/goods'
import { partnerLinkman } from '../../db/partners'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { needReferences } from '../masterData/references'
import { searchText } from '../records/searchText'
import { takeBooksTurn } from '../records/turn'
import { needUnchanged } from '../records/unchanged'
import { goodsInoutScope } from './held'
import { itemsOfLines, storedLine, summaryOf, type GoodsLineFields } from './lines'
import { countGoodsMoved } from './moved'

/** Documents by which goods come into a menu's stock and are handed out. */

type Main = typeof goodsInoutMain.$inferInsert
type Line = typeof goodsInoutDetail.$inferSelect

/**
 * What a caller may set. The fields left out are worked out here, given by the database or fixed
 * when the document is created.
 */
export type InoutFields = Omit<
  Main,
  | 'mainId'
  | 'companyId'
  | 'goodsMenu'
  | 'inOrOut'
  | 'mainCode'
  | 'mainSl'
  | 'mainJe'
  | 'detailMsg'
  | 'searchText'
  | 'createUserId'
  | 'createTime'
  | 'lastupdateUserId'
  | 'lastupdateTime'
>

/**
 * Checks no rights: callers first hold the document through its scope.
 */
const linesOf = (member: Member, mainId: number) =>
  member.tx.select().from(goodsInoutDetail).where(eq(goodsInoutDetail.mainId, mainId)).orderBy(goodsInoutDetail.inoutId)

/** Documents are counted for each menu and direction. */
export async function nextGoodsInoutCode({ tx, company }: Member, menu: number, inOrOut: InOrOut, step = 1) {
  const { companyId, goodsMenu, inOrOut: side, mainCode } = goodsInoutMain
  const [{ last }] = await tx
    .select({ last: max(mainCode) })
    .from(goodsInoutMain)
    .where(and(eq(companyId, company.companyId), eq(goodsMenu, menu), eq(side, inOrOut)))
  // The first document gets the number step, and 41 is followed by 41 + step. As the highest
  // number counts, gaps in between are not filled, but the number of a removed last document is
  // given again. Two callers at once could read the same last number, so creation asks for it
  // after takeBooksTurn.
  return (last ?? 0) + step
}

async function needContact({ tx }: Member, { sendgoodsLinkmanId, dmPartnerId }: InoutFields) {
  if (!sendgoodsLinkmanId) return
  // It is not enough that the contact exists: it must belong to the partner of this very document.
  const isTheirs = and(eq(partnerLinkman.dmPartnerLinkmanId, sendgoodsLinkmanId), eq(partnerLinkman.dmPartnerId, dmPartnerId ?? 0))
  if (!(await tx.$count(partnerLinkman, isTheirs))) refuse('所选的联系人不存在，请重新选择')
}

/** The document and its lines as they are stored. All sums are worked out here. */
async function completed(
  member: Member,
  menu: number,
  inOrOut: InOrOut,
  fields: InoutFields,
  lines: GoodsLineFields[],
  before: Line[] = [],
) {
  if (lines.length === 0) refuse('至少需要选择一个物品')
  const old = new Map(before.map((line) => [line.inoutId, line]))
  const kept = lines.flatMap((line) => line.inoutId || [])
  if (kept.some((inoutId) => !old.has(inoutId)) || new Set(kept).size < kept.length) refuse('明细已被他人修改，请刷新后再试')
  await needReferences(member.tx, member.company.companyId, [fields])
  await needContact(member, fields)

  const items = await itemsOfLines(member, menu, inOrOut, lines)
  // Lines and items are matched by position, so itemsOfLines has to answer in the order of the
  // lines, one item for each.
  const stored = lines.map((line, index) => storedLine(line, items[index], old.get(line.inoutId ?? 0)))
  const described = stored.flatMap((line) => [line.goodsName, line.goodsSpec, line.inoutZy])
  const head = {
    ...fields,
    inOrOut,
    mainSl: total(stored.map(({ inoutSl }) => inoutSl)).toFixed(4),
    mainJe: total(stored.map(({ goodsJe }) => goodsJe)).toFixed(2),
    detailMsg: summaryOf(stored),
    searchText: searchText(fields.mainPics, fields.inoutZy, ...new Set(described)),
    lastupdateUserId: member.userId,
    lastupdateTime: new Date(),
  }
  return { head, stored }
}

/** Lines that are named stay the same records; those that no longer are go. */
async function writeLines(
  member: Member,
  main: typeof goodsInoutMain.$inferSelect,
  stored: ReturnType<typeof storedLine>[],
  before: Line[] = [],
) {
  const { tx } = member
  const { mainId, inOrOut, inoutRq, goodsMenu } = main
  // With 7 and 8 before, and 7 and a new line now, 8 is deleted, 7 updated and the new one
  // inserted.
  const gone = before.filter((line) => !stored.some(({ inoutId }) => inoutId === line.inoutId)).map(({ inoutId }) => inoutId)
  if (gone.length) await tx.delete(goodsInoutDetail).where(inArray(goodsInoutDetail.inoutId, gone))
  // An update leaves the key and mainId alone and overwrites every other column with the value of
  // the proposed row. A column that stored does not fill would thus fall back to its default. The
  // SQL names are derived from the keys, so a column named otherwise would break the statement.
  const { inoutId, mainId: _, ...changes } = getTableColumns(goodsInoutDetail)
  const come = await tx
    .insert(goodsInoutDetail)
    .values(stored.map((line) => ({ ...line, mainId, inOrOut, inoutRq })))
    .onConflictDoUpdate({
      target: inoutId,
      set: Object.fromEntries(Object.keys(changes).map((key) => [key, sql`excluded.${sql.identifier(toSnakeCase(key))}`])),
    })
    .returning()
  await countGoodsMoved(member, goodsMenu, before, come)
}

export async function createGoodsInout(member: Member, menu: number, inOrOut: InOrOut, fields: InoutFields, lines: GoodsLineFields[]) {
  await takeBooksTurn(member)
  const { head, stored } = await completed(member, menu, inOrOut, fields, lines)
  const made = { companyId: member.company.companyId, goodsMenu: menu, createUserId: member.userId }
  const mainCode = await nextGoodsInoutCode(member, menu, inOrOut)
  const [main] = await member.tx
    .insert(goodsInoutMain)
    .values({ ...head, ...made, mainCode })
    .returning()
  // Comes after the insert, for the lines need the mainId that it returns.
  await writeLines(member, main, stored)
  return main.mainId
}

export async function changeGoodsInout(
  member: Member,
  id: number,
  menu: number,
  inOrOut: InOrOut,
  fields: InoutFields,
  lines: GoodsLineFields[],
) {
  await takeBooksTurn(member)
  const found = await goodsInoutScope(menu).holdForChange(member, id)
  // Numbers are counted for each direction, so a document that changed sides could bring along a
  // number already taken there.
  if (found.inOrOut !== inOrOut) refuse('入库与领用不能互换')
  needUnchanged(member, found)
  // Read before anything is written: these lines tell which ids may be named, which lines go, and
  // what countGoodsMoved has to compare with.
  const before = await linesOf(member, id)
  const { head, stored } = await completed(member, menu, inOrOut, fields, lines, before)
  // The head has no mainCode, creator or creation time, so these stay as they were.
  const [main] = await member.tx.update(goodsInoutMain).set(head).where(eq(goodsInoutMain.mainId, id)).returning()
  await writeLines(member, main, stored, before)
}

export async function removeGoodsInout(member: Member, menu: number, id: number) {
  await takeBooksTurn(member)
  const found = await goodsInoutScope(menu).holdForChange(member, id)
  needUnchanged(member, found)
  const { inOrOut } = found
  // Which right is needed depends on the direction, and that is known only once the stored
  // document has been read.
  member.company.need(...goodsCodes(menu, 1, inOrOut === 1 ? 5 : 8))
  // Must be read before the document is deleted, while its lines can still be found; the empty
  // list below says that nothing takes their place.
  const gone = await linesOf(member, id)
  await member.tx.delete(goodsInoutMain).where(eq(goodsInoutMain.mainId, id))
  await countGoodsMoved(member, menu, gone, [])
}
