import { and, eq, inArray, sql } from 'drizzle-orm'
import type { ExternalBalance } from '@/api/journal'
import { accountBalance, balanceLink } from '../../db/journal'
import type { Db } from '../../db/open'
import type { Member } from '../../http/access'
import { shownUserFields, userFieldMap } from '../config/userFields'
import type { Linked } from '../ledger'
import { total } from '../ledger/currencies'
import { journalPage, type JournalRow } from './query'

/**
 * Entries as other areas list them: with the part of the projects asked for, the advance that they belong to,
 * and the names of chosen options.
 */
export async function asExternal(member: Member, found: JournalRow[], projectIds: number[] = []): Promise<ExternalBalance[]> {
  const userFields = await userFieldMap(member, 'journal')
  const advanceOf = await advances(
    member.tx,
    found.map(({ row }) => row.balanceId),
  )
  return found.map(({ row, shares, lines }) => {
    const parts = [
      ...shares.map(({ dmProjectId, balanceProjectJe }) => ({ dmProjectId, je: balanceProjectJe })),
      ...lines.map(({ dmProjectId, balanceJe }) => ({ dmProjectId, je: balanceJe })),
    ]
    const own = parts.filter(({ dmProjectId }) => projectIds.includes(dmProjectId))
    return {
      ...row,
      ...shownUserFields(userFields, row),
      dmDeptName: row.deptNameOnlyShow,
      employeeName: row.employeeNameOnlyShow,
      balanceProjectJe: total(own.map(({ je }) => je)).toNumber(),
      ysyfyjId: advanceOf('YSYFYJ', row.balanceId),
      ysyfyjCancelId: advanceOf('YSYFYJ_CANCEL', row.balanceId),
    }
  })
}

/** The entries of a record that the member may see. */
export async function entriesLinkedTo(member: Member, { ywType, ywId }: Linked, projectIds?: number[]) {
  const isLinked = sql`${accountBalance.balanceId} in (select ${balanceLink.balanceId} from ${balanceLink}
    where ${and(eq(balanceLink.ywType, ywType), eq(balanceLink.ywId, ywId))})`
  const { data } = await journalPage(member, isLinked, { startLimit: 0, countLimit: 500 })
  return asExternal(member, data, projectIds)
}

async function advances(tx: Db, balanceIds: number[]) {
  const kinds = ['YSYFYJ', 'YSYFYJ_CANCEL'] as const
  const links = balanceIds.length
    ? await tx
        .select()
        .from(balanceLink)
        .where(and(inArray(balanceLink.balanceId, balanceIds), inArray(balanceLink.ywType, [...kinds])))
    : []
  return (kind: (typeof kinds)[number], id: number) => links.find(({ ywType, balanceId }) => ywType === kind && balanceId === id)?.ywId ?? 0
}
