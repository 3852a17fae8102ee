/*
 * Holds what belongs to a partner beside its master record: its managers, its people and the
 * contacts with them, and the company's options for categories. Rows that name a partner are
 * deleted with it, through the column function they share. The options hang on the company
 * instead, and are unique by company, category number and name.
 */
import { date, index, integer, pgTable, primaryKey, smallint, text, unique } from 'drizzle-orm/pg-core'
import { authorship, ownId, words } from './columns'
import { managerId } from './managers'
import { partner } from './masterData'
import { companyId } from './references'

/** These go with their partner. */
const dmPartnerId = () =>
  integer()
    .notNull()
    .references(() => partner.dmPartnerId, { onDelete: 'cascade' })

/**
 * The primary key allows each pair once and finds the managers of a partner; the index on the user
 * serves the other direction.
 */
export const partnerManager = pgTable('partner_manager', { dmPartnerId: dmPartnerId(), userId: managerId() }, (t) => [
  primaryKey({ columns: [t.dmPartnerId, t.userId] }),
  index().on(t.userId),
])

/** What can be chosen in the first three categories, in the order of the ids. */
export const partnerLbOption = pgTable(
  'partner_lb_option',
  {
    lbId: ownId(),
    companyId: companyId(),
    lbNo: smallint().notNull(),
    lbName: text().notNull(),
  },
  (t) => [unique().on(t.companyId, t.lbNo, t.lbName)],
)

/** The people whom the company deals with at a partner's. */
export const partnerLinkman = pgTable(
  'partner_linkman',
  {
    dmPartnerLinkmanId: ownId(),
    dmPartnerId: dmPartnerId(),
    linkmanName: text().notNull(),
    linkmanKeytitle: words(),
    linkmanTel: words(),
    linkmanEmail: words(),
    linkmanAddress: words(),
    linkmanBzu: words(),
    isAvalible: smallint().notNull().default(1),
    firstSpell: words(),
    ...authorship(),
  },
  (t) => [index().on(t.dmPartnerId)],
)

/**
 * The first index reads a partner's contacts by date, and the id settles the order within a day.
 */
export const partnerContact = pgTable(
  'partner_contact',
  {
    dmPartnerContactId: ownId(),
    dmPartnerId: dmPartnerId(),
    contactDate: date().notNull(),
    contactType: words(),
    dmPartnerLinkmanId: integer().references(() => partnerLinkman.dmPartnerLinkmanId, { onDelete: 'set null' }),
    /** Stays when the person is removed. */
    linkmanName: words(),
    contactWords: words(),
    salestatusName: words(),
    ...authorship(),
  },
  (t) => [index().on(t.dmPartnerId, t.contactDate, t.dmPartnerContactId), index().on(t.dmPartnerLinkmanId)],
)
