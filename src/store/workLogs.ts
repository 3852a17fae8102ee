import { defineStore } from 'pinia'
import type { Page } from '@/api/kit'
import { getRightBySelf, getWorkLogById, queryWorkLog, type WorkLog, type WorkLogComment } from '@/api/workLogs'
import { currentRecord } from './kit/currentRecord'
import { pagedList } from './kit/pagedList'
import { useCompanyStore } from './masterData/company'
import { companyId, useUserStore } from './session/user'

/** Stands for all whose logs the user may read. */
export const everybody = '0'

/** What logs can be asked for. What is empty asks for nothing. */
const workLogQuery = () => ({
  beginRq: '',
  endRq: '',
  userId: '',
  /** "1": of everybody's, without what is public of members whose logs the user may not read otherwise. */
  isOpen: '',
  workPlanKey: '',
  workLogKey: '',
})
export type WorkLogsAsked = ReturnType<typeof workLogQuery>

const linesOf = (text: string) => (text ? text.split('\n') : [])

/** A log with what was said to it. */
function feedRow(log: WorkLog, said: readonly WorkLogComment[]) {
  const { getUserNameShow, userOf } = useCompanyStore()
  const me = useUserStore().userInfo.userId
  const entries = said.map((entry) => ({ ...entry, userName: getUserNameShow(entry.userId) }))
  const likes = entries.filter(({ isPraise }) => isPraise === 1)
  return {
    ...log,
    userName: (log.userId === me ? userOf(log.userId)?.userName : getUserNameShow(log.userId)) ?? '',
    createUserName: getUserNameShow(log.createUserid),
    updateUserName: getUserNameShow(log.lastupdateUserid),
    plan: linesOf(log.workPlan),
    done: linesOf(log.workLog),
    likes,
    comments: entries.filter(({ commentText }) => commentText !== ''),
    isMyPraise: likes.some(({ userId }) => userId === me),
  }
}
export type WorkLogRow = ReturnType<typeof feedRow>

async function withUsers<T>(answer: Promise<T>): Promise<T> {
  const [result] = await Promise.all([answer, useCompanyStore().need('dmUsers')])
  return result
}

/** Somebody whose logs can be asked for. */
interface Person {
  _key: string
  _label: string
  _search: string
}

/** The logs that the user may read. */
export const useWorkLogStore = defineStore('workLog', {
  state: () => ({
    queryParams: workLogQuery(),
    queryData: pagedList(async (page: Page, { userId, ...query }: WorkLogsAsked) => {
      const isAll = userId === everybody
      const asked = {
        ...query,
        ...page,
        companyId: companyId(),
        isOpen: query.isOpen ? (1 as const) : isAll ? ('0' as const) : ('' as const),
      }
      const answer = await withUsers(queryWorkLog(isAll || !userId ? asked : { ...asked, userId }))
      const { workLogData, WorkLogCommentMap } = answer.data
      const data = workLogData.data.map((log) => feedRow(log, WorkLogCommentMap[log.worklogId] ?? []))
      return { ...answer, data: { ...workLogData, data } }
    }),
    detailData: currentRecord(async (workLogId: number) => (await withUsers(getWorkLogById({ companyId: companyId(), workLogId }))).data),
    /** Whom the logs can be asked of: everybody, the user, and those whose logs he may read. */
    selfRightData: [] as Person[],
    /** What was typed or said last stands there for the next log. */
    comment: { commentText: '' },
  }),

  actions: {
    async selfRightDataLoad() {
      const { data } = await withUsers(getRightBySelf({ companyId: companyId() }))
      const { dmUsers } = useCompanyStore()
      const people = [useUserStore().userInfo.userId, ...data.map(({ rightUserId }) => rightUserId)].flatMap(
        (id) => dmUsers.get(id ?? 0) ?? [],
      )
      this.selfRightData = [{ _key: everybody, _label: '全部人员', _search: '全部人员,qbry' }, ...people]
    },
    outdate() {
      this.queryData.clear()
      this.detailData.clear()
      this.comment.commentText = ''
    },
  },
})
