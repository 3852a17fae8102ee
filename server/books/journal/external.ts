import { and, inArray } from 'drizzle-orm'
import type { ExternalBalance } from '@/api/journal'
import { balanceLink } from '../../db/journal'
import type { Db } from '../../db/open'
import type { Member } from '../../http/access'
import { shownUserFields, userFieldMap } from '../config/userFields'
import { total } from '../ledger/currencies'
import type { JournalRow } from './query'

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
