/*
 * Holds what lists of approvals have in common: the condition on days, the query made of a date
 * range, and the look of a row.
 */
import type { ApprovalsAsked } from '@/store/claims/query'
import type { ItemField } from '@/components/lists/listConfig'
import type { ApprovalItem } from '@/store/claims/rows'
import { days } from '@/components/lists/conditions'
import type { DateRange } from '@/utils/dateUtil'
import { dateMinFormat } from '@/utils/formatUtil'

export const ofDays = [days<ApprovalsAsked>(['begRq', 'endRq'], '审批日期')]

/**
 * Gives the range under begRq and endRq, the same keys that ofDays edits.
 */
export const asked = ({ startDate, endDate }: DateRange): ApprovalsAsked => ({ begRq: startDate, endRq: endDate })

/** A button is all that a row has to tap. */
export const look = {
  // Asks for nothing but preOperTime, so rows of different types can share this look.
  titleField: ({ preOperTime }: { preOperTime: string | null }) => dateMinFormat(preOperTime),
  listColon: '：',
  showArrow: false,
}

export const matter: ItemField<ApprovalItem> = { label: '审批事项', value: 'ywTitle', valueClass: 'matter' }
