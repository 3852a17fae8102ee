/*
 * Builds the two screens on which a journal entry or an advance record is picked to settle part of
 * a receivable or payable. `screen` takes what differs from a source, reads the debt from the
 * route's query, presets the search in the store's `queryCancelParams`, and hands list, checks and
 * request to `pickerScreen`. The debt itself isn't loaded here, so the link must bring its ids,
 * check code and direction, as those in `ways.ts` do.
 */
import { useRoute, type LocationQuery } from 'vue-router'
import { cancelShouldIncPayBySelectYw, type SettledBy } from '@/api/debts'
import type { IncPay } from '@/api/journal'
import type { Candidates } from '@/components/candidates/candidates'
import { candidateConditions, pickerScreen } from '@/components/candidates/pickerScreen'
import { keyword, record } from '@/components/lists/conditions'
import { useShouldIncPayStore } from '@/store/debts/shouldIncPay'
import { last1MonthRange, last3MonthsRange, monthEndOf, monthStartOf, type DateRange } from '@/utils/dateUtil'
import { decimalAdd } from '@/utils/decimals'
import type { OptionItem } from '@/utils/optionTables'
import { advanceCandidateLook, advanceCandidates } from '@/views/advances/select/candidates'
import { sideOf as advanceSideOf } from '@/views/advances/sides'
import UnreadNotice from '@/views/advances/UnreadNotice.vue'
import { pickedDirections } from '@/views/journal/list/conditions'
import { directedCandidateLook, journalCandidates, wayOf } from '@/views/journal/select/candidates'
import { sideOf } from '../sides'

type Query = ReturnType<typeof useShouldIncPayStore>['queryCancelParams']

interface Source<Row> extends Pick<Candidates<Row, Query>, 'list' | 'look' | 'notice' | 'conditions'> {
  title: string
  ywType: Exclude<SettledBy, 'OTHER'>
  /**
   * The id is compared with `disabledIds` and sent as `ywId`; the check code goes with it as
   * `ywIdCheckCode`.
   */
  keyOf: (row: Row) => { id: number; checkcode: string }
  /** What it is, by the way that its money went: "日记账是一笔收入". */
  kindOf: (row: Row) => string
  /**
   * What is still unused of the record. It matters just for merged debts, where a record that was
   * used before may be picked again.
   */
  left: (row: Row) => number
  /** Why it can settle nothing, if so. */
  spent?: (row: Row) => string | false
  range: (query: LocationQuery) => DateRange
}

/** What of other areas can settle a part of a receivable or payable. */
const screen = <Row extends { balanceIncPay: IncPay }>(source: () => Source<Row>) =>
  pickerScreen<Row, Query>(() => {
    const { query: told } = useRoute()
    const store = useShouldIncPayStore()
    // The source is called in here and not when the module loads, so its lists and looks are made
    // along with the screen.
    const { title, ywType, keyOf, kindOf, left, spent, range, ...shown } = source()
    // Without a direction of its own in the query, the money is expected to go the way of the
    // debt.
    const { companyId, shouldIncPayId, shouldIncPay, balanceIncPay = shouldIncPay, shouldIncPayIdCheckCode, dmPartnerId, employeeId } = told
    const { side, should } = sideOf(shouldIncPay)
    const way = sideOf(balanceIncPay).side
    // A missing list becomes `['']`, which matches no numeric id.
    const settledWith = String(told.disabledIds ?? '').split(',')
    /** What has paid a part of a merged record can pay more of it. */
    const isUsedUp = (row: Row) => told.hasChildRecord !== '1' || left(row) <= 0

    const { startDate, endDate } = range(told)
    // Just filled values are written over the store's parameters. A query without partner or
    // employee leaves there what the store already holds.
    const known = Object.entries({ balanceIncPay, dmPartnerId, employeeId }).filter(([, value]) => value)
    Object.assign(store.queryCancelParams, { beginRq: startDate, endRq: endDate }, Object.fromEntries(known))

    const candidates: Candidates<Row, Query> = {
      ...shown,
      pageSize: 6,
      // For a merged record, one linked before with 30 left stays open to choice, and with 0 left
      // it is refused. For a record that isn't merged, being linked is enough to refuse it.
      taken: (row) => (settledWith.includes(String(keyOf(row).id)) && isUsedUp(row) ? '已关联当前记录' : (spent?.(row) ?? false)),
      // A row that goes the expected way raises no doubt. With a receivable (1) and an expected
      // way of -1, a row of 1 is named as settling a receivable whose balance is below 0.
      doubt: (row) =>
        row.balanceIncPay === way ? undefined : `所选${kindOf(row)}，将用于核销${way === side ? '' : '余额小于0的'}${should}`,
      pick: (row, agreed) =>
        cancelShouldIncPayBySelectYw({
          companyId: Number(companyId),
          shouldIncPayId: Number(shouldIncPayId),
          shouldIncPay: side,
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
  // The dates are compared as text, which needs both written year first in the same format. A due
  // date before the business date could turn the range round, so the last month is taken instead.
  if (ywjyRq && shouldRq && shouldRq < ywjyRq) return last1MonthRange()
  return { startDate: monthStartOf(String(ywjyRq || '') || undefined), endDate: monthEndOf(String(shouldRq || '') || undefined) }
}

export const ShouldIncPayCancelByBalance = screen(() => ({
  title: '选择日记账用于核销',
  ywType: 'BALANCE',
  list: journalCandidates(),
  look: directedCandidateLook,
  keyOf: ({ balanceId: id, checkcode }) => ({ id, checkcode }),
  kindOf: (entry) => `日记账是一笔${wayOf(entry)}`,
  // An entry of 100 with uses of 30 and 20 has 50 left.
  left: ({ balanceJe, uses }) => decimalAdd(balanceJe, ...uses.map(({ je }) => -je)),
  // Gives the reason as text, or `false` when the entry belongs to no advance record.
  spent: ({ ysyfyjId }) => ysyfyjId > 0 && '已计入预收预付',
  range: monthsOf,
  conditions: candidateConditions('收支方向', pickedDirections, [keyword('balanceZy', '请输入摘要或关键字')]),
}))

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
  kindOf: ({ balanceIncPay }) => `记录是一笔${advanceSideOf(balanceIncPay).word}`,
  left: ({ ysyfyjYe }) => ysyfyjYe,
  range: last3MonthsRange,
  conditions: candidateConditions('收支方向', advanceDirections, [
    record('ysyfyjTypeId', '类别', 'dmYsyfyjTypeNames'),
    keyword('ysyfyjZy', '请输入说明或备注'),
  ]),
}))
