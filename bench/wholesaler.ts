import { sql } from 'drizzle-orm'
import { join } from '../server/books/people/members'
import { plantDemo } from '../server/db/demo'
import { openDatabase } from '../server/db/open'
import { user } from '../server/db/session'
import { hashPassword } from '../server/http/secrets'
import { readSettings } from '../server/settings'
import { plantCompany } from './books'
import { plantDebts } from './debts'
import { plantEntries } from './journal'
import { plantPapers } from './orders'
import { plantSheets } from './salary'

const password = 'lvcha27ok'
const mobileOf = (person: number) => String(13_900_000_000 + person)

/** Five years of a wholesaler's books, to be tried in the app: `DATA_DIR=/tmp/large npm run bench wholesaler`, then start a server there. */
export async function makeWholesaler() {
  const { dataDir, databaseUrl } = readSettings()
  const { db, close } = await openDatabase({ dataDir, databaseUrl })
  await plantDemo(db)
  const company = await plantCompany(db, '五金批发', { accounts: 2, partners: 5000, projects: 200 })
  const { companyId } = company

  const passwordHash = await hashPassword(password)
  const people = Array.from({ length: 40 }, (_, i) => i + 1)
  const users = await db
    .insert(user)
    .values(people.map((i) => ({ mobile: mobileOf(i), userName: `同事${i}`, passwordHash, currentCompanyId: companyId })))
    .returning()
  // The first two may do everything, the others have the roles that every company has.
  for (const [index, { userId }] of users.entries())
    await join(db, companyId, userId, index < 2 ? { isAdmin: true } : { roleId: 1 + (index % 7) })

  await plantEntries(db, 400_000, { of: company, years: 5 })
  await plantPapers(db, 40_000, company, 6000)
  for (const side of [1, -1]) await plantDebts(db, 20_000, company, side)
  await plantSheets(db, company, 60, 200)
  await db.execute(sql`vacuum analyze`)
  await close()
  console.log(`${mobileOf(1)} to ${mobileOf(people.length)} sign in with ${password}`)
}
