import { and, eq, gte, inArray, isNotNull, or, sql, type SQL } from 'drizzle-orm'
import type { Along, AlongType, AlongWith, Said } from '@/api/journal'
import { right, toChangeAdvances, toChangeEntries } from '@/utils/rightNames'
import { baoxiao } from '../../db/claims'
import { accountBalance } from '../../db/journal'
import { account } from '../../db/masterData'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { nameAdvance } from '../advances/balance'
import { advanceScope } from '../advances/held'
import { findRecord } from '../approvals/kinds'
import { debtScopes, findDebt, nameDebt, toDebts } from '../debts/held'
import { readJournalConfig } from '../journal/config'
import { change, entryScope, type Entry } from '../ledger'
import { accountRight } from '../masterData/accountManagers'
import { orderScope } from '../orders/held'
import { nameClaim } from '../payments/openClaim'
import { takeBooksTurn } from '../records/turn'
import { kinds, linksOf, read, single, type Link, type Saying, type Telling } from './linked'

/**
 * What two linked records both say is corrected in both, or the user knows that it isn't: whoever corrects one is shown all that is
 * linked to it and still says what it said until now, and chooses what goes along. For each of these it is asked again.
 */

const days: readonly Said[] = ['rq', 'zy']

/** Whoever owes, orders or claims isn't known by who has paid. What was approved or audited is changed where it was written. */
const takenOver: Record<AlongType, readonly Said[]> = {
  BALANCE: ['dmPartnerId', 'employeeId', 'dmProjectId', 'dmDeptId', 'dmBalanceKmId', 'dmSalermanId', ...days],
  YSYFYJ: ['dmPartnerId', 'employeeId', 'dmProjectId', 'dmDeptId', ...days],
  SHOULDINCPAY: ['dmProjectId', 'dmDeptId', 'dmBalanceKmId', 'dmSalermanId'],
  BAOXIAO: ['dmProjectId', 'dmDeptId', 'rq'],
  APPLY_M: [],
  STUFF_ORDER: [],
}

/** Which of them the member may change. */
export const changeable: Record<AlongType, (member: Member) => Promise<SQL | undefined>> = {
  async BALANCE(member) {
    const { tx, company, userId } = member
    if (!company.may(...toChangeEntries)) return sql`false`
    const { changeable } = await entryScope.of(member)
    const mayBook = await accountRight(tx, company, userId)
    const accounts = await tx.select({ id: account.accountId }).from(account).where(eq(account.companyId, company.companyId))
    const open = accounts.flatMap(({ id }) => (mayBook(id) ? id : []))
    const { update_def_days: days } = await readJournalConfig(member)
    const isRecent = days ? gte(accountBalance.lastupdateTime, new Date(Date.now() - Number(days) * 86_400_000)) : undefined
    return and(changeable, inArray(accountBalance.accountId, open), isRecent)
  },
  async YSYFYJ(member) {
    return member.company.may(...toChangeAdvances) ? (await advanceScope.of(member)).changeable : sql`false`
  },
  async SHOULDINCPAY(member) {
    const sides = ([1, -1] as const).filter((side) => member.company.may(...toDebts('change', side)))
    const scopes = await Promise.all(sides.map((side) => debtScopes[side].of(member)))
    return or(sql`false`, ...scopes.map(({ changeable }) => changeable))
  },
  BAOXIAO: ({ company }) => Promise.resolve(company.may(right.payClaims) ? isNotNull(baoxiao.handedTime) : sql`false`),
  APPLY_M: () => Promise.resolve(undefined),
  STUFF_ORDER: () => Promise.resolve(undefined),
}

interface Corrected extends Telling {
  changes: Saying
}

const keyOf = ({ ywType, ywId }: Pick<Telling, 'ywType' | 'ywId'>) => ywType + ywId

const changesOf = (says: Saying, after: Saying) =>
  Object.fromEntries(
    Object.entries(after).filter(([name, value]) => value !== undefined && ![undefined, value].includes(says[name as Said])),
  ) as Saying

interface Found extends Along, Pick<Telling, 'ywId'> {}

/** What a linked record has to do with the correction of another one. */
function toldBy(from: Corrected, link: Link, telling: Telling): Found | undefined {
  const { ywType, ywId, title, code, rq, je, moneyJldw, says, isOpen, isCovered } = telling
  const { how, isMoney, hasDay } = link
  const same = (Object.keys(from.changes) as Said[]).filter(
    (name) => says[name] === from.says[name] && says[name] !== undefined && (hasDay || !days.includes(name)),
  )
  const isMerged = how === 'merged'
  // A merged record and its parts have one customer, and each part a project of its own.
  const hasOther = isMerged && from.changes.dmPartnerId !== undefined && says.dmPartnerId !== from.changes.dmPartnerId
  const own = isMerged ? same.filter((name) => isMoney && name !== 'dmPartnerId') : same
  // Advances and claims have the day and the summary of the entry that they are made of, or paid by.
  const isSilent = (name: Said) => from.ywType === 'BALANCE' && days.includes(name)
  const isTakenOver = (name: Said) => isMerged || takenOver[ywType].includes(name)
  const isBarred = (name: Said) => !isOpen || (name === 'rq' && isCovered)
  // Of what was paid with this money it counts how much.
  const amount = isMerged || ['BALANCE', 'YSYFYJ'].includes(ywType) ? { je, moneyJldw } : { je: link.je, moneyJldw: link.moneyJldw }
  const found: Found = {
    key: keyOf(telling),
    ywType,
    ywId,
    title,
    code,
    rq,
    ...amount,
    isUsual: isMerged || how === 'whole' || (how === 'made' && isMoney),
    follows: [...(hasOther ? ['dmPartnerId' as const] : []), ...own.filter((name) => isSilent(name) && isTakenOver(name))],
    takes: own.filter((name) => !isSilent(name) && isTakenOver(name) && !isBarred(name)),
    keeps: own.filter((name) => !isSilent(name) && !isTakenOver(name)),
    barred: own.filter((name) => !isSilent(name) && isTakenOver(name) && isBarred(name)),
  }
  return hasOther || own.length ? found : undefined
}

const only = (names: Said[], changes: Saying) => Object.fromEntries(names.map((name) => [name, changes[name]])) as Saying

type Step = Found & { changes: Saying }

/** `chosen`: those that go along. Left out: whichever could. */
async function follow(member: Member, { ywType, ywId }: AlongWith, after: Saying, chosen?: readonly string[]) {
  const corrected = (await read(member, ywType, [ywId].flat())).map((telling) => ({ ...telling, changes: changesOf(telling.says, after) }))
  const seen = new Set(corrected.map(keyOf))
  const origins = new Set(seen)
  const found: Step[] = []
  let turn: Corrected[] = corrected.filter(({ changes }) => Object.keys(changes).length)
  while (turn.length) {
    const next: Corrected[] = []
    for (const kind of new Set(turn.map((from) => from.ywType))) {
      const froms = new Map(turn.filter((from) => from.ywType === kind).map((from) => [from.ywId, from]))
      const links = (await linksOf(member, kind, [...froms.keys()])).filter((link) => !seen.has(keyOf(link)))
      for (const other of new Set(links.map((link) => link.ywType))) {
        const ofKind = links.filter((link) => link.ywType === other)
        const tellings = await read(member, other, [...new Set(ofKind.map((link) => link.ywId))], await changeable[other](member))
        for (const telling of tellings)
          for (const link of ofKind.filter(({ ywId }) => ywId === telling.ywId)) {
            const from = froms.get(link.fromId)!
            const told = seen.has(keyOf(telling)) ? undefined : toldBy(from, link, telling)
            if (!told) continue
            if (told.follows.includes('dmPartnerId') && !telling.isOpen)
              refuse('该记录与您不能修改的记录合并在一起，请先移出，再修改对方单位')
            seen.add(told.key)
            const goes = !chosen || chosen.includes(told.key)
            const changes = only([...told.follows, ...(goes ? told.takes : [])], from.changes)
            found.push({ ...told, changes, ...(!origins.has(keyOf(from)) && { by: keyOf(from) }) })
            const passed = (Object.keys(changes) as Said[]).filter((name) => !days.includes(name))
            if (passed.length) next.push({ ...telling, changes: only(passed, changes) })
          }
      }
    }
    turn = next
  }
  return found
}

const find: Record<AlongWith['ywType'], (member: Member, ids: number[]) => Promise<unknown>> = {
  BALANCE: entryScope.findAll,
  SHOULDINCPAY: (member, [id]) => findDebt(member, id),
  YSYFYJ: advanceScope.findAll,
  BAOXIAO: (member, [ywId]) => findRecord(member, { ywType: 'BAOXIAO', ywId }),
  STUFF_ORDER: orderScope.findAll,
}

/** What is linked to records of the member, and still says what they say until they are corrected. */
export async function findAlong(member: Member, record: AlongWith, after: Saying): Promise<Along[]> {
  await find[record.ywType](member, [record.ywId].flat())
  const found = await follow(member, record, after)
  return found.flatMap(({ ywId: _, changes: _changes, ...told }) => {
    const follows = told.follows.filter((name) => !days.includes(name))
    const isShown = [follows, told.takes, told.keeps].some((names) => names.length)
    if (!isShown && !told.barred.length) return []
    return { ...told, follows, ...(!isShown && { rq: '', je: 0, ...(told.ywType === 'BALANCE' && { code: '' }) }) }
  })
}

const store: Partial<Record<AlongType, (member: Member, ywId: number, changes: object) => Promise<unknown>>> = {
  BALANCE: change,
  YSYFYJ: nameAdvance,
  SHOULDINCPAY: nameDebt,
  BAOXIAO: nameClaim,
}

/** To be called before the record is changed to these fields. `chosen`: the keys of those that go along. */
export async function takeAlong(
  member: Member,
  record: AlongWith,
  chosen: readonly string[],
  fields: Partial<Record<string, unknown>> & Pick<Partial<Entry>, 'lines' | 'shares'>,
) {
  await takeBooksTurn(member)
  const after = Object.fromEntries(Object.entries(kinds[record.ywType].says).map(([name, column]) => [name, fields[column]])) as Saying
  const said = single(after, { hasLines: Boolean(fields.lines?.length), hasShares: Boolean(fields.shares?.length) })
  for (const { ywType, ywId, changes } of await follow(member, record, said, chosen)) {
    const named = Object.entries(changes).map(([name, value]) => [kinds[ywType].says[name as Said], value])
    if (named.length) await store[ywType]?.(member, ywId, Object.fromEntries(named))
  }
}
