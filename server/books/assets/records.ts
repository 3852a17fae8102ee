/*
 * Creates, changes, removes, lends and takes back fixed assets, and offers them for writing off
 * advances. Changes to an existing asset first go through `assetScope.holdForChange`, since the
 * `update` they share looks at nothing but the id. Who has an asset now stands in the asset
 * itself, with an empty `assetsKeeper` for nobody, while `assetsLog` gathers the history.
 */
import { and, desc, eq, isNull } from 'drizzle-orm'
import type { AssetsFields } from '@/api/assets'
import { Exact } from '@/utils/decimals'
import { assets, assetsLog } from '../../db/assets'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { needReferences } from '../masterData/references'
import { picturesOf } from '../records/pictures'
import { needUnlinked, renameLinked } from '../records/linked'
import { searchText } from '../records/searchText'
import { needUnchanged } from '../records/unchanged'
import { titled } from '../writeOffs'
import { assetScope } from './held'
import { codeAfter } from './numbers'

type Asset = typeof assets.$inferSelect

/** An asset as the forms give it. */
type AssetFields = Pick<Asset, keyof AssetsFields>

/** Whether a keyword is looked for in it. */
const isSearched: Record<Exclude<keyof AssetFields, 'assetsPics'>, boolean> = {
  assetsName: true,
  assetsCode: true,
  assetsSm: true,
  assetsJe: false,
  assetsRq: false,
  useYears: false,
  leftRate: false,
}
/**
 * `isSearched` must name every field but the pictures, so a field added to the forms doesn't
 * compile until it is decided whether keywords find it.
 */
const searched = (Object.keys(isSearched) as (keyof typeof isSearched)[]).filter((name) => isSearched[name])

/** Beside the remarks of the pictures, their codes. */
const found = (asset: AssetFields) =>
  searchText(asset.assetsPics, ...searched.map((name) => String(asset[name])), ...picturesOf(asset.assetsPics).map(({ code }) => code))

/** `copies`: how many more of the same, each with the next code. */
export async function createAssets({ tx, company, userId }: Member, fields: AssetFields, copies: number) {
  const made = [fields]
  // Each code follows from the one before: "ZC-009" with 2 copies gives ZC-009, ZC-010 and ZC-011,
  // three assets in all. With 0 copies only the given one is made.
  while (made.length <= copies) made.push({ ...fields, assetsCode: codeAfter(made.at(-1)!.assetsCode) })
  const authors = { companyId: company.companyId, createUserId: userId, lastupdateUserId: userId }
  const [first] = await tx
    .insert(assets)
    .values(made.map((asset) => ({ ...asset, ...authors, searchText: found(asset) })))
    .returning({ assetsId: assets.assetsId })
  return first
}

/**
 * Fields that are not given stay as they are. The author and time come after the spread and so win
 * over any in `fields`.
 */
const update = ({ tx, userId }: Member, assetsId: number, fields: Partial<Asset>) =>
  tx
    .update(assets)
    .set({ ...fields, lastupdateUserId: userId, lastupdateTime: new Date() })
    .where(eq(assets.assetsId, assetsId))

/** An advance is written off with what it cost. */
export async function holdAssetToWriteOff(member: Member, assetsId: number) {
  const asset = await assetScope.hold(member, assetsId)
  await needUnlinked(member.tx, { ywType: 'ASSETS', ywId: assetsId })
  // The whole cost is left, because an asset that a write-off already uses doesn't get past the
  // line above.
  return { ...asWriteOff(asset), left: new Exact(asset.assetsJe) }
}

export const assetWorth = async (member: Member, assetsId: number) => new Exact((await assetScope.hold(member, assetsId)).assetsJe)

const asWriteOff = ({ assetsCode, assetsName, assetsRq }: Pick<Asset, 'assetsCode' | 'assetsName' | 'assetsRq'>) => ({
  ywTitle: titled('固定资产', assetsCode, assetsName),
  cancelRq: assetsRq,
})

/** The write-off that it is used by keeps its amount. */
export async function changeAsset(member: Member, assetsId: number, fields: AssetFields & Pick<Asset, 'bfRq' | 'bfSm'>) {
  needUnchanged(member, await assetScope.holdForChange(member, assetsId))
  // The search text is derived and has to be rebuilt with each change. `found` needs the full set
  // of fields: a missing one would be stored as the word "undefined".
  await update(member, assetsId, { ...fields, searchText: found(fields) })
  // The write-off has its own copy of the title, made of code and name, and of the day; both would
  // go stale otherwise.
  await renameLinked(member.tx, { ywType: 'ASSETS', ywId: assetsId }, asWriteOff(fields))
}

export async function removeAsset(member: Member, assetsId: number) {
  needUnchanged(member, await assetScope.holdForChange(member, assetsId))
  // A write-off refers to the asset by type and id and would be left pointing at nothing.
  await needUnlinked(member.tx, { ywType: 'ASSETS', ywId: assetsId })
  await member.tx.delete(assets).where(eq(assets.assetsId, assetsId))
}

type LogEntry = typeof assetsLog.$inferInsert

const note = ({ tx, userId }: Member, entry: Omit<LogEntry, 'createUserId' | 'lastupdateUserId'>) =>
  tx.insert(assetsLog).values({ ...entry, createUserId: userId, lastupdateUserId: userId })

export async function lendAsset(
  member: Member,
  assetsId: number,
  lending: Required<Pick<LogEntry, 'employeeId' | 'employeeName' | 'beginRq' | 'logSm'>>,
) {
  await needReferences(member.tx, member.company.companyId, [lending])
  const { assetsKeeper } = await assetScope.holdForChange(member, assetsId)
  if (assetsKeeper) refuse('该资产已被领用')
  await update(member, assetsId, { assetsKeeper: lending.employeeName, employeeId: lending.employeeId })
  // Written without `endRq`, by which `takeAssetBack` finds the first day again.
  await note(member, { ...lending, assetsId })
}

export async function takeAssetBack(member: Member, assetsId: number, taken: { endRq: string; logSm: string }) {
  const { assetsKeeper, employeeId } = await assetScope.holdForChange(member, assetsId)
  if (!assetsKeeper) refuse('该资产未被领用')
  // Taking back adds an entry and leaves the lending's own without an end, so earlier lendings
  // match too; the newest is the current one.
  const [lent] = await member.tx
    .select({ beginRq: assetsLog.beginRq })
    .from(assetsLog)
    .where(and(eq(assetsLog.assetsId, assetsId), isNull(assetsLog.endRq)))
    .orderBy(desc(assetsLog.logId))
    .limit(1)
  await update(member, assetsId, { assetsKeeper: '', employeeId: null })
  // Keeper and employee were read before the update emptied them. Lent on the 1st and returned on
  // the 9th gives a second entry with both days. If no lending is found, `lent` is undefined and
  // adds nothing.
  await note(member, { ...taken, ...lent, assetsId, employeeId, employeeName: assetsKeeper })
}
