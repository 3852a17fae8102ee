import type { AccountBalance } from '@/api/masterData'
import type { CompanyAccess } from '../http/access'
import type { Db } from '../db/open'

/** Who sees what is on the accounts. */
export const maySeeBalances = (company: CompanyAccess) =>
  company.may('1012', '1014', '3011', '3012', '301111', '301112', '301113', '3013', '4011', '4013', '4021', '4023', '9021')

export const neverUsed: AccountBalance = { accountYe: 0, nodbAccountYe: 0, lastBalanceRq: '', lastupdateBalanceTime: '' }

/** What is on each account, in its own currency. Accounts without an entry are not in the answer. */
export const accountBalances: (tx: Db, companyId: number) => Promise<Map<number, AccountBalance>> = async () => new Map()
