/*
 * Sets up a picker on which one journal entry is chosen to pay the salary rows named in the
 * address. The route's query is read at setup: its date range fills the first search, while
 * company, sheet and row ids wait until `pick` sends them along with the chosen entry's id and
 * check code.
 */
import { reactive } from 'vue'
import { useRoute } from 'vue-router'
import { batchRelatedSalaryBalance } from '@/api/salary'
import type { Candidates } from '@/components/candidates/candidates'
import { pickerScreen } from '@/components/candidates/pickerScreen'
import { days, keyword, subjects } from '@/components/lists/conditions'
import { useCompanyStore } from '@/store/masterData/company'
import type { DateRange } from '@/utils/dateUtil'
import {
  candidateLines,
  journalCandidateLook,
  journalCandidates,
  type CandidateQuery,
  type JournalCandidate,
  wayOf,
} from '@/views/journal/select/candidates'
import { salarySubject } from './booking'

type Query = CandidateQuery & { dmBalanceKmId: number[] }

/**
 * Without a range in the address the text is "undefined", which is no JSON; the parse throws, and
 * the empty object lets both dates fall back to ''.
 */
function rangeIn(text: unknown): Partial<DateRange> {
  try {
    return JSON.parse(String(text))
  } catch {
    return {}
  }
}

/** An entry of the journal pays the rows that were ticked. */
export const SalarySelectRjz = pickerScreen<JournalCandidate, Query>(() => {
  const { query: told } = useRoute()
  const company = useCompanyStore()
  const { startDate: beginRq = '', endDate: endRq = '' } = rangeIn(told.dateRange)

  const candidates: Candidates<JournalCandidate, Query> = {
    verb: '移入',
    list: journalCandidates(),
    look: {
      ...journalCandidateLook,
      fieldsConfig: [...candidateLines(wayOf), { label: '摘要', value: 'balanceZy' }],
    },
    conditions: [
      days(['beginRq', 'endRq'], '查询日期', ['本周', '上月', '本月', '本季', '上年', '本年']),
      subjects('dmBalanceKmId', '支出科目', { singleField: '支出' }),
      keyword('balanceZy', '请输入摘要或关键字'),
    ],
    prepare: () => company.need('dmBalanceKm'),
    // Looks into the subjects that `prepare` asks for, so it depends on that step. A company
    // without the salary subject starts with no subject chosen.
    usual: () => ({ dmBalanceKmId: company.dmBalanceKm.has(salarySubject) ? [salarySubject] : [] }),
    taken: () => false,
    // `agreed` is spread last, so its fields win over those of the same name above.
    pick: ({ balanceId, checkcode: balanceIdCheckCode }, agreed) =>
      batchRelatedSalaryBalance({
        companyId: Number(told.companyId),
        salaryMainId: Number(told.salaryMainId),
        salaryDetailIds: String(told.ids ?? ''),
        balanceId,
        balanceIdCheckCode,
        ...agreed,
      }),
    done: '移入成功',
    /** The sheet is read anew when it is seen again. */
    picked: () => {},
  }

  const blank = { balanceIncPay: '', balanceZy: '', dmPartnerId: '', employeeId: '', dmBalanceKmId: [], isOrderByDesc: 0 as const }
  return { title: '从日记账移入', candidates, store: reactive({ queryCancelParams: { ...blank, beginRq, endRq } }) }
})
