/*
 * Reads a company's master data in the member's transaction and shapes the rows for the app,
 * changing nothing. The queries are bound to the member's company, and the one for money units
 * takes in company 0 as well. Partners, projects and departments first obtain a scope, which then
 * decides row by row what is marked as foreign and, for partners, what is blanked. Accounts have
 * balances merged in where the member may see them. Check codes and these marks are added after
 * the query, so the fields they depend on have to be selected.
 */
import { and, asc, desc, eq, inArray, sql } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import type {
  AccountType,
  DmAccount,
  DmCommon,
  DmDept,
  DmEmployee,
  DmGoodsType,
  DmMoneyRate,
  DmPartner,
  DmProject,
  DmType,
} from '@/api/masterData'
import { orNone, shownTime } from '../../db/columns'
import { account, dept, dmCommon, employee, goodsType, moneyRate, partner, project } from '../../db/masterData'
import type { Member } from '../../http/access'
import { deptScope } from '../departments/held'
import { accountBalances, maySeeBalances, neverUsed } from '../ledger/accountBalances'
import { anyPartnerScope } from '../partners/held'
import { projectScope } from '../projects/held'
import { accountTypeNames } from './typeNames'

/**
 * The company's master records as the app knows them: the whole list, stopped ones included, or the one with the id.
 * The highest order number comes first, then the oldest record.
 */

interface Owned {
  companyId: AnyPgColumn
}

/**
 * `and` drops undefined conditions, so without an id the company alone filters. The company
 * condition stays when an id is given: the id of another company's record yields an empty list.
 * The test is for undefined and not for falsy, so an id of 0 looks for row 0 instead of opening
 * the whole list.
 */
const wanted = (table: Owned, idColumn: AnyPgColumn, { company }: Member, id?: number) =>
  and(eq(table.companyId, company.companyId), id === undefined ? undefined : eq(idColumn, id))

interface Authored {
  lastupdateUserId: AnyPgColumn
  lastupdateTime: AnyPgColumn
}

/**
 * The same two columns go out under two spellings, `lastupdate_userId` here and `lastupdateUserid`
 * from `lastEdit`, which money units and code items use. The `sql<number>` only gives the loosely
 * typed column a type; it converts nothing at run time.
 */
const lastUpdate = (table: Authored) => ({
  lastupdate_userId: sql<number>`${table.lastupdateUserId}`,
  lastupdate_time: shownTime(table.lastupdateTime),
})

const lastEdit = (table: Authored) => ({
  lastupdateUserid: sql<number>`${table.lastupdateUserId}`,
  lastupdateTime: shownTime(table.lastupdateTime),
})

/**
 * The part of a scope that marking needs, so that those of partners, projects and departments all
 * fit. `partners` reads `makers` from its scope besides.
 */
interface Scope {
  mayChange(createUserId: number): boolean
}

/** Marks what is kept in the management of its area where the member may not change it. */
const markForeign = ({ mayChange }: Scope, { isFromCrm, createUserid }: Pick<DmPartner, 'isFromCrm' | 'createUserid'>) =>
  isFromCrm === 1 && !mayChange(createUserid) && { isForeign: true }

/**
 * Spread after the row, so these blanks overwrite what was read. Fields not listed here, such as
 * the name, go out as they are.
 */
const unseen = { isHidden: true, partnerTel: '', partnerAddress: '', partnerBzu: '' }

/**
 * `isFromCrm` and `createUserid` are more than output: `partners` decides by them what to mark and
 * what to blank, so a selection without them would break both.
 */
export const partnerFields = {
  dmPartnerId: partner.dmPartnerId,
  partnerName: partner.partnerName,
  nameKeys: partner.nameKeys,
  partnerLxr: partner.partnerLxr,
  partnerTel: partner.partnerTel,
  partnerAddress: partner.partnerAddress,
  partnerBzu: partner.partnerBzu,
  isFromCrm: partner.isFromCrm,
  createUserid: partner.createUserId,
  isAvalible: partner.isAvalible,
  firstSpell: partner.firstSpell,
  ...lastUpdate(partner),
}

export async function partners(member: Member, id?: number): Promise<DmPartner[]> {
  // Awaited once, before the query, so that the mapping below can test every row without waiting.
  const scope = await anyPartnerScope.of(member)
  const found = await member.tx
    .select(partnerFields)
    .from(partner)
    .where(wanted(partner, partner.dmPartnerId, member, id))
    .orderBy(asc(partner.dmPartnerId))
  // Two separate tests: `mayChange` leads to `isForeign`, `makers` to the blanks. With `makers`
  // [3, 5], a row with `isFromCrm` 1 made by user 8 is blanked, one made by 5 is not. A scope
  // without `makers` hides nothing, since the optional call then gives undefined, which is not
  // `false`; that is why the comparison is spelled out.
  return found.map((row) => ({
    ...row,
    ...markForeign(scope, row),
    ...(row.isFromCrm === 1 && scope.makers?.includes(row.createUserid) === false && unseen),
    checkcode: member.services.checkCodes.of('partner', row.dmPartnerId),
  }))
}

export async function projects(member: Member, id?: number): Promise<DmProject[]> {
  const scope = await projectScope.of(member)
  const found = await member.tx
    .select({
      dmProjectId: project.dmProjectId,
      projectName: project.projectName,
      nameKeys: project.nameKeys,
      projectBzu: project.projectBzu,
      isFromCrm: project.isFromCrm,
      createUserid: project.createUserId,
      isAvalible: project.isAvalible,
      firstSpell: project.firstSpell,
      ...lastUpdate(project),
    })
    .from(project)
    .where(wanted(project, project.dmProjectId, member, id))
    .orderBy(asc(project.dmProjectId))
  // Projects can be marked as foreign, but no field of theirs is blanked.
  return found.map((row) => ({
    ...row,
    ...markForeign(scope, row),
    checkcode: member.services.checkCodes.of('project', row.dmProjectId),
  }))
}

export const deptFields = {
  dmDeptId: dept.dmDeptId,
  deptName: dept.deptName,
  deptType: dept.deptType,
  deptBzu: dept.deptBzu,
  orderby: dept.orderby,
  isFromCrm: dept.isFromCrm,
  isAvalible: dept.isAvalible,
  firstSpell: dept.firstSpell,
  createUserid: dept.createUserId,
  ...lastUpdate(dept),
}

export async function depts(member: Member, id?: number): Promise<DmDept[]> {
  const scope = await deptScope.of(member)
  const found = await member.tx
    .select(deptFields)
    .from(dept)
    .where(wanted(dept, dept.dmDeptId, member, id))
    .orderBy(desc(dept.orderby), asc(dept.dmDeptId))
  // Where the member may change the department, `markForeign` gives `false`, and spreading that
  // adds nothing: `isForeign` is then absent, not false.
  return found.map((row) => ({ ...row, ...markForeign(scope, row), checkcode: member.services.checkCodes.of('dept', row.dmDeptId) }))
}

/**
 * Employees get neither a mark nor a check code, so the query alone gives the finished list. Their
 * order number sorts the list but is not returned.
 */
export const employees = (member: Member, id?: number): Promise<DmEmployee[]> =>
  member.tx
    .select({
      employeeId: employee.employeeId,
      employeeName: employee.employeeName,
      dmDeptId: orNone(employee.dmDeptId),
      employeeBzu: employee.employeeBzu,
      isAvalible: employee.isAvalible,
      firstSpell: employee.firstSpell,
      ...lastUpdate(employee),
    })
    .from(employee)
    .where(wanted(employee, employee.employeeId, member, id))
    .orderBy(desc(employee.orderby), asc(employee.employeeId))

/** The shared units first. */
export const moneyRates = (member: Member, id?: number): Promise<DmMoneyRate[]> =>
  member.tx
    .select({
      dmMoneyRateId: moneyRate.dmMoneyRateId,
      moneyJldw: moneyRate.moneyJldw,
      lastMoneyRate: moneyRate.lastMoneyRate,
      bzu: moneyRate.bzu,
      isAvalible: moneyRate.isAvalible,
      companyId: moneyRate.companyId,
      isUsed: sql<boolean>`exists (select 1 from account join account_balance using (account_id)
        where account.dm_money_rate_id = money_rate.dm_money_rate_id and account.company_id = ${member.company.companyId})`,
      ...lastEdit(moneyRate),
    })
    .from(moneyRate)
    .where(and(inArray(moneyRate.companyId, [0, member.company.companyId]), id === undefined ? undefined : eq(moneyRate.dmMoneyRateId, id)))
    .orderBy(asc(moneyRate.companyId), asc(moneyRate.dmMoneyRateId))

export async function accounts(member: Member, id?: number): Promise<DmAccount[]> {
  // The inner join brings in the unit and its rate; an account whose unit had no row would drop
  // out of the list. The join asks nothing about the unit's company, so accounts kept in a shared
  // unit are found too.
  const found = await member.tx
    .select({
      accountId: account.accountId,
      accountType: sql<AccountType>`${account.accountType}`,
      accountName: account.accountName,
      accountCode: account.accountCode,
      accountBank: account.accountBank,
      dmMoneyRateId: account.dmMoneyRateId,
      moneyJldw: moneyRate.moneyJldw,
      lastMoneyRate: moneyRate.lastMoneyRate,
      accountBzu: account.accountBzu,
      dmDeptId: orNone(account.dmDeptId),
      orderby: account.orderby,
      isAvalible: account.isAvalible,
      firstSpell: account.firstSpell,
      ...lastUpdate(account),
    })
    .from(account)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, account.dmMoneyRateId))
    .where(wanted(account, account.accountId, member, id))
    .orderBy(desc(account.orderby), asc(account.accountId))
  // `false` for a member who may not see balances, and then they are not even queried. Otherwise
  // they are fetched for the whole company, also when a single account is asked for.
  const balances = maySeeBalances(member.company) && (await accountBalances(member.tx, member.company.companyId))
  // An account that the balances do not know gets `neverUsed`. Where the member may not see
  // balances, the fields are missing altogether, so the two cases can be told apart.
  return found.map((row) => ({
    ...row,
    accountTypeName: accountTypeNames[row.accountType] ?? '',
    checkcode: member.services.checkCodes.of('account', row.accountId),
    ...(balances && (balances.get(row.accountId) ?? neverUsed)),
  }))
}

/** The items of one code list, or the one item. */
export const codeItems = (member: Member, { dmType, dmId }: { dmType?: DmType; dmId?: number }): Promise<DmCommon[]> =>
  member.tx
    .select({
      dmId: dmCommon.dmId,
      dmType: sql<DmType>`${dmCommon.dmType}`,
      dmName: dmCommon.dmName,
      dmBzu: dmCommon.dmBzu,
      dmBj: dmCommon.dmBj,
      dmOrderby: dmCommon.dmOrderby,
      isAvalible: dmCommon.isAvalible,
      firstSpell: dmCommon.firstSpell,
      ...lastEdit(dmCommon),
    })
    .from(dmCommon)
    .where(and(wanted(dmCommon, dmCommon.dmId, member, dmId), dmType && eq(dmCommon.dmType, dmType)))
    .orderBy(desc(dmCommon.dmOrderby), asc(dmCommon.dmId))

export async function goodsTypes(member: Member, menu: number): Promise<(DmGoodsType & { isTop: boolean })[]> {
  const found = await member.tx
    .select({
      goodsType: goodsType.goodsType,
      goodsTypeName: goodsType.goodsTypeName,
      parentGoodsType: orNone(goodsType.parentGoodsType),
      isAvalible: goodsType.isAvalible,
      firstSpell: goodsType.firstSpell,
      isTop: goodsType.isTop,
    })
    .from(goodsType)
    .where(and(eq(goodsType.companyId, member.company.companyId), eq(goodsType.goodsMenu, menu)))
    .orderBy(asc(goodsType.goodsType))
  // Children are found within the rows just read, without a second query. With type 12 under type
  // 1, the set holds 1, so type 1 gets `hasChild` true and type 12 false. Stopped types are read
  // as well, so a parent whose children are all stopped still has `hasChild`.
  const parents = new Set(found.map(({ parentGoodsType }) => parentGoodsType))
  return found.map((row) => ({ ...row, hasChild: parents.has(row.goodsType) }))
}
