/*
 * Declares the work log endpoints: which rights a call needs, how its body is checked, and which
 * function of the books answers it. Bodies arrive in the handlers already parsed, so these merely
 * reshape them, as when a missing end date is filled in. Reading, commenting and liking name no
 * rights here; whether the member may see the log is left to the functions they call.
 */
import { right } from '@/utils/rightNames'
import { changeWorkLog, comment, createWorkLog, like, removeWorkLog, rightsOf, setRights } from '../books/workLogs/records'
import { workLogOf, workLogPage } from '../books/workLogs/reading'
import { post } from '../http/endpoint'
import { day, flag, id, ids, onOrOff, optionalDay, optionalId, page, pictures, rawText, safeText, text } from '../http/fields'

const workLogId = id('工作周记')

/**
 * Shared by create and update, so an update sends the whole log and not just what changed. Missing
 * pictures become an empty text.
 */
const fields = {
  beginRq: day('开始日期'),
  endRq: optionalDay('结束日期'),
  workPlan: rawText('工作计划', 5000),
  workLog: rawText('工作日志', 5000),
  isOpen: onOrOff(),
  workPics: pictures.transform((value) => value ?? ''),
}

/** Without an end it is about one day. */
const ended = <Log extends { beginRq: string; endRq?: string }>(log: Log) => ({ ...log, endRq: log.endRq ?? log.beginRq })

/**
 * One of these is enough: a member with either right can write logs, while deciding whose logs
 * somebody reads takes the second.
 */
const writing = [right.workLogs, right.allWorkLogs] as const
const managing = [right.allWorkLogs] as const
const userId = id('管理人')

export const workLogs = [
  post(
    '/api/work-log/query',
    {
      transaction: false,
      body: {
        beginRq: optionalDay('开始日期'),
        endRq: optionalDay('结束日期'),
        workPlanKey: text('计划关键字'),
        workLogKey: text('日志关键字'),
        isOpen: flag(),
        userId: optionalId('人员'),
        ...page,
      },
    },
    (member) => workLogPage(member, { ...member.body, ownPeopleOnly: member.body.isOpen }),
  ),
  post('/api/work-log/get-by-id', { body: { workLogId } }, (member) => workLogOf(member, member.body.workLogId)),

  post('/api/work-log/create', { rights: writing, body: fields }, (member) => createWorkLog(member, ended(member.body))),
  post('/api/work-log/update', { rights: writing, body: { ...fields, workLogId } }, (member) => {
    // The id says which log to change and is kept out of the values to be written.
    const { workLogId, ...log } = member.body
    // An update without an end doesn't keep the earlier one: with beginRq 2026-03-08 the log then
    // ends on 2026-03-08, too.
    return changeWorkLog(member, workLogId, ended(log))
  }),
  post('/api/work-log/remove', { rights: writing, body: { workLogId } }, (member) => removeWorkLog(member, member.body.workLogId)),

  post(
    '/api/work-log/comment-create',
    { body: { workLogId, commentText: safeText('评论').refine((value) => value !== '', '请输入评论') } },
    (member) => comment(member, member.body.workLogId, member.body.commentText),
  ),
  post('/api/work-log/praise-create', { body: { workLogId } }, (member) => like(member, member.body.workLogId)),

  post('/api/work-log/right-list-by-user-id', { rights: managing, body: { userId } }, (member) => rightsOf(member, member.body.userId)),
  post('/api/work-log/right-update-by-user-id', { rights: managing, body: { userId, rightUserIds: ids('人员') } }, (member) =>
    setRights(member, member.body.userId, member.body.rightUserIds),
  ),
  /** The app adds the member. */
  post('/api/work-log/right-list-by-self', {}, async (member) =>
    (await rightsOf(member, member.userId)).filter(({ rightUserId }) => rightUserId !== member.userId),
  ),
]
