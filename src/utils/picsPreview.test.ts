/*
 * Checks how a record's picture field becomes preview entries and how the preview moves through
 * them. The user store and the file API are mocked, so company 7 and its addresses are fixed and
 * can be compared as text.
 */
import { expect, test, vi } from 'vitest'
import { readPics, usePicsPreview, type RecordWithPics } from './picsPreview'

// Vitest hoists these mocks above the imports, so they are in place when picsPreview loads.
vi.mock('@/store/session/user', () => ({ useUserStore: () => ({ currentCompanyId: 7 }) }))
vi.mock('@/api/files', () => ({ getBase64Img: (companyId: number, name: string) => `/file/${companyId}/${name}` }))

const pics = [{ code: 'A1', name: 'a.jpg', remark: '正面' }, { name: 'b.pdf' }]
const entries = [
  { ...pics[0], url: '/file/7/a.jpg', _url: '/file/7/a.jpg', _remark: '正面', _code: 'A1', _name: 'a.jpg' },
  { ...pics[1], url: '/file/7/b.pdf', _url: '/file/7/b.pdf', _remark: '', _code: undefined, _name: 'b.pdf' },
]

test('the files of a picture field', () => {
  expect(readPics(JSON.stringify({ pics }), 7)).toEqual(entries)
  expect(readPics(JSON.stringify(pics), 7)).toEqual(entries)
  // 'a.jpg' is no JSON and must give no entries instead of throwing.
  const none = ['', undefined, null, '{}', 'null', '{"pics":[]}', 'a.jpg']
  expect(none.flatMap((text) => readPics(text, 7))).toEqual([])
})

interface Invoice extends RecordWithPics {
  remark?: string
}

test('shows one record after the other, and its pictures from the first', () => {
  const preview = usePicsPreview<Invoice>()
  preview.updateItem({ remark: '旧', invoicePics: JSON.stringify({ pics }) })
  expect(preview.imgPreviewUrls.value).toEqual(entries)
  preview.handleImgPreviewChange(1)
  expect([preview.imgPreviewIndex.value, preview.imgRemark.value]).toEqual([1, ''])
  preview.handleThumbnailClick()
  expect([preview.imgPreviewShow.value, preview.imgPreviewIndex.value, preview.imgRemark.value]).toEqual([true, 0, '正面'])

  preview.updateItem({ invoicePics: '' })
  // The first record had a remark; comparing the whole model shows that nothing of it stays
  // behind.
  expect(preview.itemModel).toEqual({ invoicePics: '', _invoicePics: [] })
})

test('pictures already read are taken again only when asked', () => {
  const { changeImags } = usePicsPreview<Invoice>()
  const record: Invoice = { invoicePics: JSON.stringify({ pics }) }
  const read = changeImags(record)
  // With the field emptied, getting the very same array back proves that it was kept and not read
  // again.
  record.invoicePics = ''
  expect(changeImags(record, true)).toBe(read)
  expect(changeImags(record)).toEqual([])
})
