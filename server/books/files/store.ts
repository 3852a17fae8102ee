import { eq, inArray, sql } from 'drizzle-orm'
import type { ArrivingFile } from '../../adapters/fileStore'
import { storageUse, storedFile } from '../../db/files'
import type { Db } from '../../db/open'
import { countAttempt, networkOf } from '../../http/attempts'
import { refuse } from '../../http/refusal'
import type { Services } from '../../services'
import type { Settings } from '../../settings'
import { demoCompanyId, demoUserId } from '../people/users'

type FileRecord = typeof storedFile.$inferInsert

/**
 * The record comes first: a file in its place always has one, so that whatever is cut off in between is known by it.
 * Neither happens in the transaction of other work, for a disk can be slow.
 */
export async function storeFile(db: Db, { files, settings }: Services, file: ArrivingFile, record: FileRecord, address: string) {
  await db.transaction((tx) => insertRecord(tx, record, settings, address))
  try {
    await files.keep(file, record.companyId, record.fileName)
  } catch (error) {
    await forgetFiles(db, [file.id])
    throw error
  }
}

/** Refused when its user or its company has had enough. Of two at once, the second waits for what the first has taken. */
async function insertRecord(tx: Db, record: FileRecord, settings: Settings, address: string) {
  const { companyId, createUserId, size } = record
  const { companyStorage, demoStorage, uploadsPerHour } = settings
  // Visitors share one user, and each has a number of his own.
  const sender = createUserId === demoUserId ? networkOf(address) : createUserId
  const sent = { of: `files from ${sender}`, max: uploadsPerHour, hours: 1 }
  await countAttempt(tx, { settings }, [sent], `一小时内最多上传${uploadsPerHour}个文件，请稍后再试`)
  await tx.insert(storedFile).values(record)
  const share = companyId === demoCompanyId ? demoStorage : companyStorage
  if ((await use(tx, companyId, size)) > share) refuse(`公司的文件空间（${share / 1e6}MB）已满，不能再上传文件`)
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
