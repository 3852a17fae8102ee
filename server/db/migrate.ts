import { sql } from 'drizzle-orm'
import { rows, type Db } from './open'

const files = import.meta.glob<string>('./migrations/*.sql', { query: '?raw', import: 'default', eager: true })

/** Brings the tables up to this version, one step a transaction. Servers that start together wait for each other. */
export async function migrate(db: Db) {
  const start = () =>
    db.execute(sql`create table if not exists schema_migration (name text primary key, applied_time timestamptz not null default now())`)
  // Of two that create it at once the later one fails, and then finds it made.
  await start().catch(start)
  for (const [path, text] of Object.entries(files).sort(([a], [b]) => a.localeCompare(b))) {
    const name = path.slice(path.lastIndexOf('/') + 1)
    await db.transaction(async (tx) => {
      await tx.execute(sql`lock table schema_migration in exclusive mode`)
      const [applied] = await rows(tx, sql`select 1 from schema_migration where name = ${name}`)
      if (applied) return
      for (const statement of text.split('--> statement-breakpoint')) await tx.execute(sql.raw(statement))
      await tx.execute(sql`insert into schema_migration (name) values (${name})`)
    })
  }
}
