import { showToast } from 'vant'
import { computed, onBeforeUnmount, ref, watch } from 'vue'
import { accountBalanceZyAnalysis, type IncPay, type ZyAnalysis } from '@/api/journal'
import { useCompanyStore } from '@/store/masterData/company'
import { useRjzStore } from '@/store/journal/rjz'
import { showFailure } from '@/store/kit/action'
import { isEmptyValue } from '@/utils/commonUtil'
import { dateFormat, monthOf, today } from '@/utils/dateUtil'
import { numberFormat } from '@/utils/formatUtil'
import { sameValue } from '@/utils/sameValue'
import type { Entry } from './entry'
import type { ProjectRows } from './projectRows'

const tell = (message: string) => showToast({ message, position: 'bottom', duration: 3000 })

/** Milliseconds from one run to the next. */
const pause = 2000

/**
 * Fills in what the summary says in free words. By itself it changes nothing that the user has filled in;
 * asked for, it does, but for what was changed while it was asked.
 */
export function useSummaryAnalysis({ isNew, form, model, incPay, word, unit, turn, assume }: Entry, projects: ProjectRows) {
  const company = useCompanyStore()
  const rjz = useRjzStore()
  const isOffered = computed(() => isNew && form.loaded.value && String(rjz.conf.unauto_analy_balancezy) === '0')

  const analysing = ref(false)
  /** The run that counts: what an older one answers comes too late. */
  let latest = { zy: '', asked: false }
  let sentAt = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  const state = () => ({ ...model, pics: undefined, incPay: incPay.value })
  type State = ReturnType<typeof state>
  /** What the form was given without the user. */
  let given = state()

  /** Something was filled in since the user touched the screen last. */
  let isNews = false
  const look = () => (isNews = false)
  document.addEventListener('pointerdown', look, true)
  onBeforeUnmount(() => document.removeEventListener('pointerdown', look, true))

  /** A day in another month that nobody has been told of. */
  let untoldDay = ''

  /** The summary has other sums that are as likely. */
  let unsureAmount = ''

  /** Neither the summary nor the user says whether money came or went, or they say different things. */
  let doubt = ''

  function fill(
    { account, balanceIncPay, amount, isAmountUnsure, date, km, partner, employee, dept, project }: ZyAnalysis,
    isFree: (field: keyof State) => boolean,
  ) {
    const isBarred = account[0] && company.dmAccounts.get(Number(account[0].value))?.isBarred
    if (account[0] && !isBarred && isFree('accountId')) model.accountId = String(account[0].value)
    const [direction] = balanceIncPay
    // Direction, subject and the tick of an advance: each says which way the money went. So does the last entry, if the summary can mean it.
    const isChosen = !(['incPay', 'dmBalanceKmId', 'ysyfBj'] as const).every(isFree)
    doubt = isChosen || balanceIncPay.length === 1 ? '' : '（方向未识别）'
    if (isChosen && balanceIncPay.length === 1 && Number(direction.value) !== incPay.value) {
      const other = word.value === '收入' ? '支出' : '收入'
      doubt = `（摘要像是${other}）`
      // The direction may only be left from the last entry.
      tell(`当前为${word.value}，摘要像是${other}，请核对`)
    }
    if (direction && !isChosen && !balanceIncPay.some(({ value }) => Number(value) === incPay.value))
      turn(Number(direction.value) as IncPay)
    if (amount[0] && isFree('balanceJe')) {
      model.balanceJe = String(Math.abs(amount[0].value))
      unsureAmount = isAmountUnsure ? model.balanceJe : ''
    }
    if (date[0] && isFree('balanceRq')) {
      model.balanceRq = dateFormat(date[0].value)
      untoldDay = monthOf(model.balanceRq) === monthOf(today()) ? '' : model.balanceRq
    }
    const subject = km.map(({ value }) => company.dmBalanceKm.get(Number(value))).find((subject) => subject?.kmLb === word.value)
    if (km[0] && isFree('dmBalanceKmId')) model.dmBalanceKmId = subject?._key ?? ''
    if (partner[0] && isFree('dmPartnerId')) model.dmPartnerId = String(partner[0].value)
    if (employee[0] && isFree('employeeId')) model.employeeId = String(employee[0].value)
    if (dept[0] && isFree('dmDeptId')) model.dmDeptId = String(dept[0].value)
    if (project[0] && isFree('dmProjectId') && isFree('projects')) projects.set(project.map(({ value }) => projects.recordOf(value)))
  }

  async function run(begun: typeof latest) {
    sentAt = Date.now()
    begun.zy = model.balanceZy
    const before = state()
    try {
      const { data } = await accountBalanceZyAnalysis({ companyId: company.currentCompanyId, zy: begun.zy })
      if (latest !== begun) return
      const now = state()
      fill(
        data,
        (field) => sameValue(now[field], before[field]) && (begun.asked || isEmptyValue(now[field]) || sameValue(now[field], given[field])),
      )
      assume()
      const filled = Object.entries(state()).filter(([field, value]) => !sameValue(value, now[field as keyof State]))
      given = { ...given, ...Object.fromEntries(filled) }
      isNews ||= filled.length > 0
    } catch (error) {
      if (latest === begun) showFailure('识别失败', error, '未知错误')
    } finally {
      if (latest === begun) analysing.value = false
    }
  }

  function analyse(asked = true) {
    const zy = model.balanceZy
    // Leaving the summary by a tap on the button asks twice.
    if (analysing.value && latest.zy === zy) return void (latest.asked ||= asked)
    clearTimeout(timer)
    latest = { zy, asked }
    analysing.value = true
    timer = setTimeout(run, Math.max(0, sentAt + pause - Date.now()), latest)
  }

  /** The summary was left before it could be looked at. */
  let waits = false

  /** The summary is finished for now. */
  function leave() {
    waits = !isOffered.value
    if (!waits && model.balanceZy !== latest.zy) analyse(false)
  }
  watch(isOffered, () => waits && leave())

  /** What is still on its way would come too late. */
  function drop() {
    clearTimeout(timer)
    latest = { zy: '', asked: false }
    analysing.value = false
  }
  onBeforeUnmount(drop)

  return {
    isOffered,
    analysing,
    analyse,
    leave,
    drop,
    /** Another entry begins. The form keeps the direction, and with it who has chosen it. */
    begin() {
      drop()
      given = { ...state(), incPay: given.incPay }
    },
    /** A form that is being saved has what its summary says. What the user hasn't seen yet isn't stored. */
    async finished() {
      leave()
      if (analysing.value) await new Promise((resolve) => watch(analysing, resolve, { once: true }))
      const isDayUntold = untoldDay && untoldDay === model.balanceRq
      if (!isNews && !isDayUntold) return true
      look()
      untoldDay = ''
      const amount = model.balanceJe ? `${numberFormat(model.balanceJe)}${unit.value ?? '元'}` : '金额未填'
      const others = unsureAmount && unsureAmount === model.balanceJe ? '（摘要中还有其他金额）' : ''
      const day = model.balanceRq && model.balanceRq !== today() ? `\n日期 ${model.balanceRq}` : ''
      const message = `已按摘要填写，请核对后再保存\n${word.value} ${amount}${others}${doubt}${day}`
      tell(message)
      return false
    },
  }
}
