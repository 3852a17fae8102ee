import { and, eq, max } from 'drizzle-orm'
import { assistCombine, stuff } from '../../db/catalogue'
import { isNamed } from '../../db/tables'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { createRecord, lockOwn, needRecords, updateRecord, type Values } from '../masterData/records'
import { searchText } from '../records/searchText'
import { takeBooksTurn } from '../records/turn'

type Fields = Omit<Values<'stuff'>, 'stuffId' | 'companyId' | 'stuffCode'>

/** A combination of attributes, as a form holds it: a new one has no id. */
type Combination = Values<'assistCombine'>

export async function createStuff(member: Member, fields: Fields, combinations: Combination[] = []) {
  const { tx, company } = member
  await takeBooksTurn(member)
  const [{ last }] = await tx
    .select({ last: max(stuff.stuffCode) })
    .from(stuff)
    .where(eq(stuff.companyId, company.companyId))
  const stuffCode = (last ?? 0) + 1
  const stuffId = await createRecord(member, 'stuff', { ...fields, stuffCode, ...derived({ ...fields, stuffCode }) })
  await keepCombinations(member, stuffId, combinations)
  return stuffId
}

/** What isn't given stays as it is, combinations included. */
export async function changeStuff(member: Member, stuffId: number, fields: Fields, combinations?: Combination[]) {
  await lockOwn(member, 'stuff', stuffId)
  const [before] = await member.tx.select().from(stuff).where(eq(stuff.stuffId, stuffId))
  const given = Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined))
  await updateRecord(member, 'stuff', stuffId, { ...given, ...derived({ ...before, ...given }) })
  if (combinations) await keepCombinations({ ...member, seen: undefined }, stuffId, combinations)
}

/** What follows from the other fields: what it is searched by, and since when it is offered no more. */
const derived = ({ stuffCode, stuffName, stuffBzu, isAvailable = 1, stoppedTime }: Values<'stuff'>) => ({
  searchText: searchText('', String(stuffCode), stuffName, stuffBzu),
  stoppedTime: isAvailable ? null : (stoppedTime ?? new Date()),
})

const slots = ['dmAssistId1', 'dmAssistId2', 'dmAssistId3'] as const
const valuesOf = (combination: Combination) => slots.map((slot) => combination[slot] ?? 0).join()

/**
 * The combinations of a commodity become these. One with the attributes of a stored one is that one, so that what names it
 * goes on naming it. What is no longer among them goes, or is offered no more where something names it.
 */
async function keepCombinations(member: Member, stuffId: number, combinations: Combination[]) {
  const { tx, company } = member
  await needRecords(tx, company.companyId, { stuffAssist: combinations.flatMap((combination) => slots.map((slot) => combination[slot])) })
  const stored = await tx.select().from(assistCombine).where(eq(assistCombine.stuffId, stuffId)).orderBy(assistCombine.dmAssistCombineId)
  const left = new Map(stored.map((combination) => [combination.dmAssistCombineId, combination]))
  const take = (id?: number) => (id !== undefined && left.delete(id) ? id : undefined)

  const named = combinations.map(({ dmAssistCombineId: id }) =>
    id ? (take(id) ?? refuse('该辅助属性组合不存在，请刷新后再试')) : undefined,
  )
  for (const [index, { dmAssistCombineId: _, ...fields }] of combinations.entries()) {
    const alike = () => [...left.values()].find((other) => valuesOf(other) === valuesOf(fields))?.dmAssistCombineId
    const id = named[index] ?? take(alike())
    if (id) await updateRecord(member, 'assistCombine', id, fields)
    else await createRecord(member, 'assistCombine', { ...fields, stuffId })
  }
  for (const id of left.keys()) {
    if (await isNamed(tx, assistCombine, id)) await updateRecord(member, 'assistCombine', id, { isAvailable: 0 })
    else await tx.delete(assistCombine).where(and(eq(assistCombine.dmAssistCombineId, id), eq(assistCombine.stuffId, stuffId)))
  }
}
