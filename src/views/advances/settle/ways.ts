/*
 * Tells the write-off screens where to go for an advance: the form for adding a write-off of each
 * kind and, except for OTHER, the detail page of the record it was written off against. `to`
 * starts from the advance's row, `source` from an entry whose ywId is renamed to the id that the
 * detail route takes.
 */
import type { WrittenOffBy } from '@/api/advances'
import { routeTo } from '@/app/routeTable'
import type { Way } from '@/components/writeOffs/writeOffs'
import type { AdvanceRow } from '@/store/advances/rows'

/**
 * The row's checkcode travels as ysyfyjCheckCode, beside the id it belongs to.
 */
const one = ({ companyId, ysyfyjId, checkcode: ysyfyjCheckCode }: AdvanceRow, ywType: WrittenOffBy) => ({
  companyId,
  ysyfyjId,
  ysyfyjCheckCode,
  ywType,
})
/**
 * An id of 0, null or '' becomes undefined, so a dmPartnerId of 0 names no partner instead of
 * partner 0.
 */
const known = ({ dmPartnerId, employeeId }: AdvanceRow) => ({ dmPartnerId: dmPartnerId || undefined, employeeId: employeeId || undefined })

/** What an advance can be written off against. */
export const ways: Record<WrittenOffBy, Way<AdvanceRow>> = {
  BALANCE: {
    text: '日记账',
    to: (advance) =>
      routeTo('YsyfyjAddCancelByBalance', { ...one(advance, 'BALANCE'), ...known(advance), balanceIncPay: advance.balanceIncPay }),
    source: ({ companyId, ywId }) => routeTo('AccountBalanceDetail', { companyId, balanceId: ywId }),
  },
  BAOXIAO: {
    text: '费用报销',
    to: (advance) => routeTo('YsyfyjAddCancelByBaoxiao', { ...one(advance, 'BAOXIAO'), ...known(advance) }),
    source: ({ companyId, ywId }) => routeTo('BaoxiaoDetail', { companyId, baoxiaoId: ywId }),
  },
  ASSETS: {
    text: '固定资产',
    to: (advance) => routeTo('YsyfyjAddCancelByAssets', one(advance, 'ASSETS')),
    source: ({ companyId, ywId }) => routeTo('AssetsDetail', { companyId, assetsId: ywId }),
  },
  OTHER: {
    text: '其他',
    more: '方式',
    to: (advance) =>
      routeTo('YsyfyjAddCancelByOther', { ...one(advance, 'OTHER'), ...known(advance), balanceIncPay: advance.balanceIncPay }),
  },
}
