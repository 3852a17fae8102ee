import type { WrittenOffBy } from '@/api/advances'
import { routeTo } from '@/app/routeTable'
import { waysOf } from '@/components/writeOffs/writeOffs'
import type { AdvanceRow } from '@/store/advances/rows'

/** What an advance can be written off against. */
export const ways = waysOf<WrittenOffBy>([
  { _key: 'BALANCE', _label: '日记账' },
  { _key: 'BAOXIAO', _label: '费用报销' },
  { _key: 'ASSETS', _label: '固定资产' },
  { _key: 'OTHER', _label: '其他' },
])

/** The screen of one way. */
export function wayTo(ywType: WrittenOffBy, advance: AdvanceRow) {
  const { companyId, ysyfyjId, checkcode: ysyfyjCheckCode, balanceIncPay, dmPartnerId, employeeId } = advance
  const one = { companyId, ysyfyjId, ysyfyjCheckCode, ywType }
  const known = { dmPartnerId: dmPartnerId || undefined, employeeId: employeeId || undefined }
  if (ywType === 'ASSETS') return routeTo('YsyfyjAddCancelByAssets', one)
  if (ywType === 'BAOXIAO') return routeTo('YsyfyjAddCancelByBaoxiao', { ...one, ...known })
  return routeTo(ywType === 'OTHER' ? 'YsyfyjAddCancelByOther' : 'YsyfyjAddCancelByBalance', { ...one, ...known, balanceIncPay })
}

/** The screen of what it was written off against. */
export function toSource({ ywType, ywId }: { ywType: WrittenOffBy; ywId: number }, companyId: number) {
  if (ywType === 'ASSETS') return routeTo('AssetsDetail', { companyId, assetsId: ywId })
  if (ywType === 'BAOXIAO') return routeTo('BaoxiaoDetail', { companyId, baoxiaoId: ywId })
  return routeTo('AccountBalanceDetail', { companyId, balanceId: ywId })
}
