import { reactive } from 'vue'
import { uploadBase64Img, type UploadPath } from '@/api/files'
import { useUserStore } from '@/store/session/user'
import { compressImage, dataUrlToFile, fileToDataUrl, rotateImage } from '@/utils/imageUtil'
import type { StoredPic } from '@/utils/picsPreview'
import { sleep } from '@/utils/sleep'

/**
 * An entry of a form's attachment list: one stored on the server has `url` and `_name`, one that is new has
 * `file` and `content`. `readPics` gives the entries of a record.
 */
export interface AttachmentItem {
  file?: File
  /** The data URL that is shown and sent: compressed and turned, if it is a picture. */
  content?: string
  /** The quality of the last compression; none for PDFs. */
  _quality?: number
  /** Degrees that the user has turned the new picture. */
  _angle?: number
  url?: string
  _code?: string
  _name?: string
  _remark?: string
  status?: 'uploading' | 'failed' | 'success'
  message?: string
  /** False: the remark is shown, not asked for. */
  deletable?: boolean
  /** What the server made of `content`, so that saving again after a failure doesn't send it again. */
  _stored?: StoredPic & { content?: string }
}

const isPicture = (file: Blob) => file.type.includes('image')

/** A stored file is a PDF when its name says so. */
export const isPdf = ({ file, _name = '' }: AttachmentItem) => (file ? !isPicture(file) : _name.includes('pdf'))

/** What a remark may not hold. */
export const cleanRemark = (remark: string) => remark.replace(/['",{}[\]<>&]/g, '')

/** The last step that each new picture waits for. */
const steps = new WeakMap<File, Promise<void>>()

/** Runs the steps of one picture in their order, so that a turn is never lost to a compression that ends late. */
function nextStep(item: AttachmentItem, work: (file: File) => Promise<void>) {
  const { file } = item
  if (!file) return
  const step = (steps.get(file) ?? Promise.resolve()).then(() => work(file)).catch(() => {})
  steps.set(file, step)
  return step
}

/** Turning gives a PNG, which is many times as large as the photo was. */
async function turned(content: string, degrees: number) {
  const kind = dataUrlToFile(content, '')?.type
  return compressImage(dataUrlToFile(await rotateImage(content, degrees), '')!, 0.8, undefined, kind)
}

async function compress(item: AttachmentItem, file: File, quality: number) {
  const content = await compressImage(file, quality)
  item.content = item._angle ? await turned(content, item._angle) : content
  item._quality = quality
}

/** New files aren't sent in their first two seconds, which have mostly passed by the time that a form is saved. */
const pauses = new WeakMap<File, Promise<void>>()

/** The entry of a new file. A picture is made smaller meanwhile. */
export async function newAttachment(file: File, quality = 0.5) {
  pauses.set(file, sleep(2))
  const item = reactive<AttachmentItem>({ file, content: await fileToDataUrl(file) })
  if (isPicture(file)) void nextStep(item, () => compress(item, file, quality))
  return item
}

/** Takes the picture anew from its file, a little less compressed. */
export function sharpen(item: AttachmentItem) {
  return nextStep(item, async (file) => {
    const { _quality = 1 } = item
    if (_quality <= 0.9) await compress(item, file, (10 * _quality + 1) / 10)
  })
}

export function turn(item: AttachmentItem) {
  return nextStep(item, async () => {
    item.content = await turned(item.content ?? '', 90)
    item._angle = ((item._angle ?? 0) + 90) % 360
  })
}

/** What a record's picture field names: the new file is sent first. */
async function stored(item: AttachmentItem, companyId: number, uploadPath: UploadPath): Promise<StoredPic> {
  const { file, _code: code, _name: name = '' } = item
  if (!file) return { code, name }
  if (item._stored && item._stored.content === item.content) return item._stored
  item.status = 'uploading'
  item.message = '上传中...'
  try {
    await Promise.all([pauses.get(file), steps.get(file)])
    const { content = '' } = item
    const suffix = file.name.includes('.') ? file.name.slice(file.name.lastIndexOf('.') + 1) : ''
    const { data, msg } = await uploadBase64Img(companyId, uploadPath, suffix, content)
    if (!data) throw new Error(msg)
    item.status = 'success'
    item.message = ''
    item._stored = { code: data.fileCode, name: data.fileName, content }
    return item._stored
  } catch (error) {
    item.status = 'failed'
    item.message = '上传失败'
    throw error
  }
}

/**
 * Stores the new files of a form, one after the other, and gives the text for the record's picture field.
 * A file that can't be stored ends the saving with its error; the list stays as it is.
 */
export async function uploadAttachments(items: readonly AttachmentItem[], uploadPath: UploadPath) {
  const companyId = useUserStore().getCurrentCompanyId()
  const pics: StoredPic[] = []
  for (const item of items) {
    const { code, name } = await stored(item, companyId, uploadPath)
    pics.push({ code, name, remark: item._remark || '' })
  }
  return pics.length ? JSON.stringify({ pics }) : ''
}
