import { useCompanyStore } from '@/store/masterData/company'
import { dateMinFormat } from '@/utils/dateUtil'

/** Kinds of records differ in how they spell it. */
export interface Changed {
  lastupdate_time?: string
  lastupdate_userId?: number
  lastupdateTime?: string
  lastupdateUserid?: number
}

export const changeTime = ({ lastupdate_time, lastupdateTime }: Changed) => dateMinFormat(lastupdate_time ?? lastupdateTime)

/** Empty for somebody who is not of the company any more. */
export const changedBy = ({ lastupdate_userId, lastupdateUserid }: Changed, form: 'userName' | '_show' = 'userName') =>
  useCompanyStore().dmUsers.get(lastupdate_userId ?? lastupdateUserid ?? 0)?.[form] ?? ''

/** The last lines of a sheet. */
export const changeLines = (form?: 'userName' | '_show') => [
  { label: '最后更新时间', value: changeTime },
  { label: '最后更新人', value: (row: Changed) => changedBy(row, form), show: (row: Changed) => Boolean(changedBy(row, form)) },
]
