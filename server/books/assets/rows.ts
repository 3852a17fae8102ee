/*
 * Reads assets for lists, for a single view and for linking to write-offs, and pages through the
 * log of who had them. All reads of assets pass through `select`, which adds the member's readable
 * scope, and then `shown`, which turns a row into what the client expects. Queries on write-offs
 * and on the log have no scope of their own, so they run only for assets that have already been
 * found through it.
 */
import { and, desc, eq, inArray, isNotNull, isNull, sql, type SQL } from 'drizzle-orm'
import { z } from 'zod'
import { notScrapped, type AssetDetail, type AssetsLogRecord, type AssetsRecord, type ExternalAsset } from '@/api/assets'
import { ysyfyj, ysyfyjCancel } from '../../db/advances'
import { assets, assetsLog } from '../../db/assets'
import { number, orNone, shownTime } from '../../db/columns'
import { employee, moneyRate } from '../../db/masterData'
import { allRead, between, containing, mentioning } from '../../db/filters'
import type { Member } from '../../http/access'
import { optionalDay, optionalId, text, whole } from '../../http/fields'
import { pageOf, type Page } from '../../http/paging'
import { assetScope } from './held'

export const assetFilterFields = {
  beginRq: optionalDay('开始日期'),
  endRq: optionalDay('结束日期'),
  keyWord: text('关键字'),
  assetsKeeper: text('当前保管人'),
  /** 1: scrapped ones, 0: the others, nothing: all. */
  isScrapped: whole('是否报废', { min: -1, max: 1, fallback: -1 }),
  employeeId: optionalId('保管人'),
}

type AssetFilter = Partial<z.infer<z.ZodObject<typeof assetFilterFields>>>

/**
 * Indexed by `isScrapped`: 0 takes the first, 1 the second. For -1 the array has nothing, and
 * `and` skips the undefined, so all assets match.
 */
const scrapped = [isNull(assets.bfRq), isNotNull(assets.bfRq)]

/**
 * Conditions that come out undefined are left out, so an empty filter matches everything. The
 * keeper is sought in the same expression that the list shows, hence by the employee's present
 * name and by the stored one only if no employee is found.
 */
const matching = ({ beginRq, endRq, keyWord, assetsKeeper, isScrapped = -1, employeeId, ...rest }: AssetFilter) =>
  and(
    between(assets.assetsRq, beginRq, endRq),
    containing(assets.searchText, keyWord),
    mentioning(keeper, assetsKeeper),
    scrapped[isScrapped],
    employeeId ? eq(assets.employeeId, employeeId) : undefined,
    allRead(rest),
  )

/** Who has it is called as he is called now. */
const keeper = sql<string>`coalesce((select ${employee.employeeName} from ${employee} where ${eq(employee.employeeId, assets.employeeId)}), ${assets.assetsKeeper})`

const fields = {
  assetsId: assets.assetsId,
  companyId: assets.companyId,
  assetsCode: assets.assetsCode,
  assetsName: assets.assetsName,
  assetsJe: number(assets.assetsJe),
  assetsRq: assets.assetsRq,
  useYears: assets.useYears,
  leftRate: number(assets.leftRate),
  assetsSm: assets.assetsSm,
  assetsPics: assets.assetsPics,
  bfRq: assets.bfRq,
  bfSm: assets.bfSm,
  assetsKeeper: keeper,
  createUserid: assets.createUserId,
  createTime: shownTime(assets.createTime),
  lastupdateUserId: assets.lastupdateUserId,
  lastupdateTime: shownTime(assets.lastupdateTime),
}

/**
 * As the database gives it: `bfRq` is null for an asset in use, which `shown` replaces by
 * `notScrapped`, and the check code is still to be added.
 */
type Row = Omit<AssetsRecord, 'checkcode' | 'bfRq'> & { bfRq: string | null }

const shown = ({ services: { checkCodes } }: Member, row: Row): AssetsRecord => ({
  ...row,
  bfRq: row.bfRq ?? notScrapped,
  checkcode: checkCodes.of('assets', row.assetsId),
})

/**
 * `where` can only narrow what the member may read, never widen it.
 */
async function select(member: Member, where: SQL | undefined, asked: Page) {
  const { readable } = await assetScope.of(member)
  const query = member.tx.select(fields).from(assets).where(and(readable, where)).orderBy(desc(assets.assetsId))
  return pageOf(query, asked)
}

/** The newest first. */
export async function assetPage(member: Member, filter: AssetFilter, asked: Page) {
  const { data, ...more } = await select(member, matching(filter), asked)
  return { data: data.map((row) => shown(member, row)), ...more }
}

export async function assetRow(member: Member, assetsId: number) {
  const { data } = await select(member, eq(assets.assetsId, assetsId), { startLimit: 0, countLimit: 1 })
  // An asset outside the member's scope yields no row either, so it is refused in the same way as
  // one that doesn't exist.
  return data[0] ? shown(member, data[0]) : assetScope.refuseUnknown()
}

/** The asset with what it has written off. */
export async function assetDetail(member: Member, assetsId: number): Promise<AssetDetail> {
  // Comes first so that an asset the member may not read is refused before its write-off is looked
  // up.
  const row = await assetRow(member, assetsId)
  // Undefined if the asset has written off nothing. The title joins the kind of advance and its
  // code: `balanceIncPay` 1 and code "A7" give "预收A7", any other value "预付A7". The amount is in
  // the currency of the write-off.
  const [writtenOff] = await member.tx
    .select({
      title: sql<string>`case ${ysyfyj.balanceIncPay} when 1 then '预收' else '预付' end || ${ysyfyj.ysyfyjCode}`,
      je: number(ysyfyjCancel.cancelJe),
      moneyJldw: moneyRate.moneyJldw,
    })
    .from(ysyfyjCancel)
    .innerJoin(ysyfyj, eq(ysyfyj.ysyfyjId, ysyfyjCancel.ysyfyjId))
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, ysyfyjCancel.dmMoneyRateId))
    .where(and(eq(ysyfyjCancel.ywType, 'ASSETS'), eq(ysyfyjCancel.ywId, assetsId)))
  return { ...row, writtenOff }
}

/** With the write-offs of advances that they are used by. */
export async function assetsToLink(member: Member, filter: AssetFilter, asked: Page) {
  const { data, ...more } = await assetPage(member, filter, asked)
  // One query for the whole page instead of one for each asset. The type is needed because `ywId`
  // can also be the id of another kind of record.
  const used = await member.tx
    .select({ assetsId: ysyfyjCancel.ywId, ysyfyjId: orNone(ysyfyjCancel.ysyfyjId), ysyfyjCancelId: orNone(ysyfyjCancel.cancelId) })
    .from(ysyfyjCancel)
    .where(
      and(
        eq(ysyfyjCancel.ywType, 'ASSETS'),
        inArray(
          ysyfyjCancel.ywId,
          data.map(({ assetsId }) => assetsId),
        ),
      ),
    )
  // Keyed by asset, so it holds one write-off for each; were there several, the last one read
  // would stay.
  const usedBy = new Map(used.map(({ assetsId, ...writeOff }) => [assetsId, writeOff]))
  // Ids of 0 mark an asset that no write-off uses. The last editor is given under a second
  // spelling as well, which `ExternalAsset` goes by.
  const rows = data.map((asset): ExternalAsset & AssetsRecord => ({
    ...asset,
    ...(usedBy.get(asset.assetsId) ?? { ysyfyjId: 0, ysyfyjCancelId: 0 }),
    lastupdate_userId: asset.lastupdateUserId,
  }))
  return { data: rows, ...more }
}

/** Who had it when, the newest first. */
export async function assetLogPage(member: Member, assetsId: number, asked: Page) {
  // Called only for its check: the query below goes by the asset's id alone.
  await assetScope.find(member, assetsId)
  const query = member.tx
    .select({
      assetsId: assetsLog.assetsId,
      employeeId: orNone(assetsLog.employeeId),
      employeeName: assetsLog.employeeName,
      beginRq: assetsLog.beginRq,
      endRq: assetsLog.endRq,
      logSm: assetsLog.logSm,
      createUserid: assetsLog.createUserId,
      lastupdateUserId: assetsLog.lastupdateUserId,
    })
    .from(assetsLog)
    .where(eq(assetsLog.assetsId, assetsId))
    .orderBy(desc(assetsLog.logId))
  const { data, ...more } = await pageOf(query, asked)
  // An entry without a last day, as lending writes it, shows an empty text instead of null.
  return { data: data.map((entry): AssetsLogRecord => ({ ...entry, endRq: entry.endRq ?? '' })), ...more }
}
