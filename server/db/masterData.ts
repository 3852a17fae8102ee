import { boolean, date, index, integer, numeric, pgTable, primaryKey, smallint, text, unique, type AnyPgColumn } from 'drizzle-orm/pg-core'
import { authorship, money, ownId, words } from './columns'
import { company } from './companies'
import { user } from './session'

/**
 * A table that names one of these records does so by a foreign key: then a record in use is not removed.
 * A reference that shall not hold a record back says what becomes of it (`onDelete`).
 */

const companyId = () =>
  integer()
    .notNull()
    .references(() => company.companyId)

/** Company 0: shared by all companies and changed by none. */
const companyOrAll = () => integer().notNull()

const on = () => smallint().notNull().default(1)

const listed = () => ({
  /** 0: stopped. It is offered no more, and what names it goes on showing it. */
  isAvalible: on(),
  /** Initials of the name in pinyin, for searches. */
  firstSpell: words(),
  ...authorship(),
})

/** Income and expense subjects, in two levels. */
export const balanceKm = pgTable(
  'balance_km',
  {
    dmBalanceKmId: ownId(10000001),
    companyId: companyOrAll(),
    parentDmBalanceKmId: integer().references((): AnyPgColumn => balanceKm.dmBalanceKmId),
    balanceKmName: text().notNull(),
    kmLb: text().$type<'收入' | '支出'>().notNull(),
    orderby: integer().notNull().default(0),
    firstSpell: words(),
    /** What a company may do with a shared subject. */
    isAllowAddChild: on(),
    nodbIsAllowStop: on(),
    ...authorship(),
  },
  (t) => [index().on(t.companyId), index().on(t.parentDmBalanceKmId)],
)

/** What a company has done to a subject, its own or a shared one. */
export const companyKmState = pgTable(
  'company_km_state',
  {
    companyId: companyId(),
    dmBalanceKmId: integer()
      .notNull()
      .references(() => balanceKm.dmBalanceKmId, { onDelete: 'cascade' }),
    isStopped: boolean().notNull().default(false),
    isRemoved: boolean().notNull().default(false),
    isTop: boolean().notNull().default(false),
  },
  (t) => [primaryKey({ columns: [t.companyId, t.dmBalanceKmId] })],
)

export const moneyRate = pgTable(
  'money_rate',
  {
    dmMoneyRateId: ownId(),
    companyId: companyOrAll(),
    moneyJldw: text().notNull(),
    /** Yuan for one unit. */
    lastMoneyRate: numeric({ precision: 14, scale: 4, mode: 'number' }).notNull(),
    bzu: words(),
    isAvalible: on(),
    ...authorship(),
  },
  (t) => [index().on(t.companyId)],
)

/** The unit of the yuan itself. */
export const yuanId = 1

export const dept = pgTable(
  'dept',
  {
    dmDeptId: ownId(),
    companyId: companyId(),
    deptName: text().notNull(),
    deptType: words(),
    deptBzu: words(),
    orderby: integer().notNull().default(0),
    isFromCrm: on(),
    ...listed(),
  },
  (t) => [index().on(t.companyId)],
)

const dmDeptId = () => integer().references(() => dept.dmDeptId)

export const employee = pgTable(
  'employee',
  {
    employeeId: ownId(),
    companyId: companyId(),
    employeeName: text().notNull(),
    dmDeptId: dmDeptId(),
    employeeBzu: words(),
    orderby: integer().notNull().default(0),
    /** The member who is this employee. */
    userId: integer().references(() => user.userId),
    ...listed(),
  },
  (t) => [unique().on(t.companyId, t.userId), index().on(t.dmDeptId)],
)

export const account = pgTable(
  'account',
  {
    accountId: ownId(),
    companyId: companyId(),
    accountType: words(),
    accountName: text().notNull(),
    accountCode: words(),
    accountBank: words(),
    accountBzu: words(),
    dmMoneyRateId: integer()
      .notNull()
      .references(() => moneyRate.dmMoneyRateId),
    dmDeptId: dmDeptId(),
    orderby: integer().notNull().default(0),
    ...listed(),
  },
  (t) => [index().on(t.companyId), index().on(t.dmMoneyRateId), index().on(t.dmDeptId)],
)

export const accountManager = pgTable(
  'account_manager',
  {
    accountId: integer()
      .notNull()
      .references(() => account.accountId, { onDelete: 'cascade' }),
    userId: integer()
      .notNull()
      .references(() => user.userId),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.userId] })],
)

export const partner = pgTable(
  'partner',
  {
    dmPartnerId: ownId(),
    companyId: companyId(),
    partnerName: text().notNull(),
    nameKeys: words(),
    partnerLxr: words(),
    partnerTel: words(),
    partnerAddress: words(),
    partnerBzu: words(),
    /** The company's categories: the first three hold the name of an option, the others a free text. */
    partnerLb1: words(),
    partnerLb2: words(),
    partnerLb3: words(),
    partnerLb4: words(),
    partnerLb5: words(),
    partnerLb6: words(),
    partnerLb7: words(),
    partnerLb8: words(),
    partnerLb9: words(),
    /** Of its contact records: the latest one, and the latest one that tells how far the deal has come. */
    lastContactDate: date(),
    lastSalestatusName: words(),
    lastSalestatusDate: date(),
    isFromCrm: on(),
    ...listed(),
  },
  (t) => [index().on(t.companyId)],
)

export const project = pgTable(
  'project',
  {
    dmProjectId: ownId(),
    companyId: companyId(),
    projectName: text().notNull(),
    nameKeys: words(),
    projectBzu: words(),
    /** 1 sale, 2 purchase, 3 the company's own. */
    saleBuySelf: smallint().notNull().default(1),
    projectTypeId: integer().references((): AnyPgColumn => dmCommon.dmId),
    dmPartnerId: integer().references(() => partner.dmPartnerId),
    beginRq: date(),
    endRq: date(),
    projectJe: money().notNull().default('0'),
    jeType: words(),
    /** What its figures are made of. */
    projectShouldType: smallint().notNull().default(2),
    projectPics: words(),
    isFinished: boolean().notNull().default(false),
    isFromCrm: on(),
    ...listed(),
  },
  (t) => [index().on(t.companyId), index().on(t.projectTypeId), index().on(t.dmPartnerId)],
)

/** The items of all code lists, told apart by their type. */
export const dmCommon = pgTable(
  'dm_common',
  {
    dmId: ownId(),
    companyId: companyId(),
    dmType: text().notNull(),
    dmName: text().notNull(),
    dmBzu: words(),
    dmBj: words(),
    dmOrderby: integer().notNull().default(0),
    ...listed(),
  },
  (t) => [index().on(t.companyId, t.dmType)],
)

/** Categories of goods items, in two levels for each goods menu. */
export const goodsType = pgTable(
  'goods_type',
  {
    goodsType: ownId(),
    companyId: companyId(),
    goodsMenu: smallint().notNull(),
    goodsTypeName: text().notNull(),
    parentGoodsType: integer().references((): AnyPgColumn => goodsType.goodsType),
    isTop: boolean().notNull().default(false),
    ...listed(),
  },
  (t) => [index().on(t.companyId, t.goodsMenu), index().on(t.parentGoodsType)],
)
