/*
 * Sets up a picker of journal entries to be linked to the order named in the route's query. The
 * query also fills the first filters. `readLinked` reads the linked entries and the order, both
 * before picking and after it, and those two stores decide which entries are marked as taken and
 * which raise a doubt.
 */
import { reactive } from 'vue'
import { useRoute } from 'vue-router'
import { cancelStuffOrderByBalance } from '@/api/orders'
import { pickerScreen } from '@/components/candidates/pickerScreen'
import { choice, days, keyword, record } from '@/components/lists/conditions'
import { useStuffOrderStore } from '@/store/orders/stuffOrder'
import { useUserStore } from '@/store/session/user'
import { last3MonthsRange } from '@/utils/dateUtil'
import { signOf } from '@/utils/decimals'
import { isIncome } from '@/views/journal/list/cardLines'
import { pickedDirections } from '@/views/journal/list/conditions'
import {
  candidateLines,
  directedCandidateLook,
  journalCandidates,
  wayOf,
  type CandidateQuery,
  type JournalCandidate,
} from '@/views/journal/select/candidates'

/** Entries of the journal that can settle an order, one after the other. */
export const OrderCancelByBalance = pickerScreen<JournalCandidate, CandidateQuery>(() => {
  // Query values arrive as text, hence the conversions to numbers below. Without a symbol in the
  // query the order is treated as one with symbol 1.
  const { stuffOrderId, stuffOrderSymbol = '1', dmPartnerId, dmProjectId, employeeId } = useRoute().query
  const { cancelList, orderData } = useStuffOrderStore()
  const id = Number(stuffOrderId)
  const { startDate: beginRq, endDate: endRq } = last3MonthsRange()

  /** The way of the money that lowers what is open. */
  function wanted() {
    // The store may still hold another order, so its data counts only if the id agrees. Until then
    // the factor is 1: symbol 1 asks for -1, and symbol -1 asks for 1.
    const order = orderData.id === id ? orderData.data : undefined
    return -Number(stuffOrderSymbol) * (order ? signOf(order.balanceNeedJe, order.stuffOrderTotalJe) : 1)
  }

  // Without an answer none is marked.
  const readLinked = () => Promise.all([cancelList.renew(id), orderData.renew(id)]).catch(() => {})

  // The filter takes `wanted()` once, when the screen is set up, while `doubt` calls it anew for
  // each entry and so follows the order as soon as it has been read.
  return {
    title: '选择日记账用于核销',
    store: reactive({
      queryCancelParams: {
        beginRq,
        endRq,
        balanceIncPay: String(wanted()),
        balanceZy: '',
        dmPartnerId: String(dmPartnerId ?? ''),
        dmProjectId: String(dmProjectId ?? ''),
        employeeId: String(employeeId ?? ''),
      },
    }),
    candidates: {
      list: journalCandidates(),
      look: {
        ...directedCandidateLook,
        fieldsConfig: [{ label: '记账编号', value: 'balanceCode', show: isIncome }, ...candidateLines()],
      },
      pageSize: 6,
      conditions: [
        days<CandidateQuery>(['beginRq', 'endRq'], '查询日期'),
        choice<CandidateQuery>('balanceIncPay', '收支方向', pickedDirections, { placeholder: '请选择收支方向' }),
        record<CandidateQuery>('dmPartnerId', '对方单位', 'dmPartners', '请选择对方单位'),
        record<CandidateQuery>('dmProjectId', '归属项目', 'dmProjects', '请选择归属项目'),
        record<CandidateQuery>('employeeId', '经办人', 'dmEmployees', '请选择经办人'),
        keyword<CandidateQuery>('balanceZy', '请输入摘要或关键字'),
      ],
      prepare: readLinked,
      // Gives the text for an entry that is already linked and `false` for others. Before the list
      // is read, none counts as linked.
      taken: ({ balanceId }) => Boolean(cancelList.data?.some((linked) => linked.balanceId === balanceId)) && '已关联当前记录',
      // Both sides are numbers here, though the filter holds the same direction as text. If -1 is
      // wanted, an entry with 1 brings up the warning that the open balance will grow.
      doubt: (entry) =>
        entry.balanceIncPay === wanted()
          ? undefined
          : `所选日记账是一笔${wayOf(entry)}，将使订单的${Number(stuffOrderSymbol) === 1 ? '应付' : '应收'}余额增加`,
      // `agreed` is handed on to the request, and `picked` then reads the links and the order
      // again, so that marks and direction follow what was just linked.
      pick: ({ balanceId }, agreed) => cancelStuffOrderByBalance(useUserStore().getCurrentCompanyId(), id, balanceId, agreed),
      several: true,
      picked: readLinked,
    },
  }
})
