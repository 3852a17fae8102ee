import { reactive } from 'vue'
import { useRoute } from 'vue-router'
import { cancelStuffOrderByBalance } from '@/api/orders'
import { candidateConditions, pickerScreen } from '@/components/candidates/pickerScreen'
import { keyword, record } from '@/components/lists/conditions'
import { useStuffOrderStore } from '@/store/orders/stuffOrder'
import { useUserStore } from '@/store/session/user'
import { last3MonthsRange } from '@/utils/dateUtil'
import { isIncome } from '@/views/journal/list/cardLines'
import { directions } from '@/views/journal/list/conditions'
import { journalCandidateLook, journalCandidates, type CandidateQuery, type JournalCandidate } from '@/views/journal/select/candidates'

/** Entries of the journal that can settle an order, one after the other. */
export const OrderCancelByBalance = pickerScreen<JournalCandidate, CandidateQuery>(() => {
  const { stuffOrderId, stuffOrderSymbol = '1', dmPartnerId, dmProjectId, employeeId } = useRoute().query
  const { cancelList } = useStuffOrderStore()
  const id = Number(stuffOrderId)
  const { startDate: beginRq, endDate: endRq } = last3MonthsRange()

  // Without an answer none is marked.
  const readLinked = () => cancelList.renew(id).catch(() => {})

  return {
    title: '选择日记账用于核销',
    store: reactive({
      queryCancelParams: {
        beginRq,
        endRq,
        balanceIncPay: Number(stuffOrderSymbol) === 1 ? '-1' : '1',
        balanceZy: '',
        dmPartnerId: String(dmPartnerId ?? ''),
        dmProjectId: String(dmProjectId ?? ''),
        employeeId: String(employeeId ?? ''),
      },
    }),
    candidates: {
      list: journalCandidates(),
      look: {
        ...journalCandidateLook,
        fieldsConfig: [{ label: '记账编号', value: 'balanceCode', show: isIncome }, ...(journalCandidateLook.fieldsConfig ?? [])],
      },
      pageSize: 6,
      conditions: candidateConditions<CandidateQuery & { dmProjectId?: string }>('收支方向', directions, [
        keyword('balanceZy', '请输入摘要或关键字'),
        record('dmProjectId', '归属项目', 'dmProjects'),
      ]),
      prepare: readLinked,
      taken: ({ balanceId }) => Boolean(cancelList.data?.some((linked) => linked.balanceId === balanceId)) && '已关联当前记录',
      pick: ({ balanceId }) => cancelStuffOrderByBalance(useUserStore().getCurrentCompanyId(), id, balanceId),
      refusalsShown: true,
      several: true,
      picked: readLinked,
    },
  }
})
