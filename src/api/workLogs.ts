import { defineApi, post, type InCompany, type Page, type PagedResult, type Typed } from './kit'

/** What a member has planned and done, as a rule in a week. */
export interface WorkLog {
  worklogId: number
  companyId: number
  userId: number
  beginDateStr: string
  endDateStr: string
  workPlan: string
  workLog: string
  /** 1: every colleague may read it. */
  isOpen: 0 | 1
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  workPics: string
  createUserid: number
  lastupdateUserid: number
  lastupdateTime: string
}

/** A like, a comment, or both. */
export interface WorkLogComment {
  userId: number
  commentText: string
  isPraise: 0 | 1
}

/** Somebody whose logs a member may read. */
export interface WorkLogRight {
  rightUserId: number
}

type OneLog = InCompany & { workLogId: Typed }

interface WorkLogFields {
  beginRq: string
  endRq: string
  workPlan: string
  workLog: string
  isOpen: 0 | 1
  workPics: string
}

interface WorkLogQuery {
  beginRq?: string
  endRq?: string
  workPlanKey?: string
  workLogKey?: string
  /** 1: without what is public of members whose logs the user may not read otherwise. */
  isOpen: '' | '0' | 1
  userId?: Typed
}

export const {
  queryWorkLog,
  createWorkLog,
  getWorkLogById,
  updateWorkLog,
  removeWorkLog,
  createWorkLogComment,
  praiseWorkLogComment,
  getRightByUserId,
  updateRightByUserId,
  getRightBySelf,
} = defineApi({
  queryWorkLog: post<
    InCompany & Page & WorkLogQuery,
    { workLogData: PagedResult<WorkLog>; WorkLogCommentMap: Record<string, WorkLogComment[]> }
  >()('/api/work-log/query'),
  createWorkLog: post<InCompany & WorkLogFields & { requestKey?: string }, { worklogId: number }>()('/api/work-log/create'),
  getWorkLogById: post<OneLog, WorkLog>()('/api/work-log/get-by-id'),
  updateWorkLog: post<OneLog & WorkLogFields, undefined>()('/api/work-log/update'),
  removeWorkLog: post<OneLog, undefined>()('/api/work-log/remove'),
  createWorkLogComment: post<OneLog & { commentText: string; requestKey?: string }, undefined>()('/api/work-log/comment-create'),
  praiseWorkLogComment: post<OneLog, undefined>()('/api/work-log/praise-create'),
  getRightByUserId: post<InCompany & { userId: Typed }, WorkLogRight[]>()('/api/work-log/right-list-by-user-id'),
  /** All whose logs this member may read from now on. */
  updateRightByUserId: post<InCompany & { userId: Typed; rightUserIds: number[] }, undefined>()('/api/work-log/right-update-by-user-id'),
  getRightBySelf: post<InCompany, WorkLogRight[]>()('/api/work-log/right-list-by-self'),
})
