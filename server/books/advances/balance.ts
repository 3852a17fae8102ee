import { and, eq, inArray, isNull, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { ysyfyj, ysyfyjCancel } from '../../db/advances'
import { shouldIncPayCancel } from '../../db/debts'
import { accountBalance, balanceLink } from '../../db/journal'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import type { Follow } from '../ledger'
import { countEntries } from '../ledger/taken'
import { takeCode } from '../records/codes'
import { isLinked } from '../records/linked'
import { searchText } from '../records/searchText'
import { outdateSettling } from '../reports/outdated'
import { titled } from '../writeOffs'
import { deducted, deductions, inCurrency } from '../writeOffs/amounts'
import type { Advance } from './held'

const sum = (what: SQL, from: SQL) => sql`coalesce((select sum(${what}) ${from}), 0)`

/** The entries that make it up: what came in less what went out, or the other way round for an advance that was paid. */
const entered = sum(
  sql`${ysyfyj.balanceIncPay} * ${accountBalance.balanceIncPay} * ${balanceLink.recordJe}`,
  sql`from ${balanceLink} join ${accountBalance} on ${eq(accountBalance.balanceId, balanceLink.balanceId)}
    where ${and(eq(balanceLink.ywType, 'YSYFYJ'), eq(balanceLink.ywId, ysyfyj.ysyfyjId))}`,
)

const writtenOff = sum(sql`${ysyfyjCancel.countedJe}`, sql`from ${ysyfyjCancel} where ${eq(ysyfyjCancel.ysyfyjId, ysyfyj.ysyfyjId)}`)

/** What it settled of receivables and payables. */
export const settled = sum(
  sql`${shouldIncPayCancel.advanceJe}`,
  sql`from ${shouldIncPayCancel} where ${and(eq(shouldIncPayCancel.ywType, 'YSYFYJ'), eq(shouldIncPayCancel.ywId, ysyfyj.ysyfyjId))}`,
)

const currencyOf = (ysyfyjId: AnyPgColumn) => sql`(select ${ysyfyj.dmMoneyRateId} from ${ysyfyj} where ${eq(ysyfyj.ysyfyjId, ysyfyjId)})`

const letOff = sql.join(
  deductions.map((key) => sql`${ysyfyj[key]}`),
  sql` + `,
)

/** How what an advance has settled names it. */
export const asSettling = ({
  ysyfyjId,
  ysyfyjCode,
  ysyfyjZy = '',
}: Pick<typeof ysyfyj.$inferInsert, 'ysyfyjZy'> & { ysyfyjId: number; ysyfyjCode: string }) => ({
  ywId: ysyfyjId,
  ywTitle: titled('预收预付', ysyfyjCode, ysyfyjZy),
})

type Named = Pick<Advance, 'dmPartnerId' | 'employeeId' | 'dmProjectId' | 'dmDeptId' | 'ywjyRq' | 'ysyfyjZy'>

/** It gets another customer, project, day or summary with what it is linked to. Whoever calls has taken the turn. */
export async function nameAdvance({ tx, userId }: Member, ysyfyjId: number, named: Partial<Named>) {
  const which = eq(ysyfyj.ysyfyjId, ysyfyjId)
  const [before] = await tx.select().from(ysyfyj).where(which)
  const { ysyfyjPics, ...after } = { ...before, ...named }
  await tx
    .update(ysyfyj)
    .set({ ...named, searchText: searchText(ysyfyjPics, after.ysyfyjZy), lastupdateUserId: userId, lastupdateTime: new Date() })
    .where(which)
  const { ywType, ywId } = shouldIncPayCancel
  await tx
    .update(shouldIncPayCancel)
    .set(asSettling(after))
    .where(and(eq(ywType, 'YSYFYJ'), eq(ywId, ysyfyjId)))
}

/** To be called after every change of advances, of their entries or of what they settle: `await recountAdvances(member, ysyfyjId)`. */
export async function recountAdvances({ tx, company }: Pick<Member, 'tx' | 'company'>, ...ysyfyjIds: number[]) {
  await countEntries(tx, { ywType: 'YSYFYJ', ywIds: ysyfyjIds, currency: currencyOf(balanceLink.ywId) })
  const { cancelJe, dmMoneyRateId, countedJe } = ysyfyjCancel
  await tx
    .update(ysyfyjCancel)
    .set({ countedJe: inCurrency(cancelJe, dmMoneyRateId, currencyOf(ysyfyjCancel.ysyfyjId)) })
    .where(and(inArray(ysyfyjCancel.ysyfyjId, ysyfyjIds), isNull(countedJe)))
  await tx.execute(sql`
    update ysyfyj set ysyfyj_je = counted.je, ysyfyj_ye = counted.je - counted.used
    from (
      select ${ysyfyj.ysyfyjId} as id, case when ${ysyfyj.initYsyfyj} = 1 then ${ysyfyj.ysyfyjJe} else ${entered} end as je,
        ${letOff} + ${writtenOff} + ${settled} as used
      from ${ysyfyj} where ${and(inArray(ysyfyj.ysyfyjId, ysyfyjIds), eq(ysyfyj.companyId, company.companyId))}
    ) as counted
    where ysyfyj_id = counted.id`)
  // What they have settled is taken off the reports where their entries count.
  await outdateSettling(
    { tx, company },
    sql`
    select ${balanceLink.balanceId} from ${balanceLink} where ${and(eq(balanceLink.ywType, 'YSYFYJ'), inArray(balanceLink.ywId, ysyfyjIds))}`,
  )
}

/** Advances are counted again when an account with entries of theirs has got another currency. */
export async function recountOn(member: Pick<Member, 'tx' | 'company'>, accountId: number) {
  const found = await member.tx
    .selectDistinct({ id: balanceLink.ywId })
    .from(balanceLink)
    .innerJoin(accountBalance, eq(accountBalance.balanceId, balanceLink.balanceId))
    .where(and(eq(balanceLink.ywType, 'YSYFYJ'), eq(accountBalance.accountId, accountId)))
  if (found.length) await recountAdvances(member, ...found.map(({ id }) => id))
}

/** Counts an advance again after something was taken from it: it gives no more than it has. */
export const takeFrom = (refusal: string) => async (member: Member, ysyfyjId: number) => {
  const left = async () => Number((await member.tx.select().from(ysyfyj).where(eq(ysyfyj.ysyfyjId, ysyfyjId)))[0].ysyfyjYe)
  const before = await left()
  await recountAdvances(member, ysyfyjId)
  const after = await left()
  if (after < 0 && after < before) refuse(refusal)
}

/** After something was written off with advances or from them. */
export const draw = takeFrom('核销金额不能大于预收预付的余额')

const fit = takeFrom('这笔款项所在的预收预付已用于核销，金额不能低于已核销的部分')

/** What turns out to have been paid instead of received becomes an advance of the other side, as long as nothing was done with it. */
export const followAdvance: Follow = async (member, ysyfyjId) => {
  const { tx } = member
  const which = eq(ysyfyj.ysyfyjId, ysyfyjId)
  const [before] = await tx.select().from(ysyfyj).where(which)
  const isUsed =
    !deducted(before).isZero() ||
    (await tx.$count(ysyfyjCancel, eq(ysyfyjCancel.ysyfyjId, ysyfyjId))) ||
    (await isLinked(tx, { ywType: 'YSYFYJ', ywId: ysyfyjId }))
  if (isUsed) return fit(member, ysyfyjId)
  await recountAdvances(member, ysyfyjId)
  const [{ ysyfyjYe }] = await tx.select().from(ysyfyj).where(which)
  if (Number(ysyfyjYe) >= 0) return
  const balanceIncPay = before.balanceIncPay === 1 ? -1 : 1
  const ysyfyjCode = await takeCode(member, ysyfyj, eq(ysyfyj.balanceIncPay, balanceIncPay))
  await tx.update(ysyfyj).set({ balanceIncPay, ysyfyjCode }).where(which)
  await recountAdvances(member, ysyfyjId)
}
