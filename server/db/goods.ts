import { date, index, integer, pgTable, smallint, text, unique } from 'drizzle-orm/pg-core'
import type { InOrOut } from '@/api/goods'
import { authorship, money, ownId, quantity, words } from './columns'
import { goodsType, moneyRate } from './masterData'
import { partnerLinkman } from './partners'
import { companyId, dmDeptId, dmPartnerId, dmProjectId, employeeId, whereSet } from './references'

/**
 * The simple keeping of goods in menus. These tables are written by `books/goods` alone: a document, the balances of its items
 * and the months that it outdates together.
 */

const goodsMenu = () => smallint().notNull()
const category = () => integer().references(() => goodsType.goodsType)

/** What came in (1) or was handed out (-1) in one go. */
export const goodsInoutMain = pgTable(
  'goods_inout_main',
  {
    mainId: ownId(),
    companyId: companyId(),
    goodsMenu: goodsMenu(),
    inOrOut: smallint().$type<InOrOut>().notNull(),
    /** Counted for each menu and direction. */
    mainCode: integer().notNull(),
    inoutRq: date().notNull(),
    inoutZy: words(),
    /** What its lines add up to, before a discount. */
    mainSl: quantity().notNull(),
    mainJe: money().notNull(),
    mainYhje: money(),
    mainYsje: money(),
    dmPartnerId: dmPartnerId(),
    dmProjectId: dmProjectId(),
    dmDeptId: dmDeptId(),
    employeeId: employeeId(),
    dmMoneyRateId: integer().references(() => moneyRate.dmMoneyRateId),
    sendgoodsStatus: smallint(),
    sendgoodsIsShowJe: text().$type<'0' | '1' | '2'>().notNull().default('2'),
    sendgoodsLinkmanId: integer().references(() => partnerLinkman.dmPartnerLinkmanId, { onDelete: 'set null' }),
    sendgoodsLinkmanName: words(),
    sendgoodsLinkmanTel: words(),
    sendgoodsLinkmanAddress: words(),
    mainPics: words(),
    /** Its items with their quantities. */
    detailMsg: words(),
    /** In small letters, what a keyword is looked for in: remarks, names and models of the items. */
    searchText: words(),
    ...authorship(),
  },
  (t) => [
    index().on(t.companyId, t.goodsMenu, t.inoutRq, t.mainId),
    index('goods_inout_code_index').on(t.companyId, t.goodsMenu, t.inOrOut, t.mainCode),
    ...[t.dmPartnerId, t.dmProjectId, t.dmDeptId, t.employeeId, t.sendgoodsLinkmanId].map(whereSet),
  ],
)

export const goodsItem = pgTable(
  'goods_item',
  {
    goodsId: ownId(),
    companyId: companyId(),
    goodsMenu: goodsMenu(),
    goodsName: text().notNull(),
    goodsType: category(),
    goodsSpec: words(),
    goodsCgdj: quantity(),
    goodsXsdj: quantity(),
    goodsJldw: words(),
    /** What its documents leave. */
    goodsSlye: quantity().notNull().default('0'),
    goodsSlyeAlert: quantity(),
    goodsBzu: words(),
    goodsPics: words(),
    orderby: integer().notNull(),
    isAvalible: smallint().notNull().default(1),
    firstSpell: words(),
    /** The document by which it was handed out last. */
    lastOutMainId: integer().references(() => goodsInoutMain.mainId, { onDelete: 'set null' }),
    ...authorship(),
  },
  (t) => [index().on(t.companyId, t.goodsMenu, t.orderby, t.goodsId), whereSet(t.goodsType), whereSet(t.lastOutMainId)],
)

export const goodsInoutDetail = pgTable(
  'goods_inout_detail',
  {
    inoutId: ownId(),
    mainId: integer()
      .notNull()
      .references(() => goodsInoutMain.mainId, { onDelete: 'cascade' }),
    goodsId: integer()
      .notNull()
      .references(() => goodsItem.goodsId),
    /** As in the document: an item's history is read from its lines alone. */
    inOrOut: smallint().$type<InOrOut>().notNull(),
    inoutRq: date().notNull(),
    /** As the item was when the line was written. */
    goodsName: words(),
    goodsSpec: words(),
    goodsType: category(),
    goodsJldw: words(),
    goodsCgdj: quantity(),
    goodsXsdj: quantity(),
    goodsSlye: quantity().notNull().default('0'),
    inoutSl: quantity().notNull(),
    goodsJe: money().notNull(),
    inoutZy: words(),
  },
  (t) => [index().on(t.mainId), index().on(t.goodsId, t.inoutRq, t.mainId), whereSet(t.goodsType)],
)

/** Months for which a report was built. Its figures are read from the documents. */
export const goodsReportMonth = pgTable(
  'goods_report_month',
  {
    reportId: ownId(),
    companyId: companyId(),
    goodsMenu: goodsMenu(),
    /** "2026-01" */
    yyyyMm: text().notNull(),
    /** 1: something has changed since. */
    isneedRebuild: smallint().notNull().default(0),
  },
  (t) => [unique().on(t.companyId, t.goodsMenu, t.yyyyMm)],
)
