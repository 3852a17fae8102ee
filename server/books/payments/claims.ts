import { and, eq, gt, inArray, isNull, or } from 'drizzle-orm'
import type { BaoxiaoRecord } from '@/api/claims'
import { Exact } from '@/utils/decimals'
import { ysyfyj } from '../../db/advances'
import { baoxiao } from '../../db/claims'
import { accountBalance } from '../../db/journal'
import { employee, yuanId } from '../../db/masterData'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { unread } from '../advances/entries'
import { advanceScope } from '../advances/held'
import { entryScope } from '../ledger'
import { oddCents } from '../ledger/taken'
import { needReferences } from '../masterData/references'
import { renameLinked } from '../records/linked'
import { allPictures } from '../records/pictures'
import { needUnchanged } from '../records/unchanged'
import { titled } from '../writeOffs'
import { takeAlong } from '../writeOffs/along'
import { bookPayment } from './entries'
import { holdClaimToPay, ofClaim, paidOn } from './openClaim'
import { lastLoanTime } from './recount'

/**
 * Whom of the employees the claimant is. A claim that names none is its author's. Besides there may be one of that name whom no
 * account is bound to: who imports the accounts gets a second one.
 */
export async function claimantsOf({ tx, company }: Member, claim: Pick<BaoxiaoRecord, 'employeeId' | 'employeeName' | 'createUserid'>) {
  const names = [claim.employeeName, ...claim.employeeName.split('/')]
  const found = await tx
    .select({ employeeId: employee.employeeId })
    .from(employee)
    .where(
      and(
        eq(employee.companyId, company.companyId),
        or(
          claim.employeeId ? eq(employee.employeeId, claim.employeeId) : eq(employee.userId, claim.createUserid),
          and(isNull(employee.userId), inArray(employee.employeeName, names)),
        ),
      ),
    )
    .orderBy(employee.employeeId)
  return found.map(({ employeeId }) => employeeId)
}

/** Whether one of them has borrowed money that is still open, and whether the member is shown it. */
export async function openAdvance(member: Member, employeeIds: number[]) {
  const { tx, company } = member
  const open = and(
    eq(ysyfyj.companyId, company.companyId),
    eq(ysyfyj.balanceIncPay, -1),
    inArray(ysyfyj.employeeId, employeeIds),
    gt(ysyfyj.ysyfyjYe, '0'),
  )
  const { readable } = await advanceScope.of(member)
  return { isThere: (await tx.$count(ysyfyj, open)) > 0, isShown: (await tx.$count(ysyfyj, and(readable, open))) > 0 }
}

/** The same of money that one of them was lent, if it is marked in the journal, and no advance yet. */
export async function unreadLoan(member: Member, employeeIds: number[]) {
  const { tx, company } = member
  const lent = and(
    eq(accountBalance.companyId, company.companyId),
    eq(accountBalance.balanceIncPay, -1),
    inArray(accountBalance.employeeId, employeeIds),
    unread,
  )
  const { readable } = await entryScope.of(member)
  return { isThere: (await tx.$count(accountBalance, lent)) > 0, isShown: (await tx.$count(accountBalance, and(readable, lent))) > 0 }
}

type Payment = Pick<
  typeof baoxiao.$inferInsert,
  'cnShifuSm' | 'cnShifuPics' | 'cnShifuBalanceNotneed' | 'dmPartnerId' | 'dmProjectId' | 'dmDeptId'
> & {
  cnShifuRq: string
  cnShifuJe: string
  cnYujieJe: string
  /** Left out: the one that it has. */
  baoxiaoCode?: string
}

/** `seenYujieJe`: what had been borrowed when the cashier looked at it. `along`: what goes along with another project or day. */
export async function savePayment(
  member: Member,
  baoxiaoId: number,
  { baoxiaoCode, ...payment }: Payment,
  seenYujieJe?: string,
  along: readonly string[] = [],
) {
  const { tx, userId, company } = member
  const before = await holdClaimToPay(member, baoxiaoId)
  if (seenYujieJe && Number(seenYujieJe) !== Number(before.cnYujieJe ?? 0)) refuse('该报销单的预借刚有变动，请返回后重新打开')
  needUnchanged(member, before)
  await needReferences(tx, company.companyId, [payment])
  await takeAlong(member, ofClaim(baoxiaoId), along, payment)
  await tx
    .update(baoxiao)
    .set({
      ...payment,
      ...(Number(payment.cnYujieJe) !== Number(before.cnYujieJe ?? 0) && {
        typedYujieJe: new Exact(payment.cnYujieJe).minus(before.linkedYujieJe).toFixed(2),
        typedYujieTime: lastLoanTime,
      }),
      baoxiaoCode: baoxiaoCode || before.baoxiaoCode,
      cnShifuUserid: userId,
      ...paidOn(payment.cnShifuRq),
      // With nothing it is only while borrowed money covers it. Otherwise the cashier has said that this ends it.
      isPaid: Number(payment.cnShifuJe) !== 0 || Number(payment.cnYujieJe) >= Number(before.baoxiaoJe),
      lastupdateUserId: userId,
      lastupdateTime: new Date(),
    })
    .where(eq(baoxiao.baoxiaoId, baoxiaoId))
  const { baoxiaoSm, baoxiaoRq: cancelRq } = before
  const ywTitle = titled('费用报销', baoxiaoCode || before.baoxiaoCode, baoxiaoSm)
  await renameLinked(tx, ofClaim(baoxiaoId), { ywTitle, cancelRq })
}

interface PaymentEntry {
  accountId: number
  dmBalanceKmId: number
  balanceZy: string
  /** Whose pictures go with it: those of the claim, those of the payment. */
  pictures: [claim: boolean, payment: boolean]
}

/** Books what was paid and isn't in the journal yet, on the day when it was. `seen`: what the cashier was shown of that. */
export async function bookClaimPayment(
  member: Member,
  baoxiaoId: number,
  { pictures, ...entry }: PaymentEntry,
  seen: Partial<Record<'balanceRq' | 'balanceJe', string>> = {},
) {
  const claim = await holdClaimToPay(member, baoxiaoId)
  const { cnShifuRq: balanceRq, cnShifuJe, linkedShifuJe, dmPartnerId, dmProjectId, dmDeptId, employeeId } = claim
  if (!balanceRq || !cnShifuJe || Number(cnShifuJe) === 0) return refuse('请先保存付款信息')
  const balanceJe = new Exact(cnShifuJe).minus(linkedShifuJe).toFixed(2)
  if (claim.cnShifuBalanceId && Number(balanceJe) <= oddCents) refuse('该报销单已登记实付日记账，不能重复登记')
  if ((seen.balanceRq ?? balanceRq) !== balanceRq || Number(seen.balanceJe ?? balanceJe) !== Number(balanceJe))
    refuse('该报销单的付款刚有变动，请返回后重新打开')
  const balancePics = allPictures([claim.baoxiaoPics, claim.cnShifuPics].filter((_, index) => pictures[index]))
  const named = { dmPartnerId, dmProjectId, dmDeptId, employeeId }
  await bookPayment(member, ofClaim(baoxiaoId), { ...entry, ...named, balanceRq, balanceJe, balancePics }, yuanId)
}
