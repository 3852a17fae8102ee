import { computed, inject, onBeforeUnmount, provide, reactive, ref, type InjectionKey } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { accountBalanceGetById, type AccountBalance, type IncPay, type JournalRecord } from '@/api/journal'
import { routeTable, routeTo } from '@/app/routeTable'
import { useCompanyStore } from '@/store/masterData/company'
import { useRjzStore } from '@/store/journal/rjz'
import { decimalAdd } from '@/utils/commonUtil'
import { today } from '@/utils/dateUtil'
import { readPics } from '@/utils/picsPreview'
import { toNumber } from '@/utils/valueUtil'
import { entryOf, newEntry } from './entryModel'

interface Parts {
  /** Takes what only this form shows of the entry. */
  read: (record: JournalRecord) => void
  /** A new entry is ready to be filled in. */
  begun?: () => void
}

/** The entry that a page makes or changes, for everything on the page. */
function entryState({ read, begun }: Parts) {
  const { query } = useRoute()
  const company = useCompanyStore()
  const rjz = useRjzStore()
  const isNew = query.type !== 'editor'
  const [accountId, balanceId] = [query.accountId, query.balanceId].map((id) => Number(id) || 0)

  const model = reactive(newEntry())
  const incPay = ref<IncPay>(-1)
  const word = computed(() => (incPay.value === 1 ? '收入' : '支出'))
  /** As it is stored: only an entry that was read can be changed. */
  const record = ref<AccountBalance>()
  const state = ref<'loading' | 'failed' | 'ready'>('loading')

  async function open() {
    state.value = 'loading'
    try {
      const [answer] = await Promise.all([
        isNew ? undefined : accountBalanceGetById(company.currentCompanyId, accountId, balanceId),
        rjz.needConfig(),
        // What is on the accounts may have changed since they were read.
        company.dmAccountsLoad(),
        company.dmDefaultLoad(),
      ])
      if (answer) take(answer.data)
      else begin()
      state.value = 'ready'
    } catch {
      // The request client has told why.
      state.value = 'failed'
    }
  }

  function take(answer: JournalRecord) {
    record.value = answer.accountBalance
    incPay.value = answer.accountBalance.balanceIncPay
    Object.assign(model, entryOf(answer.accountBalance), { pics: readPics(answer.accountBalance.balancePics, company.currentCompanyId) })
    read(answer)
  }

  function begin() {
    const inUse = [...company.dmAccounts.values()].filter(({ isAvalible }) => isAvalible)
    if (inUse.length === 1 && !model.accountId) model.accountId = inUse[0]._key
    begun?.()
  }

  if (isNew) model.balanceRq = today()
  void open()

  const account = computed(() => company.dmAccounts.get(Number(model.accountId)))

  return {
    isNew,
    accountId,
    balanceId,
    model,
    incPay,
    word,
    record,
    state,
    open,
    account,
    /** Date, amount and account of an entry stay as the bank has confirmed them. */
    isReconciled: computed(() => Boolean(record.value?.checkBankId)),
    /** What a new entry leaves on its account. */
    balanceAfter: computed(() => {
      const amount = toNumber(model.balanceJe)
      return isNew && account.value ? decimalAdd(toNumber(account.value.nodbAccountYe), incPay.value * amount) : undefined
    }),

    /** Subjects belong to one direction: the one that was chosen goes with the other. */
    turn(direction: IncPay, subject = '') {
      if (direction !== incPay.value || subject) model.dmBalanceKmId = subject
      incPay.value = direction
    },

    reset: () => void Object.assign(model, newEntry()),
  }
}

export type Entry = ReturnType<typeof entryState>

const key: InjectionKey<Entry> = Symbol('entry')

export function useEntry(parts: Parts) {
  const entry = entryState(parts)
  provide(key, entry)
  return entry
}

export const useOpenEntry = () => inject(key)!

/** Goes there only while the screen is shown: the phone's own back button may have been quicker. */
export function useLeave(go: () => unknown) {
  let left = false
  onBeforeUnmount(() => (left = true))
  return () => left || go()
}

/** The forms lead to the journal, and the journal doesn't lead back into them. */
export function useWayToJournal() {
  const router = useRouter()
  return useLeave(() => {
    const [cameFrom] = String(router.options.history.state.back ?? '').split('?')
    return cameFrom === routeTable.AccountBalanceIndex.path ? router.back() : router.replace(routeTo('AccountBalanceIndex'))
  })
}
