import { and, asc, desc, eq, sql } from 'drizzle-orm'
import type { ApprovedType, ShenpiTemplate } from '@/api/approvals'
import { shenpiTpl, shenpiTplUser } from '../../db/approvals'
import type { Member } from '../../http/access'
import { forbid, refuse } from '../../http/refusal'
import { beginWith } from './chain'
import { findApproval, isOwn, outOfTurn } from './held'
import type { Submitted } from './kinds'

const unknown = () => refuse('该审批模板不存在，请刷新后再试')

const own = ({ company }: Member, ywType: ApprovedType) => and(eq(shenpiTpl.companyId, company.companyId), eq(shenpiTpl.ywType, ywType))

export const templates = (member: Member, ywType: ApprovedType): Promise<ShenpiTemplate[]> =>
  member.tx
    .select({
      tplId: shenpiTpl.tplId,
      title: shenpiTpl.title,
      ywType: shenpiTpl.ywType,
      nodbListUserid: sql<number[]>`json_agg(${shenpiTplUser.operUserid} order by ${shenpiTplUser.idx})`,
      hasLast: sql<0 | 1>`${shenpiTpl.hasLast}::int`,
    })
    .from(shenpiTpl)
    .innerJoin(shenpiTplUser, eq(shenpiTplUser.tplId, shenpiTpl.tplId))
    .where(own(member, ywType))
    .groupBy(shenpiTpl.tplId)
    .orderBy(desc(shenpiTpl.tplId))

/** Keeps the chain of an approval, its mark included, as a new template or in place of another. */
export async function saveTemplate(member: Member, shenpiId: number, title: string, replacedId: number) {
  const { tx, company } = member
  const approval = (await findApproval(member, shenpiId)) ?? outOfTurn()
  if (!(await isOwn(member, approval))) forbid()
  const { ywType, steps } = approval
  const values = { title, hasLast: steps.at(-1)!.isAutoFinishSp }
  const [saved] = replacedId
    ? await tx
        .update(shenpiTpl)
        .set(values)
        .where(and(eq(shenpiTpl.tplId, replacedId), own(member, ywType)))
        .returning()
    : await tx
        .insert(shenpiTpl)
        .values({ ...values, ywType, companyId: company.companyId })
        .returning()
  const { tplId } = saved ?? unknown()
  await tx.delete(shenpiTplUser).where(eq(shenpiTplUser.tplId, tplId))
  await tx.insert(shenpiTplUser).values(steps.map(({ operUserid }, idx) => ({ tplId, idx, operUserid })))
  return tplId
}

export async function beginWithTemplate(member: Member, record: Submitted, tplId: number) {
  const [found] = await member.tx
    .select()
    .from(shenpiTpl)
    .where(and(eq(shenpiTpl.tplId, tplId), own(member, record.ywType)))
  const { hasLast } = found ?? unknown()
  const users = await member.tx.select().from(shenpiTplUser).where(eq(shenpiTplUser.tplId, tplId)).orderBy(asc(shenpiTplUser.idx))
  await beginWith(
    member,
    record,
    users.map(({ operUserid }) => operUserid),
    hasLast,
  )
}

export async function removeTemplate({ tx, company }: Member, tplId: number) {
  const gone = await tx
    .delete(shenpiTpl)
    .where(and(eq(shenpiTpl.tplId, tplId), eq(shenpiTpl.companyId, company.companyId)))
    .returning()
  if (gone.length === 0) unknown()
}
