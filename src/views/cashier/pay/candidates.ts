/*
 * Builds three screens for picking what pays a claim or an application: journal entries or
 * advances for a claim, journal entries for an application. Each describes itself as a Source, and
 * screen() joins that with the route's query to give the title, the first filter and the
 * candidates. The query also tells which record is being paid and which rows are already linked to
 * it. After a successful pick the store of the paid record is outdated, so that it doesn't go on
 * showing what was true before the payment.
 */
import { reactive } from 'vue'
import { useRoute, type LocationQuery } from 'vue-router'
import { cancelApplyCnfkByBalance } from '@/api/applications'
import { cancelCnfkByBalance, cancelCnfkByYsyfyj, type ClaimBalanceType } from '@/api/claims'
import type { Agreed } from '@/api/kit'
import type { Candidates } from '@/components/candidates/candidates'
import { pickerScreen } from '@/components/candidates/pickerScreen'
import { choice, days, keyword, record, records, type Condition } from '@/components/lists/conditions'
import { useApplyStore } from '@/store/applications/apply'
import { useBaoxiaoShenpiStore } from '@/store/claims/baoxiaoShenpi'
import { last7DaysRange, monthStart, type DateRange } from '@/utils/dateUtil'
import { converted, decimalAdd } from '@/utils/decimals'
import { numberFormat } from '@/utils/formatUtil'
import { advanceCandidateLook, advanceCandidates } from '@/views/advances/select/candidates'
import { pickedDirections } from '@/views/journal/list/conditions'
import { restQuestion } from '../payment'
import { journalCandidateLook, journalCandidates } from '@/views/journal/select/candidates'

/** By these the record that is paid narrows what it can be paid by. */
const named = { dmPartnerId: '', employeeId: '', dmProjectId: '', dmDeptId: '' }

/**
 * The full set of filters that a screen starts from; screen() lays the paid record's names and the
 * date range over it.
 */
const blank = {
  ...named,
  beginRq: '',
  endRq: '',
  balanceIncPay: '-1',
  balanceZy: '',
  ysyfyjTypeId: '',
  /** "1": advances that something is left of. */
  queryYsyfyjYeType: '1',
  ysyfyjZy: '',
}
type Query = typeof blank

/**
 * The members taken from Candidates are handed on as they are, along with the conditions; screen()
 * uses the others itself.
 */
interface Source<Row> extends Pick<Candidates<Row, Query>, 'list' | 'look' | 'pageSize' | 'prepare' | 'doubt'> {
  title: (told: LocationQuery) => string
  range: (told: LocationQuery) => DateRange
  conditions: readonly Condition<Query>[]
  idOf: (row: Row) => number
  /** Why it can pay nothing, if so. */
  spent?: (row: Row) => string | false
  /**
   * `told` is the route's query, which identifies the record being paid; `row` is what pays it.
   */
  pick: (told: LocationQuery, row: Row, agreed: Agreed) => Promise<unknown>
  outdate: () => unknown
}

/** What of other areas can pay a claim or an application. What was asked for beside another one is none of this one's. */
const screen = <Row extends object>(source: () => Source<Row>) =>
  pickerScreen<Row, Query>(() => {
    // Read once, when the screen is set up. `source` is a function for the same reason: its stores
    // and route are asked for then, not on import.
    const { query: told } = useRoute()
    const { title, range, idOf, spent, pick, outdate, ...shown } = source()
    const { startDate: beginRq, endDate: endRq } = range(told)
    // Takes only the keys of `named` from the query; one that is absent becomes '', which is also
    // its blank value.
    const known = Object.fromEntries(Object.keys(named).map((key) => [key, told[key] ?? '']))
    // Whole ids are compared: '12,15' marks rows 12 and 15 but not row 1. Without disabledIds the
    // list is [''], which matches no numeric id.
    const linked = String(told.disabledIds ?? '').split(',')

    const candidates: Candidates<Row, Query> = {
      ...shown,
      // Gives the reason why a row can't be picked, or false. Being linked already comes before
      // any reason of the source's own.
      taken: (row) => (linked.includes(String(idOf(row))) ? '已关联当前记录' : (spent?.(row) ?? false)),
      pick: (row, agreed) => pick(told, row, agreed),
      done: '移入成功',
      picked: outdate,
    }
    // Later spreads win: the names known from the query replace the blanks, and the range replaces
    // both empty dates. The object is made anew for each screen, so filters don't carry over.
    return { title: title(told), candidates, store: reactive({ queryCancelParams: { ...blank, ...known, beginRq, endRq } }) }
  })

const period = days<Query>(['beginRq', 'endRq'], '查询日期')
const direction = choice<Query>('balanceIncPay', '收支方向', pickedDirections, { clearable: false })
const partner = record<Query>('dmPartnerId', '对方单位', 'dmPartners')
const handler = record<Query>('employeeId', '经办人', 'dmEmployees')

/**
 * A function, so that each journal screen makes its own list.
 */
const entries = () => ({
  list: journalCandidates(),
  look: journalCandidateLook,
  idOf: ({ balanceId }: { balanceId: number }) => balanceId,
})

/**
 * Query values arrive as strings and the calls take numbers. Both ids must be in the query, as
 * Number(undefined) is NaN.
 */
const ofClaim = ({ companyId, baoxiaoId }: LocationQuery) => ({ companyId: Number(companyId), baoxiaoId: Number(baoxiaoId) })

/**
 * The query's balanceType does three things here: it completes the title, sets the first date
 * range and goes out with the pick. For 实付 the range is the single day cnShifuRq, otherwise it
 * runs from the start of the month with an open end.
 */
export const BaoxiaoCancelByBalance = screen(() => ({
  ...entries(),
  title: ({ balanceType }) => `选择日记账用于核销${balanceType}`,
  /** An advance is set off itself. */
  spent: ({ ysyfyjId }) => ysyfyjId > 0 && '已计入预收预付',
  /** What was paid now stands under the day of the payment. */
  range: ({ balanceType, cnShifuRq }) =>
    balanceType === '实付'
      ? { startDate: String(cnShifuRq ?? ''), endDate: String(cnShifuRq ?? '') }
      : { startDate: monthStart(), endDate: '' },
  pageSize: 6,
  conditions: [period, direction, handler],
  pick: (told, { balanceId, checkcode: balanceIdCheckCode }, agreed) =>
    cancelCnfkByBalance({
      ...ofClaim(told),
      balanceId,
      balanceIdCheckCode,
      balanceType: told.balanceType as ClaimBalanceType,
      ...agreed,
    }),
  outdate: useBaoxiaoShenpiStore().outdate,
}))

/**
 * The direction is fixed: its one option, '-1', is also the value in `blank`, and the condition is
 * readonly.
 */
export const BaoxiaoCancelByYsyfyj = screen(() => ({
  title: () => '选择预付',
  list: advanceCandidates(),
  look: advanceCandidateLook(true),
  idOf: ({ ysyfyjId }) => ysyfyjId,
  /** What is still open counts, however old it is. */
  range: () => ({ startDate: '', endDate: '' }),
  pageSize: 6,
  conditions: [
    period,
    choice('balanceIncPay', '收支方向', [{ _key: '-1', _label: '预支' }], { all: '-1', clearable: false, readonly: true }),
    record('ysyfyjTypeId', '类别', 'dmYsyfyjTypeNames'),
    keyword('ysyfyjZy', '请输入说明或备注'),
    partner,
    records('employeeId', '经办人', 'dmEmployees'),
  ],
  // Unlike the journal's call, this one also sends the claim's own check code, taken from the
  // query, or '' if it isn't there.
  pick: (told, { ysyfyjId, checkcode: ysyfyjIdCheckCode }, agreed) =>
    cancelCnfkByYsyfyj({
      ...ofClaim(told),
      baoxiaoIdCheckCode: String(told.baoxiaoIdCheckCode ?? ''),
      ywType: 'YSYFYJ',
      ysyfyjId,
      ysyfyjIdCheckCode,
      ...agreed,
    }),
  outdate: useBaoxiaoShenpiStore().outdate,
}))

export const ApplyCancelByBalance = screen(() => {
  const applications = useApplyStore()
  const { applyId } = useRoute().query
  // Passes from doubt() to pick(): the question put for the row in doubt holds the tick that the
  // pick then sends. doubt() sets it anew for each row, so an earlier answer doesn't linger.
  let rest: ReturnType<typeof restQuestion> | undefined
  return {
    ...entries(),
    title: () => '从日记账中移入',
    range: last7DaysRange,
    conditions: [
      days(['beginRq', 'endRq'], '查询日期', []),
      direction,
      keyword('balanceZy', '请输入摘要、记账编号、票据备注、自定义项关键字'),
      partner,
      record('dmProjectId', '归属项目', 'dmProjects'),
      record('dmDeptId', '归属部门', 'dmDepts'),
      handler,
    ],
    // doubt() and pick() read detailData, so the application has to be loaded before either of
    // them runs.
    prepare: () => applications.applicationLoad(Number(applyId)),
    doubt({ balanceIncPay, balanceJe, balanceProjectJe = balanceJe, notdbMoneyRate }) {
      const { openJe = 0, moneyJldw = '', notdbMoneyRate: rate = 1 } = applications.detailData.data ?? {}
      // What stays unpaid after this entry, with its amount converted to the application's rate.
      // If 1000 is open and the entry converts to 300, 700 is left and the question about the rest
      // is put. At 1200 the result is -200 and the warning names the open 1000. At exactly 0 there
      // is nothing to ask.
      const left = decimalAdd(openJe, -Number(converted(balanceProjectJe, notdbMoneyRate, rate)))
      // Only an entry with direction -1 can raise the question or the warning below; for others
      // `rest` is cleared and no doubt is returned.
      rest = balanceIncPay === -1 && left > 0 ? restQuestion(left, moneyJldw) : undefined
      if (rest) return rest.message
      return balanceIncPay === -1 && left < 0 ? `付款金额超过了未付的${numberFormat(openJe)}${moneyJldw}` : undefined
    },
    // isEnd is 0 when the question's box is ticked, 1 when it isn't, and undefined when there was
    // no question. paidBefore is the amount paid as it was loaded, or 0 if there is none.
    pick: ({ companyId }, { balanceId, checkcode: balanceIdCheckCode }, agreed) =>
      cancelApplyCnfkByBalance({
        companyId: Number(companyId),
        applyId: Number(applyId),
        applyMenu: 'M',
        balanceId,
        balanceIdCheckCode,
        paidBefore: applications.detailData.data?.cnShifuJe ?? 0,
        isEnd: rest && Number(!rest.isTicked.value),
        ...agreed,
      }),
    outdate: applications.outdate,
  }
})
