import { defineStore } from 'pinia'
import type { HistoryImg } from '@/api/files'
import type { DmAccount, DmBalanceKm, DmDept, DmEmployee, DmPartner, DmProject, DmUser } from '@/api/masterData'
import { thisMonthRange } from '@/utils/dateUtil'
import { rjzDateTypeOptions, type OptionItem } from '@/utils/optionTables'
import { toNumber } from '@/utils/valueUtil'
import { useCompanyStore } from '../masterData/company'
import type { DmOption } from '../masterData/options'
import type { JournalAsked } from './query'

/** A copy of the chosen record; an empty one when none is chosen. */
type Chosen<T> = Partial<DmOption<T>>

/** Both ends, or the one that is set. */
const between = (ends: (string | number | undefined)[], separator: string) => ends.filter(Boolean).join(separator)

/** What is chosen of each kind, the list that holds it, and the key under which its id is sent. */
const choices = [
  ['account', 'dmAccounts', 'accountId'],
  ['balanceKm', 'dmBalanceKm', 'dmBalanceKmId'],
  ['partner', 'dmPartners', 'dmPartnerId'],
  ['project', 'dmProjects', 'dmProjectId'],
  ['dept', 'dmDepts', 'dmDeptId'],
  ['employee', 'dmEmployees', 'employeeId'],
  ['user', 'dmUsers', 'createUserId'],
] as const

/** The journal's search form. Screens on which one value is chosen write it here, for the screen below them to read. */
export const useFormStore = defineStore('form', {
  state: () => ({
    jyrqRange: thisMonthRange(),
    balanceKm: {} as Chosen<DmBalanceKm>,
    account: {} as Chosen<DmAccount>,
    partner: {} as Chosen<DmPartner>,
    project: {} as Chosen<DmProject>,
    dept: {} as Chosen<DmDept>,
    employee: {} as Chosen<DmEmployee>,
    user: {} as Chosen<DmUser>,
    zy: '',
    balanceIncPay: {} as Partial<OptionItem>,
    /** As typed. */
    jeRange: {} as { begin?: string | number; end?: string | number },
    imgHistorySelected: [] as HistoryImg | '' | never[],
    /** Which date `jyrqRange` is about. */
    balanceRqOrCreateRq: { ...rjzDateTypeOptions[0] },
  }),

  getters: {
    jyrq: ({ jyrqRange: { startDate, endDate } }) => between([startDate, endDate], '至'),
    /** 0 bounds nothing. */
    je: ({ jeRange: { begin, end } }) =>
      between(
        [begin, end].map((bound) => (toNumber(bound) ? bound : '')),
        ' - ',
      ),

    /** As lists of entries are asked. */
    asked(state): Partial<JournalAsked> {
      const { jyrqRange, balanceIncPay, balanceRqOrCreateRq, zy, jeRange } = state
      return {
        ...Object.fromEntries(choices.map(([name, , key]) => [key, state[name]._key ?? ''])),
        balanceRqOrCreateRq: balanceRqOrCreateRq._key,
        beginBalanceRq: jyrqRange.startDate,
        endBalanceRq: jyrqRange.endDate,
        balanceZy: zy,
        balanceIncPay: balanceIncPay._key ?? '',
        beginBalanceJe: String(jeRange.begin ?? ''),
        endBalanceJe: String(jeRange.end ?? ''),
      }
    },
  },

  actions: {
    take(asked: JournalAsked) {
      const company = useCompanyStore()
      for (const [name, list, key] of choices) Object.assign(this, { [name]: { ...company[list].get(Number(asked[key])) } })
      this.jyrqRange = { startDate: asked.beginBalanceRq, endDate: asked.endBalanceRq }
      this.balanceRqOrCreateRq = { ...(rjzDateTypeOptions.find(({ _key }) => _key === asked.balanceRqOrCreateRq) ?? rjzDateTypeOptions[0]) }
      this.zy = asked.balanceZy
      this.balanceIncPay = { _key: asked.balanceIncPay }
      this.jeRange = { begin: asked.beginBalanceJe, end: asked.endBalanceJe }
    },

    async selectBalanceKmById(id?: number) {
      if (!id || id < 1) throw new Error(`无效的科目ID：${id ?? ''}`)
      const company = useCompanyStore()
      await company.need('dmBalanceKm')
      const subject = company.dmBalanceKm.get(id)
      if (!subject) throw new Error(`找不到指定的科目ID：${id}`)
      this.balanceKm = { ...subject }
    },
  },
})
