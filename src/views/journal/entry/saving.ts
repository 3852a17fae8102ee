import { showToast, type DialogOptions } from 'vant'
import { accountBalanceCreate, accountBalanceUpdate, type JournalFields } from '@/api/journal'
import { uploadAttachments } from '@/components/files/attachments'
import { useCompanyStore } from '@/store/company'
import { confirmed, useAction } from '@/store/kit/action'
import { resetStore } from '@/store/kit/registry'
import { newRequestKey } from '@/store/kit/requestKey'
import { useRjzStore } from '@/store/rjz'
import { useWayToJournal, type Entry } from './entry'
import { isLongAgo } from './questions'

interface Parts {
  /** Why the entry can't be saved as it is. */
  refusal?: () => string | false
  /** What the user is asked first, one question after the other. */
  questions: () => (string | DialogOptions | false)[]
  /** What only this form sends. */
  body: () => Partial<JournalFields> & Pick<JournalFields, 'isMultiDetail'>
  done?: string
  /** Begins the next entry on the same page. */
  restart: () => void
}

/** Balances and lists that were read before something was booked say no more what is there. */
export function forgetBalances() {
  resetStore('dashboard')
  useRjzStore().queryData.clear()
  void useCompanyStore().renew('dmAccounts')
}

export function useSaving(entry: Entry, { refusal, questions, body, done, restart }: Parts) {
  const { isNew, model, incPay, balanceAfter } = entry
  const company = useCompanyStore()
  const rjz = useRjzStore()
  const toJournal = useWayToJournal()
  const { running, run } = useAction()
  let requestKey = newRequestKey()

  const overdraws = () => String(rjz.conf.input_ye_default_negative) === '0' && incPay.value === -1 && (balanceAfter.value ?? 0) < 0

  async function store() {
    const { pics, ...fields } = model
    const balancePicsJson = await uploadAttachments(pics, 'balance_pics')
    const record = { ...fields, ...body(), balancePicsJson, balanceIncPay: incPay.value, companyId: company.currentCompanyId }
    if (isNew) await accountBalanceCreate({ ...record, requestKey })
    else await accountBalanceUpdate({ ...record, balanceId: entry.balanceId })
  }

  let asking = false

  async function save(next = false) {
    if (asking) return
    asking = true
    try {
      const reason = refusal?.() || (overdraws() && '支出金额大于账户余额')
      if (reason) return showToast(reason)
      for (const question of [isLongAgo(model.balanceRq) && '交易日期早于当前日期一个月以上，是否继续保存', ...questions()]) {
        if (question && !(await confirmed(question))) return
      }
      await run({ work: store, done, failed: '保存失败', refusalsShown: true, then: () => finish(next) })
    } finally {
      asking = false
    }
  }

  function finish(next: boolean) {
    forgetBalances()
    if (!next) return toJournal()
    requestKey = newRequestKey()
    restart()
    window.scrollTo(0, 0)
  }

  return { saving: running, save }
}
