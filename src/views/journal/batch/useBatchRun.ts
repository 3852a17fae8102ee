import { ref } from 'vue'
import { accountBalanceUpdateItemById, type AccountBalance } from '@/api/journal'
import { useDashboardStore } from '@/store/dashboard'
import { failureText } from '@/store/kit/action'
import { useRjzStore } from '@/store/journal/rjz'
import { useUserStore } from '@/store/session/user'
import type { BatchAction, BatchValue } from './batchActions'

interface Ticked {
  entry: AccountBalance
  /** As the list counts it. */
  number: number
}

interface Outcome {
  text: string
  failed: boolean
}

/** More at a time would wait in the browser until they count as unanswered. */
const atOnce = 30

/** One request for each entry, side by side. Each succeeds or fails on its own. */
export function useBatchRun() {
  const rjz = useRjzStore()
  const dashboard = useDashboardStore()

  const running = ref(false)
  const done = ref(false)
  const count = ref(0)
  /** In the order of the answers. */
  const outcomes = ref<Outcome[]>([])

  const clear = () => {
    count.value = 0
    outcomes.value = []
  }

  async function run(rows: readonly Ticked[], { field, title = '' }: BatchAction, value: BatchValue) {
    clear()
    done.value = false
    running.value = true
    const companyId = useUserStore().getCurrentCompanyId()
    const send = ({ accountId, balanceId }: AccountBalance) =>
      field
        ? accountBalanceUpdateItemById({ companyId, accountId, balanceId, [field]: value[field] })
        : rjz.doDeleteRecord(accountId, balanceId)

    const waiting = rows.values()
    async function work() {
      for (const { entry, number } of waiting) {
        const outcome = await send(entry).then(
          () => field && { text: `第${number}条记录${title}修改成功`, failed: false },
          (error) => ({ text: `第${number}条记录${field ? `${title}修改失败, ` : ''}${failureText(error)}`, failed: true }),
        )
        count.value++
        if (outcome) outcomes.value.push(outcome)
      }
    }
    await Promise.all(Array.from({ length: atOnce }, work))
    done.value = true
    Object.assign(dashboard, { accountYe: [], accountTypeYe: {} })
    dashboard.accountYeLoad().catch(() => {})
  }

  return { running, done, count, outcomes, clear, run }
}
