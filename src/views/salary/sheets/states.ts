/*
 * Turns the fields of a pay list into short texts, colour classes and a rendered audit history.
 * `checkStatus` decides nearly everything about the audit: null is never submitted, 0 waiting, 1
 * passed, 2 rejected and 3 changed since. `checkDataBak` holds the audit before this one as JSON,
 * and its mere presence turns an audit into a repeated one. Stores are fetched inside the
 * functions, at the time of the call.
 */
import { h, type VNode } from 'vue'
import type { SalaryCheckBefore, SalaryMain } from '@/api/salary'
import type { SalaryMainRow } from '@/store/salary/salary'
import { useCompanyStore } from '@/store/masterData/company'
import { useUserStore } from '@/store/session/user'
import { dateMinFormat, numberFormat } from '@/utils/formatUtil'

/** What is said of a pay list: how much it pays out, whether it is booked, and how its audit stands. */

export const isLockedSheet = ({ sdgzbUserid }: SalaryMain) => Number(sdgzbUserid) !== 0

export function bookingText({ balanceSl, gztSl }: SalaryMain) {
  // Has to come first: with 0 of 0 people the comparison below would call the list fully booked.
  // With 3 of 5 booked, the rest is 2.
  if (!balanceSl) return '尚未记账'
  return balanceSl === gztSl ? '已全部记账' : `余${gztSl - balanceSl}人未记账`
}

export const payText = ({ gztSl, sfgzJe }: SalaryMain) => `${gztSl || 0}人 / ${numberFormat(sfgzJe || 0)}元`

/** Whether the sheet waits for the user. */
export const waitsForMe = ({ checkStatus, checkUserId }: SalaryMain) =>
  checkStatus === 0 && Number(checkUserId) === useUserStore().userInfo.userId

export const badgeText = ({ checkDataBak }: SalaryMain) => (checkDataBak ? '重新审核' : '审核')

/** `inSheet`: in the sheet that shows the pay list whole. */
export function auditText(sheet: SalaryMainRow, inSheet = false) {
  const { checkStatus, checkUserName, checkTime, checkSm } = sheet
  if (checkStatus === null) return '尚未审核'
  if (checkStatus === 3) return '已修改, 待重新提交审核'
  if (checkStatus === 0) {
    if (!waitsForMe(sheet)) return `等待【${checkUserName}】审核`
    return inSheet ? badgeText(sheet) : `待${badgeText(sheet)}`
  }
  // Statuses 1 and 2 get here. Within the sheet a locked list says nothing of its decision, and
  // neither does one without a time. The remark is added to a rejection alone.
  if (!checkTime || (inSheet && isLockedSheet(sheet))) return ''
  const decided = `${dateMinFormat(checkTime)}由【${checkUserName}】审核`
  return checkStatus === 1 ? `${decided}通过` : `${decided}不通过${checkSm || ''}`
}

/**
 * Null becomes 0, which has no entry, so an undecided list gets no class.
 */
export const auditClass = ({ checkStatus }: SalaryMain) => ({ 1: 'color-green', 2: 'color-red' })[Number(checkStatus)]

/**
 * `as const` keeps the literal types, so that names such as `user1CheckId` built from a level are
 * checked as real fields.
 */
const levels = [1, 2] as const
const nameOf = (id: number | null) => useCompanyStore().getUserNameShow(id)
const time = (value: string | null) => (value ? dateMinFormat(value) : '')

const coloured = (status: number, text: string) => h('span', { class: { 1: 'color-green', 2: 'color-red' }[status] }, text)

/** The audit before this one, level by level. */
const decidedBefore = (before: SalaryCheckBefore) =>
  levels
    .filter((level) => before[`user${level}CheckId`])
    .map((level) => {
      // The status is used directly as index here, 0 being 审核中; `decided` handles 0 apart and
      // therefore subtracts 1.
      const status = before[`user${level}CheckStatus`]
      const [at, sm] = [before[`user${level}CheckTime`], before[`user${level}CheckSm`]]
      return h('p', [
        `${level}、${nameOf(before[`user${level}CheckId`])}, 审核情况:\u2002`,
        coloured(status, ['审核中', '审核通过', '审核不通过'][status]),
        at && `,\u2002审核时间:\u2002${time(at)}`,
        sm && `,\u2002审核备注:\u2002${sm}`,
      ])
    })

/** This audit, level by level. */
const decided = (sheet: SalaryMainRow) =>
  levels
    .filter((level) => sheet[`user${level}CheckId`])
    .map((level) => {
      const status = sheet[`user${level}CheckStatus`]
      // Tells apart the levels without a decision: the one whose user is now asked reads 审核中, any
      // other 尚未审核.
      const isNext = Number(sheet.checkUserId) === Number(sheet[`user${level}CheckId`])
      const [at, sm] = [sheet[`user${level}CheckTime`], sheet[`user${level}CheckSm`]]
      return h('p', [
        `${level}、${sheet[`user${level}CheckName`]}, 审核情况:`,
        coloured(status, status ? [' 通过', ' 不通过'][status - 1] : isNext ? ' 审核中' : ' 尚未审核'),
        status ? `, 审核时间:\u2002${time(at)}\u2002` : '',
        status && sm ? `审核备注: ${sm} ` : '',
      ])
    })

/** The history of its audit, in paragraphs. */
export function auditHistory(sheet: SalaryMainRow): VNode {
  const { checkStatus, checkDataBak, checkCreateUserId, checkCreateTime } = sheet
  // Text that is not JSON would throw here and stop the whole history from rendering.
  const before = checkDataBak ? (JSON.parse(checkDataBak) as SalaryCheckBefore) : undefined
  const submitted = (word: string, by: number | null, at: string) => h('p', { class: 'grey' }, `${nameOf(by)}, ${word}: ${time(at)}`)
  const now = submitted(before ? '再次提交审核' : '提交审核', checkCreateUserId, checkCreateTime)
  // After a change the present audit no longer counts. With an earlier audit just that one is then
  // shown; without one, the submission alone. Otherwise the earlier audit, if any, comes first,
  // then a rule, the new submission and its levels.
  const isOpen = checkStatus !== 3
  return h('div', { class: 'audit-history' }, [
    ...(before ? [submitted('提交审核', before.createUserId, before.createTime), ...decidedBefore(before)] : []),
    ...(before && isOpen ? [h('hr')] : []),
    ...(!before || isOpen ? [now] : []),
    ...(isOpen ? decided(sheet) : []),
  ])
}
