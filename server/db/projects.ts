/*
 * Links projects with their managers, each pair once; a pair goes with its project, and the second
 * index finds a user's projects.
 */
import { index, integer, pgTable, primaryKey } from 'drizzle-orm/pg-core'
import { managerId } from './managers'
import { project } from './masterData'

export const projectManager = pgTable(
  'project_manager',
  {
    dmProjectId: integer()
      .notNull()
      .references(() => project.dmProjectId, { onDelete: 'cascade' }),
    userId: managerId(),
  },
  (t) => [primaryKey({ columns: [t.dmProjectId, t.userId] }), index().on(t.userId)],
)
