import { h, ref } from 'vue'
import { listAlong, type AlongWith, type TakenAlong } from '@/api/journal'
import { confirmed } from '@/store/kit/action'
import { companyId } from '@/store/session/user'
import AlongQuestion from './AlongQuestion.vue'

const words = { dmPartnerId: '对方单位', dmBalanceKmId: '科目', dmProjectId: '归属项目', dmDeptId: '归属部门' }
const names = Object.keys(words) as (keyof typeof words)[]

/** As typed, or as stored. */
type Named = Partial<Record<keyof typeof words, string | number>>

/**
 * Whoever gives a receivable, payable, advance or entry another customer, subject, project or department is asked whether what tells of
 * the same money goes along.
 */
export function useAlong(ywType: AlongWith['ywType']) {
  let chosen: Required<Pick<TakenAlong, 'balanceIds'>> & TakenAlong = { balanceIds: '' }
  return {
    /** False: it isn't to be saved. */
    async ask(ywId: AlongWith['ywId'], before: Named | undefined, after: Named) {
      chosen = { balanceIds: '' }
      const changed = names.filter((name) => Number(after[name] ?? 0) !== Number(before?.[name] ?? 0))
      if (!before || !changed.length) return true
      const named = Object.fromEntries(changed.map((name) => [name, after[name]]))
      const { data } = await listAlong({ companyId: companyId(), ywType, ywId, ...named })
      const { advances, open, closed, settled } = data
      if (!advances.length && !open.length && !closed && !settled.length) return true
      const agrees = ref(true)
      const message = () =>
        h(AlongQuestion, {
          ...data,
          changed: changed.map((name) => words[name]).join('、'),
          modelValue: agrees.value,
          'onUpdate:modelValue': (value: boolean) => (agrees.value = value),
        })
      if (!(await confirmed({ title: '提示', messageAlign: 'left', message }))) return false
      if (agrees.value)
        chosen = {
          balanceIds: open.map(({ balanceId }) => balanceId).join(),
          ...(advances.length && { ysyfyjIds: advances.map(({ ysyfyjId }) => ysyfyjId).join() }),
        }
      return true
    },
    /** Those that go along. */
    sent: () => chosen,
  }
}
