import { onBeforeUnmount, ref } from 'vue'
import { accountBalanceZyAnalysis, type IncPay, type ZyAnalysis } from '@/api/journal'
import { useCompanyStore } from '@/store/masterData/company'
import { showFailure } from '@/store/kit/action'
import { isEmptyValue } from '@/utils/commonUtil'
import { dateFormat } from '@/utils/dateUtil'
import { sameValue } from '@/utils/sameValue'
import type { Entry } from './entry'
import type { ProjectRows } from './projectRows'

/** Milliseconds from one run to the next. */
const pause = 2000

/**
 * Fills in what the summary says in free words. By itself it changes nothing that the user has filled in;
 * asked for, it does, but for what was changed while it was asked.
 */
export function useSummaryAnalysis({ model, incPay, word, turn }: Entry, projects: ProjectRows) {
  const company = useCompanyStore()
  const analysing = ref(false)
  let last = { zy: '', at: 0, asked: false }
  let timer: ReturnType<typeof setTimeout> | undefined

  const state = () => ({ ...model, pics: undefined, incPay: incPay.value, projects: projects.rows.value })
  type State = ReturnType<typeof state>
  /** What the form was given without the user. */
  let given = state()

  const known = (list: ReadonlyMap<number, unknown>, id: number) => (list.has(Number(id)) ? String(id) : '')

  function fill(
    { account, balanceIncPay, amount, date, km, partner, employee, dept, project }: ZyAnalysis,
    isFree: (field: keyof State) => boolean,
  ) {
    if (account[0] && isFree('accountId')) model.accountId = known(company.dmAccounts, account[0].value)
    if (balanceIncPay[0] && isFree('incPay')) turn(Number(balanceIncPay[0].value) as IncPay)
    if (amount[0] && isFree('balanceJe')) model.balanceJe = String(Math.abs(amount[0].value))
    if (date[0] && isFree('balanceRq')) model.balanceRq = dateFormat(date[0].value)
    const subject = km[0] && company.dmBalanceKm.get(Number(km[0].value))
    // A subject of the other direction than the user's is none.
    if (km[0] && isFree('dmBalanceKmId')) model.dmBalanceKmId = subject?.kmLb === word.value ? subject._key : ''
    if (partner[0] && isFree('dmPartnerId')) model.dmPartnerId = known(company.dmPartners, partner[0].value)
    if (employee[0] && isFree('employeeId')) model.employeeId = known(company.dmEmployees, employee[0].value)
    if (dept[0] && isFree('dmDeptId')) model.dmDeptId = known(company.dmDepts, dept[0].value)
    if (project[0] && isFree('dmProjectId') && isFree('projects')) projects.set(project.map(({ value }) => projects.recordOf(value)))
  }

  async function run(asked: boolean) {
    const begun = (last = { zy: model.balanceZy, at: Date.now(), asked })
    const before = state()
    try {
      const { data } = await accountBalanceZyAnalysis({ companyId: company.currentCompanyId, zy: begun.zy })
      if (last !== begun) return
      const now = state()
      fill(
        data,
        (field) => sameValue(now[field], before[field]) && (begun.asked || isEmptyValue(now[field]) || sameValue(now[field], given[field])),
      )
      const filled = Object.entries(state()).filter(([field, value]) => !sameValue(value, now[field as keyof State]))
      given = { ...given, ...Object.fromEntries(filled) }
    } catch (error) {
      if (last === begun) showFailure('识别失败', error, '未知错误')
    } finally {
      if (last === begun) analysing.value = false
    }
  }

  function analyse(asked = true) {
    // Leaving the summary by a tap on the button asks twice.
    if (analysing.value && last.zy === model.balanceZy) return void (last.asked ||= asked)
    clearTimeout(timer)
    analysing.value = true
    timer = setTimeout(run, Math.max(0, last.at + pause - Date.now()), asked)
  }

  /** What is still on its way would come too late. */
  function drop() {
    clearTimeout(timer)
    last = { ...last }
    analysing.value = false
  }

  onBeforeUnmount(drop)

  return {
    analysing,
    analyse,
    drop,
    /** The summary is finished for now. */
    leave: () => model.balanceZy !== last.zy && analyse(false),
    /** Another entry begins. */
    begin() {
      last = { ...last, zy: '' }
      given = state()
    },
  }
}
