import { accountBalance } from '../../db/journal'
import type { Member } from '../../http/access'
import { readJournalConfig } from '../journal/config'
import { needAccountRight } from '../masterData/accountManagers'
import { dataScope } from '../records/dataScope'

/** Every read of entries goes through it, but for reconciliation, whose right covers all entries of an account. */
export const entryScope = dataScope(accountBalance, {
  id: accountBalance.balanceId,
  label: '日记账记录',
  switches: readJournalConfig,
})

/** The entry, held, if the member may change it. */
export async function holdForChange(member: Member, balanceId: number) {
  const entry = await entryScope.holdForChange(member, balanceId)
  await needAccountRight(member.tx, member.company, member.userId, entry.accountId)
  return entry
}
