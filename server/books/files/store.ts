import { and, eq, getTableColumns, inArray, lt, ne, notInArray, sql } from 'drizzle-orm'
import type { ArrivingFile } from '../../adapters/fileStore'
import { storageUse, storedFile, unshownFile } from '../../db/files'
import type { Db } from '../../db/db'
import { companyTables, rowsOf } from '../../db/tables'
import { countAttempt, senderOf } from '../../http/attempts'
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

/** Notes which files no record shows. Those of today may be for a form that is still open. */
async function noteUnshown(tx: Db, companyId: number) {
  const shown = sql.join(
    shownIn.map(
      ({ table, column }) =>
        sql`select (regexp_matches(${column}, '"name":"([^"]+)"', 'g'))[1] as name from ${table} where ${and(rowsOf(table, companyId), ne(column, ''))}`,
    ),
    sql` union all `,
  )
  const { fileName, createTime } = storedFile
  await tx.execute(sql`
    with shown as materialized (${shown}),
      again as (delete from ${unshownFile} where ${eq(unshownFile.companyId, companyId)} and ${unshownFile.fileName} in (select name from shown))
    insert into ${unshownFile} (file_name, company_id)
    select ${fileName}, ${storedFile.companyId} from ${storedFile}
    where ${eq(storedFile.companyId, companyId)} and ${lt(createTime, daysAgo(1))} and ${fileName} not in (select name from shown)
    on conflict do nothing`)
}

/** Without the files that no record shows. */
async function countAnew(tx: Db, companyId: number) {
  await noteUnshown(tx, companyId)
  const files = tx
    .select({ bytes: sql`coalesce(sum(${storedFile.size}), 0)` })
    .from(storedFile)
    .where(
      and(
        eq(storedFile.companyId, companyId),
        notInArray(storedFile.fileName, tx.select({ name: unshownFile.fileName }).from(unshownFile)),
      ),
    )
  const [{ bytes }] = await tx
    .update(storageUse)
    .set({ bytes: sql`(${files})` })
    .where(eq(storageUse.companyId, companyId))
    .returning({ bytes: storageUse.bytes })
  return bytes
}

/** Whoever looks for a picture for a new record is offered none that will be gone tomorrow. */
export const isStaying = (db: Db) =>
  notInArray(
    storedFile.fileName,
    db
      .select({ name: unshownFile.fileName })
      .from(unshownFile)
      .where(lt(unshownFile.since, daysAgo(29))),
  )

/**
 * Removes what no record has shown for 30 days: first its own record, and the file a day later,
 * for a backup that names it may only be on its way to the files.
 */
export async function clearUnshown(db: Db, { files }: Services) {
  const companies = await db.select({ id: storageUse.companyId }).from(storageUse).where(ne(storageUse.companyId, demoCompanyId))
  for (const { id } of companies) {
    const ofCompany = eq(unshownFile.companyId, id)
    const recorded = db.select({ name: storedFile.fileName }).from(storedFile).where(eq(storedFile.companyId, id))
    const isLeft = and(ofCompany, lt(unshownFile.since, daysAgo(1)), notInArray(unshownFile.fileName, recorded))
    const left = await db.select({ name: unshownFile.fileName }).from(unshownFile).where(isLeft)
    await files.remove(
      id,
      left.map(({ name }) => name),
    )
    await db.delete(unshownFile).where(isLeft)

    await db.transaction(async (tx) => {
      await countAnew(tx, id)
      const isOld = and(ofCompany, lt(unshownFile.since, daysAgo(30)))
      await tx
        .delete(storedFile)
        .where(inArray(storedFile.fileName, tx.select({ name: unshownFile.fileName }).from(unshownFile).where(isOld)))
      await tx.update(unshownFile).set({ since: new Date() }).where(isOld)
    })
  }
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
