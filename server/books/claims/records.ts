/*
 * Creates, changes and removes expense claims together with their fee lines. `valuesOf` checks
 * what the form gives and derives the total, the search text and the claimant's name, for new and
 * changed claims alike. Changing and removing first go through `holdOwn`, which takes the books
 * turn and decides whether the claim may still be touched. Both then report to the approvals
 * through `recordChanged` or `recordRemoved`.
 */
import { eq } from 'drizzle-orm'
import { total } from '@/utils/decimals'
import { baoxiao, baoxiaoFee } from '../../db/claims'
import { employee } from '../../db/masterData'
import type { Member } from '../../http/access'
import { forbid, refuse } from '../../http/refusal'
import { recordChanged, recordRemoved } from '../approvals/events'
import { findRecord } from '../approvals/kinds'
import { needChangeable } from '../approvals/rows'
import { needReferences } from '../masterData/references'
import { nameOfMember } from '../people/companyUsers'
import { takeCode } from '../records/codes'
import { searchText } from '../records/searchText'
import { takeBooksTurn } from '../records/turn'
import { needUnchanged } from '../records/unchanged'
import { claimRow } from './rows'

type Row = typeof baoxiao.$inferInsert

/** A claim as the forms give it. */
type ClaimFields = Pick<
  Row,
  'baoxiaoTypeDmId' | 'baoxiaoRq' | 'baoxiaoSm' | 'baoxiaoBz' | 'baoxiaoPics' | 'employeeId' | 'dmProjectId' | 'dmDeptId' | 'dmPartnerId'
> & { feeList: Omit<typeof baoxiaoFee.$inferInsert, 'feeId' | 'baoxiaoId'>[] }

/** The claim as it was. */
type Before = Pick<Awaited<ReturnType<typeof claimRow>>, 'createUserid' | 'employeeId'>

/** Members claim for themselves, administrators for any employee. A claimant who stays as he was is not asked about. */
async function claimantOf(
  { tx, company, userId }: Member,
  employeeId: number | null | undefined,
  { createUserid: filer = userId, employeeId: before }: Partial<Before>,
) {
  if (employeeId) {
    const [claimant] = await tx.select().from(employee).where(eq(employee.employeeId, employeeId))
    // For a member who is no administrator, a claim already standing for employee 31 can be saved
    // with 31 again, even if that is someone else; switching it from 30 to 31 is refused.
    if (!company.isAdmin && claimant.userId !== userId && employeeId !== before) forbid('只有管理员可以替他人报销')
    // With an employee chosen, the claim stores no name of its own.
    return ''
  }
  // On a change, `filer` is whoever created the claim, so an administrator who edits it doesn't
  // put his own name on it.
  return nameOfMember({ tx, company, userId: filer })
}

async function valuesOf(member: Member, { feeList, ...fields }: ClaimFields, before: Partial<Before> = {}) {
  // A line with only one of the days, or with both the same, passes.
  if (feeList.some(({ rqBeg, rqEnd }) => rqBeg && rqEnd && rqBeg > rqEnd)) refuse('开始日期不能晚于结束日期。')
  // Has to run before `claimantOf`, which reads `userId` from the employee it finds without asking
  // whether there is one.
  await needReferences(member.tx, member.company.companyId, [fields, ...feeList])
  // The total is always computed from the fee lines and kept with two decimals: 12.5 and 7.25 give
  // "19.75".
  return {
    ...fields,
    employeeName: await claimantOf(member, fields.employeeId, before),
    baoxiaoJe: total(feeList.map(({ feeJe }) => feeJe)).toFixed(2),
    searchText: searchText(fields.baoxiaoPics, fields.baoxiaoSm),
    lastupdateUserId: member.userId,
  }
}

/**
 * Drizzle throws on an insert without rows, so an empty list stops at its length.
 */
const addFees = async ({ tx }: Member, baoxiaoId: number, feeList: ClaimFields['feeList']) =>
  feeList.length && tx.insert(baoxiaoFee).values(feeList.map((fee) => ({ ...fee, baoxiaoId })))

export async function createClaim(member: Member, fields: ClaimFields) {
  const { tx, company, userId } = member
  // Stands before `takeCode`, so a claim refused by these checks takes no code.
  const values = await valuesOf(member, fields)
  const [{ baoxiaoId }] = await tx
    .insert(baoxiao)
    .values({ ...values, companyId: company.companyId, createUserId: userId, baoxiaoCode: await takeCode(member, baoxiao) })
    .returning({ baoxiaoId: baoxiao.baoxiaoId })
  await addFees(member, baoxiaoId, fields.feeList)
  return baoxiaoId
}

/** The member's own claim, as long as he may change it. */
async function holdOwn(member: Member, baoxiaoId: number) {
  // The turn comes first, so that the checks below judge the claim as read within it.
  await takeBooksTurn(member)
  const claim = await claimRow(member, baoxiaoId)
  needUnchanged(member, await findRecord(member, { ywType: 'BAOXIAO', ywId: baoxiaoId }))
  await needChangeable(member, 'BAOXIAO', claim)
  return claim
}

export async function changeClaim(member: Member, baoxiaoId: number, fields: ClaimFields) {
  const { tx } = member
  // The argument is evaluated first: `holdOwn` has let the claim through before `valuesOf` looks
  // at the new fields, and the row it returns supplies the earlier claimant.
  const values = await valuesOf(member, fields, await holdOwn(member, baoxiaoId))
  await tx
    .update(baoxiao)
    .set({ ...values, lastupdateTime: new Date() })
    .where(eq(baoxiao.baoxiaoId, baoxiaoId))
  // Fee lines are replaced as a whole, so they get new ids with each change and nothing should
  // hold on to a `feeId`.
  await tx.delete(baoxiaoFee).where(eq(baoxiaoFee.baoxiaoId, baoxiaoId))
  await addFees(member, baoxiaoId, fields.feeList)
  await recordChanged(member, { ywType: 'BAOXIAO', ywId: baoxiaoId })
}

export async function removeClaim(member: Member, baoxiaoId: number) {
  await holdOwn(member, baoxiaoId)
  // Called while the claim's row still exists; the delete follows.
  await recordRemoved(member, { ywType: 'BAOXIAO', ywId: baoxiaoId })
  await member.tx.delete(baoxiao).where(eq(baoxiao.baoxiaoId, baoxiaoId))
}
