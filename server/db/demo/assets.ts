/*
 * Fills a company's register of assets with samples and writes the log of who held each of them.
 * One list feeds both: plantAssets inserts its entries as asset rows, then matches the returned
 * ids by position to build the log of hand-outs and returns. Dates are kept as days before today,
 * so the samples keep their age whenever they are planted. The advance for the store's cash has to
 * exist beforehand, because the last step writes it off against the last asset of the list.
 */
import dayjs from 'dayjs'
import { and, eq, sql } from 'drizzle-orm'
import { writeOffWith } from '../../books/advances/writeOffs'
import { searchText } from '../../books/records/searchText'
import { demoUserId } from '../../books/people/users'
import { CompanyAccess, type Member } from '../../http/access'
import { ysyfyj } from '../advances'
import { assets, assetsLog } from '../assets'
import { timeZone } from '../../time'
import type { Db } from '../db'
import { employeeIdOf, idOf } from './members'

/** What the company has bought to keep, and who has it. */

interface Asset {
  name: string
  je: number
  /** When it was bought. */
  daysAgo: number
  /**
   * Five when left out.
   */
  years?: number
  sm?: string
  by?: string
  /** Who has had it: from when, and until when. */
  lent?: [employeeName: string, daysAgo: number, back?: number, sm?: string][]
  scrapped?: [daysAgo: number, sm: string]
}

/**
 * Codes follow the position here, from ZC-001, and the scales must stay last, since plantAssets
 * takes the last row for them. The loans of one asset run from the oldest to the newest.
 */
const inventory: Asset[] = [
  { name: '送货面包车', je: 68000, daysAgo: 760, years: 10, sm: '五座，限载一吨', lent: [['何大川', 700]] },
  { name: '会议室投影仪', je: 3699, daysAgo: 900, sm: '亮度不足', scrapped: [14, '灯泡损坏，维修费高于残值'] },
  { name: '手动叉车', je: 2380, daysAgo: 420, by: '何大川' },
  { name: '电动叉车', je: 28600, daysAgo: 410, years: 10, by: '何大川', lent: [['秦立冬', 400]] },
  { name: '激光打印机', je: 1899, daysAgo: 330, sm: '行政部共用' },
  ...['周景行', '叶远航', '宋晚晴'].map((keeper, index): Asset => ({
    name: '笔记本电脑',
    je: 5299,
    daysAgo: 300,
    years: 3,
    sm: '14寸，16G内存',
    lent: [[keeper, 298, keeper === '宋晚晴' ? 20 : undefined, index ? '' : '外出拜访客户用']],
  })),
  { name: '样品展示柜', je: 4200, daysAgo: 210 },
  { name: '单反相机', je: 6480, daysAgo: 190, years: 3, lent: [['苏念一', 150, 143, '拍新品'], ['周景行', 30, 26, '海外礼品展'], ['苏念一', 6]] }, // prettier-ignore
  { name: '保险柜', je: 1560, daysAgo: 180, years: 15, lent: [['许清和', 180]] },
  { name: '货架与收银台', je: 16800, daysAgo: 38, sm: '城南店' },
  { name: '收银机', je: 2600, daysAgo: 36, sm: '城南店一号台', lent: [['苏念一', 35]] },
  { name: '收银机', je: 2600, daysAgo: 36, sm: '城南店二号台', lent: [['苏念一', 35]] },
  { name: '钢制货架', je: 4800, daysAgo: 34, years: 10, sm: '仓库货架改造，首批12套', by: '何大川' },
  { name: '电子台秤', je: 560, daysAgo: 2, by: '何大川', lent: [['何大川', 2]] },
]

const day = (daysAgo: number) => dayjs().subtract(daysAgo, 'day').format('YYYY-MM-DD')
/**
 * Eleven in the morning of that day in timeZone, but never later than now(): a record dated today
 * and planted at nine would otherwise be stamped two hours ahead.
 */
const noted = (daysAgo: number) => sql`least(now(), (${day(daysAgo)}::date + interval '11 hours') at time zone ${timeZone})`
const author = (by: string | undefined, daysAgo: number) => {
  const userId = idOf(by)
  return { createUserId: userId, lastupdateUserId: userId, createTime: noted(daysAgo), lastupdateTime: noted(daysAgo) }
}

export async function plantAssets(tx: Db, companyId: number) {
  // Only the last loan counts, and only while it has no return day. The camera is with 苏念一, whose
  // loan of 6 days ago is open; the laptop that 宋晚晴 gave back 20 days ago gets no keeper fields.
  const keeperOf = ({ lent = [] }: Asset) => {
    const [keeper, , back] = lent.at(-1) ?? []
    return keeper && back === undefined ? { assetsKeeper: keeper, employeeId: employeeIdOf(keeper) } : {}
  }
  const planted = await tx
    .insert(assets)
    .values(
      inventory.map((asset, index) => {
        const { name: assetsName, je, daysAgo, years = 5, sm: assetsSm = '', scrapped: [gone, bfSm] = [] } = asset
        const assetsCode = `ZC-${String(index + 1).padStart(3, '0')}`
        return {
          companyId,
          assetsCode,
          assetsName,
          assetsSm,
          bfSm,
          assetsJe: String(je),
          assetsRq: day(daysAgo),
          useYears: years,
          leftRate: '0.05',
          bfRq: gone === undefined ? null : day(gone),
          searchText: searchText('', assetsName, assetsCode, assetsSm),
          ...keeperOf(asset),
          ...author(asset.by, daysAgo),
        }
      }),
    )
    .returning({ assetsId: assets.assetsId })
  const log = inventory.flatMap(({ lent = [], by }, index) =>
    lent.flatMap(([employeeName, daysAgo, back, logSm = '']) => {
      const lending = { assetsId: planted[index].assetsId, employeeName, employeeId: employeeIdOf(employeeName), beginRq: day(daysAgo) }
      // A finished loan gives two entries, stamped on the days it began and ended, an open one
      // just the first. The camera's three loans make five.
      return [
        { ...lending, logSm, ...author(by, daysAgo), at: daysAgo },
        ...(back === undefined ? [] : [{ ...lending, endRq: day(back), ...author(by, back), at: back }]),
      ]
    }),
  )
  // Oldest first across all assets, so that entries go in as things happened. The field "at"
  // serves this sort alone and is dropped before the insert.
  await tx.insert(assetsLog).values(log.sort((one, other) => other.at - one.at).map(({ at: _, ...entry }) => entry))

  // The scales were bought with the cash that the store keeps.
  const [cash] = await tx
    .select()
    .from(ysyfyj)
    .where(and(eq(ysyfyj.companyId, companyId), eq(ysyfyj.ysyfyjZy, '门店备用金')))
  // Carries the running tx, so the write-off belongs to the same transaction as the assets.
  const member = { tx, userId: demoUserId, company: new CompanyAccess(companyId, true, []) } as Member
  await writeOffWith(member, cash.ysyfyjId, { ywType: 'ASSETS', ywId: planted.at(-1)!.assetsId })
}
