import { h, ref } from 'vue'
import { listEntriesAlong, type EntriesOf } from '@/api/journal'
import { confirmed } from '@/store/kit/action'
import { companyId } from '@/store/session/user'
import EntriesAlong from './EntriesAlong.vue'

/** As typed, or as stored. */
type Named = Partial<Record<'dmPartnerId' | 'dmBalanceKmId', string | number>>

/** Whoever gives a receivable, payable or advance another customer or subject is asked whether its entries go along. */
export function useEntriesAlong(record: EntriesOf) {
  let chosen: number[] = []
  return {
    /** False: it isn't to be saved. */
    async ask(before: Named | undefined, { dmPartnerId, dmBalanceKmId }: Named) {
      chosen = []
      const isSame = Object.entries({ dmPartnerId, dmBalanceKmId }).every(
        ([name, id]) => Number(id ?? 0) === Number(before?.[name as keyof Named] ?? 0),
      )
      if (!before || isSame) return true
      const { data } = await listEntriesAlong({ ...record, companyId: companyId(), dmPartnerId, dmBalanceKmId })
      if (!data.open.length && !data.closed) return true
      const agrees = ref(true)
      const message = () =>
        h(EntriesAlong, { ...data, modelValue: agrees.value, 'onUpdate:modelValue': (value: boolean) => (agrees.value = value) })
      if (!(await confirmed({ title: '提示', messageAlign: 'left', message }))) return false
      if (agrees.value) chosen = data.open.map(({ balanceId }) => balanceId)
      return true
    },
    /** Those that go along. */
    sent: () => ({ balanceIds: chosen.join() }),
  }
}
