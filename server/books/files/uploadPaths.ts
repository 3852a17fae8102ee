import type { UploadPath } from '@/api/files'

/** What a file may be sent for. */
export const uploadPaths: readonly string[] = [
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
] satisfies UploadPath[]
