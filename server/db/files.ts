import { bigint, index, integer, pgTable, text } from 'drizzle-orm/pg-core'
import { now, ownId } from './columns'
import { company } from './companies'

export const storedFile = pgTable(
  'stored_file',
  {
    fileId: ownId(1),
    companyId: integer()
      .notNull()
      .references(() => company.companyId),
    /** The area that it was sent for: a label, never a path. */
    uploadPath: text().notNull(),
    fileCode: text().notNull(),
    fileName: text().notNull().unique(),
    contentType: text().notNull(),
    size: integer().notNull(),
    createUserId: integer().notNull(),
    createTime: now(),
  },
  (t) => [index().on(t.companyId, t.fileId)],
)

/** What the files of a company come to, kept with every new one. Counted anew when there is little room left. */
export const storageUse = pgTable('storage_use', {
  companyId: integer()
    .primaryKey()
    .references(() => company.companyId),
  bytes: bigint({ mode: 'number' }).notNull(),
})

/** Those that no record shows, and since when. Of one whose own record is gone: since when that is. */
export const unshownFile = pgTable(
  'unshown_file',
  {
    fileName: text().primaryKey(),
    companyId: integer()
      .notNull()
      .references(() => company.companyId),
    since: now(),
  },
  (t) => [index().on(t.companyId)],
)
