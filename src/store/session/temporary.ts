/*
 * Holds one shared set of filters, which the list screens read and write directly, as there are no
 * actions. Nothing in the store empties them, so leaving an area has to be handled by its callers.
 * The `date` getter has three shapes: a range when both ends are set, a single string when one is,
 * and an empty string when none is.
 */
import { defineStore } from 'pinia'
import { currentMonthNumber, last3MonthsRange } from '@/utils/dateUtil'

/**
 * An empty object means nothing is chosen. Test for that and not for a falsy key: `isScrapped`
 * starts with the key 0, which is a choice.
 */
interface Option {
  _key?: string | number
  _label?: string
  text?: string
}

/**
 * A new object for each filter, so that changing one in place leaves the others alone.
 */
const picked = (): Option => ({})

/** Filters of the list screens. One chosen in one screen of an area stays for the next one, until the area is left. */
export const useTemporaryStore = defineStore('temporary', {
  // Pinia's `$reset` runs this again, so the date range and the month are then worked out anew.
  state: () => ({
    queryParams: {} as Record<string, unknown>,
    zy: '',
    dateRange: last3MonthsRange(),
    emptyRange: { startDate: '', endDate: '' },
    ywDateRange: {},
    currentMonth: currentMonthNumber(),
    balanceKm: picked(),
    partner: picked(),
    project: picked(),
    dept: picked(),
    employee: picked(),
    employeeName: '',
    employeeBzu: '',
    user: picked(),
    invoiceType: picked(),
    invoiceYeType: picked(),
    invoiceCode: '',
    invoiceNumber: '',
    invoiceTotal: {},
    sellerName: '',
    buyerName: '',
    receiver: '',
    issuer: '',
    isOutput: picked(),
    isDeducted: '',
    deductDate: '',
    remark: '',
    ysyfyjZy: '',
    balanceIncPay: picked(),
    type: picked(),
    ysyfBj: true,
    ywjyRqOrCreateRq: { text: '业务日期', _key: '' } as Option,
    shouldZy: '',
    hasChildRecord: false,
    shouldRqOrCreateRq: picked(),
    baoxiaoTjType: '报销单',
    baoxiaoTjZy: '',
    baoxiaodanType: picked(),
    cnShiFuStatusType: picked(),
    cnShiFuStatus: picked(),
    baoxiaoCode: '',
    baoxiaoSm: '',
    keyWord: '',
    assetsKeeper: '',
    partnerLxr: '',
    isScrapped: { _key: 0, _label: '尚未报废' } as Option,
    partnerName: '',
    partnerLb: '',
    isAvailable: { _key: '1', _label: '启用' } as Option,
    isOpen: false,
    rightUserIds: [] as (string | number)[],
    month: {},
    mainCode: '',
    inoutZy: '',
    quantity: {},
    goodsType: picked(),
    goodsName: picked(),
    extGoodsType: picked(),
    inOrOut: picked(),
    statLevel: picked(),
    inoutListStyle: picked(),
    isInoutRq1CreateRq2: picked(),
  }),
  getters: {
    /** The range, or the one end that is set. */
    date: ({ dateRange: { startDate, endDate } }) => (startDate && endDate ? { startDate, endDate } : startDate || endDate || ''),
  },
})
