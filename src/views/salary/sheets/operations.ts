import type { SalaryConfig } from '@/api/salary'
import type { ModeName } from '../sheet/modes'
import type { SalaryMainRow } from '@/store/salary/salary'
import { isLockedSheet } from './states'

/** Who looks at the pay lists. */
export interface Viewer {
  userId: number
  isAdmin: boolean
  /** Works on pay, or may lock its lists. */
  works: boolean
  locks: boolean
}

export type SheetAction = ModeName | 'lock' | 'unlock' | 'submit'

interface Offer {
  label: string
  act: SheetAction
}

/** What can be done with a pay list: by who looks at it, how far its audit is, and whether it is locked and booked. */
export function offersFor(sheet: SalaryMainRow, { need_check }: Partial<SalaryConfig>, { userId, isAdmin, works, locks }: Viewer) {
  const [free, audited] = [Number(need_check ?? NaN) === 0, Number(need_check ?? NaN) === 1]
  const { checkStatus } = sheet
  const isLocked = isLockedSheet(sheet)
  const isBooked = sheet.balanceSl === sheet.gztSl
  const isPassed = free || (audited && checkStatus === 1)
  const isUnsubmitted = audited && (checkStatus === null || checkStatus === 3)
  const isSubmitted = audited && !isUnsubmitted

  const offers = (...entries: [label: string, act: SheetAction, isOffered: boolean][]): Offer[] =>
    entries.filter(([, , isOffered]) => isOffered).map(([label, act]) => ({ label, act }))

  return {
    left: offers(
      ['记账', 'balance', works && isPassed],
      ['发工资条', 'check', works && isBooked && isPassed],
      ['锁定', 'lock', (works || locks) && !isLocked],
      ['解锁', 'unlock', (works || locks) && isLocked && (isAdmin || Number(sheet.sdgzbUserid) === userId)],
    ),
    right: offers(
      ['做工资', 'edit', works && !isLocked && (free || isUnsubmitted)],
      ['还想修改', 'revise', works && !isLocked && isSubmitted],
      ['查看', 'look', !works || isSubmitted || (free && isLocked)],
      ['发工资条', 'check', works && !isBooked && isPassed],
      ['提交审核', 'submit', works && isUnsubmitted],
    ),
  }
}
