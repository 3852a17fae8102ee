import { date, index, numeric, pgTable } from 'drizzle-orm/pg-core'
import { authorship, money, numberIn, ownId, words } from './columns'
import { paymentColumns } from './payments'
import { companyId, dmDeptId, dmMoneyRateId, dmPartnerId, dmProjectId, employeeId, whereSet } from './references'

/** Fund applications. Who made one is the applicant. */
export const apply = pgTable(
  'apply',
  {
    applyId: ownId(),
    companyId: companyId(),
    applyCode: words(),
    codeNumber: numberIn('apply_code'),
    applyRq: date().notNull(),
    /** In its own currency. */
    applyJe: money().notNull(),
    dmMoneyRateId: dmMoneyRateId(),
    applySl: numeric({ precision: 18, scale: 4 }).notNull().default('0'),
    applySljldw: words(),
    applySm: words(),
    applyBz: words(),
    applyPics: words(),
    searchText: words(),
    employeeId: employeeId(),
    employeeName: words(),
    dmProjectId: dmProjectId(),
    dmDeptId: dmDeptId(),
    dmPartnerId: dmPartnerId(),
    ...paymentColumns(),
    ...authorship(),
  },
  (t) => [
    index().on(t.companyId, t.applyRq, t.applyId),
    index('apply_code_index').on(t.companyId, t.codeNumber),
    ...[t.employeeId, t.dmProjectId, t.dmDeptId, t.dmPartnerId, t.cnShifuBalanceId].map(whereSet),
  ],
)
