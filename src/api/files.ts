import { defineApi, post } from './kit'
import { subjectIdKey, toApiUrl } from './request'

export interface StoredFile {
  fileCode: string
  fileName: string
}

/** A picture that the company has stored lately. */
export interface HistoryImg {
  imgId: string
  imgUrl: string
}

/** What a file is sent for. Blanks at the end belong to the text. */
export const uploadPaths = [
  'balance_pics',
  'balancePics',
  'should_pics ',
  'ysyfyj_pics ',
  'ysyfyj_cancel_pics',
  'baoxiao_pics ',
  'apply_pics ',
  'project_pics ',
  'goods_pics ',
  'stuff_pics',
  'stuffOrder',
  'assets_pics ',
  'work_pics ',
  'invoice_pics',
  'check_bank_pics',
] as const
export type UploadPath = (typeof uploadPaths)[number]

export const { uploadBase64Img, getBase64ImgHistory } = defineApi({
  UploadBase64Img: post<[companyId: number, uploadPath: UploadPath, suffix: string, dataBase64: string], StoredFile | undefined>()(
    '/api/file/upload-base64-img',
    (companyId, uploadPath, suffix, dataBase64) => ({ companyId, uploadPath, suffix, dataBase64 }),
    { timeout: 60_000 },
  ),
  GetBase64ImgHistory: post<[companyId: number, size: number], string[] | undefined>()(
    '/api/file/get-base64-img-history',
    (companyId, size) => ({
      companyId,
      size,
    }),
  ),
})

/** The address of a stored file, to be shown as it is. */
export function getBase64Img(companyId: number, fileName: string) {
  const subjectId = localStorage.getItem(subjectIdKey) ?? ''
  return `${toApiUrl('/api/file/get-base64-img')}?subjectId=${subjectId}&companyId=${companyId}&fileName=${fileName}`
}
