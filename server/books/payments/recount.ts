import { and, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type { ApprovedType } from '@/api/approvals'
import { ysyfyjCancel } from '../../db/advances'
import { apply } from '../../db/applications'
import { baoxiao } from '../../db/claims'
import { accountBalance, accountBalanceDetail, accountBalanceProject, balanceLink } from '../../db/journal'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { timeZone } from '../../time'
import type { Follow } from '../ledger'
import { Exact, total } from '@/utils/decimals'
import { countEntries, mostOf, oddCents, resize, shrink, worthTo } from '../ledger/taken'

/** What claims and applications keep of the entries and advances that pay them. */

type InCompany = Pick<Member, 'tx' | 'company'>

/** The latest first. */
const inOrder = sql`order by ${balanceLink.createTime} desc, ${balanceLink.balanceId} desc`

const linkedEntries = (ywType: ApprovedType, id: PgColumn, purpose?: string) => sql`from ${balanceLink}
  join ${accountBalance} on ${eq(accountBalance.balanceId, balanceLink.balanceId)}
  where ${and(eq(balanceLink.ywType, ywType), eq(balanceLink.ywId, id), purpose ? eq(balanceLink.purpose, purpose) : undefined)}`

const spent = sql`-${accountBalance.balanceIncPay} * ${balanceLink.je}`

/** What the claimant had borrowed, and what of it came back, since it was linked to the claim. */
const loans = sql`(
  select ${spent} as je, ${balanceLink.createTime} as linked_time ${linkedEntries('BAOXIAO', baoxiao.baoxiaoId, '预借')}
  union all select ${ysyfyjCancel.claimJe}, ${ysyfyjCancel.createTime} from ${ysyfyjCancel}
  where ${and(eq(ysyfyjCancel.ywType, 'BAOXIAO'), eq(ysyfyjCancel.ywId, baoxiao.baoxiaoId))}) as loan`

/** In a change of claims: when the last of them was linked. */
export const lastLoanTime = sql`(select max(linked_time) from ${loans})`

/** More may have been given back than was lent: that is no part of the claim. */
const lent = (which = sql`true`) => sql`greatest(coalesce(sum(je) filter (where ${which}), 0), 0)`
const isSinceTyped = sql`(linked_time <= ${baoxiao.typedYujieTime}) is not true`

/** What was typed beside the linked amounts, if it was less, was taken off what had been lent until then, and is no more than that. */
const typedBeside = sql`case when typed_yujie_je < 0 then greatest(typed_yujie_je, least(lent_since - lent, 0)) else greatest(typed_yujie_je - lent_since, 0) end`

/**
 * What was typed beside the linked amounts stays, as far as nothing that was linked later covers it. Before the payment no amount is
 * shown as 0. `changed`: the entries are worth something else now, and so is a payment that said what they did, give or take the cents
 * of another currency. With less than before, a claim that isn't covered is no longer paid.
 */
async function recountClaims({ tx, company }: InCompany, which: SQL, changed = false) {
  await tx.execute(sql`
    update baoxiao set
      cn_shifu_balance_id = counted.paid_by,
      linked_shifu_je = counted.paid,
      cn_shifu_je = counted.shifu,
      linked_yujie_je = counted.lent,
      cn_yujie_je = counted.yujie,
      is_paid = cn_shifu_userid is not null and (coalesce(counted.yujie, 0) >= baoxiao_je or counted.shifu <> 0
        and counted.shifu + coalesce(counted.yujie, 0) + ${oddCents} >= least(baoxiao_je, case when is_paid then cn_shifu_je + coalesce(cn_yujie_je, 0) end))
    from (
      select ${baoxiao.baoxiaoId} as id, lent, paid, paid_by,
        case when ${changed} and paid_by is not null and abs(cn_shifu_je - linked_shifu_je) <= ${oddCents} then paid else cn_shifu_je end as shifu,
        nullif(greatest(lent + ${typedBeside}, 0), case when cn_shifu_userid is null then 0 end) as yujie
      from ${baoxiao}, lateral (
        select ${lent()} as lent, ${lent(isSinceTyped)} as lent_since from ${loans}
      ) as borrowed, lateral (
        select coalesce((select sum(${spent}) ${linkedEntries('BAOXIAO', baoxiao.baoxiaoId, '实付')}), 0) as paid,
          (select ${balanceLink.balanceId} ${linkedEntries('BAOXIAO', baoxiao.baoxiaoId, '实付')} ${inOrder} limit 1) as paid_by
      ) as booked where ${and(which, eq(baoxiao.companyId, company.companyId))}
    ) as counted
    where baoxiao_id = counted.id`)
}

const ofLinked = (value: PgColumn) => sql`(select ${value} from ${apply} where ${eq(apply.applyId, balanceLink.ywId)})`

/** Of an entry that several projects share, the part of the application's project. */
const partOfProject = sql`coalesce(
  (select sum(${accountBalanceProject.balanceProjectJe}) from ${accountBalanceProject}
    where ${and(eq(accountBalanceProject.balanceId, accountBalance.balanceId), eq(accountBalanceProject.dmProjectId, ofLinked(apply.dmProjectId)))}),
  (select sum(${accountBalanceDetail.balanceJe}) from ${accountBalanceDetail}
    where ${and(eq(accountBalanceDetail.balanceId, accountBalance.balanceId), eq(accountBalanceDetail.dmProjectId, ofLinked(apply.dmProjectId)))}),
  ${accountBalance.balanceJe})`

const paid = (amount: PgColumn) =>
  sql`coalesce((select sum(-${accountBalance.balanceIncPay} * ${amount}) ${linkedEntries('APPLY_M', apply.applyId)}), 0)`

/** In a query of applications: what is still to be paid, in their currency. */
export const openOfApplication = sql`greatest(${apply.applyJe} - ${paid(balanceLink.recordJe)}, 0)`

/** The same of claims, as the cashier has saved it. */
export const openOfClaim = sql`greatest(${baoxiao.baoxiaoJe} - coalesce(${baoxiao.cnShifuJe}, 0) - coalesce(${baoxiao.cnYujieJe}, 0), 0)`

const isPaidInFull = sql`${openOfApplication} <= ${oddCents}`

/** An application is paid by its entries alone. The latest one says when, and by whom. One that was said to be paid stays so until it has less. */
async function recountApplications({ tx, company }: InCompany, applyIds: number[]) {
  await countEntries(tx, { ywType: 'APPLY_M', ywIds: applyIds, currency: ofLinked(apply.dmMoneyRateId), part: partOfProject })
  const zone = sql`at time zone ${timeZone}`
  await tx.execute(sql`
    update apply set cn_shifu_balance_id = counted.balance_id, cn_shifu_userid = counted.payer, cn_shifu_time = counted.paid_at,
      cn_shifu_sm = coalesce(counted.zy, ''), cn_shifu_je = counted.je,
      is_paid = coalesce(counted.je > 0 and (${isPaidInFull} or is_paid and counted.je + ${oddCents} >= cn_shifu_je), false)
    from (
      select ${apply.applyId} as id, latest.*, case when latest.balance_id is not null then ${paid(balanceLink.je)} end as je
      from ${apply} left join lateral (
        select ${balanceLink.balanceId} as balance_id, ${balanceLink.createUserId} as payer, ${accountBalance.balanceZy} as zy,
          (${accountBalance.balanceRq} + (${balanceLink.createTime} ${zone})::time) ${zone} as paid_at
        ${linkedEntries('APPLY_M', apply.applyId)} ${inOrder} limit 1
      ) as latest on true
      where ${and(inArray(apply.applyId, applyIds), eq(apply.companyId, company.companyId))}
    ) as counted
    where apply_id = counted.id`)
}

/** The cashier has said whether the rest of an application is still to be paid. */
export const endApplication = ({ tx }: InCompany, applyId: number, isEnd: boolean) =>
  tx
    .update(apply)
    .set({ isPaid: sql`${apply.cnShifuJe} > 0 and (${isEnd} or ${isPaidInFull})` })
    .where(eq(apply.applyId, applyId))

/** What came back counts as a whole. */
async function cameBack(tx: InCompany['tx'], balanceId: number) {
  const [{ balanceIncPay }] = await tx.select().from(accountBalance).where(eq(accountBalance.balanceId, balanceId))
  return balanceIncPay === 1
}

async function coverOf({ tx }: InCompany, which: SQL) {
  const [{ baoxiaoCode, baoxiaoJe, linkedYujieJe, linkedShifuJe }] = await tx.select().from(baoxiao).where(which)
  return { baoxiaoCode, baoxiaoJe, covered: total([linkedYujieJe, linkedShifuJe]) }
}

type Cover = Awaited<ReturnType<typeof coverOf>>

/** By how much more a claim is covered than was claimed, if it wasn't before. */
const excess = (before: Cover, { baoxiaoJe, covered }: Cover) => covered.minus(Exact.max(baoxiaoJe, before.covered))

/** Others may have paid what came back, so that it can't just go. */
function needFit(before: Cover, after: Cover) {
  const more = excess(before, after)
  if (more.gt(0)) refuse(`报销单${after.baoxiaoCode}会多付${more.toFixed(2)}元，请先移出其他付款记录`)
}

/** After a payment was booked, which may be more than was claimed if the cashier says so. */
export const recountBooked: Record<ApprovedType, (member: InCompany, ywId: number) => Promise<void>> = {
  BAOXIAO: (member, baoxiaoId) => recountClaims(member, eq(baoxiao.baoxiaoId, baoxiaoId)),
  APPLY_M: (member, applyId) => recountApplications(member, [applyId]),
}

/** To be called after every other change of what pays a record. */
export const recountPayment: typeof recountBooked = {
  ...recountBooked,
  async BAOXIAO(member, baoxiaoId) {
    const which = eq(baoxiao.baoxiaoId, baoxiaoId)
    const before = await coverOf(member, which)
    await recountClaims(member, which)
    needFit(before, await coverOf(member, which))
  },
}

export const followClaim: Follow = async (member, baoxiaoId, resized) => {
  const { tx } = member
  const which = eq(baoxiao.baoxiaoId, baoxiaoId)
  const before = await coverOf(member, which)
  const takeWhole = resized && (await cameBack(tx, resized.balanceId))
  if (takeWhole && resized.isTurned) await resize(tx, resized.balanceId, resized, await mostOf(tx, resized.balanceId, resized))
  await recountClaims(member, which, true)
  const more = excess(before, await coverOf(member, which))
  if (resized && !takeWhole && more.gt(0)) {
    // A claim takes no more of an entry than was claimed.
    await shrink(tx, resized.balanceId, resized, Exact.max((await worthTo(tx, resized.balanceId, resized)).minus(more), 0))
    await recountClaims(member, which, true)
  }
  needFit(before, await coverOf(member, which))
}

/** Payments are counted again when the account that they came from has got another currency. */
export async function recountFrom(member: InCompany, accountId: number) {
  const paidFrom = (ywType: ApprovedType) =>
    member.tx
      .select({ id: balanceLink.ywId })
      .from(balanceLink)
      .innerJoin(accountBalance, eq(accountBalance.balanceId, balanceLink.balanceId))
      .where(and(eq(balanceLink.ywType, ywType), eq(accountBalance.accountId, accountId)))
  await recountClaims(member, inArray(baoxiao.baoxiaoId, paidFrom('BAOXIAO')), true)
  const paid = await paidFrom('APPLY_M')
  if (paid.length)
    await recountApplications(
      member,
      paid.map(({ id }) => id),
    )
}
