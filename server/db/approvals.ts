import { boolean, index, integer, pgTable, primaryKey, smallint, text, unique } from 'drizzle-orm/pg-core'
import type { ApprovedType, OperStatus, SpStatus } from '@/api/approvals'
import { at, now, ownId, words } from './columns'
import { companyId } from './references'

/** These tables are written by `books/approvals` alone. */

/** The approval of a claim or fund application. It gets a new id when the record changes. */
export const shenpi = pgTable(
  'shenpi',
  {
    shenpiId: ownId(),
    companyId: companyId(),
    ywType: text().$type<ApprovedType>().notNull(),
    ywId: integer().notNull(),
    ywTitle: words(),
    /** It was begun with a template, for which some titles are shorter. */
    isFromTpl: boolean().notNull(),
    /** The submitter. */
    ywUserid: integer().notNull(),
    spStatus: smallint().$type<SpStatus>().notNull().default(-1),
    /** When it was completed or cancelled. */
    spTime: at(),
    /** What the log says last: see `endEvent`. */
    preOperUserid: integer(),
    preOperTime: at(),
    preOperStatus: smallint().$type<OperStatus>().notNull().default(-1),
    preOperSm: words(),
    /** Why it went back without being decided: its approver was gone, or could approve no more. */
    releasedSm: words(),
  },
  (t) => [unique().on(t.ywType, t.ywId), index().on(t.companyId, t.preOperTime, t.shenpiId)],
)

const shenpiId = () =>
  integer()
    .notNull()
    .references(() => shenpi.shenpiId, { onDelete: 'cascade', onUpdate: 'cascade' })

/** The approvers, in the order of the ids. */
export const shenpiStep = pgTable(
  'shenpi_step',
  {
    stepId: ownId(),
    shenpiId: shenpiId(),
    operUserid: integer().notNull(),
    operStatus: smallint().$type<Exclude<OperStatus, 2>>().notNull().default(-1),
    operTime: at(),
    operSm: words(),
    isAutoFinishSp: boolean().notNull().default(false),
    /** The approval waits for this approver. No such step: it is with the submitter, or closed. */
    isHolder: boolean().notNull().default(false),
  },
  (t) => [index().on(t.shenpiId), index().on(t.operUserid, t.isHolder)],
)

/** Hand-overs (1) and decisions. */
export const shenpiLog = pgTable(
  'shenpi_log',
  {
    logId: ownId(),
    shenpiId: shenpiId(),
    /** Empty where it can't be taken back: the step is gone, or the record has changed since. */
    stepId: integer().references(() => shenpiStep.stepId, { onDelete: 'set null' }),
    operUserid: integer().notNull(),
    operStatus: smallint().$type<1 | Exclude<OperStatus, -1>>().notNull(),
    operSm: words(),
    operTime: now(),
    isWithdrawn: boolean().notNull().default(false),
  },
  (t) => [index().on(t.shenpiId), index().on(t.operUserid), index().on(t.stepId)],
)

/** Chains of approvers to choose from. */
export const shenpiTpl = pgTable(
  'shenpi_tpl',
  {
    tplId: ownId(),
    companyId: companyId(),
    ywType: text().$type<ApprovedType>().notNull(),
    title: text().notNull(),
    hasLast: boolean().notNull(),
  },
  (t) => [index().on(t.companyId)],
)

export const shenpiTplUser = pgTable(
  'shenpi_tpl_user',
  {
    tplId: integer()
      .notNull()
      .references(() => shenpiTpl.tplId, { onDelete: 'cascade' }),
    idx: smallint().notNull(),
    operUserid: integer().notNull(),
  },
  (t) => [primaryKey({ columns: [t.tplId, t.idx] })],
)
