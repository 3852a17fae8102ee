/*
 * Reads and writes the contact records of partners and keeps a summary of them on the partner row.
 * Rights come from the partner: each read first checks that the member may see it, and each write
 * first holds it for change. After a record is created, changed or removed, recountContacts
 * derives the summary anew in the same transaction, so any new way of writing records has to call
 * it, too.
 */
import { and, desc, eq, inArray, ne, sql } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type { PartnerContact } from '@/api/partners'
import { shownTime } from '../../db/columns'
import { partner } from '../../db/masterData'
import type { Db } from '../../db/db'
import { partnerContact, partnerLinkman } from '../../db/partners'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { refuse } from '../../http/refusal'
import { today } from '../../time'
import { findNotedPartner, holdNotedPartner, partnerScope } from './held'

/**
 * Shared by the list and the single record, so both have the same shape. A record without a chosen
 * person shows 0 as dmPartnerLinkmanId.
 */
const rowFields = {
  dmPartnerContactId: partnerContact.dmPartnerContactId,
  dmPartnerId: partnerContact.dmPartnerId,
  contactDate: partnerContact.contactDate,
  contactType: partnerContact.contactType,
  dmPartnerLinkmanId: sql<number>`coalesce(${partnerContact.dmPartnerLinkmanId}, 0)`,
  linkmanName: partnerContact.linkmanName,
  contactWords: partnerContact.contactWords,
  salestatusName: partnerContact.salestatusName,
  createUserid: partnerContact.createUserId,
  lastupdateUserid: partnerContact.lastupdateUserId,
  lastupdateTime: shownTime(partnerContact.lastupdateTime),
}

/**
 * Tells the helpers in held how to get from a record's id to its partner, and what to call the
 * record when refusing.
 */
const noted = { table: partnerContact, id: partnerContact.dmPartnerContactId, label: '联系记录' }
/**
 * The id decides between records of the same day. recountContacts sorts by this as well, so what
 * it takes as latest is what the list shows on top.
 */
const newestFirst = [desc(partnerContact.contactDate), desc(partnerContact.dmPartnerContactId)]

export async function contactPage(member: Member, dmPartnerId: number, asked: Page) {
  // Called for its check alone: the query below filters by partner and knows nothing of rights.
  await partnerScope.find(member, dmPartnerId)
  const query = member.tx
    .select(rowFields)
    .from(partnerContact)
    .where(eq(partnerContact.dmPartnerId, dmPartnerId))
    .orderBy(...newestFirst)
  return pageOf<PartnerContact>(query, asked)
}

export async function contactRow(member: Member, dmPartnerContactId: number): Promise<PartnerContact> {
  await findNotedPartner(member, noted, dmPartnerContactId)
  const [found] = await member.tx.select(rowFields).from(partnerContact).where(eq(partnerContact.dmPartnerContactId, dmPartnerContactId))
  return found
}

/**
 * Everything is optional because drizzle leaves undefined values out of an update: a change
 * touches only the fields it is given.
 */
type Fields = Partial<
  Pick<
    typeof partnerContact.$inferInsert,
    'contactDate' | 'contactType' | 'contactWords' | 'salestatusName' | 'dmPartnerLinkmanId' | 'linkmanName'
  >
>

/** Whoever is chosen is called as the partner's list calls him. */
async function withName({ tx }: Member, dmPartnerId: number, fields: Fields): Promise<Fields> {
  // Without a chosen person, or with 0, the fields stay as they came, including a name that was
  // typed in.
  if (!fields.dmPartnerLinkmanId) return fields
  // Asking for the partner as well keeps a record from naming a person of another partner. The
  // name found replaces one that was sent along.
  const [person] = await tx
    .select({ linkmanName: partnerLinkman.linkmanName })
    .from(partnerLinkman)
    .where(and(eq(partnerLinkman.dmPartnerLinkmanId, fields.dmPartnerLinkmanId), eq(partnerLinkman.dmPartnerId, dmPartnerId)))
  return { ...fields, ...(person ?? refuse('所选的联系人不存在，请重新选择')) }
}

/** What partners show of their contact records: the latest day, and the latest record that tells how far the deal has come. */
export async function recountContacts(tx: Db, dmPartnerIds: number[]) {
  // The subquery refers to the partner row being updated, so one statement can serve many
  // partners.
  const latest = (column: PgColumn, where = sql`true`) =>
    sql`(select ${column} from ${partnerContact} where ${and(eq(partnerContact.dmPartnerId, partner.dmPartnerId), where)}
         order by ${sql.join(newestFirst, sql`, `)} limit 1)`
  // Records with an empty status count for the contact date only. If the record of day 5 has no
  // status and that of day 3 says 'offer', the partner shows day 5 as last contact, and 'offer'
  // with day 3 as status.
  const isTold = ne(partnerContact.salestatusName, '')
  // When no record is left, both dates become null and the name becomes ''. This also clears what
  // a removed record had left behind.
  await tx
    .update(partner)
    .set({
      lastContactDate: latest(partnerContact.contactDate),
      lastSalestatusName: sql`coalesce(${latest(partnerContact.salestatusName, isTold)}, '')`,
      lastSalestatusDate: latest(partnerContact.contactDate, isTold),
    })
    .where(inArray(partner.dmPartnerId, dmPartnerIds))
}

export async function createContact(member: Member, dmPartnerId: number, { contactDate = today(), ...fields }: Fields) {
  const { tx, userId } = member
  // Held before the insert, so that no other change to this partner's records slips in between
  // writing and recounting.
  await partnerScope.holdForChange(member, dmPartnerId)
  const [created] = await tx
    .insert(partnerContact)
    .values({ ...(await withName(member, dmPartnerId, fields)), contactDate, dmPartnerId, createUserId: userId, lastupdateUserId: userId })
    .returning({ dmPartnerContactId: partnerContact.dmPartnerContactId, dmPartnerId: partnerContact.dmPartnerId })
  await recountContacts(tx, [dmPartnerId])
  return created
}

export async function changeContact(member: Member, dmPartnerContactId: number, fields: Fields) {
  const { tx, userId } = member
  const { dmPartnerId } = await holdNotedPartner(member, noted, dmPartnerContactId)
  await tx
    .update(partnerContact)
    .set({ ...(await withName(member, dmPartnerId, fields)), lastupdateUserId: userId, lastupdateTime: new Date() })
    .where(eq(partnerContact.dmPartnerContactId, dmPartnerContactId))
  // Needed even for a small change: a new date or status can make another record the latest.
  await recountContacts(tx, [dmPartnerId])
}

export async function removeContact(member: Member, dmPartnerContactId: number) {
  // The partner has to be known before the delete, for afterwards nothing tells whose summary to
  // recount.
  const { dmPartnerId } = await holdNotedPartner(member, noted, dmPartnerContactId)
  await member.tx.delete(partnerContact).where(eq(partnerContact.dmPartnerContactId, dmPartnerContactId))
  await recountContacts(member.tx, [dmPartnerId])
}
