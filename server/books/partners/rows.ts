/*
 * Finds, sorts and shapes sales partners for the app. A page is read in two steps: partnerPage
 * sorts and cuts bare ids, then partnerRows fetches the full rows and puts them back into that
 * sequence. Both apply the member's scope, so partnerRows can also be called with ids from
 * elsewhere. A single partner is a list of one.
 */
import { and, asc, eq, inArray, or, sql, type SQL } from 'drizzle-orm'
import type { CrmPartner } from '@/api/partners'
import { shownTime } from '../../db/columns'
import { allRead, mentioning } from '../../db/filters'
import { partner } from '../../db/masterData'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { partnerSorts, readConfig, sortOf } from '../config/documents'
import { findManagers, managedBy } from '../managers/managed'
import { partnerFields } from '../masterData/lists'
import { partnerScope } from './held'

/**
 * Used twice: as columns of each row and as the places where the partnerLb filter searches.
 */
const categories = {
  partnerLb1: partner.partnerLb1,
  partnerLb2: partner.partnerLb2,
  partnerLb3: partner.partnerLb3,
  partnerLb4: partner.partnerLb4,
  partnerLb5: partner.partnerLb5,
  partnerLb6: partner.partnerLb6,
  partnerLb7: partner.partnerLb7,
  partnerLb8: partner.partnerLb8,
  partnerLb9: partner.partnerLb9,
}

/**
 * A partner without contacts has null dates in the database; the app gets '' for them.
 */
const fields = {
  ...partnerFields,
  ...categories,
  lastContactDate: sql<string>`coalesce(${partner.lastContactDate}::text, '')`,
  lastSalestatusName: partner.lastSalestatusName,
  lastSalestatusDate: sql<string>`coalesce(${partner.lastSalestatusDate}::text, '')`,
  createTime: shownTime(partner.createTime),
  lastupdateUserId: partner.lastupdateUserId,
}

interface Filter {
  partnerName?: string
  partnerLxr?: string
  partnerLb?: string
  isAvailable?: number
  /** Who looks after it. */
  userId?: number[]
}

/**
 * A partner matches partnerLb if any of the nine categories mentions it, while the other filters
 * must all hold. isAvailable is compared with undefined because 0 is a filter value, too. A field
 * added to Filter has to be taken out by name here, or it ends up in rest.
 */
export const matchingPartners = ({ partnerName, partnerLxr, partnerLb, isAvailable, userId, ...rest }: Filter) =>
  and(
    mentioning(partner.partnerName, partnerName),
    mentioning(partner.partnerLxr, partnerLxr),
    or(...Object.values(categories).map((category) => mentioning(category, partnerLb))),
    isAvailable === undefined ? undefined : eq(partner.isAvalible, isAvailable),
    managedBy('partner', userId),
    allRead(rest),
  )

/** As the company has configured it, then by id. Who was never contacted has waited longest. */
export async function partnerOrder({ tx, company }: Member) {
  const config = await readConfig(tx, company.companyId, 'ccc_partner_jsons')
  const sorts = [sortOf(partnerSorts, config.orderby_1, config.ascdesc_1), sortOf(partnerSorts, config.orderby_2, config.ascdesc_2)]
  // Postgres puts nulls last when ascending and first when descending. Both are turned round here,
  // so null counts as the lowest value: a partner never contacted leads an ascending list and ends
  // a descending one. A sort that isn't configured is left out.
  const configured = sorts.flatMap((sort) =>
    sort ? [sort.direction === 'asc' ? sql`${partner[sort.field]} asc nulls first` : sql`${partner[sort.field]} desc nulls last`] : [],
  )
  // The unique id comes last, so that partners with equal values keep their places from page to
  // page.
  return [...configured, asc(partner.dmPartnerId)]
}

/** Those of these partners that the member may see, in this order, as the app gets them. */
export async function partnerRows(member: Member, ids: number[]): Promise<CrmPartner[]> {
  const { tx, services } = member
  const { readable } = await partnerScope.of(member)
  const found = await tx
    .select(fields)
    .from(partner)
    .where(and(readable, inArray(partner.dmPartnerId, ids)))
  // Fetched once for all ids instead of once per partner.
  const managersOf = await findManagers(tx, 'partner', ids)
  // The database returns rows in no fixed order, so the result follows ids. Ids without a readable
  // row vanish: [7, 3, 9] gives 7 and 3 if the member may not see 9.
  return ids.flatMap((id) =>
    found
      .filter(({ dmPartnerId }) => dmPartnerId === id)
      .map((row) => ({ ...row, checkcode: services.checkCodes.of('partner', id), nodbBelongToUserIds: managersOf(id) })),
  )
}

/** Of very many only the ids are put in order, not all that their rows show. */
export async function partnerPage(member: Member, where: SQL | undefined, asked: Page) {
  // The scope must apply before the page is cut. Left to partnerRows alone, pages would come out
  // short wherever partners are hidden.
  const { readable } = await partnerScope.of(member)
  const query = member.tx
    .select({ id: partner.dmPartnerId })
    .from(partner)
    .where(and(readable, where))
    .orderBy(...(await partnerOrder(member)))
  const { data, ...more } = await pageOf(query, asked, [partner.dmPartnerId])
  const ids = data.map(({ id }) => id)
  return { data: await partnerRows(member, ids), ...more }
}

export async function partnerRow(member: Member, dmPartnerId: number) {
  // Unknown and unreadable ids both give an empty list and so the same refusal, which doesn't
  // reveal that a hidden partner exists.
  const [found] = await partnerRows(member, [dmPartnerId])
  return found ?? partnerScope.refuseUnknown()
}
