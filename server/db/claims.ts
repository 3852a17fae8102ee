import { date, index, integer, pgTable } from 'drizzle-orm/pg-core'
import { at, authorship, money, numberIn, ownId, words } from './columns'
import { dmCommon } from './masterData'
import { paymentColumns } from './payments'
import { companyId, dmDeptId, dmPartnerId, dmProjectId, employeeId, whereSet } from './references'

/** Expense claims. Who made one is who filed it. */
export const baoxiao = pgTable(
  'baoxiao',
  {
    baoxiaoId: ownId(),
    companyId: companyId(),
    baoxiaoCode: words(),
    codeNumber: numberIn('baoxiao_code'),
    baoxiaoTypeDmId: integer()
      .notNull()
      .references(() => dmCommon.dmId),
    baoxiaoRq: date().notNull(),
    /** The sum of its fee lines. */
    baoxiaoJe: money().notNull(),
    baoxiaoSm: words(),
    baoxiaoBz: words(),
    baoxiaoPics: words(),
    /** In small letters, what a keyword is looked for in: the reason and the remarks of the pictures. */
    searchText: words(),
    employeeId: employeeId(),
    /** The claimant's name where he is no employee. */
    employeeName: words(),
    dmProjectId: dmProjectId(),
    dmDeptId: dmDeptId(),
    dmPartnerId: dmPartnerId(),
    ...paymentColumns(),
    cnShifuRq: date(),
    cnYujieJe: money(),
    /** What linked entries and advances make of `cnYujieJe`. */
    linkedYujieJe: money().notNull().default('0'),
    /** What was typed beside them. What is linked after `typedYujieTime` is taken for it. */
    typedYujieJe: money().notNull().default('0'),
    typedYujieTime: at(),
    /** What linked entries have paid. While `cnShifuJe` is the same, it follows them. */
    linkedShifuJe: money().notNull().default('0'),
    cnShifuPics: words(),
    ...authorship(),
  },
  (t) => [
    index().on(t.companyId, t.baoxiaoRq, t.baoxiaoId),
    index().on(t.companyId, t.createUserId, t.baoxiaoRq, t.baoxiaoId),
    index('baoxiao_code_index').on(t.companyId, t.codeNumber),
    ...[t.baoxiaoTypeDmId, t.employeeId, t.dmProjectId, t.dmDeptId, t.dmPartnerId, t.cnShifuBalanceId].map(whereSet),
  ],
)

/** The lines of a claim, in the order of their ids. */
export const baoxiaoFee = pgTable(
  'baoxiao_fee',
  {
    feeId: ownId(),
    baoxiaoId: integer()
      .notNull()
      .references(() => baoxiao.baoxiaoId, { onDelete: 'cascade' }),
    feeTypeDmId: integer()
      .notNull()
      .references(() => dmCommon.dmId),
    feeJe: money().notNull(),
    rqBeg: date(),
    rqEnd: date(),
    dzBeg: words(),
    dzEnd: words(),
    feeSm: words(),
  },
  (t) => [index().on(t.baoxiaoId), index().on(t.feeTypeDmId)],
)
