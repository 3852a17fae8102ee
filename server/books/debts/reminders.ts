import dayjs from 'dayjs'
import { and, asc, between, eq, gt, inArray, isNotNull, isNull, sql } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import { numberFormat } from '@/utils/formatUtil'
import { company, companyMember } from '../../db/companies'
import { shouldIncPay } from '../../db/debts'
import type { Db } from '../../db/db'
import { inYuan, openSums } from '../../db/filters'
import { user } from '../../db/session'
import { CompanyAccess, identifyMember, type Member } from '../../http/access'
import type { Services } from '../../services'
import { today } from '../../time'
import { readConfig } from '../config/documents'
import { debtScopes } from './held'
import { takeBooksTurn } from '../records/turn'
import { debtPage } from './rows'

const sides = {
  1: { days: 'notice_inc_days', notice: 'shouldInc', name: '应收账' },
  [-1]: { days: 'notice_pay_days', notice: 'shouldPay', name: '应付账' },
} as const

const mostDays = 7
const listedMost = 5

/** Open records that are due within so many days, of whose due date nobody has been reminded. */
const due = (days: number) =>
  and(
    isNull(shouldIncPay.parentId),
    gt(shouldIncPay.shouldYe, '0'),
    between(shouldIncPay.shouldRq, today(), dayjs().add(days, 'day').format('YYYY-MM-DD')),
    sql`${shouldIncPay.remindedRq} is distinct from ${shouldIncPay.shouldRq}`,
  )

/** Whom the company lets have these notices, and who wants them. */
const recipients = (db: Db, companyId: number, notice: string) =>
  db
    .select({ userId: user.userId, unionId: sql<string>`${user.wxUnionId}`, companyName: company.companyName })
    .from(companyMember)
    .innerJoin(user, eq(user.userId, companyMember.userId))
    .innerJoin(company, eq(company.companyId, companyMember.companyId))
    .where(
      and(
        eq(companyMember.companyId, companyId),
        eq(companyMember.state, 'active'),
        isNotNull(user.wxUnionId),
        sql`${companyMember.allowWxmsg}::json ->> ${notice} = '1' and ${companyMember.agreeWxmsg}::json ->> ${notice} = '1'`,
      ),
    )

/** The company's leave to have the notice is all that it takes. But who is shown only some members' records hears of no others. */
async function noticeFor(member: Member, side: IncPay, ids: number[]) {
  const { makers } = await debtScopes[side].of(member)
  const where = and(inArray(shouldIncPay.shouldIncPayId, ids), makers && inArray(shouldIncPay.createUserId, makers))
  const [{ count, ye }] = await member.tx
    .select(openSums(inYuan(shouldIncPay.shouldYe, shouldIncPay.dmMoneyRateId)))
    .from(shouldIncPay)
    .where(where)
  if (count === 0) return
  const first = await debtPage(member, where, { startLimit: 0, countLimit: listedMost }, [asc(shouldIncPay.shouldRq)])
  const lines = first.data.map(
    (debt) => `${debt.shouldRq} ${debt.partnerNameOnlyShow || debt.shouldZy} ${numberFormat(debt.shouldYe)}${debt.notdbMoneyJldw}`,
  )
  return `${count}笔${sides[side].name}即将到期，余额共${numberFormat(ye)}元：${lines.join('；')}${first.hasMore ? '等' : ''}`
}

async function remind(db: Db, services: Services, companyId: number, side: IncPay) {
  const found = await recipients(db, companyId, sides[side].notice)
  if (found.length === 0) return
  const ids = await db.transaction(async (tx) => {
    await takeBooksTurn({ tx, company: new CompanyAccess(companyId, true, []) })
    const config = await readConfig(tx, companyId, 'ccc_should_inc_pay_jsons')
    const taken = await tx
      .update(shouldIncPay)
      .set({ remindedRq: sql`${shouldIncPay.shouldRq}` })
      .where(
        and(eq(shouldIncPay.companyId, companyId), eq(shouldIncPay.shouldIncPay, side), due(Number(config[sides[side].days] || mostDays))),
      )
      .returning({ id: shouldIncPay.shouldIncPayId })
    return taken.map(({ id }) => id)
  })
  if (ids.length === 0) return
  const sent = await Promise.allSettled(
    found.map(async ({ userId, unionId, companyName }) => {
      const access = await identifyMember(db, userId, companyId)
      const notice = access && (await noticeFor({ tx: db, company: access, userId, services }, side, ids))
      if (notice) await services.weChat.notify(unionId, `${companyName}：${notice}`)
    }),
  )
  for (const result of sent) if (result.status === 'rejected') throw result.reason
}

/** Tells members what is due soon: each morning, and of each due date once, however many servers there are. To be called every hour or so. */
export function debtReminder(db: Db, services: Services) {
  let doneOn = ''
  return async function remindWhenDue() {
    if (dayjs().hour() < 9 || doneOn === today()) return
    const failures: unknown[] = []
    const groups = await db
      .selectDistinct({ companyId: shouldIncPay.companyId, side: shouldIncPay.shouldIncPay })
      .from(shouldIncPay)
      .where(due(mostDays))
    for (const { companyId, side } of groups) await remind(db, services, companyId, side).catch((error: unknown) => failures.push(error))
    doneOn = today()
    if (failures.length) throw failures[0]
  }
}
