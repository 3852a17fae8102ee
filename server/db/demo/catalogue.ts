/*
 * Plants the master data of a sample shop: warehouses, categories, units, packings, attribute
 * values, kinds of fees, commodities with their varieties, and the opening stock. The tables at
 * the top refer to each other by name or by position, and small helpers turn these into ids, which
 * are positions counted from 1. plantCatalogue inserts the lists that commodities refer to first.
 * It then walks the commodities once, building their rows and collecting varieties and stock rows
 * on the way, and inserts the three results. Reordering a list therefore renumbers its records and
 * whatever names them by id.
 */
import { and, eq } from 'drizzle-orm'
import { searchText } from '../../books/records/searchText'
import { assistCombine, feeType, jldw, jldwCombine, stuff, stuffAssist, stuffType, unpinned, warehouse } from '../catalogue'
import { stuffStoreYe } from '../stock'
import type { Db } from '../db'
import { made, numbered } from './masterData'

/** What the shop sells. Records are numbered from 1 in the order in which they stand here: orders name them by these ids. */

const units = ['支', '本', '个', '包', '套', '盒', '箱', '米', '卷'] as const
type Unit = (typeof units)[number]
/**
 * 支 is 1 and 个 is 3. The Unit type keeps out names that are not in the list, for which indexOf
 * would lead to 0.
 */
const unitId = (name: Unit) => units.indexOf(name) + 1

/** The base unit, then what larger ones hold of it. */
const packings: [base: Unit, second: Unit, rate: number, third?: Unit, rate?: number][] = [
  ['支', '盒', 12, '箱', 288],
  ['本', '包', 10, '箱', 80],
  ['包', '箱', 5],
  ['个', '箱', 24],
  ['个', '盒', 6],
]

/**
 * Gives 支:盒:箱(1:12:288) or 包:箱(1:5). Both rates count base units: a 箱 holds 288 支, not 288 盒.
 */
const packingName = ([base, second, rate, third, rates]: (typeof packings)[number]) =>
  third ? `${base}:${second}:${third}(1:${rate}:${rates})` : `${base}:${second}(1:${rate})`

interface Category {
  name: string
  under?: string
  attributes?: Record<string, string[]>
  /** Pinned to the top, the highest first. */
  top?: number
}

/**
 * The position gives the id, so a new category belongs at the end. The order of a category's
 * attributes matters too: the first fills slot 1, the second slot 2.
 */
const categories: Category[] = [
  { name: '文具', top: 2 },
  { name: '礼品', top: 1 },
  { name: '包装' },
  { name: '办公' },
  { name: '笔类', under: '文具', attributes: { 颜色: ['黑', '蓝', '红'] } },
  { name: '本册', under: '文具' },
  { name: '纸品', under: '文具' },
  { name: '美术', under: '文具' },
  { name: '礼盒', under: '礼品' },
  { name: '杯具', under: '礼品' },
  { name: '布艺', under: '礼品', attributes: { 颜色: ['米白', '浅灰'], 尺码: ['小号', '大号'] } },
  { name: '手提袋', under: '包装', attributes: { 尺码: ['小', '中', '大'] } },
  { name: '包装材料', under: '包装' },
  { name: '收纳', under: '办公' },
  { name: '桌面用品', under: '办公' },
]
/**
 * 文具 is 1 and 布艺 is 11. A misspelt name gives 0 instead of failing here.
 */
const codeOf = (name: string) => categories.findIndex((category) => category.name === name) + 1

/**
 * A numeric unit is an index into packings, counted from 0, while the stored id of that packing is
 * one higher. Cost and price are for one base unit.
 */
type Commodity = [name: string, spec: string, unit: Unit | number, cost: number, price: number, more?: More]
interface More {
  isFavorite?: true
  isStopped?: true
  remark?: string
  /** Comes in every combination of its category's attributes. */
  isVaried?: true
}

/** By category. A number stands for a packing. */
const commodities: Record<string, Commodity[]> = {
  笔类: [
    ['签字笔', '0.5mm', 0, 0.95, 2, { isVaried: true, isFavorite: true }],
    ['按动中性笔', '0.38mm', 0, 1.3, 2.8, { isVaried: true }],
    ['铅笔', 'HB', 0, 0.45, 1],
    ['荧光笔', '斜头', 0, 1.6, 3.5],
    ['白板笔', '可擦', 0, 1.8, 4],
    ['钢笔', 'F尖', '支', 18, 39, { remark: '可刻字' }],
  ],
  本册: [
    ['笔记本', 'A5 80页', 1, 4.2, 9.8, { isFavorite: true }],
    ['线圈本', 'B5 60页', 1, 3.6, 7.5],
    ['纪念笔记本', 'A5 定制封面', '本', 8.5, 15.5, { remark: '800本起订' }],
    ['作业本', '16K 30页', 1, 0.8, 1.5],
    ['便利贴', '76×76mm', '本', 1.1, 2.5],
    ['日程本', 'A5 一日一页', '本', 12, 26],
  ],
  纸品: [
    ['复印纸', 'A4 70g', 2, 17.5, 22, { isFavorite: true }],
    ['彩色复印纸', 'A4 80g', 2, 21, 29],
    ['牛皮信封', '5号', '包', 6.5, 12],
    ['卡纸', '8K 10色', '包', 4.8, 9],
    ['收据', '三联 48K', 1, 1.4, 3],
  ],
  美术: [
    ['水彩颜料', '24色', '盒', 16, 32],
    ['油画棒', '36色', '盒', 11, 23],
    ['素描本', '8K', '本', 7.2, 15],
    ['儿童剪刀', '圆头', '个', 2.4, 5.5],
    ['固体胶', '21g', 3, 0.9, 2],
  ],
  礼盒: [
    ['礼品盒', '25×20×8cm', '个', 18.5, 32, { isFavorite: true }],
    ['茶叶礼盒', '双罐', '套', 42, 68],
    ['年货礼盒', '八件', '套', 88, 138, { remark: '十一月起备货' }],
    ['文具礼盒', '六件', '套', 26, 45],
    ['开学文具包', '十二件', '套', 34, 52],
    ['伴手礼盒', '四件', '套', 29, 49],
  ],
  杯具: [
    ['玻璃杯', '300ml', 3, 5.6, 12, { isFavorite: true }],
    ['玻璃罐', '500ml 可印字', 3, 7.4, 15],
    ['马克杯', '350ml', 4, 9.5, 22],
    ['保温杯', '480ml', '个', 32, 69],
    ['茶具', '一壶四杯', '套', 58, 118],
    ['外带纸杯', '12oz 50只', '包', 11, 18],
  ],
  布艺: [
    ['帆布袋', '棉麻', '个', 8.8, 19.9, { isVaried: true }],
    ['抱枕', '亚麻套', '个', 16, 36, { isVaried: true }],
    ['桌布', '棉麻', '个', 24, 49],
    ['围裙', '均码', '个', 15, 32],
  ],
  手提袋: [
    ['手提袋', '白卡纸', '个', 1.2, 2.6, { isVaried: true, isFavorite: true }],
    ['牛皮手提袋', '120g', '个', 0.9, 2, { isVaried: true }],
    ['花束手提袋', '防水', '个', 1.8, 3.8],
  ],
  包装材料: [
    ['缎带', '2cm', '米', 0.35, 1],
    ['气泡膜', '50cm×60m', '卷', 22, 35],
    ['封箱胶带', '45mm×100m', '卷', 3.6, 6.5],
    ['包装纸', '50×70cm', '包', 7, 14],
    ['快递纸箱', '4号', '个', 1.1, 2],
  ],
  收纳: [
    ['收纳箱', '30L', '个', 19, 38, { isFavorite: true }],
    ['抽屉收纳盒', '三格', '个', 6.2, 13.5],
    ['文件夹', 'A4 双夹', 3, 2.8, 6],
    ['文件盒', 'A4 55mm', 3, 6.8, 13],
    ['资料册', 'A4 40页', '本', 5.4, 11],
    ['证件袋', '透明', '个', 0.6, 1.5, { isStopped: true, remark: '售完为止' }],
  ],
  桌面用品: [
    ['订书机', '12号', '个', 7.8, 16],
    ['订书钉', '24/6', '盒', 0.9, 2],
    ['计算器', '12位', '个', 17, 35],
    ['笔筒', '金属网', '个', 4.5, 10],
    ['台历', '明年', '个', 6, 15],
    ['桌面风扇', 'USB', '个', 23, 45, { isStopped: true }],
    ['台灯', '三档调光', '个', 46, 89],
    ['修正带', '5mm×8m', '个', 1.5, 3.5],
  ],
}

const feeTypes = ['运费', '装卸费', '包装费', '印刷费']

/**
 * Commodity varieties have three attribute columns, so a category can have three attributes at
 * most. The literal types keep the computed column names known to the compiler.
 */
const slots = [1, 2, 3] as const
const attributesOf = (name: string) => Object.entries(categories[codeOf(name) - 1].attributes ?? {})

/**
 * One flat list for all categories, whose index plus 1 is the id of a value: 黑, 蓝, 红 are 1 to 3,
 * 米白 and 浅灰 4 and 5, 小号 and 大号 6 and 7, and the sizes of 手提袋 8 to 10.
 */
const values = categories.flatMap(({ name }) =>
  attributesOf(name).flatMap(([, names], slot) =>
    names.map((assistName) => ({ assistName, stuffType: codeOf(name), stuffAssist: slot + 1 })),
  ),
)

/** One value of each attribute, in every way: 米白 and 小号, 米白 and 大号, 浅灰 and 小号 … */
const combinations = (category: string) =>
  attributesOf(category).reduce<number[][]>(
    (found, _, slot) =>
      found.flatMap((ids) =>
        values.flatMap(({ stuffType, stuffAssist }, index) =>
          stuffType === codeOf(category) && stuffAssist === slot + 1 ? [[...ids, index + 1]] : [],
        ),
      ),
    [[]],
  )

/**
 * To whole cents, without trailing zeros: 9.50 becomes "9.5".
 */
const round = (price: number) => String(Math.round(price * 100) / 100)

/** Larger units cost as much as what they hold, and are sold a little cheaper. */
function pricesOf(packing: (typeof packings)[number] | undefined, cost: number, price: number) {
  // These are the two rates, not the unit names, which are skipped. 签字笔 costs 0.95 and sells at 2,
  // so a 盒 of 12 costs 11.4 and sells at 22.8, and a 箱 of 288 costs 273.6 and sells at 518.4.
  // Without a packing both are undefined, and only the prices of the base unit are set.
  const [, , second, , third] = packing ?? []
  return {
    stuffJldw1Cgdj: round(cost),
    stuffJldw1Xsdj: round(price),
    ...(second && { stuffJldw2Cgdj: round(cost * second), stuffJldw2Xsdj: round(price * second * 0.95) }),
    ...(third && { stuffJldw3Cgdj: round(cost * third), stuffJldw3Xsdj: round(price * third * 0.9) }),
  }
}

/** A shop of 60 commodities with two warehouses, and what was in them when its books were opened. */
export async function plantCatalogue(tx: Db, companyId: number) {
  const own = made()
  // Warehouse 1 is only updated, so it must be there before; the second one is added below.
  await tx
    .update(warehouse)
    .set({ ...own, storeAddress: '物流园A区15号', storeBzu: '批发发货' })
    .where(and(eq(warehouse.companyId, companyId), eq(warehouse.storeId, 1)))
  await tx
    .insert(warehouse)
    .values({ ...own, storeId: 2, storeName: '城南门店', storeAddress: '城南路8号', storeBzu: '零售陈列', firstSpell: 'cnmd' })

  // A main category has no parent. 文具 comes out two above unpinned and 礼品 one above. 布艺 gets 颜色 as
  // nameStuffAssist1 and 尺码 as nameStuffAssist2.
  const typeRows = categories.map(({ name, under, top }) => ({
    stuffType: codeOf(name),
    stuffTypeName: name,
    parentStuffType: under ? codeOf(under) : null,
    orderby: unpinned + (top ?? 0),
    ...Object.fromEntries(attributesOf(name).map(([attribute], slot) => [`nameStuffAssist${slot + 1}`, attribute])),
  }))
  await tx.insert(stuffType).values(await numbered(typeRows, 'stuffType', ({ stuffTypeName }) => stuffTypeName))
  await tx.insert(jldw).values(
    await numbered(
      units.map((jldwName) => ({ jldwName })),
      'dmJldwId',
      ({ jldwName }) => jldwName,
    ),
  )
  // A packing of two units stores null as its third unit and 1 as that unit's rate.
  const packingRows = packings.map((packing) => {
    const [base, second, rate, third, rates = 1] = packing
    return {
      jldwCombineName: packingName(packing),
      jldw1: unitId(base),
      jldw2: unitId(second),
      jldw3: third ? unitId(third) : null,
      jldw2Rate: String(rate),
      jldw3Rate: String(rates),
    }
  })
  await tx.insert(jldwCombine).values(await numbered(packingRows, 'dmJldwCombineId', ({ jldwCombineName }) => jldwCombineName))
  await tx.insert(stuffAssist).values(await numbered(values, 'dmAssistId', ({ assistName }) => assistName))
  await tx.insert(feeType).values(
    await numbered(
      feeTypes.map((feeTypeName) => ({ feeTypeName })),
      'dmFeeTypeId',
      ({ feeTypeName }) => feeTypeName,
    ),
  )

  // Flattened in the order of the categories above, which settles the ids: 签字笔 is 1, and 笔记本,
  // after six pens, is 7.
  const sold = Object.entries(commodities).flatMap(([category, found]) => found.map((commodity) => ({ category, commodity })))
  const varieties: (typeof assistCombine.$inferInsert)[] = []
  const opening: (typeof stuffStoreYe.$inferInsert)[] = []
  // Besides returning the row, each pass adds to varieties and opening. Both are complete only
  // when the whole map has run, so their inserts have to come after it.
  const stuffRows = sold.map(({ category, commodity: [stuffName, stuffSpec, unit, cost, price, more = {}] }, index) => {
    const stuffId = index + 1
    const packing = typeof unit === 'number' ? packings[unit] : undefined
    const stuffJldw1 = unitId(packing ? packing[0] : (unit as Unit))
    const prices = pricesOf(packing, cost, price)
    const stuffBzu = more.remark ?? ''

    // The id that this commodity's first variety will get. Ids run on across commodities: 签字笔 has
    // 1 to 3 and 按动中性笔 4 to 6.
    const first = varieties.length + 1
    // For 布艺 the combinations are the id pairs 4 and 6, 4 and 7, 5 and 6, 5 and 7, and the first
    // is named 米白_小号.
    if (more.isVaried)
      for (const ids of combinations(category))
        varieties.push({
          ...own,
          ...prices,
          stuffId,
          dmAssistCombineId: varieties.length + 1,
          assistCombineName: ids.map((id) => values[id - 1].assistName).join('_'),
          ...Object.fromEntries(ids.map((id, slot) => [`dmAssistId${slots[slot]}`, id])),
        })
    // Stock is kept for each variety. The single null gives a commodity without varieties one
    // stock row as well; an empty list would leave it with none.
    const kept = more.isVaried ? varieties.slice(first - 1).map(({ dmAssistCombineId }) => dmAssistCombineId) : [null]
    // Cheap goods are stocked in larger numbers. This figure is the base for the alert bounds and
    // for the quantities below.
    const least = cost < 2 ? 200 : cost < 10 ? 60 : 15
    kept.forEach((assistCombineId, turn) => {
      const there = (storeId: number, quantity: number) => {
        const initStuffSlye = String(quantity)
        // The lower bound is half of least in warehouse 1 and a quarter in warehouse 2: 100 and 50
        // for 200, or 8 and 4 for 15 after rounding.
        const bounds = { stuffSlyeAlertMin: String(Math.round(least / (storeId * 2))), stuffSlyeAlertMax: String(least * 20) }
        const place = { storeId, stuffId, assistCombineId, stuffJldw: stuffJldw1 }
        opening.push({ ...own, ...place, ...bounds, initStuffSlye, stuffSlye: initStuffSlye, initStuffCgdj: round(cost) })
      }
      // Between 4 and 12 times least, spread by position so that the result is the same on every
      // run: the three colours of 签字笔 get 800, 1400 and 2000. What is no longer sold has no stock
      // here.
      if (!more.isStopped) there(1, least * (4 + ((index * 7 + turn * 3) % 9)))
      // Every third commodity also lies in the store, at 0.5 to 1.25 times least. Stopped goods
      // are not left out: 证件袋, at index 51, has 250 there.
      if (index % 3 === 0) there(2, Math.round(least * (0.5 + ((index + turn) % 4) / 4)))
    })

    // A commodity without varieties still gets its category's attribute flags, set to 0, as 铅笔
    // does for 颜色. The packing's index is raised by 1 to become its id.
    return {
      ...own,
      ...prices,
      stuffId,
      stuffCode: stuffId,
      stuffName,
      stuffSpec,
      stuffType: codeOf(category),
      stuffJldwCombine: typeof unit === 'number' ? unit + 1 : null,
      stuffJldw1,
      stuffStoreDefault: 1,
      ...Object.fromEntries(attributesOf(category).map((_, slot) => [`isStuffAssist${slot + 1}`, more.isVaried ? 1 : 0])),
      stuffSlyeAlertMin: String(least),
      stuffSlyeAlertMax: String(least * 20),
      stuffBzu,
      isFavorite: more.isFavorite ? 1 : 0,
      isAvailable: more.isStopped ? 0 : 1,
      stoppedTime: more.isStopped ? new Date() : null,
      searchText: searchText('', String(stuffId), stuffName, stuffBzu),
    }
  })
  await tx.insert(stuff).values(await numbered(stuffRows, 'stuffId', ({ stuffName }) => stuffName))
  await tx.insert(assistCombine).values(varieties)
  await tx.insert(stuffStoreYe).values(opening)
}
