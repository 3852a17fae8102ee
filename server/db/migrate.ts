import { DrizzleQueryError, sql } from 'drizzle-orm'
import { firstSpell } from '../books/masterData/firstSpell'
import { Halt, Told } from '../halt'
import { isDisconnection } from './connections'
import { rows, type Db } from './db'

export const newerBooks =
  'These books were last kept by a newer version of the server. Update this one, or go back to a backup from before the update.'

const files = import.meta.glob<string>('./migrations/*.sql', { query: '?raw', import: 'default', eager: true })
export const steps = Object.entries(files)
  .map(([path, text]) => ({ name: path.slice(path.lastIndexOf('/') + 1), text }))
  .sort((a, b) => a.name.localeCompare(b.name))

/** What steps were called, or have become part of, since the first databases took them. */
const laterNames: Record<string, string> = {
  '0001_masterData.sql': '0000_start.sql',
  '0002_journal.sql': '0000_start.sql',
  '0003_checkBank.sql': '0000_start.sql',
  '0001_visitors.sql': '0001_sessionTokens.sql',
  '0002_visitors.sql': '0002_attempts.sql',
  '0003_commons.sql': '0003_longNumbers.sql',
  '0004_uploads.sql': '0004_storageUse.sql',
  '0005_visitors.sql': '0005_demoState.sql',
}

/** What follows a step and can't be said in SQL. It knows the tables as they are then. */
const followed: Record<string, ((tx: Db) => Promise<unknown>) | undefined> = { 'commodities-by-initials': spellCommodities }

async function spellCommodities(tx: Db) {
  const found = await rows<{ id: number; name: string }>(tx, sql`select stuff_id as id, stuff_name as name from stuff`)
  for (let start = 0; start < found.length; start += 1000) {
    const some = found.slice(start, start + 1000)
    const spelled = await Promise.all(some.map(async ({ id, name }) => ({ id, spell: await firstSpell(name) })))
    await tx.execute(sql`
      update stuff set first_spell = spell from json_to_recordset(${JSON.stringify(spelled)}) as spelled (id integer, spell text) where stuff_id = id`)
  }
}

/**
 * Brings the tables up to this version, or to where these steps lead, or leaves them as they are. Servers that start together
 * wait for each other.
 */
export async function migrate(db: Db, names = steps.map(({ name }) => name)) {
  const start = () =>
    db.execute(sql`create table if not exists schema_migration (name text primary key, applied_time timestamptz not null default now())`)
  // Of two that create it at once the later one fails, and then finds it made.
  await start().catch(start)
  const wanted = known(names)
  await db.transaction(async (tx) => {
    await tx.execute(sql`lock table schema_migration in exclusive mode`)
    // A table can't be changed while its triggers wait for the end.
    await tx.execute(sql`set constraints all immediate`)
    const applied = known((await rows<{ name: string }>(tx, sql`select name from schema_migration`)).map(({ name }) => name))
    for (const step of steps) if (wanted.has(step.name) && !applied.has(step.name)) await apply(tx, step)
  })
}

async function apply(tx: Db, { name, text }: (typeof steps)[number]) {
  try {
    for (const statement of text.split('--> statement-breakpoint')) await tx.execute(sql.raw(statement))
    await followed[name.slice(5, -4)]?.(tx)
    await tx.execute(sql`insert into schema_migration (name) values (${name})`)
  } catch (error) {
    if (!(error instanceof DrizzleQueryError) || isDisconnection(error)) throw error
    throw new Told(`These books don't allow the step ${name}: ${error.cause?.message}`)
  }
}

const nameNow = (name: string) => laterNames[name] ?? name

/** Whether this version of the server has the step. */
export const hasStep = (applied: string) => steps.some(({ name }) => name === nameNow(applied))

function known(names: string[]) {
  if (!names.every(hasStep)) throw new Halt(newerBooks)
  return new Set(names.map(nameNow))
}
