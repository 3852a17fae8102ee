import { and, eq, sql } from 'drizzle-orm'
import { converted, Exact } from '@/utils/decimals'
import { ysyfyjCancel } from '../../db/advances'
import { baoxiao } from '../../db/claims'
import type { Member } from '../../http/access'
import { timeZone } from '../../time'
import { holdWithCashier } from '../approvals/cashier'
import { titled } from '../writeOffs'
import { rateOf } from '../writeOffs/amounts'
import { recountPayment } from './recount'

/** What the cashier has still to pay of a claim. */

export const ofClaim = (baoxiaoId: number) => ({ ywType: 'BAOXIAO', ywId: baoxiaoId }) as const

export async function holdClaimToPay(member: Member, baoxiaoId: number) {
  await holdWithCashier(member, ofClaim(baoxiaoId))
  const [claim] = await member.tx.select().from(baoxiao).where(eq(baoxiao.baoxiaoId, baoxiaoId))
  return claim
}

type Claim = typeof baoxiao.$inferSelect

/** The day was chosen, the time is that of now. */
export const paidOn = (cnShifuRq: string) => ({
  cnShifuRq,
  cnShifuTime: sql`(${cnShifuRq}::date + (now() at time zone ${timeZone})::time) at time zone ${timeZone}`,
})

/** Its payment gets another project, department or day with the entry. Whoever calls has taken the turn. */
export const nameClaim = (
  { tx, userId }: Member,
  baoxiaoId: number,
  { cnShifuRq, ...named }: Partial<Pick<Claim, 'cnShifuRq' | 'dmProjectId' | 'dmDeptId'>>,
) =>
  tx
    .update(baoxiao)
    .set({ ...named, ...(cnShifuRq && paidOn(cnShifuRq)), lastupdateUserId: userId, lastupdateTime: new Date() })
    .where(eq(baoxiao.baoxiaoId, baoxiaoId))

/** What of a claim is covered neither by borrowed money nor by what was paid, in yuan. Entries can have paid more than was saved. */
const uncovered = ({ baoxiaoJe, linkedYujieJe, cnShifuUserid, cnShifuJe, linkedShifuJe }: Claim) =>
  new Exact(baoxiaoJe).minus(linkedYujieJe).minus(Exact.max((cnShifuUserid && cnShifuJe) || linkedShifuJe, linkedShifuJe))

/** How much of it an entry can pay, or borrowed money cover. */
export async function openOfClaim(member: Member, baoxiaoId: number, purpose: string) {
  const claim = await holdClaimToPay(member, baoxiaoId)
  if (purpose === '预借') return uncovered(claim)
  // An entry is what a payment that was saved consists of. What the cashier has set off beside it was borrowed, not paid.
  const { baoxiaoJe, cnShifuUserid, cnShifuJe, cnYujieJe, linkedShifuJe } = claim
  const paid = Exact.max(new Exact(baoxiaoJe).minus((cnShifuUserid && cnYujieJe) || 0), cnShifuJe ?? 0)
  return Exact.min(uncovered({ ...claim, cnShifuUserid: null }), paid.minus(linkedShifuJe))
}

/** The claim as advances are written off with it. */
export async function holdClaimToOffset(member: Member, baoxiaoId: number) {
  const claim = await holdClaimToPay(member, baoxiaoId)
  return { ywTitle: titled('费用报销', claim.baoxiaoCode, claim.baoxiaoSm), cancelRq: claim.baoxiaoRq, left: uncovered(claim) }
}

/** What such a write-off can come to at most. */
export async function mostToOffset({ tx }: Member, baoxiaoId: number, cancelId: number) {
  const [claim] = await tx.select().from(baoxiao).where(eq(baoxiao.baoxiaoId, baoxiaoId))
  const [own] = await tx.select().from(ysyfyjCancel).where(eq(ysyfyjCancel.cancelId, cancelId))
  return uncovered(claim).plus(own.claimJe ?? 0)
}

/** To be called when such a write-off was made or changed. All that is open is covered to the cent of its own currency. */
export async function coverClaim(member: Member, baoxiaoId: number, cancelId: number) {
  const { tx } = member
  const most = await mostToOffset(member, baoxiaoId, cancelId)
  const which = eq(ysyfyjCancel.cancelId, cancelId)
  const [{ cancelJe, dmMoneyRateId }] = await tx.select().from(ysyfyjCancel).where(which)
  const rate = await rateOf(tx, dmMoneyRateId)
  const isAll = new Exact(cancelJe).gte(converted(most, 1, rate))
  await tx
    .update(ysyfyjCancel)
    .set({ claimJe: isAll ? most.toFixed(2) : converted(cancelJe, rate, 1) })
    .where(which)
  await recountPayment.BAOXIAO(member, baoxiaoId)
}

/** Its write-offs with one advance, or with any. */
export const offsetsOf = ({ tx, company }: Member, baoxiaoId: number, ysyfyjId?: number) =>
  tx
    .select()
    .from(ysyfyjCancel)
    .where(
      and(
        eq(ysyfyjCancel.companyId, company.companyId),
        eq(ysyfyjCancel.ywType, 'BAOXIAO'),
        eq(ysyfyjCancel.ywId, baoxiaoId),
        ysyfyjId ? eq(ysyfyjCancel.ysyfyjId, ysyfyjId) : undefined,
      ),
    )
