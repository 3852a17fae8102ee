/*
 * Reads expense claims in the form the app expects, as pages of claims, pages of fee lines, or one
 * claim with its lines. The queries select `fields`, and `shown` then adds what SQL can't give:
 * check codes and whether this member may edit. `claimRow` is a page of one, so the company
 * condition and the shaping are the same everywhere. The page functions don't decide who may read;
 * `claimWithFees` does so for a single claim.
 */
import { and, asc, desc, eq, sql, type SQL } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type { BaoxiaoFeeLine, BaoxiaoRecord } from '@/api/claims'
import { ysyfyjCancel } from '../../db/advances'
import { baoxiao, baoxiaoFee } from '../../db/claims'
import { timeOrNull } from '../../db/columns'
import { employee } from '../../db/masterData'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { pageOf, type Page } from '../../http/paging'
import { approvalOf } from '../approvals/held'
import { needReader, ofRecord, submittedFields } from '../approvals/rows'
import { openOfClaim } from '../payments/recount'
import { filersFor } from '../people/filers'

/**
 * Postgres `numeric` values reach JavaScript as text, and the cast to `float8` makes them numbers.
 * Null stays null, which a caller states through the type parameter.
 */
const number = <Type extends number | null = number>(column: PgColumn) => sql<Type>`${column}::float8`
/**
 * The cast to text stands inside `coalesce`, since an empty string is no valid value for a column
 * such as a date.
 */
const words = (column: PgColumn) => sql<string>`coalesce(${column}::text, '')`

/**
 * `ysyfyjCancelId` is the highest matching id, or 0 when there is none. The subquery keeps a claim
 * with several such entries from appearing several times.
 */
const fields = {
  ...submittedFields(baoxiao),
  baoxiaoId: baoxiao.baoxiaoId,
  baoxiaoCode: baoxiao.baoxiaoCode,
  baoxiaoTypeDmid: baoxiao.baoxiaoTypeDmId,
  baoxiaoRq: baoxiao.baoxiaoRq,
  baoxiaoJe: number(baoxiao.baoxiaoJe),
  baoxiaoSm: baoxiao.baoxiaoSm,
  baoxiaoBz: baoxiao.baoxiaoBz,
  baoxiaoPics: baoxiao.baoxiaoPics,
  cnShifuRq: baoxiao.cnShifuRq,
  cnShifuTime: timeOrNull(baoxiao.cnShifuTime),
  cnYujieJe: number<number | null>(baoxiao.cnYujieJe),
  linkedYujieJe: number(baoxiao.linkedYujieJe),
  linkedShifuJe: number(baoxiao.linkedShifuJe),
  openJe: sql<number>`${openOfClaim}::float8`,
  cnShifuPics: baoxiao.cnShifuPics,
  cnShifuBalanceNotneed: sql<'0' | '1'>`${baoxiao.cnShifuBalanceNotneed}::text`,
  ysyfyjCancelId: sql<number>`coalesce((select max(${ysyfyjCancel.cancelId}) from ${ysyfyjCancel}
    where ${and(eq(ysyfyjCancel.ywType, 'BAOXIAO'), eq(ysyfyjCancel.ywId, baoxiao.baoxiaoId))}), 0)`,
}

const feeFields = {
  feeTypeDmid: baoxiaoFee.feeTypeDmId,
  feeJe: number(baoxiaoFee.feeJe),
  rqBeg: words(baoxiaoFee.rqBeg),
  rqEnd: words(baoxiaoFee.rqEnd),
  dzBeg: baoxiaoFee.dzBeg,
  dzEnd: baoxiaoFee.dzEnd,
  feeSm: baoxiaoFee.feeSm,
}

/**
 * Both are argument lists for `leftJoin`, spread into the two page queries, which need the same
 * joins.
 */
const { approval, holder } = ofRecord('BAOXIAO', baoxiao.baoxiaoId)

/**
 * The keys that no query selects and `shown` works out for each row.
 */
type Derived = 'checkcode' | 'shenpiCheckcode' | 'baoxiaoUserid' | 'baoxiaoUserCheckcode' | 'is_allow_edit' | 'ysyfyjId'

/**
 * A row as the queries give it. The approval status and time come under other names, and
 * `cnShifuRq` may still be null where the app gets 0.
 */
type Found = Omit<BaoxiaoRecord, Derived | 'baoxiaoSpStatus' | 'baoxiaoSpTime' | 'cnShifuRq'> & {
  isChangeable: boolean
  handedStatus: 0 | 4
  handedTime: string | null
  cnShifuRq: string | null
}

/**
 * Generic in the row, so that the fee columns of `feePage` pass through untouched.
 */
function shown<Row extends Found>({ services: { checkCodes } }: Member, filers: number[], found: Row) {
  // These four are taken out of the row because they are returned under another name or in another
  // form.
  const { isChangeable, handedStatus, handedTime, cnShifuRq, ...row } = found
  // Editing needs both a changeable claim and a creator among `filers`. `cnShifuRq` is given only
  // when `cnShifuUserid` is set too; a day without it becomes 0.
  return {
    ...row,
    checkcode: checkCodes.of('baoxiao', row.baoxiaoId),
    shenpiCheckcode: row.shenpiId && checkCodes.of('shenpi', row.shenpiId),
    baoxiaoUserid: row.createUserid,
    baoxiaoUserCheckcode: checkCodes.of('user', row.createUserid),
    baoxiaoSpStatus: handedStatus,
    baoxiaoSpTime: handedTime,
    is_allow_edit: Number(isChangeable && filers.includes(row.createUserid)) as 0 | 1,
    cnShifuRq: (row.cnShifuUserid && cnShifuRq) || (0 as const),
    // Advances are made of entries alone.
    ysyfyjId: 0,
  }
}

/** Claims, the newest first. */
export async function claimPage(member: Member, where: SQL | undefined, asked: Page) {
  const query = member.tx
    .select(fields)
    .from(baoxiao)
    .leftJoin(employee, eq(employee.employeeId, baoxiao.employeeId))
    .leftJoin(...approval)
    .leftJoin(...holder)
    .where(and(eq(baoxiao.companyId, member.company.companyId), where))
    .orderBy(desc(baoxiao.baoxiaoRq), desc(baoxiao.baoxiaoId))
  const { data, ...more } = await pageOf(query, asked)
  // Asked once for the page, not once per row.
  const filers = await filersFor(member)
  return { data: data.map((row): BaoxiaoRecord => shown(member, filers, row)), ...more }
}

/** Fee lines, each with its claim. */
export async function feePage(member: Member, where: SQL | undefined, asked: Page) {
  // Paging counts fee lines here, not claims: a claim with three lines makes three rows, each
  // carrying the whole claim's `baoxiaoJe`, so that column mustn't be summed over the rows. A
  // claim without lines doesn't appear.
  const query = member.tx
    .select({ ...fields, ...feeFields })
    .from(baoxiaoFee)
    .innerJoin(baoxiao, eq(baoxiao.baoxiaoId, baoxiaoFee.baoxiaoId))
    .leftJoin(employee, eq(employee.employeeId, baoxiao.employeeId))
    .leftJoin(...approval)
    .leftJoin(...holder)
    .where(and(eq(baoxiao.companyId, member.company.companyId), where))
    .orderBy(desc(baoxiao.baoxiaoRq), desc(baoxiao.baoxiaoId), asc(baoxiaoFee.feeId))
  const { data, ...more } = await pageOf(query, asked)
  const filers = await filersFor(member)
  return { data: data.map((row): BaoxiaoRecord & BaoxiaoFeeLine => shown(member, filers, row)), ...more }
}

export async function claimRow(member: Member, baoxiaoId: number) {
  // An id of another company matches nothing and is refused as not existing.
  const { data } = await claimPage(member, eq(baoxiao.baoxiaoId, baoxiaoId), { startLimit: 0, countLimit: 1 })
  return data[0] ?? refuse('该报销单不存在，请刷新后再试')
}

/** For the filer, the approvers, and who deals with all claims. */
export async function claimWithFees(member: Member, baoxiaoId: number) {
  const claim = await claimRow(member, baoxiaoId)
  // Approval rights are looked up only for a member who may not file for the claim's creator. The
  // check stands before the fee lines are read.
  if (!(await filersFor(member)).includes(claim.baoxiaoUserid)) {
    await needReader(member, 'BAOXIAO', await approvalOf(member, 'BAOXIAO', baoxiaoId))
  }
  const feeList: BaoxiaoFeeLine[] = await member.tx
    .select(feeFields)
    .from(baoxiaoFee)
    .where(eq(baoxiaoFee.baoxiaoId, baoxiaoId))
    .orderBy(asc(baoxiaoFee.feeId))
  return { baoxiao: claim, feeList }
}
