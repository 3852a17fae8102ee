import { and, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { UsedElsewhere } from '@/api/debts'
import { total } from '@/utils/decimals'
import { ysyfyj, ysyfyjCancel } from '../../db/advances'
import { apply } from '../../db/applications'
import { baoxiao } from '../../db/claims'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import { accountBalance, balanceLink, type LinkedType } from '../../db/journal'
import { rows, type Db } from '../../db/db'
import { stuffOrder } from '../../db/orders'
import { salaryDetail, salaryMain } from '../../db/salary'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { entryScope } from './held'
import { freeForMore, isUse, linkOf, taken, worths, type Linked } from './taken'

/** What an entry pays: whoever uses one asks here. */

const advance = sql`case ${ysyfyj.balanceIncPay} when 1 then '预收' else '预付' end as title, ${ysyfyj.ysyfyjCode} as code, ${ysyfyj.ysyfyjId} as record`

/** What each kind of record is called where somebody is asked about it, and which one it is: several can have one number. */
const takers: Record<LinkedType, SQL> = {
  SHOULDINCPAY: sql`select case ${shouldIncPay.shouldIncPay} when 1 then '应收' else '应付' end as title, ${shouldIncPay.shouldCode} as code, ${shouldIncPay.shouldIncPayId} as record
    from ${shouldIncPayCancel} join ${shouldIncPay} on ${eq(shouldIncPay.shouldIncPayId, shouldIncPayCancel.shouldIncPayId)}
    where ${eq(shouldIncPayCancel.cancelId, balanceLink.ywId)}`,
  YSYFYJ: sql`select ${advance} from ${ysyfyj} where ${eq(ysyfyj.ysyfyjId, balanceLink.ywId)}`,
  YSYFYJ_CANCEL: sql`select ${advance} from ${ysyfyjCancel} join ${ysyfyj} on ${eq(ysyfyj.ysyfyjId, ysyfyjCancel.ysyfyjId)}
    where ${eq(ysyfyjCancel.cancelId, balanceLink.ywId)}`,
  BAOXIAO: sql`select '报销单', ${baoxiao.baoxiaoCode}, ${baoxiao.baoxiaoId} from ${baoxiao} where ${eq(baoxiao.baoxiaoId, balanceLink.ywId)}`,
  APPLY_M: sql`select '用款申请单', ${apply.applyCode}, ${apply.applyId} from ${apply} where ${eq(apply.applyId, balanceLink.ywId)}`,
  STUFF_ORDER: sql`select case ${stuffOrder.type} when 'GH' then '购货订单' when 'XH' then '销货订单' else '退货订单' end, ${stuffOrder.code}, ${stuffOrder.stuffOrderId}
    from ${stuffOrder} where ${eq(stuffOrder.stuffOrderId, balanceLink.ywId)}`,
  SALARY: sql`select '工资表', ${salaryMain.salaryYyyyMm} || ' ' || ${salaryMain.salaryMc}, ${salaryMain.salaryMainId}
    from ${salaryDetail} join ${salaryMain} on ${eq(salaryMain.salaryMainId, salaryDetail.salaryMainId)}
    where ${eq(salaryDetail.salaryDetailId, balanceLink.ywId)}`,
}

const named = sql.join(
  Object.entries(takers).map(([ywType, record]) => sql`${record} and ${eq(balanceLink.ywType, ywType as LinkedType)}`),
  sql` union all `,
)

export type Use = {
  balanceId: number
  ywType: LinkedType
  title: string
  code: string
  recordId: number
  /** In the currency of the entry. */
  je: number
}

export const listed = (uses: Use[]) => uses.map(({ title, code }) => title + code).join('、')

/** A record that has several links to an entry, as a pay list has, is one use of it. */
export const usesOf = async (tx: Db, balanceIds: number[], which = isUse) =>
  balanceIds.length
    ? rows<Use>(
        tx,
        sql`select ${balanceLink.balanceId} as "balanceId", ${balanceLink.ywType} as "ywType", title, code, record as "recordId", sum(${taken})::float8 as je
          from ${balanceLink} join ${accountBalance} on ${eq(accountBalance.balanceId, balanceLink.balanceId)}
          cross join lateral (${named}) as named
          where ${and(inArray(balanceLink.balanceId, balanceIds), which)}
          group by 1, 2, 3, 4, 5 order by min(${balanceLink.createTime}), title, code`,
      )
    : []

const writesOff = inArray(balanceLink.ywType, ['SHOULDINCPAY', 'YSYFYJ_CANCEL'])

/** Some of what entries of an account have written off: another currency of the account leaves that as it is. */
export async function writtenOffFrom(tx: Db, accountId: number) {
  const found = await tx
    .selectDistinct({ balanceId: balanceLink.balanceId })
    .from(balanceLink)
    .innerJoin(accountBalance, eq(accountBalance.balanceId, balanceLink.balanceId))
    .where(and(eq(accountBalance.accountId, accountId), writesOff))
    .limit(5)
  return usesOf(
    tx,
    found.map(({ balanceId }) => balanceId),
    writesOff,
  )
}

/** Whoever wants to be rid of an entry is told where it has to be let go of first. */
export async function needUnused(tx: Db, balanceId: number) {
  const uses = await usesOf(tx, [balanceId], sql`true`)
  if (uses.length) refuse(`该记录已用于${listed(uses)}，请先取消关联。`)
}

/** What an advance settles itself, so that its entries don't. Other records can't be settled with one. */
const byAdvances: readonly LinkedType[] = ['YSYFYJ', 'YSYFYJ_CANCEL', 'SHOULDINCPAY', 'BAOXIAO']

const exclude = (one: LinkedType, other: LinkedType) =>
  (one === 'YSYFYJ' && byAdvances.includes(other)) || (one === 'YSYFYJ_CANCEL' && one === other)

/** A new use. `ywId`: that of the record, if it is known. */
type Wanted = Pick<Linked, 'ywType'> & Partial<Linked>

/** Whoever picks a used record is told so, and may go on. */
export interface Agreed {
  isForce?: boolean
  /** What it was used for in all when he was told. Left out: whatever it is used for. */
  usedJe?: string
}

/** Refuses a record that is used, until the user has agreed to just that. The refusal tells what for, in the record's currency. */
export function needAgreed(uses: Pick<Use, 'je' | 'title' | 'code'>[], { isForce, usedJe }: Agreed) {
  if (uses.length === 0) return
  const isNews = usedJe !== undefined && !total(uses.map(({ je }) => je)).eq(usedJe)
  if (isForce && !isNews) return
  const entity = uses.map(({ je, title, code }) => ({ cancelJe: je, mainShouldIncPay: { nodbIncPayTitle: title, shouldCode: code } }))
  const message = isNews ? '所选记录的核销刚刚有变动，请重新核对' : '所选记录已用于核销'
  refuse(`(-1)${JSON.stringify({ message, entity } satisfies UsedElsewhere)}`)
}

export interface PickedEntry extends Agreed {
  balanceId: number
}

/** Refuses an entry that can't be used so at all, and one that is used unless the user has agreed to that. */
async function needFree({ tx }: Member, { balanceId, ...agreed }: PickedEntry, { ywType, ywId }: Wanted) {
  if (ywId && (await tx.$count(balanceLink, linkOf(balanceId, { ywType, ywId })))) refuse('已关联当前记录')
  // Two applications aren't paid by the same money either.
  const uses = await usesOf(tx, [balanceId], ywType === 'APPLY_M' ? sql`true` : isUse)
  if (uses.some((use) => exclude(ywType, use.ywType) || exclude(use.ywType, ywType)))
    refuse(['SHOULDINCPAY', 'BAOXIAO'].includes(ywType) ? '这笔款项已计入预收预付，请通过预收预付核销' : '该记录已被关联，请先取消关联。')
  needAgreed(uses, agreed)
}

/** The entry with what one more use can take, in yuan. Until the work is done nobody else uses it. */
export async function holdToUse(member: Member, picked: PickedEntry, wanted: Wanted) {
  const entry = await entryScope.hold(member, picked.balanceId)
  await needFree(member, picked, wanted)
  const [worth] = await worths(member.tx, [picked.balanceId])
  return { entry, left: freeForMore(worth).times(worth.rate) }
}
