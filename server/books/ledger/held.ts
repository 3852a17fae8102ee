import { and, eq, inArray, or, sql } from 'drizzle-orm'
import { toReadPayEntries } from '@/utils/rightNames'
import { underSubjects } from '../../db/filters'
import { accountBalance, accountBalanceDetail, balanceLink } from '../../db/journal'
import type { CompanyAccess, Member } from '../../http/access'
import { readJournalConfig } from '../journal/config'
import { needAccountRight } from '../masterData/accountManagers'
import { fixedSubjects } from '../masterData/subjects'
import { dataScope } from '../records/dataScope'

const { wages, transferIn, transferOut } = fixedSubjects
const ofEntry = (table: typeof accountBalanceDetail | typeof balanceLink) => eq(table.balanceId, accountBalance.balanceId)

/** In a query of entries: whether one is pay. */
export const isPay = or(
  underSubjects(accountBalance.dmBalanceKmId, [wages]),
  sql`exists (select 1 from ${accountBalanceDetail} where ${and(ofEntry(accountBalanceDetail), underSubjects(accountBalanceDetail.dmBalanceKmId, [wages]))})`,
  sql`exists (select 1 from ${balanceLink} where ${and(ofEntry(balanceLink), eq(balanceLink.ywType, 'SALARY'))})`,
)!

export const seesPay = (company: CompanyAccess) => company.may(...toReadPayEntries)

const isTransfer = inArray(accountBalance.dmBalanceKmId, [transferIn, transferOut])

const rules = { id: accountBalance.balanceId, label: '日记账记录', switches: readJournalConfig }

/** Entries that members come to by a record of another area, or on the page of a project or department. */
export const anyEntryScope = dataScope(accountBalance, rules)

/** Every other read of entries goes through it, but for reconciliation, whose right covers all entries of an account. */
export const entryScope = dataScope(accountBalance, {
  ...rules,
  shown: ({ company }) => Promise.resolve(seesPay(company) ? undefined : sql`(${or(isPay, isTransfer)}) is not true`),
})

/** The entry, held, if the member may change it. */
export async function holdForChange(member: Member, balanceId: number) {
  const entry = await entryScope.holdForChange(member, balanceId)
  await needAccountRight(member.tx, member.company, member.userId, entry.accountId)
  return entry
}
