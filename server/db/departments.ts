/*
 * Pairs departments with their managers, once each. A deleted department takes its pairs along,
 * and the second index finds pairs by user alone.
 */
import { index, integer, pgTable, primaryKey } from 'drizzle-orm/pg-core'
import { managerId } from './managers'
import { dept } from './masterData'

export const deptManager = pgTable(
  'dept_manager',
  {
    dmDeptId: integer()
      .notNull()
      .references(() => dept.dmDeptId, { onDelete: 'cascade' }),
    userId: managerId(),
  },
  (t) => [primaryKey({ columns: [t.dmDeptId, t.userId] }), index().on(t.userId)],
)
