import { currentYear } from '@/utils/dateUtil'

export type DateType = 'date' | 'year-month'

/** Makes the text that is kept from a date's. */
export type DateFormatter = (date: string) => string

export const earliestDate = new Date(currentYear() - 10, 0, 1)
export const latestDate = new Date(currentYear() + 10, 11, 31)
/** For fields of records: what is entered today may have been bought long ago. */
export const earliestRecord = new Date(currentYear() - 50, 0, 1)
