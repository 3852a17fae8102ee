import { and, asc, desc, eq, sql, type SQL } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type { BaoxiaoFeeLine, BaoxiaoRecord } from '@/api/claims'
import { baoxiao, baoxiaoFee } from '../../db/claims'
import { shownTime, timeOrNull } from '../../db/columns'
import { employee } from '../../db/masterData'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { pagedResult, pageOf, type Page } from '../../http/paging'
import { approvalOf } from '../approvals/held'
import { approvalFields, isChangeable, needReader, ofRecord } from '../approvals/rows'

const orNone = (column: PgColumn) => sql<number>`coalesce(${column}, 0)`
const number = <Type extends number | null = number>(column: PgColumn) => sql<Type>`${column}::float8`
const words = (column: PgColumn) => sql<string>`coalesce(${column}::text, '')`

const fields = {
  ...approvalFields,
  baoxiaoId: baoxiao.baoxiaoId,
  companyId: baoxiao.companyId,
  baoxiaoCode: baoxiao.baoxiaoCode,
  baoxiaoTypeDmid: baoxiao.baoxiaoTypeDmId,
  baoxiaoRq: baoxiao.baoxiaoRq,
  baoxiaoJe: number(baoxiao.baoxiaoJe),
  baoxiaoSm: baoxiao.baoxiaoSm,
  baoxiaoBz: baoxiao.baoxiaoBz,
  baoxiaoPics: baoxiao.baoxiaoPics,
  employeeId: orNone(baoxiao.employeeId),
  employeeName: sql<string>`coalesce(${employee.employeeName}, ${baoxiao.employeeName})`,
  dmProjectId: orNone(baoxiao.dmProjectId),
  dmDeptId: orNone(baoxiao.dmDeptId),
  dmPartnerId: orNone(baoxiao.dmPartnerId),
  baoxiaoUserid: baoxiao.createUserId,
  baoxiaoSpStatus: sql<0 | 4>`case when ${baoxiao.handedTime} is null then 0 else 4 end`,
  baoxiaoSpTime: timeOrNull(baoxiao.handedTime),
  isChangeable: sql<boolean>`${baoxiao.handedTime} is null and ${isChangeable}`,
  cnShifuUserid: baoxiao.cnShifuUserid,
  cnShifuRq: baoxiao.cnShifuRq,
  cnShifuTime: timeOrNull(baoxiao.cnShifuTime),
  cnShifuJe: number<number | null>(baoxiao.cnShifuJe),
  cnYujieJe: number<number | null>(baoxiao.cnYujieJe),
  cnShifuSm: baoxiao.cnShifuSm,
  cnShifuPics: baoxiao.cnShifuPics,
  cnShifuBalanceId: orNone(baoxiao.cnShifuBalanceId),
  cnShifuBalanceNotneed: sql<'0' | '1'>`${baoxiao.cnShifuBalanceNotneed}::text`,
  createUserid: baoxiao.createUserId,
  createTime: shownTime(baoxiao.createTime),
  lastupdate_userId: baoxiao.lastupdateUserId,
  lastupdateTime: shownTime(baoxiao.lastupdateTime),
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

const { approval, holder } = ofRecord('BAOXIAO', baoxiao.baoxiaoId)

type Found = Omit<BaoxiaoRecord, 'checkcode' | 'shenpiCheckcode' | 'baoxiaoUserCheckcode' | 'is_allow_edit' | 'cnShifuRq'> & {
  isChangeable: boolean
  cnShifuRq: string | null
}

function shown<Row extends Found>({ userId, services: { checkCodes } }: Member, { isChangeable, cnShifuRq, ...row }: Row) {
  return {
    ...row,
    checkcode: checkCodes.of('baoxiao', row.baoxiaoId),
    shenpiCheckcode: row.shenpiId && checkCodes.of('shenpi', row.shenpiId),
    baoxiaoUserCheckcode: checkCodes.of('user', row.baoxiaoUserid),
    is_allow_edit: Number(isChangeable && row.baoxiaoUserid === userId) as 0 | 1,
    cnShifuRq: cnShifuRq ?? (0 as const),
  }
}

/** Claims, the newest first. */
export async function claimPage(member: Member, where: SQL | undefined, asked: Page) {
  const { offset, limit } = pageOf(asked)
  const found = await member.tx
    .select(fields)
    .from(baoxiao)
    .leftJoin(employee, eq(employee.employeeId, baoxiao.employeeId))
    .leftJoin(...approval)
    .leftJoin(...holder)
    .where(and(eq(baoxiao.companyId, member.company.companyId), where))
    .orderBy(desc(baoxiao.baoxiaoRq), desc(baoxiao.baoxiaoId))
    .offset(offset)
    .limit(limit)
  const { data, ...more } = pagedResult(found, asked)
  return { data: data.map((row): BaoxiaoRecord => shown(member, row)), ...more }
}

/** Fee lines, each with its claim. */
export async function feePage(member: Member, where: SQL | undefined, asked: Page) {
  const { offset, limit } = pageOf(asked)
  const found = await member.tx
    .select({ ...fields, ...feeFields })
    .from(baoxiaoFee)
    .innerJoin(baoxiao, eq(baoxiao.baoxiaoId, baoxiaoFee.baoxiaoId))
    .leftJoin(employee, eq(employee.employeeId, baoxiao.employeeId))
    .leftJoin(...approval)
    .leftJoin(...holder)
    .where(and(eq(baoxiao.companyId, member.company.companyId), where))
    .orderBy(desc(baoxiao.baoxiaoRq), desc(baoxiao.baoxiaoId), asc(baoxiaoFee.feeId))
    .offset(offset)
    .limit(limit)
  const { data, ...more } = pagedResult(found, asked)
  return { data: data.map((row): BaoxiaoRecord & BaoxiaoFeeLine => shown(member, row)), ...more }
}

export async function claimRow(member: Member, baoxiaoId: number) {
  const { data } = await claimPage(member, eq(baoxiao.baoxiaoId, baoxiaoId), { startLimit: 0, countLimit: 1 })
  return data[0] ?? refuse('该报销单不存在，请刷新后再试')
}

/** For the filer, the approvers, and who deals with all claims. */
export async function claimWithFees(member: Member, baoxiaoId: number) {
  const claim = await claimRow(member, baoxiaoId)
  if (claim.baoxiaoUserid !== member.userId) {
    needReader(member, 'BAOXIAO', await approvalOf(member, 'BAOXIAO', baoxiaoId))
  }
  const feeList: BaoxiaoFeeLine[] = await member.tx
    .select(feeFields)
    .from(baoxiaoFee)
    .where(eq(baoxiaoFee.baoxiaoId, baoxiaoId))
    .orderBy(asc(baoxiaoFee.feeId))
  return { baoxiao: claim, feeList }
}
