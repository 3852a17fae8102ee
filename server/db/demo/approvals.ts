/*
 * Plays the approval of a claim or application through the same functions that serve the books,
 * acting as one member after another. `tell` builds the chain of approvers, has them asked and
 * answering in turn, applies how the story ends, and then moves the times back to the record's own
 * day. `datePayments` does the same for payments of a whole company, so it belongs after they have
 * been made. Both leave the days alone and derive times from them.
 */
import { and, eq, inArray, sql } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { handOver } from '../../books/approvals/cashier'
import { addApprover, markLast } from '../../books/approvals/chain'
import { cancel, giveBack, sayNo, sayYes } from '../../books/approvals/events'
import { approvalOf } from '../../books/approvals/held'
import type { Submitted } from '../../books/approvals/kinds'
import { saveTemplate } from '../../books/approvals/templates'
import { recountPayment } from '../../books/payments/recount'
import { CompanyAccess, type Member } from '../../http/access'
import { timeZone } from '../../time'
import { ysyfyjCancel } from '../advances'
import { apply } from '../applications'
import { shenpi, shenpiLog, shenpiStep } from '../approvals'
import { baoxiao } from '../claims'
import { accountBalance, balanceLink } from '../journal'
import type { Db } from '../db'
import { idOf, me } from './members'

/** How claims and applications came to where they are. */

type Answer = 'yes' | ['back' | 'no', opinion: string]

/**
 * Answers belong to approvers by position, so there can be fewer of them but not more. Cancelling
 * and saving a template work on an approval, which exists only if there are approvers.
 */
export interface Story {
  /** Left out: the demonstration user. */
  by?: string
  /** In their order. None: it was not submitted yet. */
  approvers?: string[]
  /** What those who were asked have said. */
  answers?: Answer[]
  /** The next one is asked already. */
  isAsked?: boolean
  isCancelled?: boolean
  /** The cashier got it without an approval. */
  isHandedOver?: boolean
  /** The name under which its approvers can be chosen again. */
  template?: string
}

/** What is done here neither shows records nor sends anything. */
export const memberNamed = (tx: Db, companyId: number, name = me) =>
  ({ tx, userId: idOf(name), company: new CompanyAccess(companyId, name === me, []) }) as Member

/**
 * Takes the first entry of the company with exactly this summary, in no set order, so summaries
 * looked for here should occur once. If there is none, taking the row apart throws.
 */
export async function entryNamed({ tx, company }: Member, balanceZy: string) {
  const named = and(eq(accountBalance.companyId, company.companyId), eq(accountBalance.balanceZy, balanceZy))
  const [{ balanceId }] = await tx.select().from(accountBalance).where(named)
  return balanceId
}

export async function tell(filer: Member, record: Submitted, story: Story) {
  const { approvers = [], answers = [], isAsked, isCancelled, isHandedOver, template } = story
  const { tx, company } = filer
  // Read anew at each use, because every step may change who holds the record.
  const now = () => approvalOf(filer, record.ywType, record.ywId)
  // One after another, as the order of the calls is the order of the chain. For the first approver
  // there is no approval yet and 0 is passed; the next ones get the id that has come about by
  // then.
  for (const name of approvers) await addApprover(filer, record, (await now())?.shenpiId ?? 0, idOf(name))
  // Stays 0 for a story without approvers: the record was not submitted, or went straight to the
  // cashier.
  const shenpiId = (await now())?.shenpiId ?? 0
  // Applications pass on by themselves.
  const ask = async () => (await now())?.holder ?? (await sayYes(filer, shenpiId))

  // The chain is closed before anyone is asked.
  if (shenpiId) await markLast(filer, shenpiId, true)
  for (const [index, answer] of answers.entries()) {
    // If someone holds the record already, nothing happens here. Otherwise the filer's own yes
    // sends it on.
    await ask()
    // With two approvers and one yes, as for the dinner, the first has agreed and the second has
    // yet to answer.
    const approver = memberNamed(tx, company.companyId, approvers[index])
    if (answer === 'yes') await sayYes(approver, shenpiId)
    else await (answer[0] === 'no' ? sayNo : giveBack)(approver, shenpiId, answer[1])
  }
  // Puts the record before the next approver without an answer: the office chairs have one
  // approver and no answers, so they wait there.
  if (isAsked) await ask()
  if (isCancelled) await cancel(filer, shenpiId)
  if (isHandedOver) await handOver(filer, record)
  if (template) await saveTemplate(filer, shenpiId, template, 0)
  // Last, since the steps above note the present time.
  await dateBack(tx, record, shenpiId)
}

/**
 * A time on the record's day in the books' time zone, held back to now if it is still to come. At
 * noon, today's '10:20' stays and '15:40' becomes noon.
 */
const at = (day: AnyPgColumn, time: string) => sql`least(now(), (${day} + ${time}::interval) at time zone ${timeZone})`

/** It was filed in the morning of its day, and answered in the afternoon. */
async function dateBack(tx: Db, { ywType, ywId }: Submitted, shenpiId: number) {
  const [table, id, day] = ywType === 'BAOXIAO' ? [baoxiao, baoxiao.baoxiaoId, baoxiao.baoxiaoRq] : [apply, apply.applyId, apply.applyRq]
  // A subquery, so that the approval, its steps and its log can be dated by the day of the claim
  // or application, which is in another table.
  const ofDay = (time: string) => sql`(select ${at(day, time)} from ${table} where ${eq(id, ywId)})`
  const [morning, afternoon] = [ofDay('10:20'), ofDay('15:40')]
  // Only replaces a time that is there. Null stays null, so a step that nobody has answered
  // doesn't look answered.
  const ifSet = (column: AnyPgColumn) => sql`case when ${column} is not null then ${afternoon} end`
  await tx
    .update(table)
    .set({ createTime: morning, lastupdateTime: morning, handedTime: ifSet(table.handedTime) })
    .where(eq(id, ywId))
  await tx
    .update(shenpi)
    .set({ preOperTime: ifSet(shenpi.preOperTime), spTime: ifSet(shenpi.spTime) })
    .where(eq(shenpi.shenpiId, shenpiId))
  await tx
    .update(shenpiStep)
    .set({ operTime: ifSet(shenpiStep.operTime) })
    .where(eq(shenpiStep.shenpiId, shenpiId))
  await tx.update(shenpiLog).set({ operTime: afternoon }).where(eq(shenpiLog.shenpiId, shenpiId))
}

/** Payments were noted in the afternoon of their day. */
export async function datePayments(tx: Db, companyId: number) {
  const member = memberNamed(tx, companyId)
  const time = '16:30'
  // The day comes from the journal entry, not from the claim or application, so parts paid on
  // different days keep their own. The pairs returned tell which applications to recount.
  const links = await tx
    .update(balanceLink)
    .set({ createTime: at(accountBalance.balanceRq, time) })
    .from(accountBalance)
    .where(
      and(
        eq(accountBalance.balanceId, balanceLink.balanceId),
        eq(accountBalance.companyId, companyId),
        inArray(balanceLink.ywType, ['BAOXIAO', 'APPLY_M']),
      ),
    )
    .returning({ ywType: balanceLink.ywType, ywId: balanceLink.ywId })
  // After the links have their new times. An application paid by several entries is recounted once
  // for each.
  for (const { ywType, ywId } of links) if (ywType === 'APPLY_M') await recountPayment.APPLY_M(member, ywId)
  // Claims carry the day of their payment themselves; those without one are not paid and keep
  // their times.
  await tx
    .update(baoxiao)
    .set({ cnShifuTime: at(baoxiao.cnShifuRq, time), lastupdateTime: at(baoxiao.cnShifuRq, time) })
    .where(and(eq(baoxiao.companyId, companyId), sql`${baoxiao.cnShifuRq} is not null`))
  const noted = at(ysyfyjCancel.cancelRq, time)
  // Only what claims have taken from advances; other write-offs keep the times they have.
  await tx
    .update(ysyfyjCancel)
    .set({ createTime: noted, lastupdateTime: noted })
    .where(and(eq(ysyfyjCancel.companyId, companyId), eq(ysyfyjCancel.ywType, 'BAOXIAO')))
}
