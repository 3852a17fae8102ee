import { and, inArray } from 'drizzle-orm'
import type { AccountBalance, ExternalBalance, JournalUserField } from '@/api/journal'
import { balanceLink } from '../../db/journal'
import type { Db } from '../../db/open'
import { total } from '../ledger/currencies'
import { journalUserFields } from './config'
import type { JournalRow } from './query'
import type { Member } from '../../http/access'

/**
 * Entries as other areas list them: with the part of the projects asked for, the advance that they belong to,
 * and the names of chosen options.
 */
export async function asExternal(member: Member, found: JournalRow[], projectIds: number[] = []): Promise<ExternalBalance[]> {
  const userFields = Object.values(await journalUserFields(member))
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
      ...Object.fromEntries(userFields.map((field) => [`userField${field.id}`, chosenName(field, row)])),
      dmDeptName: row.deptNameOnlyShow,
      employeeName: row.employeeNameOnlyShow,
      balanceProjectJe: total(own.map(({ je }) => je)).toNumber(),
      ysyfyjId: advanceOf('YSYFYJ', row.balanceId),
      ysyfyjCancelId: advanceOf('YSYFYJ_CANCEL', row.balanceId),
    }
  })
}

function chosenName({ id, llb, map_lb }: JournalUserField, row: AccountBalance) {
  const value = row[`userField${id as 1}`]
  return llb === '1' ? (map_lb[`i${value}`]?.dmName ?? '') : value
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
