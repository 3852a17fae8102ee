import dayjs from 'dayjs'
import { and, asc, eq, gt, gte, inArray, isNotNull, lte, sql } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import { numberFormat } from '@/utils/formatUtil'
import { company, companyMember } from '../../db/companies'
import { debtReminder, shouldIncPay } from '../../db/debts'
import type { Db } from '../../db/db'
import { inYuan, openSums } from '../../db/filters'
import { user } from '../../db/session'
import { untilDone } from '../../db/untilDone'
import { CompanyAccess, identifyMember, type Member } from '../../http/access'
import type { Services } from '../../services'
import { today } from '../../time'
import { readConfig } from '../config/documents'
import { topmost } from './filter'
import { debtScopes } from './held'
import { takeBooksTurn } from '../records/turn'
import { debtPage } from './rows'

const sides = {
  1: { days: 'notice_inc_days', notice: 'shouldInc', name: '应收账' },
  [-1]: { days: 'notice_pay_days', notice: 'shouldPay', name: '应付账' },
} as const

const mostDays = 7
const listedMost = 5
const atOnce = 5

/** Open records whose due date is still to come. Parts of merged ones are among them: some members are shown these alone. */
const ahead = () => and(gt(shouldIncPay.shouldYe, '0'), gte(shouldIncPay.shouldRq, today()))

/** Those that are due within so many days, of whose due date nobody has been reminded. */
const due = (days: number) =>
  and(
    ahead(),
    lte(shouldIncPay.shouldRq, dayjs().add(days, 'day').format('YYYY-MM-DD')),
    sql`${shouldIncPay.remindedRq} is distinct from ${shouldIncPay.shouldRq}`,
  )

/** Whom the company lets have these notices, and who wants them. */
const recipients = (db: Db, companyId: number, notice: string) =>
  db
    .select({ userId: user.userId })
    .from(companyMember)
    .innerJoin(user, eq(user.userId, companyMember.userId))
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
  const where = and(
    inArray(shouldIncPay.shouldIncPayId, ids),
    ahead(),
    topmost(makers),
    makers && inArray(shouldIncPay.createUserId, makers),
  )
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

interface Recipient {
  companyId: number
  userId: number
  side: IncPay
}

const noteFor = (db: Db, { companyId, userId, side }: Recipient, ids: number[]) =>
  db.execute(sql`
    insert into ${debtReminder} (company_id, user_id, should_inc_pay, should_inc_pay_id)
    select ${companyId}, ${userId}, ${side}, should_inc_pay_id from ${shouldIncPay}
    where should_inc_pay_id in (select value::int from json_array_elements_text(${JSON.stringify(ids)}::json))
    on conflict do nothing`)

/** Notes whom to tell of what has come near, once for each due date. */
async function noteDue(db: Db, companyId: number, side: IncPay) {
  const found = await recipients(db, companyId, sides[side].notice)
  if (found.length === 0) return
  await db.transaction(async (tx) => {
    await takeBooksTurn({ tx, company: new CompanyAccess(companyId, true, []) })
    const config = await readConfig(tx, companyId, 'ccc_should_inc_pay_jsons')
    const taken = await tx
      .update(shouldIncPay)
      .set({ remindedRq: sql`${shouldIncPay.shouldRq}` })
      .where(
        and(eq(shouldIncPay.companyId, companyId), eq(shouldIncPay.shouldIncPay, side), due(Number(config[sides[side].days] || mostDays))),
      )
      .returning({ id: shouldIncPay.shouldIncPayId })
    const ids = taken.map(({ id }) => id)
    if (ids.length) for (const { userId } of found) await noteFor(tx, { companyId, userId, side }, ids)
  })
}

/** Whoever takes the notes tells him, and puts them back if that fails: so he hears of each once, however many servers there are. */
async function remind(db: Db, services: Services, recipient: Recipient) {
  const { companyId, userId, side } = recipient
  const taken = await db
    .delete(debtReminder)
    .where(and(eq(debtReminder.companyId, companyId), eq(debtReminder.userId, userId), eq(debtReminder.shouldIncPay, side)))
    .returning({ id: debtReminder.shouldIncPayId })
  if (taken.length === 0) return
  const ids = taken.map(({ id }) => id)
  try {
    const access = await identifyMember(db, userId, companyId)
    const notice = access && (await noticeFor({ tx: db, company: access, userId, services }, side, ids))
    if (!notice) return
    const [{ companyName }] = await db.select().from(company).where(eq(company.companyId, companyId))
    const [{ wxUnionId }] = await db.select().from(user).where(eq(user.userId, userId))
    if (wxUnionId) await services.weChat.notify(wxUnionId, `${companyName}：${notice}`)
  } catch (error) {
    await untilDone(() => noteFor(db, recipient, ids))
    throw error
  }
}

/** Tells members what is due soon: each morning, and of each due date once. Called every hour or so, it tries again whom it hasn't reached. */
export function reminderOfDebts(db: Db, services: Services) {
  let notedOn = ''
  return async function remindWhenDue() {
    if (dayjs().hour() < 9) return
    const failures: unknown[] = []
    const failed = (error: unknown) => void failures.push(error)
    if (notedOn !== today()) {
      const groups = await db
        .selectDistinct({ companyId: shouldIncPay.companyId, side: shouldIncPay.shouldIncPay })
        .from(shouldIncPay)
        .where(due(mostDays))
      for (const { companyId, side } of groups) await noteDue(db, companyId, side).catch(failed)
      if (!failures.length) notedOn = today()
    }
    const { companyId, userId, shouldIncPay: side } = debtReminder
    const waiting = await db.selectDistinct({ companyId, userId, side }).from(debtReminder)
    const remindNext = async () => {
      for (let next; (next = waiting.pop());) await remind(db, services, next).catch(failed)
    }
    await Promise.all(Array.from({ length: atOnce }, remindNext))
    if (failures.length) throw failures[0]
  }
}
