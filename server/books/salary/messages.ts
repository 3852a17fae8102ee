import dayjs from 'dayjs'
import { and, asc, desc, eq, gte, inArray, sql } from 'drizzle-orm'
import type { SalarySmsStatus } from '@/api/salary'
import { company as companies } from '../../db/companies'
import type { Db } from '../../db/db'
import { salaryDetail, salarySms } from '../../db/salary'
import { user } from '../../db/session'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import type { Services } from '../../services'
import { needPassed, sheetScope } from './held'
import { rowsNamed, type Row } from './rows'
import { sheetShown } from './sheets'

const founderOf = (tx: Db, companyId: number) =>
  tx.select({ userId: companies.createUserId }).from(companies).where(eq(companies.companyId, companyId))

/** How many messages may still go out this month, from all companies of this one's founder together. */
export async function smsLeft({ tx, company, services }: Pick<Member, 'tx' | 'company' | 'services'>) {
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

interface Message {
  smsId: number
  row: Row
  text: string
}

/** Notes the messages as being sent, unless there are more than may still go out. Who has no number gets none. */
export async function prepareStatements(member: Member, salaryMainId: number, rowIds: number[]): Promise<Message[]> {
  const { tx, company, userId } = member
  const { companyId } = company
  const sheet = await sheetScope.hold(member, salaryMainId)
  await needPassed(member, sheet)
  const rows = await rowsNamed(tx, sheet, rowIds)
  // Nobody else uses up what is left.
  await tx
    .select()
    .from(user)
    .where(inArray(user.userId, founderOf(tx, companyId)))
    .for('no key update')
  const left = await smsLeft(member)
  if (rows.filter(({ smsMobile }) => smsMobile).length > left) refuse(`余额不足!本月还可以发送${left}条。`)

  const [{ sendNo }] = await tx
    .select({ sendNo: sql<number>`coalesce(max(${salarySms.sendNo}), 0) + 1` })
    .from(salarySms)
    .where(eq(salarySms.companyId, companyId))
  const noted = await tx
    .insert(salarySms)
    .values(
      rows.map(({ employeeName, smsMobile }) => ({
        companyId,
        userId,
        sendNo,
        employeeName,
        smsMobile,
        status: smsMobile ? ('发送中' as const) : ('无手机号' as const),
      })),
    )
    .returning({ smsId: salarySms.smsId })
  const from = await senderName(member)
  return rows
    .map((row, index) => ({ row, smsId: noted[index].smsId, text: textOf(from, row.employeeName, row.month, row.sfgzJe, sheet.ffgztBzu) }))
    .filter(({ row }) => row.smsMobile)
}

const atOnce = 5

/** Gives them to the gateway, each once. What it doesn't take costs nothing, and its row doesn't count as sent. */
export async function sendStatements(db: Db, { sms }: Pick<Services, 'sms'>, messages: Message[]) {
  const waiting = [...messages]
  const sendNext = async (): Promise<void> => {
    const message = waiting.shift()
    if (!message) return
    const { smsId, row, text } = message
    const isSent = await sms.send(row.smsMobile, text).then(
      () => true,
      () => false,
    )
    await db.transaction(async (tx) => {
      await tx
        .update(salarySms)
        .set({ status: isSent ? '已发送' : '发送失败' })
        .where(eq(salarySms.smsId, smsId))
      if (isSent) await tx.update(salaryDetail).set({ smsTime: new Date() }).where(eq(salaryDetail.salaryDetailId, row.salaryDetailId))
    })
    return sendNext()
  }
  await Promise.all(Array.from({ length: atOnce }, sendNext))
}

/** What became of the messages that the user has sent last. */
export async function lastStatements({ tx, company, userId }: Member): Promise<SalarySmsStatus[]> {
  const own = and(eq(salarySms.companyId, company.companyId), eq(salarySms.userId, userId))
  const [last] = await tx.select({ sendNo: salarySms.sendNo }).from(salarySms).where(own).orderBy(desc(salarySms.sendNo)).limit(1)
  if (!last) return []
  return tx
    .select({ employeeName: salarySms.employeeName, smsMobile: salarySms.smsMobile, status: salarySms.status })
    .from(salarySms)
    .where(and(own, eq(salarySms.sendNo, last.sendNo)))
    .orderBy(asc(salarySms.smsId))
}
