/*
 * Decides whether a member may open an entry, either for its own sake or because of a record it is
 * linked to. needReached first tries the rights to the entry itself, then goes through its links
 * and asks the finder of each link's type. Finders answer by refusing, and maySee turns that into
 * yes or no.
 */
import { eq } from 'drizzle-orm'
import { balanceLink, type LinkedType } from '../../db/journal'
import { salaryDetail } from '../../db/salary'
import type { Member } from '../../http/access'
import { Refusal } from '../../http/refusal'
import { advanceScope } from '../advances/held'
import { findWriteOff } from '../advances/writeOffs'
import { applicationRow } from '../applications/rows'
import { claimWithFees } from '../claims/rows'
import { findSettlement } from '../debts/settlements'
import { entryScope, seesPay } from '../ledger'
import { orderScope } from '../orders/held'
import { sheetScope } from '../salary/held'

/** They refuse a record that the member may not see. */
const finders: Record<LinkedType, (member: Member, ywId: number) => Promise<unknown>> = {
  SHOULDINCPAY: findSettlement,
  YSYFYJ: advanceScope.find,
  YSYFYJ_CANCEL: findWriteOff,
  BAOXIAO: claimWithFees,
  APPLY_M: applicationRow,
  STUFF_ORDER: orderScope.find,
  // The link holds the id of one detail row, but access is decided for the whole sheet, so its id
  // is looked up first.
  async SALARY(member, salaryDetailId) {
    const [{ salaryMainId }] = await member.tx.select().from(salaryDetail).where(eq(salaryDetail.salaryDetailId, salaryDetailId))
    return sheetScope.find(member, salaryMainId)
  },
}

const maySee = (finding: Promise<unknown>) =>
  finding.then(
    () => true,
    (error: unknown) => {
      // Only a refusal means no. Any other error goes on, so that a failed query isn't taken for a
      // missing right.
      if (error instanceof Refusal) return false
      throw error
    },
  )

/** What lists keep from the member he opens where it pays a record that he may see. */
export async function needReached(member: Member, balanceId: number) {
  if (seesPay(member.company) || (await maySee(entryScope.find(member, balanceId)))) return
  const links = await member.tx.select().from(balanceLink).where(eq(balanceLink.balanceId, balanceId))
  // One record within reach is enough, and the rest aren't asked. Without links the loop does
  // nothing and the entry is refused.
  for (const { ywType, ywId } of links) if (await maySee(finders[ywType](member, ywId))) return
  entryScope.refuseUnknown()
}
