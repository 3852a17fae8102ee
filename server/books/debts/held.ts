import { and, eq, or, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { IncPay } from '@/api/journal'
import { right, toSettle } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'
import { shouldIncPay } from '../../db/debts'
import type { Member } from '../../http/access'
import { readConfig } from '../config/documents'
import { dataScope } from '../records/dataScope'
import { onPages } from '../records/owner'
import { takeBooksTurn } from '../records/turn'
import { outdateDebts } from '../reports/outdated'

const part = alias(shouldIncPay, 'part')

/** A merged record is shown on a page where all its parts are. */
async function belonging(member: Member) {
  const rights = { project: right.projectDebts, dept: right.deptDebts }
  const own = await onPages(member, shouldIncPay, rights)
  if (!own) return
  const { shouldIncPayId, hasChildRecord } = shouldIncPay
  const others = sql`select 1 from ${shouldIncPay} as ${part} where ${eq(part.parentId, shouldIncPayId)} and (${await onPages(member, part, rights)}) is not true`
  return or(and(eq(hasChildRecord, 0), own), and(eq(hasChildRecord, 1), sql`not exists (${others})`))
}

const scope = (side: IncPay, kind: 'inc' | 'pay') =>
  dataScope(shouldIncPay, {
    id: shouldIncPay.shouldIncPayId,
    // Of one that is gone nobody knows the side.
    label: '应收应付账',
    only: eq(shouldIncPay.shouldIncPay, side),
    rights: toSettle[side],
    belonging,
    async switches({ tx, company }) {
      const config = await readConfig(tx, company.companyId, 'ccc_should_inc_pay_jsons')
      return { edit_self: config[`${kind}_edit_self`], query_self: config[`${kind}_query_self`] }
    },
  })

/** Every read of receivables (1) and payables (-1) goes through it. */
export const debtScopes = { 1: scope(1, 'inc'), [-1]: scope(-1, 'pay') }

/** Any one of these rights opens the work, by side. */
const rights = {
  change: { 1: [right.receivables], [-1]: [right.payables] },
  settle: toSettle,
  changeSettlement: { 1: [right.settleReceivables], [-1]: [right.settlePayables] },
} as const satisfies Record<string, Record<IncPay, readonly RightCode[]>>

type Work = keyof typeof rights

/** For endpoints: `post(path, { rights: toDebts('change'), … })`. Which side it is about shows when the record is held. */
export const toDebts = (work: Work, side?: IncPay): RightCode[] =>
  side ? [...rights[work][side]] : [...rights[work][1], ...rights[work][-1]]

async function scopeOf({ tx, company }: Member, shouldIncPayId: number) {
  const [found] = await tx
    .select({ side: shouldIncPay.shouldIncPay })
    .from(shouldIncPay)
    .where(and(eq(shouldIncPay.shouldIncPayId, shouldIncPayId), eq(shouldIncPay.companyId, company.companyId)))
  return debtScopes[found?.side ?? 1]
}

/** The record, if the member may see it. */
export const findDebt = async (member: Member, shouldIncPayId: number) =>
  (await scopeOf(member, shouldIncPayId)).find(member, shouldIncPayId)

/** The record, which stays until the work is done: for what belongs to it but isn't counted in it. */
export const lockDebt = async (member: Member, shouldIncPayId: number) =>
  (await scopeOf(member, shouldIncPayId)).hold(member, shouldIncPayId)

/** The record for this work, if the member may do it. Nobody else changes the company's debts until it is done: then `recountDebts`. */
export async function holdDebt(member: Member, shouldIncPayId: number, work: Work) {
  await takeBooksTurn(member)
  const debt = await (await scopeOf(member, shouldIncPayId)).holdForChange(member, shouldIncPayId)
  member.company.need(...toDebts(work, debt.shouldIncPay))
  return debt
}

export type Debt = typeof shouldIncPay.$inferSelect

type Named = Pick<Debt, 'dmPartnerId' | 'employeeId' | 'dmProjectId' | 'dmDeptId' | 'dmBalanceKmId' | 'dmSalermanId'>

/** It gets another customer, project or subject with what it is linked to. Whoever calls has taken the turn. */
export async function nameDebt({ tx, userId }: Member, shouldIncPayId: number, named: Partial<Named>) {
  const [debt] = await tx
    .update(shouldIncPay)
    .set({ ...named, lastupdateUserId: userId, lastupdateTime: new Date() })
    .where(eq(shouldIncPay.shouldIncPayId, shouldIncPayId))
    .returning()
  await outdateDebts(tx, debt.companyId, [debt])
}
