/*
 * Plants a few weeks of work logs with their likes and comments, and the rights to see them. Dates
 * are counted back from the present week, so the logs look recent whenever they are planted. Names
 * are turned into user ids by idOf, so each has to be one that it knows.
 */
import dayjs from 'dayjs'
import { sql } from 'drizzle-orm'
import { timeZone } from '../../time'
import type { Db } from '../db'
import { workLog, workLogComment, workLogRight } from '../workLogs'
import { idOf, me } from './members'

/** What the staff plan and do from week to week, and what others say to it. */

interface Log {
  by: string
  /** 0: this week. */
  weeksAgo: number
  plan: string[]
  /**
   * Left out, the log is a mere plan, and is dated to the start of its week.
   */
  done?: string[]
  isClosed?: boolean
  likes?: string[]
  said?: [by: string, text: string][]
}

const logs: Log[] = [
  {
    by: '何大川',
    weeksAgo: 4,
    plan: ['仓库货架改造收尾', '盘点纸品区'],
    done: ['12套货架全部装好', '纸品区盘点完成，少两箱手提袋，已补登'],
    likes: [me, '沈知夏'],
    said: [['沈知夏', '手提袋的差额请附上盘点表']],
  },
  {
    by: '周景行',
    weeksAgo: 3,
    plan: ['海外礼品展报名', '整理样品清单'],
    done: ['展位已定，押金已付', '样品共46件，周五寄出'],
    likes: [me],
  },
  { by: '许清和', weeksAgo: 2, plan: ['上月对账', '催收三笔应收'], done: ['对账完成，无差异'], isClosed: true },
  {
    by: '苏念一',
    weeksAgo: 2,
    plan: ['会员日备货', '城南店冷柜选型'],
    done: ['会员日赠品到货300件', '冷柜询价两家，本周提交申请'],
    likes: ['周景行'],
  },
  {
    by: me,
    weeksAgo: 1,
    plan: ['审核上月工资表', '与房东谈续租', '更新客户等级'],
    done: ['工资表已核对', '续租按原价再签一年'],
    likes: ['沈知夏', '白露'],
    said: [['许清和', '续租合同收到后请交财务一份'], [me, '好，周三送过去']], // prettier-ignore
  },
  { by: '叶远航', weeksAgo: 1, plan: ['拜访两家幼儿园'], done: ['两家都要了美术用品清单'] },
  { by: me, weeksAgo: 0, plan: ['年度预算初稿', '面试仓库管理员'] },
  { by: '何大川', weeksAgo: 0, plan: ['新货架贴标签', '清理退货区'], isClosed: true },
]

export async function plantWorkLogs(tx: Db, companyId: number) {
  // Days since Monday: Sunday is 0 in dayjs and gives 6, Monday gives 0, Wednesday gives 2.
  const monday = dayjs().subtract((dayjs().day() + 6) % 7, 'day')
  // An hour of that day in the books' time zone, but never later than now: on a Tuesday, a comment
  // due on Sunday of this week would otherwise lie in the future.
  const noted = (day: dayjs.Dayjs, hours = 17) =>
    sql`least(now(), (${day.format('YYYY-MM-DD')}::date + make_interval(hours => ${hours}::int)) at time zone ${timeZone})`
  for (const { by, weeksAgo, plan, done = [], isClosed, likes = [], said = [] } of logs) {
    const begin = monday.subtract(weeksAgo, 'week')
    const end = begin.add(6, 'day')
    // A log with results is written on Friday at 17:00, a mere plan on Monday at 9:00.
    const written = noted(done.length ? begin.add(4, 'day') : begin, done.length ? 17 : 9)
    const [{ workLogId }] = await tx
      .insert(workLog)
      .values({
        companyId,
        beginRq: begin.format('YYYY-MM-DD'),
        endRq: end.format('YYYY-MM-DD'),
        isOpen: isClosed ? 0 : 1,
        workPlan: plan.join('\n'),
        workLog: done.join('\n'),
        createUserId: idOf(by),
        lastupdateUserId: idOf(by),
        createTime: written,
        lastupdateTime: written,
      })
      .returning({ workLogId: workLog.workLogId })
    const entries = [
      ...likes.map((name) => ({ userId: idOf(name), commentText: '', isPraise: 1 })),
      ...said.map(([name, commentText]) => ({ userId: idOf(name), commentText, isPraise: 0 })),
    ]
    // Drizzle refuses an insert without rows, and some logs have neither likes nor comments.
    if (entries.length) await tx.insert(workLogComment).values(entries.map((entry) => ({ ...entry, workLogId, createTime: noted(end) })))
  }
  const rights = [
    [me, '许清和'],
    [me, '何大川'],
    ['沈知夏', '许清和'],
  ]
  // The order within a pair matters: the first name becomes userId, the second rightUserId.
  await tx.insert(workLogRight).values(rights.map(([name, other]) => ({ companyId, userId: idOf(name), rightUserId: idOf(other) })))
}
