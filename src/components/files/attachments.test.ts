/*
 * Checks how new files become the text of a record's picture field, and how the steps that shrink
 * and turn a picture wait for each other. The image functions are replaced by ones that write what
 * they did into the content, so a result such as "small turned 90 at 0.8" tells which steps ran
 * and in what order. Uploads take their answers from a queue that each test fills, and the pause
 * before sending ends at once.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { uploadBase64Img } from '@/api/files'
import { compressImage } from '@/utils/imageUtil'
import { newAttachment, sharpen, turn, uploadAttachments, type AttachmentItem } from './attachments'

vi.mock('@/utils/sleep', () => ({ sleep: () => Promise.resolve() }))
vi.mock('@/store/session/user', () => ({ useUserStore: () => ({ getCurrentCompanyId: () => 7 }) }))
vi.mock('@/api/files', () => ({ uploadBase64Img: vi.fn() }))
vi.mock('@/utils/imageUtil', () => ({
  fileToDataUrl: async (file: File) => `data:${file.name}`,
  compressImage: vi.fn(async (file: File, quality: number) => `${file.name} at ${quality}`),
  dataUrlToFile: (content: string) => ({ name: content, type: 'image/jpeg' }),
  rotateImage: async (content: string, degrees: number) => `${content} turned ${degrees}`,
}))

const upload = vi.mocked(uploadBase64Img)
/**
 * Without a name the code is still 200 but there is no data: saving goes by the data, and throws
 * the message as its error.
 */
const answer = (name?: string) => ({
  code: 200,
  msg: name ? '' : '空间不足',
  data: name ? { fileCode: name.toUpperCase(), fileName: name } : undefined,
})
const pdf = (name: string) => newAttachment(new File(['%PDF-'], name, { type: 'application/pdf' }))
const picture = () => newAttachment(new File(['jpg'], 'a.jpg', { type: 'image/jpeg' }))

// Drops answers left in the queue and the calls counted so far. The counts of compressImage aren't
// reset, but PDFs add nothing to them.
beforeEach(() => upload.mockReset())

test('new files are stored and listed among the old ones in their order', async () => {
  upload.mockResolvedValueOnce(answer('n1')).mockResolvedValueOnce(answer('n2'))
  const items: AttachmentItem[] = [
    { _code: 'A', _name: 'a', _remark: '正面' },
    await pdf('one.two.pdf'),
    { _name: 'recent' },
    await pdf('plain'),
  ]
  // The entry without a code has none here either, since JSON leaves out what is undefined.
  const pics = [
    { code: 'A', name: 'a', remark: '正面' },
    { code: 'N1', name: 'n1', remark: '' },
    { name: 'recent', remark: '' },
    { code: 'N2', name: 'n2', remark: '' },
  ]
  expect(JSON.parse(await uploadAttachments(items, 'goods_pics '))).toEqual({ pics })
  // The suffix is what follows the last dot, so "one.two.pdf" gives "pdf" and "plain" an empty
  // one.
  expect(upload.mock.calls).toEqual([
    [7, 'goods_pics ', 'pdf', 'data:one.two.pdf'],
    [7, 'goods_pics ', '', 'data:plain'],
  ])
  expect(await uploadAttachments([], 'goods_pics ')).toBe('')
})

test('after a file that cannot be stored, saving again sends only what is missing', async () => {
  const items = [await pdf('1.pdf'), await pdf('2.pdf'), await pdf('3.pdf')]
  upload.mockResolvedValueOnce(answer('n1')).mockResolvedValueOnce(answer())
  await expect(uploadAttachments(items, 'stuff_pics')).rejects.toThrow('空间不足')
  // The third was never begun, because the error of the second ends the loop.
  expect(items.map(({ status, message }) => [status, message])).toEqual([
    ['success', ''],
    ['failed', '上传失败'],
    [undefined, undefined],
  ])

  upload.mockResolvedValueOnce(answer('n2')).mockResolvedValueOnce(answer('n3'))
  const { pics } = JSON.parse(await uploadAttachments(items, 'stuff_pics'))
  expect(pics.map(({ name }: { name: string }) => name)).toEqual(['n1', 'n2', 'n3'])
  // Two calls before the failure and two after it: the first file still has the content that was
  // stored, so it isn't sent again.
  expect(upload).toHaveBeenCalledTimes(4)
})

test('a turn outlasts the compressions, and quality ends at the highest', async () => {
  let finish = (_content: string) => {}
  // Holds back the first compression, so that the turn is asked for while it is still running.
  vi.mocked(compressImage).mockReturnValueOnce(new Promise((resolve) => (finish = resolve)))
  const item = await picture()
  const turned = turn(item)
  finish('small')
  await turned
  expect(item).toMatchObject({ content: 'small turned 90 at 0.8', _quality: 0.5 })

  // From 0.5 five calls go up by 0.1 to 1, and the sixth does nothing. Each starts from the file
  // again, so the angle of 90 is applied once to every new content.
  await Promise.all(Array.from({ length: 6 }, () => sharpen(item)))
  expect(item).toMatchObject({ content: 'a.jpg at 1 turned 90 at 0.8', _quality: 1 })
  // The first compression and the turn make 2, and five sharpenings with a compression before and
  // after turning make 10.
  expect(compressImage).toHaveBeenCalledTimes(12)
})
