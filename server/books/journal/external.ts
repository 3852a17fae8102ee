/*
 * Turns journal rows into the shapes that pages outside the journal show. `asExternal` is the
 * base: it reads user fields, advances and uses once for the whole list, then matches them to the
 * entries in memory. `entriesLinkedTo` finds the entries of one record and adds the amount of each
 * link, while `asOwned` works out what one project or department has of each entry.
 */
import { and, eq, inArray, sql } from 'drizzle-orm'
import type { ExternalBalance, OwnedBalance } from '@/api/journal'
import { total } from '@/utils/decimals'
import { accountBalance, balanceLink } from '../../db/journal'
import type { Db } from '../../db/db'
import type { Member } from '../../http/access'
import { shownUserFields, userFieldMap } from '../config/userFields'
import { anyEntryScope, type Linked } from '../ledger'
import { usesOf } from '../ledger/uses'
import type { Owner } from '../records/owner'
import { asPay, payUntold } from './pay'
import { journalPage, type JournalRow } from './query'

/** What an entry is divided into. Projects that share one leave it with its department. */
const partsOf = ({ shares, lines }: JournalRow) => [
  ...shares.map(({ dmProjectId, balanceProjectJe }) => ({ dmProjectId, dmDeptId: 0, je: balanceProjectJe })),
  ...lines.map(({ dmProjectId, dmDeptId, balanceJe }) => ({ dmProjectId, dmDeptId, je: balanceJe })),
]

/**
 * Adds as decimals and makes a number only of the result, so 0.1 and 0.2 come to 0.3.
 */
const sumOf = (parts: { je: number }[]) => total(parts.map(({ je }) => je)).toNumber()

/**
 * Entries as other areas list them: with the part of the projects asked for, the advance that they belong to,
 * what they pay, and the names of chosen options.
 */
export async function asExternal(member: Member, found: JournalRow[], projectIds: number[] = []): Promise<ExternalBalance[]> {
  const userFields = await userFieldMap(member, 'journal')
  const balanceIds = found.map(({ row }) => row.balanceId)
  const advanceOf = await advances(member.tx, balanceIds)
  const uses = await usesOf(member.tx, balanceIds)
  return found.map((entry) => {
    const { row } = entry
    // With shares of 30 for project 7 and 70 for project 8, asking for 7 gives 30. An undivided
    // entry has no parts, so its `balanceProjectJe` stays undefined even if it names the project
    // itself.
    const asked = partsOf(entry).filter(({ dmProjectId }) => projectIds.includes(dmProjectId))
    return {
      ...row,
      ...shownUserFields(userFields, row),
      dmDeptName: row.deptNameOnlyShow,
      employeeName: row.employeeNameOnlyShow,
      balanceProjectJe: asked.length ? sumOf(asked) : undefined,
      ysyfyjId: advanceOf('YSYFYJ', row.balanceId),
      ysyfyjCancelId: advanceOf('YSYFYJ_CANCEL', row.balanceId),
      uses: uses.filter(({ balanceId }) => balanceId === row.balanceId).map(({ title, code, je }) => ({ title, code, je })),
    }
  })
}

/** The entries of a record, which the member may see. */
export async function entriesLinkedTo(member: Member, { ywType, ywId }: Linked, projectIds?: number[]) {
  const isLinked = sql`${accountBalance.balanceId} in (select ${balanceLink.balanceId} from ${balanceLink}
    where ${and(eq(balanceLink.ywType, ywType), eq(balanceLink.ywId, ywId))})`
  // At most 500 entries come back.
  const { data } = await journalPage(member, isLinked, { scope: anyEntryScope, startLimit: 0, countLimit: 500 })
  const links = await member.tx
    .select()
    .from(balanceLink)
    .where(and(eq(balanceLink.ywType, ywType), eq(balanceLink.ywId, ywId)))
  // An entry can be linked with an amount of its own, so this is told beside the entry's.
  const linkedJe = new Map(links.map(({ balanceId, je }) => [balanceId, Number(je)]))
  return (await asExternal(member, data, projectIds)).map((entry) => ({ ...entry, linkedJe: linkedJe.get(entry.balanceId) }))
}

/** Entries as the pages of one project or department list them, with its part of each and those of all projects. */
export async function asOwned(member: Member, found: JournalRow[], { key, id }: Owner): Promise<OwnedBalance[]> {
  const entries = await asExternal(member, found, key === 'dmProjectId' ? [id] : [])
  const untold = await payUntold(member, entries)
  // Relies on `asExternal` keeping the order and length of `found`: the index leads back to the
  // row with the parts.
  return entries.map((entry, index) => {
    const parts = partsOf(found[index])
    // Divided for this kind of owner only. Shares of projects carry department 0, so an entry of
    // 100 shared by two projects still counts with its whole 100 for a department.
    const isDivided = parts.some((part) => part[key])
    // Of lines with 60 for department 2 and 40 for department 3, department 2 gets 60.
    const own = sumOf(parts.filter((part) => part[key] === id))
    // Each project once, even with several lines; 0, which stands for no project, is left out.
    const projects = [...new Set(parts.map(({ dmProjectId }) => dmProjectId))].filter(Boolean).map((dmProjectId) => ({
      dmProjectId,
      notdbItemJe: sumOf(parts.filter((part) => part.dmProjectId === dmProjectId)),
    }))
    const owned = {
      ...entry,
      balanceDeptJe: key === 'dmDeptId' && isDivided ? own : undefined,
      notdbItemJe: isDivided ? own : entry.balanceJe,
      projects: projects.length ? projects : null,
    }
    // Comes last so that `asPay` also gets the amounts added here.
    return untold.has(entry.balanceId) ? asPay(owned) : owned
  })
}

/**
 * Reads the links of all entries in one query and returns a lookup, which gives 0 for an entry
 * without an advance of that kind. An empty list needs no query.
 */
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
