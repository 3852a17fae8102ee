import { computed, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import type { DialogOptions } from 'vant'
import {
  accountBalanceCreate,
  accountBalanceGetById,
  accountBalanceUpdate,
  tryAccountBalanceUpdate,
  type AccountBalance,
  type IncPay,
  type JournalFields,
  type JournalRecord,
} from '@/api/journal'
import { useWayTo } from '@/app/goBack'
import { oddDay, passes, type Hurdle } from '@/components/forms/questions'
import { useForm, type Form } from '@/components/forms/useForm'
import { keepValues } from '@/components/useKept'
import { useAlong } from '@/components/writeOffs/along'
import { useCompanyStore } from '@/store/masterData/company'
import { useRjzStore } from '@/store/journal/rjz'
import { today } from '@/utils/dateUtil'
import { decimalAdd } from '@/utils/decimals'
import { readPics } from '@/utils/picsPreview'
import { toNumber } from '@/utils/valueUtil'
import { aboutCorrection } from './correction'
import { entryOf, newEntry, type EntryModel } from './entryModel'
import { forgetBalances } from './forgetBalances'

interface Parts {
  /** Takes what only this form shows of the entry. */
  read: (record: JournalRecord) => Partial<EntryModel>
  /** A new entry is ready to be filled in. */
  begun?: () => void
  before?: () => unknown
  /** Each form has a place of its own for what all of them look at. */
  hurdles: (common: Record<'oldDate' | 'overdraft', Hurdle>) => Hurdle[]
  lastQuestion?: () => DialogOptions | false
  /** What only this form sends. */
  body: (entry: EntryModel) => Partial<JournalFields> & Pick<JournalFields, 'isMultiDetail'>
  /** Says so when the entry is stored. */
  tells?: boolean
  /** Begins the next entry on the same page. */
  restart: () => void
}

/** Lines have a subject, a project and a department each, and several projects can have a part of an entry. */
const named = ({ lines, projects, ...entry }: EntryModel) => ({
  ...entry,
  ...((lines.length || projects.length) && { dmProjectId: undefined }),
  ...(lines.length && { dmBalanceKmId: undefined, dmDeptId: undefined, dmSalermanId: undefined }),
})

/** The entry that a page makes or changes: its form, and what follows from that. */
export function useEntry({ read, begun, before, hurdles, lastQuestion, body, tells, restart }: Parts) {
  const { query } = useRoute()
  const router = useRouter()
  const company = useCompanyStore()
  const rjz = useRjzStore()
  const toJournal = useWayTo('AccountBalanceIndex')
  const isNew = query.type !== 'editor'
  /** A change begins on screens of other areas, too, and leads back there. */
  const leave = () => (!isNew && router.options.history.state.back ? router.back() : toJournal())
  const [accountId, balanceId] = [query.accountId, query.balanceId].map((id) => Number(id) || 0)

  const incPay = ref<IncPay>(-1)
  const word = computed(() => (incPay.value === 1 ? '收入' : '支出'))
  keepValues({ incPay })
  /** As it is stored: only an entry that was read can be changed. */
  const record = ref<AccountBalance>()

  async function open() {
    const [answer] = await Promise.all([
      isNew ? undefined : accountBalanceGetById(company.currentCompanyId, accountId, balanceId),
      rjz.needConfig(),
      // What is on the accounts may have changed since they were read.
      company.dmAccountsLoad(),
      company.dmDefaultLoad(),
    ])
    // A colleague may have added one since they were read.
    if (answer?.data.projects?.some(({ dmProjectId }) => !company.dmProjects.has(dmProjectId))) await company.dmProjectsLoad()
    if (answer) return take(answer.data)
    begin()
    return {}
  }

  function take(answer: JournalRecord) {
    record.value = answer.accountBalance
    incPay.value = answer.accountBalance.balanceIncPay
    const pics = readPics(answer.accountBalance.balancePics, company.currentCompanyId)
    return { ...entryOf(answer.accountBalance), pics, ...read(answer) }
  }

  /** What goes without saying: it was today, and on the only account. */
  function assume() {
    const inUse = [...company.dmAccounts.values()].filter(({ isAvalible, isBarred }) => isAvalible && !isBarred)
    if (inUse.length === 1) model.accountId ||= inUse[0]._key
    model.balanceRq ||= today()
  }

  function begin() {
    assume()
    begun?.()
  }

  const overdraws = () => String(rjz.conf.input_ye_default_negative) === '0' && incPay.value === -1 && (balanceAfter.value ?? 0) < 0

  const along = useAlong('BALANCE')

  /** What an entry pays is read before it gets another amount or direction. */
  async function agreesToCorrection(entry: EntryModel) {
    const { balanceJe, balanceIncPay } = record.value ?? {}
    if (isNew || (Number(entry.balanceJe) === balanceJe && incPay.value === balanceIncPay)) return true
    // The request client has told why it can't be so.
    const tried = await tryAccountBalanceUpdate({ ...sentOf(entry), balancePicsJson: '', balanceId, isTrial: 1 }).catch(() => undefined)
    return tried ? passes(aboutCorrection(tried.data)) : false
  }

  function sentOf(entry: EntryModel) {
    const { pics: _, lines: _lines, projects: _projects, ...fields } = entry
    return { ...fields, ...body(entry), balanceIncPay: incPay.value, companyId: company.currentCompanyId }
  }

  const form: Form<EntryModel> = useForm({
    blank: newEntry,
    open,
    isNew,
    before,
    hurdles: (entry) => [
      ...hurdles({
        oldDate: oddDay(model.balanceRq),
        overdraft: overdraws() && '支出金额大于账户余额',
      }),
      () => agreesToCorrection(entry),
      () => along.ask(balanceId, record.value, named(entry)),
    ],
    files: ['pics', 'balance_pics'],
    lastQuestion,
    async save(entry, { pics: balancePicsJson, requestKey }) {
      const sent = { ...sentOf(entry), balancePicsJson }
      if (isNew) rjz.queryData.expect((await accountBalanceCreate({ ...sent, requestKey })).data)
      else await accountBalanceUpdate({ ...sent, ...along.sent(), balanceId })
    },
    done: tells ? (isNew ? '创建成功' : '保存成功') : undefined,
    refusalsShown: true,
    saved: forgetBalances,
    leave({ next }) {
      if (!next) return leave()
      form.reset()
      restart()
    },
  })
  const { model } = form
  if (isNew) model.balanceRq = today()

  const account = computed(() => company.dmAccounts.get(Number(model.accountId)))
  /** Beside amounts that aren't in yuan. */
  const unit = computed(() => (account.value?.moneyJldw === '元' ? undefined : account.value?.moneyJldw))
  /** What a new entry leaves on its account. */
  const balanceAfter = computed(() => {
    const amount = toNumber(model.balanceJe)
    return isNew && account.value ? decimalAdd(toNumber(account.value.nodbAccountYe), incPay.value * amount) : undefined
  })

  return {
    isNew,
    leave,
    assume,
    balanceId,
    form,
    model,
    incPay,
    word,
    record,
    account,
    unit,
    balanceAfter,
    /** Date, amount and account of an entry stay as the bank has confirmed them. */
    isReconciled: computed(() => Boolean(record.value?.checkBankId)),

    /** Subjects belong to one direction: the one that was chosen goes with the other. */
    turn(direction: IncPay, subject = '') {
      if (direction !== incPay.value || subject) model.dmBalanceKmId = subject
      incPay.value = direction
    },
  }
}

export type Entry = ReturnType<typeof useEntry>
