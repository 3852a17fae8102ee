import { eq } from 'drizzle-orm'
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core'
import { partner } from '../../db/masterData'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { readConfig } from '../config/documents'
import { dataScope } from '../records/dataScope'
import { needUnchanged, type Changed } from '../records/unchanged'

const rules = {
  id: partner.dmPartnerId,
  label: '客户',
  switches: ({ tx, company }: Member) => readConfig(tx, company.companyId, 'ccc_partner_jsons'),
}

/** The partners that sales people work on. What is noted of one is read and changed by those who may do so with the partner. */
export const partnerScope = dataScope(partner, { ...rules, only: eq(partner.isFromCrm, 1) })

/** The others as well. */
export const anyPartnerScope = dataScope(partner, rules)

interface Noted {
  table: PgTable & { dmPartnerId: PgColumn }
  id: PgColumn
  label: string
}

async function noteOf({ tx }: Member, { table, id, label }: Noted, recordId: number) {
  const [found] = await tx
    .select()
    .from(table as PgTable)
    .where(eq(id, recordId))
  return (found as unknown as (Changed & { dmPartnerId: number }) | undefined) ?? refuse(`该${label}不存在，请刷新后再试`)
}

/** The partner of whom something is noted, if the member may see it. */
export const findNotedPartner = async (member: Member, noted: Noted, recordId: number) =>
  partnerScope.find(member, (await noteOf(member, noted, recordId)).dmPartnerId)

/** The partner of a note, if the member may change it. Nobody else notes anything of the partner until the work is done. */
export async function holdNotedPartner(member: Member, noted: Noted, recordId: number) {
  const owner = await partnerScope.holdForChange(member, (await noteOf(member, noted, recordId)).dmPartnerId)
  needUnchanged(member, await noteOf(member, noted, recordId))
  return owner
}
