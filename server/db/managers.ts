import { integer } from 'drizzle-orm/pg-core'
import { user } from './session'

/** Who looks after a record. */
export const managerId = () =>
  integer()
    .notNull()
    .references(() => user.userId)
