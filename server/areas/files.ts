/*
 * Takes in pictures and PDFs and gives them out again. An upload is judged by its first bytes,
 * named after the id it arrived under and handed to storeFile together with its record. A download
 * looks up the record within the company first and then reads the file by the name found there.
 * The history lists the names of the user's own latest pictures.
 */
import { and, desc, eq, ne } from 'drizzle-orm'
import { uploadPaths, type StoredFile } from '@/api/files'
import { storedFile } from '../db/files'
import { isStaying, storeFile } from '../books/files/store'
import { get, post, RawAnswer } from '../http/endpoint'
import { arrivingFile, rawText, text, whole } from '../http/fields'
import { refuse } from '../http/refusal'

/** What a file is shows in its first bytes, whatever its name and sender say. */
const kinds = [
  { ending: 'jpg', contentType: 'image/jpeg', starts: 'ffd8ff' },
  { ending: 'png', contentType: 'image/png', starts: '89504e470d0a1a0a' },
  { ending: 'pdf', contentType: 'application/pdf', starts: '255044462d' },
]

export const files = [
  post(
    '/api/file/upload-base64-img',
    {
      file: 'dataBase64',
      transaction: false,
      unread: ['suffix'],
      body: { uploadPath: rawText('文件类别', 40), dataBase64: arrivingFile('文件') },
    },
    async ({ tx, services, request, userId, company: { companyId }, body: { uploadPath, dataBase64: file } }): Promise<StoredFile> => {
      if (!uploadPaths.some((known) => known === uploadPath)) refuse('文件类别不正确')
      // Hex is compared with hex: a file that begins with the bytes ff d8 ff e0 gives 'ffd8ffe0',
      // which starts with 'ffd8ff', so it is a jpg.
      const kind = kinds.find(({ starts }) => file.start.toString('hex').startsWith(starts))
      if (!kind) refuse('只能上传JPG、PNG图片或PDF文件')
      const fileName = `${file.id}.${kind.ending}`
      // Merely the first six characters of the name, so a file is looked up by its whole name.
      const fileCode = fileName.slice(0, 6)
      const { contentType } = kind
      const record = { companyId, uploadPath, fileCode, fileName, contentType, size: file.size, createUserId: userId }
      await storeFile(tx, services, file, record, request.ip)
      return { fileCode, fileName }
    },
  ),

  get(
    '/api/file/get-base64-img',
    { body: { fileName: text('文件名', 60) }, transaction: false },
    async ({ tx, services, company: { companyId }, body }) => {
      // With the company in the condition, a name from another company finds nothing. A path sent
      // as a name matches no record and never reaches the disk.
      const [found] = await tx
        .select()
        .from(storedFile)
        .where(and(eq(storedFile.companyId, companyId), eq(storedFile.fileName, body.fileName)))
      if (!found) refuse('没有这个文件')
      return new RawAnswer(found.contentType, await services.files.read(companyId, found.fileName), {
        'Cache-Control': 'private, max-age=86400',
        'Content-Length': found.size,
      })
    },
  ),

  /** Those that the user has sent himself: others may show what isn't for him, such as pay. */
  post(
    '/api/file/get-base64-img-history',
    { body: { size: whole('数量', { min: 1, max: 50, fallback: 10 }) } },
    async ({ tx, userId, company: { companyId }, body }) => {
      // The highest ids come first, so the limit keeps the latest pictures and cuts off older
      // ones.
      const found = await tx
        .select({ fileName: storedFile.fileName })
        .from(storedFile)
        .where(
          and(
            eq(storedFile.companyId, companyId),
            eq(storedFile.createUserId, userId),
            ne(storedFile.contentType, 'application/pdf'),
            isStaying(tx),
          ),
        )
        .orderBy(desc(storedFile.fileId))
        .limit(body.size)
      return found.map(({ fileName }) => fileName)
    },
  ),
]
