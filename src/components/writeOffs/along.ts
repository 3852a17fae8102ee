import { h, ref } from 'vue'
import { listAlong, type AlongWith, type Said, type TakenAlong } from '@/api/journal'
import { confirmed } from '@/store/kit/action'
import { companyId } from '@/store/session/user'
import { clearLoading, showLoading } from '@/utils/toastUtil'
import AlongQuestion from './AlongQuestion.vue'

const names = ['dmPartnerId', 'employeeId', 'dmBalanceKmId', 'dmProjectId', 'dmDeptId', 'dmSalermanId'] as const satisfies Said[]

/** What forms call otherwise, or have besides. */
const own: Partial<Record<AlongWith['ywType'], Partial<Record<Said, string>>>> = {
  YSYFYJ: { rq: 'ywjyRq', zy: 'ysyfyjZy' },
  BAOXIAO: { rq: 'cnShifuRq' },
  STUFF_ORDER: { dmSalermanId: 'dmSalesmanId' },
}

/** A form, or what it was read from. What it leaves out isn't corrected. */
type Fields = Partial<Record<string, unknown>>

/**
 * Whoever gives a record another customer, subject, project, department or day is shown what tells of the same money, and chooses what
 * goes along.
 */
export function useAlong(ywType: AlongWith['ywType']) {
  let chosen: TakenAlong = {}
  return {
    /** False: it isn't to be saved. */
    async ask(ywId: AlongWith['ywId'], before: object | undefined, after: object) {
      chosen = {}
      if (!before) return true
      const columns = Object.entries({ ...Object.fromEntries(names.map((name) => [name, name])), ...own[ywType] })
      const text = (fields: object, column: string) => String((fields as Fields)[column] || '')
      const corrected = columns.filter(([, column]) => column in after && text(after, column) !== text(before, column))
      const said = corrected.flatMap(([name, column]) => ((after as Fields)[column] === undefined ? [] : [[name, text(after, column)]]))
      if (!said.length) return true
      // Mostly the answer is there at once.
      const timer = setTimeout(showLoading, 300)
      const { data: records } = await listAlong({ companyId: companyId(), ywType, ywId, ...Object.fromEntries(said) }).finally(() => {
        clearTimeout(timer)
        clearLoading()
      })
      if (!records.length) return true
      const keys = ref(records.filter(({ takes, isUsual }) => takes.length && isUsual).map(({ key }) => key))
      const message = () =>
        h(AlongQuestion, { records, modelValue: keys.value, 'onUpdate:modelValue': (value: string[]) => (keys.value = value) })
      if (!(await confirmed({ title: '提示', messageAlign: 'left', message }))) return false
      chosen = { along: keys.value.join() }
      return true
    },
    /** Those that go along. */
    sent: () => chosen,
  }
}
