import { showToast, type DialogOptions } from 'vant'
import { accountBalanceCreate, accountBalanceUpdate, type JournalFields } from '@/api/journal'
import { routeTable } from '@/app/routeTable'
import { uploadAttachments } from '@/components/files/attachments'
import { useCompanyStore } from '@/store/masterData/company'
import { confirmed, useAction } from '@/store/kit/action'
import { resetStore } from '@/store/kit/registry'
import { newRequestKey } from '@/store/kit/requestKey'
import { useRjzStore } from '@/store/journal/rjz'
import { useWayToJournal, type Entry } from './entry'
import { isLongAgo, question } from './questions'

/** Stands in the way of saving: a text says why it can't be done, a dialog leaves it to the user. */
type Hurdle = string | DialogOptions | false

interface Parts {
  /** What is looked at first, one after the other. Each form has a place of its own for what all of them look at. */
  hurdles: (common: Record<'oldDate' | 'overdraft', Hurdle>) => Hurdle[]
  /** What the user is asked once the pictures are stored. */
  lastQuestion?: () => DialogOptions | false
  /** What only this form sends. */
  body: () => Partial<JournalFields> & Pick<JournalFields, 'isMultiDetail'>
  done?: string
  /** Begins the next entry on the same page. */
  restart: () => void
}

/**
 * What was read before something was booked says no more what is there. Screens read it when they open;
 * the phone's back button may have opened one before the answer came.
 */
export function forgetBalances() {
  const { pathname } = location
  const rjz = useRjzStore()
  void useCompanyStore().renew('dmAccounts')
  if (pathname !== routeTable.Dashboard.path) resetStore('dashboard')
  if (pathname !== routeTable.AccountBalanceIndex.path) return
  rjz.queryData.clear()
  rjz.queryDataLoad().catch(() => {})
}

async function passes(hurdle: Hurdle) {
  if (typeof hurdle !== 'string') return !hurdle || confirmed(hurdle)
  showToast(hurdle)
  return false
}

export function useSaving(entry: Entry, { hurdles, lastQuestion, body, done, restart }: Parts) {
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
    if (!(await passes(lastQuestion?.() ?? false))) return false
    const record = { ...fields, ...body(), balancePicsJson, balanceIncPay: incPay.value, companyId: company.currentCompanyId }
    if (isNew) await accountBalanceCreate({ ...record, requestKey })
    else await accountBalanceUpdate({ ...record, balanceId: entry.balanceId })
    return true
  }

  let asking = false

  async function save(next = false) {
    if (asking) return
    asking = true
    try {
      const oldDate = isLongAgo(model.balanceRq) && question('交易日期早于当前日期一个月以上，是否继续保存')
      const overdraft = overdraws() && '支出金额大于账户余额'
      for (const hurdle of hurdles({ oldDate, overdraft })) if (!(await passes(hurdle))) return
      await run({ work: store, failed: '保存失败', refusalsShown: true, then: (stored) => stored && finish(next) })
    } finally {
      asking = false
    }
  }

  function finish(next: boolean) {
    if (done) showToast(done)
    forgetBalances()
    if (!next) return toJournal()
    requestKey = newRequestKey()
    restart()
    window.scrollTo(0, 0)
  }

  return { saving: running, save }
}
