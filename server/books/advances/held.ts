import { and, eq, inArray, or } from 'drizzle-orm'
import { right, toPickAdvances } from '@/utils/rightNames'
import { ysyfyj } from '../../db/advances'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import type { Member } from '../../http/access'
import { readConfig } from '../config/documents'
import { debtScopes } from '../debts/held'
import { dataScope } from '../records/dataScope'
import { onPages } from '../records/owner'
import { takeBooksTurn } from '../records/turn'

/** Those that have settled a receivable or payable. */
async function settling(member: Member) {
  const debts = await Promise.all([debtScopes[1].of(member), debtScopes[-1].of(member)])
  const { ywType, ywId } = shouldIncPayCancel
  return inArray(
    ysyfyj.ysyfyjId,
    member.tx
      .select({ ywId })
      .from(shouldIncPayCancel)
      .innerJoin(shouldIncPay, eq(shouldIncPay.shouldIncPayId, shouldIncPayCancel.shouldIncPayId))
      .where(and(eq(ywType, 'YSYFYJ'), or(...debts.map(({ readable }) => readable)))),
  )
}

/** Every read of advances goes through it. */
export const advanceScope = dataScope(ysyfyj, {
  id: ysyfyj.ysyfyjId,
  label: '预收预付记录',
  switches: ({ tx, company }) => readConfig(tx, company.companyId, 'ccc_ysyfyj_jsons'),
  rights: toPickAdvances,
  belonging: async (member) =>
    or(await onPages(member, ysyfyj, { project: right.projectAdvances, dept: right.deptAdvances }), await settling(member)),
})

/** The advance, if the member may change it. Nobody else changes it until the work is done: then `recountAdvances`. */
export async function holdAdvance(member: Member, ysyfyjId: number) {
  await takeBooksTurn(member)
  return advanceScope.holdForChange(member, ysyfyjId)
}

export type Advance = typeof ysyfyj.$inferSelect
