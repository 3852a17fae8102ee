import { boolean, index, integer, jsonb, pgTable, primaryKey, smallint, text } from 'drizzle-orm/pg-core'
import type { CheckStatus, ColumnCode, ColumnValues, SalaryCheckBefore } from '@/api/salary'
import { at, authorship, money, now, ownId, words } from './columns'
import { companyId } from './references'

/** Pay lists. The entries of the journal that pay their rows are in `balance_link`. */

/** A company's own; those that it can begin with are in `books/salary`. */
export const salaryTemplate = pgTable(
  'salary_template',
  {
    tplId: ownId(),
    companyId: companyId(),
    tplMc: text().notNull(),
    tplBzu: words(),
    /** The columns that hold what is earned and what is paid out. */
    yfgzColname: text().$type<ColumnCode>().notNull(),
    sfgzColname: text().$type<ColumnCode>().notNull(),
    yvDept: text().notNull().default('11'),
    isAvalible: smallint().notNull().default(1),
    ...authorship(),
  },
  (t) => [index().on(t.companyId)],
)

const flag = () => smallint().notNull().default(0)

export const salaryTemplateColumn = pgTable(
  'salary_template_column',
  {
    tplId: integer()
      .notNull()
      .references(() => salaryTemplate.tplId, { onDelete: 'cascade' }),
    colname: text().$type<ColumnCode>().notNull(),
    orderby: integer().notNull(),
    t: words(),
    y: flag(),
    v: flag(),
    r: flag(),
    n: flag(),
    inline: flag(),
    f: words(),
    def: words(),
    m: flag(),
  },
  (t) => [primaryKey({ columns: [t.tplId, t.colname] })],
)

/** A pay list of a month. How many rows it has and what they come to is added up when it is read. */
export const salaryMain = pgTable(
  'salary_main',
  {
    salaryMainId: ownId(),
    companyId: companyId(),
    tplId: integer()
      .notNull()
      .references(() => salaryTemplate.tplId),
    /** "2026-01" */
    salaryYyyyMm: text().notNull(),
    salaryMc: text().notNull(),
    salaryBzu: words(),
    isAvalible: smallint().notNull().default(1),
    /** The columns that hold its pay. They stay when the template names others, once it is paid, locked or passed. */
    yfgzColname: text().$type<ColumnCode>().notNull(),
    sfgzColname: text().$type<ColumnCode>().notNull(),
    checkStatus: smallint().$type<CheckStatus>(),
    /** Whom it waits for, or who decided last. */
    checkUserId: integer(),
    checkTime: at(),
    checkSm: words(),
    checkCreateUserId: integer(),
    checkCreateTime: at(),
    user1CheckId: integer(),
    user1CheckStatus: flag(),
    user1CheckTime: at(),
    user1CheckSm: words(),
    user2CheckId: integer(),
    user2CheckStatus: flag(),
    user2CheckTime: at(),
    user2CheckSm: words(),
    /** The audit before this one. */
    checkDataBak: jsonb().$type<SalaryCheckBefore>(),
    /** Who has locked it. */
    sdgzbUserid: integer(),
    ffgztBzu: words(),
    ...authorship(),
  },
  (t) => [index().on(t.companyId, t.salaryYyyyMm, t.salaryMainId), index().on(t.tplId)],
)

const rowColumns = () => ({
  deptName: words(),
  employeeName: text().notNull(),
  smsMobile: words(),
  /** What stands in the columns of the template. */
  columns: jsonb().$type<ColumnValues>().notNull(),
  yfgzJe: money().notNull().default('0'),
  sfgzJe: money().notNull().default('0'),
})

export const salaryDetail = pgTable(
  'salary_detail',
  {
    salaryDetailId: ownId(),
    salaryMainId: integer()
      .notNull()
      .references(() => salaryMain.salaryMainId, { onDelete: 'cascade' }),
    orderby: integer().notNull(),
    ...rowColumns(),
    /** When the employee was sent what he gets. */
    smsTime: at(),
    /** Since its sheet has last passed, or was first submitted. */
    isAdded: boolean().notNull().default(false),
    ...authorship(),
  },
  (t) => [index().on(t.salaryMainId, t.orderby)],
)

/** Rows as they were when their sheet last passed or was first submitted; before that, as they were before their last change. */
export const salaryDetailPrevious = pgTable('salary_detail_previous', {
  salaryDetailId: integer()
    .primaryKey()
    .references(() => salaryDetail.salaryDetailId, { onDelete: 'cascade' }),
  ...rowColumns(),
})

/** What was sent to employees, for showing what became of it. */
export const salarySms = pgTable(
  'salary_sms',
  {
    smsId: ownId(),
    companyId: companyId(),
    userId: integer().notNull(),
    /** Which of the user's sends it belongs to. */
    sendNo: integer().notNull(),
    /** The row of the pay list. */
    salaryDetailId: integer(),
    employeeName: words(),
    smsMobile: words(),
    status: text().$type<'发送中' | '已发送' | '发送失败' | '无手机号'>().notNull(),
    createTime: now(),
    /** When it was last given to the gateway, or its status changed. */
    changeTime: now(),
  },
  (t) => [index().on(t.companyId, t.userId, t.sendNo)],
)
