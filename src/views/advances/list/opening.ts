/*
 * Creates an advance that predates the books by sending a complete but blank record. The fixed
 * part is built once from a list of field names, and each call adds the company, the direction,
 * today's date and the caller's request key.
 */
import { createInIt } from '@/api/advances'
import type { IncPay } from '@/api/journal'
import { useUserStore } from '@/store/session/user'
import { today } from '@/utils/dateUtil'

/** What its form will fill in, and what the server works out. */
const fields = [
  ...['ysyfyjTypeId', 'dmPartnerId', 'dmProjectId', 'dmDeptId', 'employeeId', 'employeeName', 'ysyfyjZy', 'ysyfyjPics'],
  ...['subendRq', 'subendQtsm', 'subendJeTotal', 'subendJeKsxf', 'subendJeMdlt', 'subendJeQtfy'],
  ...['countCancelRecord', 'countBalanceRecord', 'createUserid', 'createTime', 'lastupdateTime', 'lastupdateUserid', 'checkcode'],
  ...['notdbIsDefMoneyJldw', 'notdbMoneyRate', 'notdbYsyfyjJe', 'notdbYsyfyjYe'],
  ...['notdbSubendJeMdlt', 'notdbSubendJeKsxf', 'notdbSubendJeQtfy'],
]
/**
 * Shared by all calls and spread into a new object each time, so it is never changed. Keys set
 * after the spread win.
 */
const unknown = { ...Object.fromEntries(fields.map((field) => [field, ''])), subendBj: 0 }

/** An advance from before the books, still empty. */
export const createOpening = (balanceIncPay: IncPay, requestKey: string) =>
  createInIt({
    ...unknown,
    companyId: useUserStore().getCurrentCompanyId(),
    ysyfyjId: 0,
    balanceIncPay,
    initYsyfyj: 1,
    ysyfyjJe: 0,
    ywjyRq: today(),
    requestKey,
  })
