import { date, index, integer, pgTable, primaryKey, smallint } from 'drizzle-orm/pg-core'
import { authorship, now, ownId, words } from './columns'
import { companyId } from './references'
import { user } from './session'

const member = () =>
  integer()
    .notNull()
    .references(() => user.userId)

/** What members have planned and done. Who made one is whose it is. */
export const workLog = pgTable(
  'work_log',
  {
    workLogId: ownId(),
    companyId: companyId(),
    beginRq: date().notNull(),
    endRq: date().notNull(),
    workPlan: words(),
    workLog: words(),
    /** 1: every colleague may read it. */
    isOpen: smallint().notNull(),
    workPics: words(),
    ...authorship(),
  },
  (t) => [index().on(t.companyId, t.beginRq, t.workLogId), index().on(t.companyId, t.createUserId)],
)

/** Likes and comments. */
export const workLogComment = pgTable(
  'work_log_comment',
  {
    commentId: ownId(),
    workLogId: integer()
      .notNull()
      .references(() => workLog.workLogId, { onDelete: 'cascade' }),
    userId: member(),
    commentText: words(),
    isPraise: smallint().notNull().default(0),
    createTime: now(),
  },
  (t) => [index().on(t.workLogId)],
)

/** Who may read whose logs. */
export const workLogRight = pgTable('work_log_right', { companyId: companyId(), userId: member(), rightUserId: member() }, (t) => [
  primaryKey({ columns: [t.companyId, t.userId, t.rightUserId] }),
])
