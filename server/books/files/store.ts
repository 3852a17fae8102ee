import { and, eq, getTableColumns, gt, inArray, lt, ne, notExists, or, sql } from 'drizzle-orm'
import { getTableConfig, type PgColumn, type PgTable } from 'drizzle-orm/pg-core'
import type { ArrivingFile } from '../../adapters/fileStore'
import { storageUse, storedFile, unshownFile } from '../../db/files'
import type { Db } from '../../db/db'
import { companyTables, rowsOf } from '../../db/tables'
import { countAttempt, senderOf } from '../../http/attempts'
import { pageOf } from '../../http/paging'
import { refuse } from '../../http/refusal'
import type { Services } from '../../services'
import { demoCompanyId } from '../people/users'

type FileRecord = typeof storedFile.$inferInsert

/**
 * The record comes first: a file in its place always has one, so that whatever is cut off in between is known by it.
 * Neither happens in the transaction of other work, for a disk can be slow.
 */
export async function storeFile(db: Db, services: Services, file: ArrivingFile, record: FileRecord, address: string) {
  const { files } = services
  await db.transaction((tx) => insertRecord(tx, services, record, address))
  try {
    await files.keep(file, record.companyId, record.fileName)
  } catch (error) {
    await forgetFiles(db, [file.id])
    throw error
  }
}

/** Refused when its user or its company has had enough. Of two at once, the second waits for what the first has taken. */
async function insertRecord(tx: Db, { settings, log }: Services, record: FileRecord, address: string) {
  const { companyId, createUserId, size } = record
  const { companyStorage, demoStorage, uploadsPerHour } = settings
  const sent = { of: `files from ${senderOf(createUserId, address)}`, max: uploadsPerHour, minutes: 60 }
  await countAttempt(tx, { settings }, [sent], `一小时内最多上传${uploadsPerHour}个文件，请稍后再试`)
  await tx.insert(storedFile).values(record)
  const share = companyId === demoCompanyId ? demoStorage : companyStorage
  const nearlyAll = share * 0.9
  let used = await use(tx, companyId, size)
  const isFirst = used > nearlyAll && used - size <= nearlyAll
  if (isFirst || used > share) used = await countAnew(tx, companyId)
  if (used > share) refuse(`公司的文件空间（${share / 1e6}MB）已满，不能再上传文件`)
  if (isFirst && used > nearlyAll) log.warn({ companyId }, 'the company has used 90 % of its space for files')
}

const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000)

const shownIn = [...companyTables].flatMap((table) =>
  Object.entries(getTableColumns(table)).flatMap(([name, column]) => (/pics$/i.test(name) ? [{ table, column }] : [])),
)

/** Files that no record shows take nothing of the company's space. Those of today may be for a form that is still open. */
async function countAnew(tx: Db, companyId: number) {
  const shown = sql.join(
    shownIn.map(
      ({ table, column }) =>
        sql`select (regexp_matches(${column}, '"name":"([^"]+)"', 'g'))[1] from ${table} where ${and(rowsOf(table, companyId), ne(column, ''))}`,
    ),
    sql` union all `,
  )
  const counts = or(gt(storedFile.createTime, daysAgo(1)), sql`${storedFile.fileName} in (${shown})`)
  const files = tx
    .select({ bytes: sql`coalesce(sum(${storedFile.size}), 0)` })
    .from(storedFile)
    .where(and(eq(storedFile.companyId, companyId), counts))
  const [{ bytes }] = await tx
    .update(storageUse)
    .set({ bytes: sql`(${files})` })
    .where(eq(storageUse.companyId, companyId))
    .returning({ bytes: storageUse.bytes })
  return bytes
}

/** Whoever looks for a picture for a new record is offered none that will be gone tomorrow. */
export const isStaying = (db: Db) => {
  const leaving = and(eq(unshownFile.fileName, storedFile.fileName), lt(unshownFile.since, daysAgo(29)))
  return notExists(db.select().from(unshownFile).where(leaving))
}

/** All rows of a table, a few at a time: others ask for something in between. */
async function* bitByBit<Fields extends Record<string, PgColumn>>(db: Db, table: PgTable, fields: Fields) {
  const id = getTableConfig(table).columns.find(({ primary }) => primary)!
  for (let last = 0, hasMore = true; hasMore;) {
    const query = db
      .select({ id: sql<number>`${id}`, ...fields })
      .from(table)
      .where(gt(id, last))
      .orderBy(id)
    const page = await pageOf(query, { startLimit: 0, countLimit: 2000 })
    yield page.data
    hasMore = page.hasMore
    last = page.data.at(-1)?.id ?? 0
  }
}

/** The files that no record shows. Only their names stay in memory: there is no end to what records can name. */
async function unshownNames(db: Db) {
  const names = new Set<string>()
  for await (const rows of bitByBit(db, storedFile, { fileName: storedFile.fileName })) for (const { fileName } of rows) names.add(fileName)
  for (const { table, column } of shownIn)
    for await (const rows of bitByBit(db, table, { pics: column }))
      for (const { pics } of rows) for (const [, name] of String(pics).matchAll(/"name":"([^"]+)"/g)) names.delete(name)
  return names
}

/**
 * Removes what no record has shown for 30 days: first its own record, and the file a day later,
 * for a backup that names it may only be on its way to the files.
 */
export async function clearUnshown(db: Db, { files }: Services) {
  const { fileName, since } = unshownFile
  const isLeft = and(lt(since, daysAgo(1)), notExists(db.select().from(storedFile).where(eq(storedFile.fileName, fileName))))
  for (const left of await db.select().from(unshownFile).where(isLeft)) await files.remove(left.companyId, [left.fileName])
  await db.delete(unshownFile).where(isLeft)

  const unshown = await unshownNames(db)
  for await (const rows of bitByBit(db, storedFile, getTableColumns(storedFile))) {
    const again = rows.filter(({ fileName }) => !unshown.has(fileName))
    await db.delete(unshownFile).where(
      inArray(
        fileName,
        again.map(({ fileName }) => fileName),
      ),
    )
    const left = rows.filter((file) => unshown.has(file.fileName) && file.createTime < daysAgo(1) && file.companyId !== demoCompanyId)
    if (left.length)
      await db
        .insert(unshownFile)
        .values(left.map(({ fileName, companyId }) => ({ fileName, companyId })))
        .onConflictDoNothing()
  }

  await db.transaction(async (tx) => {
    const isOld = lt(since, daysAgo(30))
    await tx.delete(storedFile).where(inArray(storedFile.fileName, tx.select({ name: fileName }).from(unshownFile).where(isOld)))
    await tx.update(unshownFile).set({ since: new Date() }).where(isOld)
  })
}

async function use(tx: Db, companyId: number, more: number) {
  const [{ bytes }] = await tx
    .insert(storageUse)
    .values({ companyId, bytes: more })
    .onConflictDoUpdate({ target: storageUse.companyId, set: { bytes: sql`${storageUse.bytes} + ${more}` } })
    .returning({ bytes: storageUse.bytes })
  return bytes
}

async function forgetFiles(db: Db, ids: string[]) {
  if (ids.length === 0) return
  await db.transaction(async (tx) => {
    const gone = await tx
      .delete(storedFile)
      .where(inArray(sql`split_part(${storedFile.fileName}, '.', 1)`, ids))
      .returning({ companyId: storedFile.companyId, size: storedFile.size })
    for (const { companyId, size } of gone) await use(tx, companyId, -size)
  })
}

/** Removes what was cut off on its way, and what visitors have left in the demonstration company once its records are gone. */
export async function clearFiles(db: Db, { files }: Services) {
  const cutOff = await files.cutOff()
  await forgetFiles(db, cutOff)
  await files.remove('arriving', cutOff)

  const names = await files.namesOf(demoCompanyId)
  const recorded = await db.select({ fileName: storedFile.fileName }).from(storedFile).where(eq(storedFile.companyId, demoCompanyId))
  const known = new Set(recorded.map(({ fileName }) => fileName))
  await files.remove(
    demoCompanyId,
    names.filter((name) => !known.has(name)),
  )
}
