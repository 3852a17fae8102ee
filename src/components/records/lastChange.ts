import { useCompanyStore } from '@/store/masterData/company'
import { dateMinFormat } from '@/utils/dateUtil'

/** Kinds of records differ in how they spell it. */
interface Changed {
  lastupdate_time?: string
  lastupdate_userId?: number
  lastupdateTime?: string
  lastupdateUserid?: number
}

export const lastChange = ({ lastupdate_time, lastupdateTime }: Changed) => lastupdateTime ?? lastupdate_time

export const changeTime = (record: Changed) => dateMinFormat(lastChange(record))

export const changedBy = ({ lastupdate_userId, lastupdateUserid }: Changed, form: 'userName' | '_show' = 'userName') =>
  useCompanyStore().userOf(lastupdate_userId ?? lastupdateUserid)?.[form] ?? ''

/** The last lines of a sheet. */
export const changeLines = (form?: 'userName' | '_show') => [
  { label: '最后更新时间', value: changeTime },
  { label: '最后更新人', value: (row: Changed) => changedBy(row, form), show: (row: Changed) => Boolean(changedBy(row, form)) },
]

interface Booked {
  createUserName: string
  createTime: string
  updateUserName: string
  lastupdateTime: string
}

/** The last lines of the sheet of a booked record. Who hasn't changed it later isn't named twice. */
export const bookedLines = [
  { label: '记账人', value: ({ createUserName }: Booked) => createUserName },
  { label: '记账时间', value: ({ createTime }: Booked) => dateMinFormat(createTime) },
  {
    label: '更新人',
    value: ({ updateUserName }: Booked) => updateUserName,
    show: ({ createUserName, updateUserName }: Booked) => updateUserName !== createUserName,
  },
  {
    label: '更新时间',
    value: ({ lastupdateTime }: Booked) => dateMinFormat(lastupdateTime),
    show: ({ createTime, lastupdateTime }: Booked) => dateMinFormat(lastupdateTime) !== dateMinFormat(createTime),
  },
] as const
