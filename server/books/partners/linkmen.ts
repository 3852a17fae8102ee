/*
 * Keeps the people to contact at a partner. Reading the list uses the wider partner scope, while a
 * single person and all writes go through the scope of sales partners. A name is written together
 * with its firstSpell by way of named, so the two can't drift apart. Unlike contact records,
 * people leave no summary on the partner, so nothing is recounted after a write.
 */
import { and, desc, eq, sql } from 'drizzle-orm'
import type { PartnerLinkman } from '@/api/partners'
import { shownTime } from '../../db/columns'
import { partner } from '../../db/masterData'
import { partnerLinkman } from '../../db/partners'
import type { Member } from '../../http/access'
import { allOf, pageOf } from '../../http/paging'
import { firstSpell } from '../masterData/firstSpell'
import { needRecords } from '../masterData/records'
import { anyPartnerScope, findNotedPartner, holdNotedPartner, partnerScope } from './held'

/**
 * The type given for isAvalible is only a promise to TypeScript; the value is not converted or
 * checked here.
 */
const fields = {
  dmPartnerLinkmanId: partnerLinkman.dmPartnerLinkmanId,
  dmPartnerId: partnerLinkman.dmPartnerId,
  linkmanName: partnerLinkman.linkmanName,
  linkmanKeytitle: partnerLinkman.linkmanKeytitle,
  linkmanTel: partnerLinkman.linkmanTel,
  linkmanEmail: partnerLinkman.linkmanEmail,
  linkmanAddress: partnerLinkman.linkmanAddress,
  linkmanBzu: partnerLinkman.linkmanBzu,
  isAvalible: sql<0 | 1>`${partnerLinkman.isAvalible}`,
  firstSpell: partnerLinkman.firstSpell,
  lastupdateUserid: partnerLinkman.lastupdateUserId,
  lastupdateTime: shownTime(partnerLinkman.lastupdateTime),
}

const noted = { table: partnerLinkman, id: partnerLinkman.dmPartnerLinkmanId, label: '联系人' }

/**
 * The name is left out on purpose of this type: it is passed separately, because firstSpell has to
 * be worked out from it.
 */
type Fields = Partial<Pick<typeof partnerLinkman.$inferInsert, `linkman${'Keytitle' | 'Tel' | 'Email' | 'Address' | 'Bzu'}` | 'isAvalible'>>

/** Of any partner, for deliveries name them, too. Stopped ones included. The newest is on top. */
export async function linkmenOf(member: Member, dmPartnerId: number): Promise<PartnerLinkman[]> {
  await needRecords(member.tx, member.company.companyId, { partner: dmPartnerId })
  const { readable } = await anyPartnerScope.of(member)
  // A function, so that each page allOf asks for starts from a fresh query. The join is there for
  // readable, which is a condition on partner columns.
  const query = () =>
    member.tx
      .select(fields)
      .from(partnerLinkman)
      .innerJoin(partner, eq(partner.dmPartnerId, partnerLinkman.dmPartnerId))
      .where(and(readable, eq(partnerLinkman.dmPartnerId, dmPartnerId)))
      .orderBy(desc(partnerLinkman.dmPartnerLinkmanId))
  return allOf((page) => pageOf(query(), page))
}

export async function linkmanRow(member: Member, dmPartnerLinkmanId: number): Promise<PartnerLinkman> {
  // Refuses if the person doesn't exist or the partner is out of the member's sight; the partner
  // it finds isn't used.
  await findNotedPartner(member, noted, dmPartnerLinkmanId)
  const [found] = await member.tx.select(fields).from(partnerLinkman).where(eq(partnerLinkman.dmPartnerLinkmanId, dmPartnerLinkmanId))
  return found
}

/**
 * Spread into both insert and update. Setting linkmanName without it would leave the firstSpell of
 * the old name.
 */
const named = async (linkmanName: string) => ({ linkmanName, firstSpell: await firstSpell(linkmanName, { isPerson: true }) })

export async function createLinkman(member: Member, dmPartnerId: number, linkmanName: string, fields: Fields) {
  const { tx, userId } = member
  // The partner is held first, since the right to add a person is the right to change the partner.
  await partnerScope.holdForChange(member, dmPartnerId)
  await tx
    .insert(partnerLinkman)
    .values({ ...fields, ...(await named(linkmanName)), dmPartnerId, createUserId: userId, lastupdateUserId: userId })
}

export async function changeLinkman(member: Member, dmPartnerLinkmanId: number, linkmanName: string | undefined, fields: Fields) {
  await holdNotedPartner(member, noted, dmPartnerLinkmanId)
  // Spreading undefined or '' adds no keys, so without a new name both linkmanName and firstSpell
  // stay as they are.
  await member.tx
    .update(partnerLinkman)
    .set({ ...fields, ...(linkmanName && (await named(linkmanName))), lastupdateUserId: member.userId, lastupdateTime: new Date() })
    .where(eq(partnerLinkman.dmPartnerLinkmanId, dmPartnerLinkmanId))
}

/** Contact records keep the name. */
export async function removeLinkman(member: Member, dmPartnerLinkmanId: number) {
  // Checks the right to change the partner and that the person is still unchanged, before anything
  // is deleted.
  await holdNotedPartner(member, noted, dmPartnerLinkmanId)
  await member.tx.delete(partnerLinkman).where(eq(partnerLinkman.dmPartnerLinkmanId, dmPartnerLinkmanId))
}
