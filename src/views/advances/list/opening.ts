import { createInIt } from '@/api/advances'
import type { IncPay } from '@/api/journal'
import { useUserStore } from '@/store/session/user'
import { today } from '@/utils/dateUtil'

/** What its form will fill in, and what the server works out. */
const unknown = [
  ...['ysyfyjTypeId', 'dmPartnerId', 'dmProjectId', 'dmDeptId', 'employeeId', 'employeeName', 'ysyfyjZy', 'ysyfyjPics'],
  ...['subendRq', 'subendQtsm', 'subendJeTotal', 'subendJeKsxf', 'subendJeMdlt', 'subendJeQtfy'],
  ...['countCancelRecord', 'countBalanceRecord', 'createUserid', 'createTime', 'lastupdateTime', 'lastupdateUserid', 'checkcode'],
  ...['notdbIsDefMoneyJldw', 'notdbMoneyRate', 'notdbYsyfyjJe', 'notdbYsyfyjYe'],
  ...['notdbSubendJeMdlt', 'notdbSubendJeKsxf', 'notdbSubendJeQtfy'],
]

/** An advance from before the books, still empty. */
export const createOpening = (balanceIncPay: IncPay, requestKey: string) =>
  createInIt({
    ...Object.fromEntries(unknown.map((field) => [field, ''])),
    companyId: useUserStore().getCurrentCompanyId(),
    ysyfyjId: 0,
    balanceIncPay,
    initYsyfyj: 1,
    ysyfyjJe: 0,
    ywjyRq: today(),
    subendBj: 0,
    requestKey,
  })
