import { defineStore } from 'pinia'
import type { HistoryImg } from '@/api/files'
import type { DmAccount, DmBalanceKm, DmDept, DmEmployee, DmPartner, DmProject, DmUser } from '@/api/masterData'
import { thisMonthRange } from '@/utils/dateUtil'
import { rjzDateTypeOptions, type OptionItem } from '@/utils/optionTables'
import { toNumber } from '@/utils/valueUtil'
import { useCompanyStore } from '../masterData/company'
import type { DmOption } from '../masterData/options'

/** A copy of the chosen record; an empty one when none is chosen. */
type Chosen<T> = Partial<DmOption<T>>

/** Both ends, or the one that is set. */
const between = (ends: (string | number | undefined)[], separator: string) => ends.filter(Boolean).join(separator)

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
  },

  actions: {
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
