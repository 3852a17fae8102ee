import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { sql } from 'drizzle-orm'
import { expect, it } from 'vitest'
import { openDatabase, rows } from './open'

it.skipIf(process.env.DATABASE_URL)(
  'starts over where a first start was cut short, and gives the room of old rows back',
  { timeout: 60_000 },
  async () => {
    const dataDir = mkdtempSync(join(tmpdir(), 'books-open-'))
    mkdirSync(join(dataDir, 'db.new'))
    writeFileSync(join(dataDir, 'db.new', 'PG_VERSION'), '17')

    const { db, tidy, close } = await openDatabase({ dataDir })
    const oldRows = () => rows(db, sql`select n_dead_tup as count from pg_stat_user_tables where relname = 'session'`)
    await db.execute(sql`insert into session (id_hash) select g from generate_series(1, 500) g`)
    await db.execute(sql`delete from session`)
    await db.execute(sql`select pg_stat_force_next_flush()`)
    expect(await oldRows()).toEqual([{ count: 500 }])
    await tidy()
    expect(await oldRows()).toEqual([{ count: 0 }])

    await close()
    rmSync(dataDir, { recursive: true })
  },
)
