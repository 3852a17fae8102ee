import { computed, ref } from 'vue'
import { useRoute } from 'vue-router'
import type { SalaryMain } from '@/api/salary'
import { cameBack } from '@/app/arrival'
import { useQueryIds } from '@/app/queryIds'
import { useUserStore } from '@/store/session/user'
import { defaultRowQuery } from '@/store/salary/query'
import { useSalaryStore } from '@/store/salary/salary'
import { modes, type Mode, type ModeName } from './modes'

/** The pay list that the address names, and how its rows are read. */
export function useSheetPage() {
  const { query: told } = useRoute()
  const { salaryMainId } = useQueryIds('salaryMainId')
  const store = useSalaryStore()
  const modeName = (String(told.type) in modes ? told.type : 'look') as ModeName

  // What was asked of another sheet is none of this one's.
  if (store.completeQueryParams.salaryMainId !== salaryMainId) store.completeQueryParams = defaultRowQuery(salaryMainId)

  const failed = ref(false)
  const held = store.completeData

  async function readEntries() {
    const balanceIds = held.data?.rows.map(({ balanceId }) => balanceId) ?? []
    if (modeName === 'balance') await store.queryBalanceData.renew({ salaryMainId, balanceIds })
  }

  /** With nothing to compare it is read as it stands. The rows stay in sight until then, unless others are asked for. */
  async function load(compareMainIds = '') {
    failed.value = false
    const asked = { query: { ...store.completeQueryParams }, compareMainIds }
    // What went wrong the request client has told.
    await held
      .renew(asked)
      .then(readEntries)
      .catch(() => (failed.value = true))
  }

  const isShown = () => held.data?.salaryMain.salaryMainId === salaryMainId

  const init = () => load(String(told.salaryCheck ?? ''))

  if (!cameBack()) held.clear()
  void init()

  const companyId = useUserStore().getCurrentCompanyId()
  return {
    modeName,
    mode: modes[modeName] as Mode,
    salaryMainId,
    /** Names the sheet in requests. */
    one: { companyId, salaryMainId },
    /** None until it is the one that was asked for. */
    sheet: computed(() => (isShown() ? held.data : undefined)),
    loading: computed(() => held.loading),
    failed,
    load,
    init,
    /** What the server has taken over is shown at once. */
    take: (changed: Partial<SalaryMain>) => Object.assign(held.data?.salaryMain ?? {}, changed),
  }
}

export type SheetPage = ReturnType<typeof useSheetPage>
