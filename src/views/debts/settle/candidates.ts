import { useRoute, type LocationQuery } from 'vue-router'
import { cancelShouldIncPayBySelectYw, type SettledBy } from '@/api/debts'
import type { Candidates } from '@/components/candidates/candidates'
import { candidateConditions, pickerScreen } from '@/components/candidates/pickerScreen'
import { keyword, record } from '@/components/lists/conditions'
import { useShouldIncPayStore } from '@/store/debts/shouldIncPay'
import { last1MonthRange, last3MonthsRange, monthEndOf, monthStartOf, type DateRange } from '@/utils/dateUtil'
import type { OptionItem } from '@/utils/optionTables'
import { advanceCandidateLook, advanceCandidates } from '@/views/advances/select/candidates'
import UnreadNotice from '@/views/advances/UnreadNotice.vue'
import { pickedDirections } from '@/views/journal/list/conditions'
import { directedCandidateLook, journalCandidates } from '@/views/journal/select/candidates'
import { sideOf, sides } from '../sides'

type Query = ReturnType<typeof useShouldIncPayStore>['queryCancelParams']

interface Source<Row> extends Pick<Candidates<Row, Query>, 'list' | 'look' | 'notice' | 'doubt' | 'conditions'> {
  title: string
  ywType: Exclude<SettledBy, 'OTHER'>
  keyOf: (row: Row) => { id: number; checkcode: string }
  /** Why it can settle nothing, if so. */
  spent?: (row: Row) => string | false
  range: (query: LocationQuery) => DateRange
}

/** What of other areas can settle a part of a receivable or payable. */
const screen = <Row extends object>(source: () => Source<Row>) =>
  pickerScreen<Row, Query>(() => {
    const { query: told } = useRoute()
    const store = useShouldIncPayStore()
    const { title, ywType, keyOf, spent, range, ...shown } = source()
    const { companyId, shouldIncPayId, shouldIncPay, shouldIncPayIdCheckCode, dmPartnerId, employeeId } = told
    const settledWith = String(told.disabledIds ?? '').split(',')

    const { startDate, endDate } = range(told)
    const known = Object.entries({ balanceIncPay: shouldIncPay, dmPartnerId, employeeId }).filter(([, value]) => value)
    Object.assign(store.queryCancelParams, { beginRq: startDate, endRq: endDate }, Object.fromEntries(known))

    const candidates: Candidates<Row, Query> = {
      ...shown,
      pageSize: 6,
      taken: (row) => (settledWith.includes(String(keyOf(row).id)) ? '已关联当前记录' : (spent?.(row) ?? false)),
      pick: (row, agreed) =>
        cancelShouldIncPayBySelectYw({
          companyId: Number(companyId),
          shouldIncPayId: Number(shouldIncPayId),
          shouldIncPay: sideOf(shouldIncPay).side,
          shouldIncPayIdCheckCode: String(shouldIncPayIdCheckCode ?? ''),
          ywType,
          ywId: keyOf(row).id,
          ywIdCheckCode: keyOf(row).checkcode,
          ...agreed,
        }),
      done: '移入成功',
      picked: store.outdate,
    }
    return { title, candidates, store }
  })

/** From the month of the business to that in which it is due. */
function monthsOf({ ywjyRq, shouldRq }: LocationQuery) {
  if (ywjyRq && shouldRq && shouldRq < ywjyRq) return last1MonthRange()
  return { startDate: monthStartOf(String(ywjyRq || '') || undefined), endDate: monthEndOf(String(shouldRq || '') || undefined) }
}

export const ShouldIncPayCancelByBalance = screen(() => {
  const { side, should } = sideOf(useRoute().query.shouldIncPay)
  return {
    title: '选择日记账用于核销',
    ywType: 'BALANCE',
    list: journalCandidates(),
    look: directedCandidateLook,
    keyOf: ({ balanceId: id, checkcode }) => ({ id, checkcode }),
    spent: ({ ysyfyjId }) => ysyfyjId > 0 && '已计入预收预付',
    // Right for a debt below 0, and nearly always a slip otherwise.
    doubt: ({ balanceIncPay }) =>
      balanceIncPay === side ? undefined : `所选日记账是一笔${sides[balanceIncPay].kmClass}，将用于核销${should}`,
    range: monthsOf,
    conditions: candidateConditions('收支方向', pickedDirections, [keyword('balanceZy', '请输入摘要或关键字')]),
  }
})

const advanceDirections: OptionItem[] = [
  { _key: '1', _label: '预收' },
  { _key: '-1', _label: '预支' },
  { _key: '', _label: '全部' },
]

export const ShouldIncPayCancelByYsyfyj = screen(() => ({
  title: '选择预收预付记录用于核销',
  ywType: 'YSYFYJ',
  list: advanceCandidates(),
  look: advanceCandidateLook(),
  notice: UnreadNotice,
  keyOf: ({ ysyfyjId: id, checkcode }) => ({ id, checkcode }),
  range: last3MonthsRange,
  conditions: candidateConditions('收支方向', advanceDirections, [
    record('ysyfyjTypeId', '类别', 'dmYsyfyjTypeNames'),
    keyword('ysyfyjZy', '请输入说明或备注'),
  ]),
}))
