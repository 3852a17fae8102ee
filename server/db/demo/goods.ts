/*
 * Fills the store of the demonstration company with two menus of goods, twenty weeks of movements
 * and two monthly reports for each menu. Nearly everything is tied together by position: a menu is
 * an index into goodsMenus, and the ids of items and categories are computed from where a row
 * stands, so a row inserted in the middle shifts the ids after it. The items have to be there
 * before the movements, and the movements before the reports, which is the order of goodsSteps.
 * All movements go through write, and the last step sets their timestamps back to their own days.
 */
import dayjs from 'dayjs'
import { eq, sql } from 'drizzle-orm'
import { saveDocument } from '../../books/config/documents'
import { createGoodsInout, type InoutFields } from '../../books/goods/inouts'
import { buildMonth } from '../../books/goods/reports'
import { demoUserId } from '../../books/people/users'
import type { Member } from '../../http/access'
import { timeZone } from '../../time'
import { goodsInoutMain, goodsItem } from '../goods'
import { goodsType } from '../masterData'
import type { Db } from '../db'
import { partnerLinkman } from '../partners'
import { numbered } from './masterData'
import { planter } from './planter'

/** What the company uses up itself, and the tools that it lends out. Ids of partners and others are those of `masterData`. */

type Thing = [
  name: string,
  spec: string,
  unit: string,
  cost: number,
  price: number,
  alert: number,
  /** What there was half a year ago, what is bought every four weeks, and what somebody takes at a time. */
  start: number,
  bought: number,
  taken: number,
  category?: string,
]

const supplies: Thing[] = [
  ['复印纸', 'A4-70克', '包', 21.5, 24, 10, 40, 20, 16],
  ['签字笔', '黑色', '支', 1.2, 1.5, 30, 60, 40, 30],
  ['便利贴', '76x76', '本', 2.8, 3.5, 10, 20, 10, 9],
  ['文件夹', 'A4双夹', '个', 4.5, 6, 10, 24, 12, 11],
  ['订书钉', '24/6', '盒', 1.6, 2, 3, 14, 4, 4],
  ['封箱胶带', '宽6厘米', '卷', 3.9, 5, 12, 36, 24, 20],
  ['气泡膜', '宽50厘米', '卷', 26, 32, 2, 6, 2, 2],
  ['电池', '5号', '节', 1.9, 2.5, 12, 24, 12, 10],
  ['抽纸', '3层', '提', 12.8, 15, 6, 15, 8, 7],
  ['洗手液', '500毫升', '瓶', 9.9, 12, 4, 10, 4, 4],
  ['垃圾袋', '45x50', '卷', 5.5, 7, 8, 28, 10, 9],
  ['纸杯', '250毫升', '条', 6.8, 8.5, 6, 18, 8, 7],
  ['咖啡豆', '深烘', '千克', 68, 80, 2, 6, 2.5, 2],
  ['桶装水', '18升', '桶', 12, 15, 5, 16, 16, 14],
  ['墨盒', '黑色', '个', 89, 110, 1, 7, 2, 2],
  ['传真纸', '', '卷', 8, 10, 0, 6, 0, 0],
]

/** With the one above each. */
const categories = [
  ['工具'],
  ['劳保用品'],
  ['耗材'],
  ['手动工具', '工具'],
  ['电动工具', '工具'],
  ['手部防护', '劳保用品'],
  ['工作服', '劳保用品'],
]
/**
 * The id is the position in categories plus one: '手动工具' is fourth and gets 4, its parent '工具' gets
 * 1. With no name, or an unknown one, findIndex gives -1, the sum is 0 and the result is null.
 * This relies on numbered giving the inserted rows the same ids.
 */
const categoryId = (name?: string) => categories.findIndex(([category]) => category === name) + 1 || null

const tools: Thing[] = [
  ['螺丝刀套装', '32件', '套', 58, 70, 1, 6, 0, 1, '手动工具'],
  ['卷尺', '5米', '个', 12, 15, 2, 9, 1, 1, '手动工具'],
  ['美工刀', '大号', '把', 8.5, 10, 4, 12, 2, 3, '手动工具'],
  ['手电钻', '12V', '台', 269, 300, 0, 4, 0, 1, '电动工具'],
  ['热风枪', '2000W', '台', 128, 150, 1, 4, 0, 1, '电动工具'],
  ['棉线手套', '', '双', 1.8, 2.5, 40, 60, 30, 50, '手部防护'],
  ['丁腈手套', 'L-100只', '盒', 36, 42, 2, 6, 2, 3, '手部防护'],
  ['反光背心', '均码', '件', 15, 20, 4, 12, 2, 2, '工作服'],
  ['防砸鞋', '42码', '双', 96, 110, 2, 5, 1, 1, '工作服'],
  ['美工刀片', '10片', '盒', 4.2, 5, 6, 12, 5, 8, '耗材'],
  ['扎带', '4x200', '包', 6.5, 8, 5, 10, 4, 7, '耗材'],
  ['工具箱', '', '个', 75, 90, 0, 3, 0, 0],
]

/**
 * The index in this list is the menu number used below, also in suppliers and in the keys of
 * sections.
 */
const goodsMenus = [supplies, tools]

const sections = {
  menu_0: { goods_lastout_dmcols: '00011', jldw: '个,件,套,盒,台,瓶,斤,千克,米,升,包,支,本,卷,节,提,条,桶', notice_inc_pay: '10' },
  menu_1: {
    title: '工具',
    is_avalible: 1,
    goods_type_valid: 1,
    jldw: '个,件,套,盒,台,把,双,包',
    create_or_update_goods_when_in: '1',
    dmcols: '1111',
    goods_lastout_dmcols: '00111',
    inout_list_style: 'detail',
    sl_point_len: '0',
  },
}

async function plantItems(tx: Db, companyId: number) {
  await saveDocument(tx, companyId, demoUserId, 'ccc_goods_menu_jsons', JSON.stringify(sections))
  const types = categories.map(([goodsTypeName, above]) => ({ goodsMenu: 1, goodsTypeName, parentGoodsType: categoryId(above) }))
  await tx.insert(goodsType).values(await numbered(types, 'goodsType', ({ goodsTypeName }) => goodsTypeName))
  // The first row of a menu gets the highest orderby: 16 for the first of the supplies, 1 for the
  // last. An alert of 0 is stored as null.
  const rows = goodsMenus.flatMap((things, goodsMenu) =>
    things.map(([goodsName, goodsSpec, goodsJldw, cost, price, alert, , , , category], index) => ({
      goodsMenu,
      goodsName,
      goodsSpec,
      goodsJldw,
      goodsType: categoryId(category),
      orderby: things.length - index,
      goodsCgdj: String(cost),
      goodsXsdj: String(price),
      goodsSlyeAlert: alert ? String(alert) : null,
      isAvalible: goodsName === '传真纸' ? 0 : 1,
    })),
  )
  await tx.insert(goodsItem).values(await numbered(rows, 'goodsId', ({ goodsName }) => goodsName))
}

/**
 * Both menus are numbered in one run, in the order in which plantItems inserts them. The supplies
 * take 1 to 16, so the tool at index 3 is 3 + 1 + 16 = 20.
 */
const itemId = (menu: number, index: number) => index + 1 + (menu ? supplies.length : 0)

/** Who works in which department, and who fetches things for a project now and then. */
const takers = [
  { dmDeptId: 5, employeeId: 10 },
  { dmDeptId: 3, employeeId: 4, dmProjectId: 7 },
  { dmDeptId: 2, employeeId: 3 },
  { dmDeptId: 5, employeeId: 12, dmProjectId: 6 },
  { dmDeptId: 4, employeeId: 8 },
  { dmDeptId: 3, employeeId: 6 },
  { dmDeptId: 1, employeeId: 1 },
]
const suppliers = [
  [17, 18],
  [26, 27],
]

/**
 * The opening count lies 20 * 7 + 5 = 145 days back, the first weekly date 135 days and the last
 * one 2 days.
 */
const weeks = 20
const dayAgo = (days: number) => dayjs().subtract(days, 'day').format('YYYY-MM-DD')

/**
 * Writes one movement of a menu, in with 1 or out with -1. The amounts function is asked about
 * every item of the menu, and an item with 0 is left out, so callers pass a rule instead of a list
 * of items.
 */
const write = (member: Member, menu: number, inOrOut: 1 | -1, fields: InoutFields, amounts: (index: number, thing: Thing) => number) =>
  createGoodsInout(
    member,
    menu,
    inOrOut,
    fields,
    goodsMenus[menu].flatMap((thing, index) => {
      const sl = amounts(index, thing)
      const [, , , cost, price] = thing
      const prices = { goodsCgdj: String(cost), goodsXsdj: String(price) }
      return sl ? [{ goodsId: itemId(menu, index), goodsName: '', ...prices, inoutSl: String(sl), inoutZy: '' }] : []
    }),
  )

async function plantMovements(tx: Db, companyId: number, menu: number) {
  const member = planter(tx, companyId)
  const [first, second] = suppliers[menu]
  await write(member, menu, 1, { inoutRq: dayAgo(weeks * 7 + 5), inoutZy: '期初盘点', employeeId: 10 }, (_, [, , , , , , start]) => start)
  // Counts down from the oldest week to the newest, and buys before it hands out, so a purchase is
  // in stock for what is taken on the same day.
  for (let week = weeks; week > 0; week--) {
    const inoutRq = dayAgo(week * 7 - 5)
    // Restocks in weeks 20, 16, 12, 8 and 4. The second supplier gets the weeks that divide by 8,
    // the first one 20, 12 and 4.
    if (week % 4 === 0) {
      const purchase = { inoutRq, inoutZy: '每月补货', employeeId: 8, dmPartnerId: week % 8 ? first : second }
      await write(member, menu, 1, purchase, (_, [, , , , , , , bought]) => bought)
    }
    // Adding the menu gives the two menus different takers in the same week: in week 20 index 6
    // for the supplies and index 0 for the tools.
    const taker = takers[(week + menu) % takers.length]
    // An item is due every third week, staggered by its index: in week 18 those at 0, 3, 6 and so
    // on. Tools also need an even week, so each of them is due every sixth week.
    const takes = (index: number) => (week + index) % 3 === 0 && (menu === 0 || week % 2 === 0)
    // Tools have nothing due in odd weeks, and goods whose taken amount (index 8) is 0 don't
    // count. Without this check write would be called for a movement with no items.
    const isTaken = goodsMenus[menu].some((thing, index) => takes(index) && thing[8])
    if (isTaken) await write(member, menu, -1, { inoutRq, ...taker }, (index, [, , , , , , , , taken]) => (takes(index) ? taken : 0))
  }
}

/** Two months have reports; then something of the last one was found that nobody had noted. */
async function plantReports(tx: Db, companyId: number) {
  const member = planter(tx, companyId)
  const lastMonth = dayjs().date(1).subtract(1, 'month')
  // The reports are built before the next movement is written, although that one is dated the 18th
  // of the last month, so they are counted without it. Swapping the two would lose the late find.
  for (const menu of [0, 1]) {
    for (const month of [lastMonth.subtract(1, 'month'), lastMonth]) await buildMonth(member, menu, month.format('YYYY-MM'))
  }
  const party = {
    inoutRq: lastMonth.date(18).format('YYYY-MM-DD'),
    inoutZy: '会员日布置，补登记',
    dmDeptId: 3,
    employeeId: 5,
    dmProjectId: 7,
  }
  await write(member, 0, -1, party, (index) => (index === 5 ? 2 : index === 11 ? 1 : 0))

  const dmPartnerId = 3
  // If the partner has no contact, the contact's id and name stay undefined and the delivery is
  // written all the same.
  const [contact] = await tx.select().from(partnerLinkman).where(eq(partnerLinkman.dmPartnerId, dmPartnerId)).limit(1)
  const delivery = {
    inoutRq: dayAgo(1),
    inoutZy: '借给客户布展',
    dmPartnerId,
    dmDeptId: 3,
    employeeId: 4,
    sendgoodsStatus: 1,
    mainYsje: '50',
    sendgoodsLinkmanId: contact?.dmPartnerLinkmanId,
    sendgoodsLinkmanName: contact?.linkmanName,
    sendgoodsLinkmanTel: '10000000021',
    sendgoodsLinkmanAddress: '书院街28号',
  }
  await write(member, 1, -1, delivery, (index) => (index < 2 ? 1 : 0))

  // Everything was noted on its own day.
  const noted = sql`least(now(), (inout_rq + interval '11 hours') at time zone ${timeZone})`
  // The time is eleven in the morning of the movement's day in timeZone, but no later than now.
  // This covers all movements of the company, so it has to come after the last write.
  await tx.update(goodsInoutMain).set({ createTime: noted, lastupdateTime: noted }).where(eq(goodsInoutMain.companyId, companyId))
}

export const goodsSteps = [
  plantItems,
  ...goodsMenus.map((_, menu) => (tx: Db, companyId: number) => plantMovements(tx, companyId, menu)),
  plantReports,
]
