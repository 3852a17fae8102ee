import dayjs from 'dayjs'
import { and, asc, desc, eq, gte, inArray, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { SalarySmsStatus } from '@/api/salary'
import { company as companies } from '../../db/companies'
import type { Db } from '../../db/db'
import { salaryDetail, salarySms } from '../../db/salary'
import { user } from '../../db/session'
import { untilDone } from '../../db/untilDone'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import type { Services } from '../../services'
import { timeText } from '../../time'
import { needPassed, sheetScope } from './held'
import { rowsNamed, type Row } from './rows'
import { sheetShown } from './sheets'

const founderOf = (tx: Db, companyId: number) =>
  tx.select({ userId: companies.createUserId }).from(companies).where(eq(companies.companyId, companyId))

const waitsIn = (companyId: number) => and(eq(salarySms.companyId, companyId), eq(salarySms.status, '发送中'))

const other = alias(salarySms, 'other')
const standsStill = sql`not exists (select 1 from ${salarySms} as ${other}
  where ${and(eq(other.companyId, salarySms.companyId), eq(other.sendNo, salarySms.sendNo))} and ${other.changeTime} > now() - interval '1 minute')`

/** Where nothing of a send has changed for a minute, its server is gone: what it hasn't sent can be sent again. */
async function giveUpLost(tx: Db, companyId: number) {
  const lost = and(waitsIn(companyId), standsStill)
  if (!(await tx.$count(salarySms, lost))) return
  // A server that goes on after all has changed the one that it sends next, or finds it given up.
  await tx.select().from(salarySms).where(waitsIn(companyId)).orderBy(asc(salarySms.smsId)).for('update')
  await tx.update(salarySms).set({ status: '发送失败' }).where(lost)
}

/** How many messages may still go out this month, from all companies of this one's founder together. */
export async function smsLeft({ tx, company, services }: Pick<Member, 'tx' | 'company' | 'services'>) {
  await giveUpLost(tx, company.companyId)
  const together = tx
    .select({ companyId: companies.companyId })
    .from(companies)
    .where(inArray(companies.createUserId, founderOf(tx, company.companyId)))
  const sent = await tx.$count(
    salarySms,
    and(
      inArray(salarySms.companyId, together),
      gte(salarySms.createTime, dayjs().startOf('month').toDate()),
      inArray(salarySms.status, ['发送中', '已发送']),
    ),
  )
  return Math.max(0, services.settings.paySlipsPerMonth - sent)
}

const textOf = (from: string, name: string, month: string, pay: string, note: string) =>
  `【${from}】${name}，${month}实发工资${pay}元。${note}`

async function senderName({ tx, company: { companyId } }: Member) {
  const [found] = await tx.select().from(companies).where(eq(companies.companyId, companyId))
  return found.companyAlias || found.companyName
}

export async function preview(member: Member, salaryMainId: number, rowId: number) {
  const sheet = await sheetScope.find(member, salaryMainId)
  const [row] = await rowsNamed(member.tx, sheet, [rowId])
  return {
    smsTemplate: textOf('公司简称', '姓名', '月份', '金额', '工资条说明'),
    smsDemo: textOf(await senderName(member), row.employeeName, row.month, row.sfgzJe, sheet.ffgztBzu),
    salaryMain: await sheetShown(member, salaryMainId),
  }
}

export interface Message {
  smsId: number
  row: Row
  text: string
}

/**
 * Notes the messages as being sent, unless there are more than may still go out. Who has no number gets none. Left out, and named, is
 * whose message is on its way, or went out after the sender had read the list: `seen` has the times that it showed, row by row.
 */
export async function prepareStatements(member: Member, salaryMainId: number, rowIds: number[], seen?: string[]) {
  const { tx, company, userId } = member
  const { companyId } = company
  const sheet = await sheetScope.hold(member, salaryMainId)
  await needPassed(member, sheet)
  // Nobody else uses up what is left.
  await tx
    .select()
    .from(user)
    .where(inArray(user.userId, founderOf(tx, companyId)))
    .for('no key update')
  const left = await smsLeft(member)
  // In this order: what arrives in between shows in its row.
  const waiting = await tx.select({ rowId: salarySms.salaryDetailId }).from(salarySms).where(waitsIn(companyId))
  const named = await rowsNamed(tx, sheet, rowIds)
  const hasOne = ({ salaryDetailId, smsTime }: Row) =>
    waiting.some(({ rowId }) => rowId === salaryDetailId) || (seen && smsTime && seen[rowIds.indexOf(salaryDetailId)] !== timeText(smsTime))
  const rows = named.filter((row) => !hasOne(row))
  if (rows.length === 0) refuse('所选的工资条已发出或正在发送，请刷新后查看')
  if (rows.filter(({ smsMobile }) => smsMobile).length > left) refuse(`余额不足!本月还可以发送${left}条。`)

  const [{ sendNo }] = await tx
    .select({ sendNo: sql<number>`coalesce(max(${salarySms.sendNo}), 0) + 1` })
    .from(salarySms)
    .where(eq(salarySms.companyId, companyId))
  // What the sender has on its way he is told of together with these.
  await tx
    .update(salarySms)
    .set({ sendNo })
    .where(and(waitsIn(companyId), eq(salarySms.userId, userId)))
  const noted = await tx
    .insert(salarySms)
    .values(
      rows.map(({ salaryDetailId, employeeName, smsMobile }) => ({
        companyId,
        userId,
        sendNo,
        salaryDetailId,
        employeeName,
        smsMobile,
        status: smsMobile ? ('发送中' as const) : ('无手机号' as const),
      })),
    )
    .returning({ smsId: salarySms.smsId })
  const from = await senderName(member)
  const messages = rows
    .map((row, index) => ({ row, smsId: noted[index].smsId, text: textOf(from, row.employeeName, row.month, row.sfgzJe, sheet.ffgztBzu) }))
    .filter(({ row }) => row.smsMobile)
  const leftOut = named
    .filter(hasOne)
    .map(({ salaryDetailId, employeeName, smsTime }) => ({ salaryDetailId, employeeName, smsTime: timeText(smsTime) }))
  return { messages, leftOut }
}

const atOnce = 5

/** Gives them to the gateway, each once. What it doesn't take costs nothing, and its row doesn't count as sent. */
export async function sendStatements(db: Db, { sms }: Pick<Services, 'sms'>, messages: Message[]) {
  const waiting = [...messages]
  const sendNext = async (): Promise<void> => {
    const message = waiting.shift()
    if (!message) return
    const { smsId, row, text } = message
    const [isWanted] = await untilDone(() =>
      db
        .update(salarySms)
        .set({ changeTime: sql`now()` })
        .where(and(eq(salarySms.smsId, smsId), eq(salarySms.status, '发送中')))
        .returning({ smsId: salarySms.smsId }),
    )
    if (!isWanted) return sendNext()
    const isSent = await sms.send(row.smsMobile, text).then(
      () => true,
      () => false,
    )
    const note = async (tx: Db) => {
      await tx
        .update(salarySms)
        .set({ status: isSent ? '已发送' : '发送失败', changeTime: sql`now()` })
        .where(eq(salarySms.smsId, smsId))
      // Who gets another amount by now hasn't been told of it.
      const isTold = and(eq(salaryDetail.salaryDetailId, row.salaryDetailId), eq(salaryDetail.sfgzJe, row.sfgzJe))
      if (isSent) await tx.update(salaryDetail).set({ smsTime: new Date() }).where(isTold)
    }
    await untilDone(() => db.transaction(note))
    return sendNext()
  }
  await Promise.all(Array.from({ length: atOnce }, sendNext))
}

/** What became of the messages that the user has sent last. */
export async function lastStatements({ tx, company, userId }: Member): Promise<SalarySmsStatus[]> {
  await giveUpLost(tx, company.companyId)
  const own = and(eq(salarySms.companyId, company.companyId), eq(salarySms.userId, userId))
  const [last] = await tx.select({ sendNo: salarySms.sendNo }).from(salarySms).where(own).orderBy(desc(salarySms.sendNo)).limit(1)
  if (!last) return []
  const { salaryDetailId, employeeName, smsMobile, status } = salarySms
  const found = await tx
    .select({ salaryDetailId, employeeName, smsMobile, status, smsTime: salaryDetail.smsTime })
    .from(salarySms)
    .leftJoin(salaryDetail, eq(salaryDetail.salaryDetailId, salaryDetailId))
    .where(and(own, eq(salarySms.sendNo, last.sendNo)))
    .orderBy(asc(salarySms.smsId))
  return found.map((message) => ({ ...message, smsTime: timeText(message.smsTime) }))
}
