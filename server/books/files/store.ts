import { and, eq, getTableColumns, gt, inArray, ne, or, sql } from 'drizzle-orm'
import type { ArrivingFile } from '../../adapters/fileStore'
import { storageUse, storedFile } from '../../db/files'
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

const shownIn = [...companyTables].flatMap((table) =>
  Object.entries(getTableColumns(table)).flatMap(([name, column]) => (/pics$/i.test(name) ? [{ table, column }] : [])),
)

/** Files that no record shows any more stay, and take nothing of the company's space. Those of today may be for a form that is still open. */
async function countAnew(tx: Db, companyId: number) {
  const shown = sql.join(
    shownIn.map(
      ({ table, column }) =>
        sql`select (regexp_matches(${column}, '"name":"([^"]+)"', 'g'))[1] from ${table} where ${and(rowsOf(table, companyId), ne(column, ''))}`,
    ),
    sql` union all `,
  )
  const counts = or(gt(storedFile.createTime, sql`now() - interval '1 day'`), sql`${storedFile.fileName} in (${shown})`)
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
