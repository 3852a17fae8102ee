import { and, eq } from 'drizzle-orm'
import { accountBalance } from '../../db/journal'
import { forbid, refuse } from '../../http/refusal'
import { needAccountRight } from '../masterData/accountManagers'
import { isOn } from '../config/documents'
import { creatorsInReach } from '../people/dataScope'
import type { Member } from '../../http/access'
import { readJournalConfig } from '../journal/config'

/** Holds the entry until the caller's work is done. */
export async function lockEntry({ tx, company }: Member, balanceId: number) {
  const [found] = await tx
    .select()
    .from(accountBalance)
    .where(and(eq(accountBalance.balanceId, balanceId), eq(accountBalance.companyId, company.companyId)))
    .for('update')
  return found ?? refuse('该日记账记录不存在，请刷新后再试')
}

/** Where members change only the entries of their own group, whether this one was made there. */
export async function isInReach(member: Member, createUserId: number) {
  const creators = await creatorsInReach(member, async () => isOn((await readJournalConfig(member)).edit_self))
  return !creators || creators.includes(createUserId)
}

/** The entry, held, if the member may change it. */
export async function holdForChange(member: Member, balanceId: number) {
  const entry = await lockEntry(member, balanceId)
  if (!(await isInReach(member, entry.createUserId))) forbid('只能修改自己或同组成员添加的记录')
  await needAccountRight(member.tx, member.company, member.userId, entry.accountId)
  return entry
}
