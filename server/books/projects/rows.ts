/*
 * Reads projects and shapes them for the app, as a page, as chosen rows or as a single detail. All
 * ways lead through `select`, which applies projectScope, and then `shown`, which adds sums,
 * invoices and the check code. Lists pass the result through `listed`, which turns hidden figures
 * into 0, while projectDetail keeps their null. projectPage sorts and cuts ids alone and leaves
 * the full rows to projectRows, so the costly figures are worked out for one page only.
 */
import { and, desc, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import type { PmProject, ProjectDetail } from '@/api/projects'
import { rounded } from '@/utils/decimals'
import { orNone, shownTime } from '../../db/columns'
import { partner, project } from '../../db/masterData'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { invoiceSummaries } from '../invoices/links'
import { findManagers } from '../managers/managed'
import { projectFigures, projectSums } from './figures'
import { projectScope, readProjectConfig } from './held'

/**
 * The cast to text has to come before `coalesce`, since an empty string is no valid date.
 */
const dayOrNone = (column: AnyPgColumn) => sql<string>`coalesce(${column}::text, '')`

/**
 * `partnerName` needs its `coalesce` because the left join in `select` gives null for a project
 * without a partner. The amount is cast to float8 so that it arrives as a number: drivers commonly
 * hand over numeric as a string.
 */
const fields = {
  dmProjectId: project.dmProjectId,
  projectName: project.projectName,
  projectBzu: project.projectBzu,
  saleBuySelf: sql<1 | 2 | 3>`${project.saleBuySelf}`,
  projectTypeId: orNone(project.projectTypeId),
  dmPartnerId: orNone(project.dmPartnerId),
  partnerName: sql<string>`coalesce(${partner.partnerName}, '')`,
  beginRq: dayOrNone(project.beginRq),
  endRq: dayOrNone(project.endRq),
  projectJe: sql<number>`${project.projectJe}::float8`,
  jeType: project.jeType,
  projectShouldType: sql<0 | 1 | 2 | 3>`${project.projectShouldType}`,
  projectPics: project.projectPics,
  projectFinishDate: sql<0 | 1>`${project.isFinished}::int`,
  isFromCrm: project.isFromCrm,
  isAvalible: project.isAvalible,
  firstSpell: project.firstSpell,
  createUserid: project.createUserId,
  createTime: shownTime(project.createTime),
  lastupdate_userId: project.lastupdateUserId,
  lastupdate_time: shownTime(project.lastupdateTime),
}

async function select(member: Member, ids: number[]) {
  const { readable } = await projectScope.of(member)
  // The left join keeps projects that have no partner. The rows come in no particular order, so a
  // caller that needs one must restore it, as projectRows does.
  return member.tx
    .select(fields)
    .from(project)
    .leftJoin(partner, eq(partner.dmPartnerId, project.dmPartnerId))
    .where(and(readable, inArray(project.dmProjectId, ids)))
}

type Selected = Awaited<ReturnType<typeof select>>[number]

async function shown(member: Member, found: Selected[]): Promise<ProjectDetail['project'][]> {
  const ids = found.map(({ dmProjectId }) => dmProjectId)
  const config = await readProjectConfig(member)
  const sumsOf = await projectSums(member, ids)
  const invoices = await invoiceSummaries(member.tx, 'PROJECT', ids)
  // Sums and invoices were fetched once for all ids above, so this loop sends no query per
  // project. Keys that are spread later replace equal ones from the row.
  return found.map((row) => {
    // The second argument picks the side: 1 for money received, -1 for money paid.
    const [received, paid] = [sumsOf(row.dmProjectId, 1), sumsOf(row.dmProjectId, -1)]
    return {
      ...row,
      ...projectFigures(row, config, sumsOf),
      ...invoices(row.dmProjectId, String(row.projectJe)),
      checkcode: member.services.checkCodes.of('project', row.dmProjectId),
      sumIncBalanceJe: rounded(received.booked),
      sumPayBalanceJe: rounded(paid.booked),
      lastIncBalanceRq: received.lastRq,
      lastBalanceRq4show: received.lastRq,
    }
  })
}

/** Lists add their figures up: one that is hidden counts nothing. */
const listed = (row: ProjectDetail['project']): PmProject => ({
  ...row,
  sumIncShouldJe4show: row.sumIncShouldJe4show ?? 0,
  sumIncShouldedJe4show: row.sumIncShouldedJe4show ?? 0,
  sumIncShouldYe4show: row.sumIncShouldYe4show ?? 0,
  sumPayShouldJe4show: row.sumPayShouldJe4show ?? 0,
  sumPayShouldedJe4show: row.sumPayShouldedJe4show ?? 0,
  sumPayShouldYe4show: row.sumPayShouldYe4show ?? 0,
  profitJe4show: row.profitJe4show ?? 0,
})

/** Those of these projects that the member may see, in this order, as the app gets them. */
export async function projectRows(member: Member, ids: number[]) {
  const found = await shown(member, await select(member, ids))
  const rowOf = new Map(found.map((row) => [row.dmProjectId, listed(row)]))
  // Ids without a readable row drop out silently. For ids 7, 3, 5 where only 3 and 7 were found,
  // the result is 7, 3.
  return ids.flatMap((id) => rowOf.get(id) ?? [])
}

/** Projects by pages, the newest first unless another order is given. Of very many only the ids are put in order. */
export async function projectPage(member: Member, where: SQL | undefined, asked: Page, order: SQL[] = []) {
  const { readable } = await projectScope.of(member)
  // The id at the end settles ties of the given order. Without it, projects with equal values
  // could change places between two queries and turn up on two pages or on none.
  const query = member.tx
    .select({ id: project.dmProjectId })
    .from(project)
    .where(and(readable, where))
    .orderBy(...order, desc(project.dmProjectId))
  const { data, ...more } = await pageOf(query, asked, [project.dmProjectId])
  const ids = data.map(({ id }) => id)
  // `projectRows` brings the rows back into the order of the sorted ids.
  return { data: await projectRows(member, ids), ...more }
}

async function one(member: Member, dmProjectId: number) {
  const [found] = await shown(member, await select(member, [dmProjectId]))
  // An id that doesn't exist and one that the member may not see end in the same refusal.
  return found ?? projectScope.refuseUnknown()
}

/**
 * Hidden figures are 0 here as in the lists, unlike in projectDetail.
 */
export const projectRow = async (member: Member, dmProjectId: number) => listed(await one(member, dmProjectId))

/** With who looks after it, and null for figures that the company doesn't want to see. */
export async function projectDetail(member: Member, dmProjectId: number): Promise<ProjectDetail> {
  const found = await one(member, dmProjectId)
  const managersOf = await findManagers(member.tx, 'project', [dmProjectId])
  // Only a project whose projectShouldType is 0 gets 0 for canRecalculateShould; 1 to 3 give 1.
  return {
    project: found,
    canRecalculateSumBalance: 1,
    canRecalculateShould: found.projectShouldType === 0 ? 0 : 1,
    project_belongToUserList: managersOf(dmProjectId).map((userId) => ({ userId })),
  }
}
