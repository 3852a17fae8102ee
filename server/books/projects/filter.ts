/*
 * Turns the search fields of projects into one SQL condition, and a requested order into ORDER BY
 * terms. ProjectFilter makes every field optional, so matchingProjects can be called with just a
 * few of them; drizzle's `and` skips the parts that come out undefined. Neither result limits rows
 * to the company or to what the member may see: projectPage joins the condition with `readable`
 * from projectScope.
 */
import { and, asc, eq, gte, isNull, lte, or, sql, type SQL } from 'drizzle-orm'
import { z } from 'zod'
import { allRead, among, mentioning } from '../../db/filters'
import { partner, project } from '../../db/masterData'
import type { Member } from '../../http/access'
import { chosen, optionalDay, text, whole, yesOrNo } from '../../http/fields'
import { projectSorts, sortOf } from '../config/documents'
import { invoicesWanted, withInvoices } from '../invoices/filter'
import { managedBy } from '../managers/managed'
import { readProjectConfig } from './held'

/** What projects are searched by where members are given some to look after, too. */
export const projectChoiceFields = {
  projectName: text('项目名称'),
  saleBuySelf: chosen('项目类型'),
  projectTypeId: chosen('项目分类'),
  dmPartnerId: chosen('对方单位'),
  /** Who looks after them. */
  userId: chosen('管辖人'),
  orderByAscDesc: text('排序方式', 60),
}

/**
 * The fallback -1 of projectShouldType stands for no choice: matchingProjects compares 0 to 3 with
 * the column and skips anything below 0. The two days ask for an overlap, not for containment:
 * 2026-01-01 to 2026-01-31 also finds a project that ran from 2025-12-10 to 2026-01-05, and a
 * project without a begin or end counts as open on that side.
 */
export const projectFilterFields = {
  ...projectChoiceFields,
  projectShouldType: whole('应收应付方式', { min: -1, max: 3, fallback: -1 }),
  partnerName: text('对方单位关键字'),
  invoiceYeType: invoicesWanted(),
  projectFinishDate: yesOrNo('完成标记', '0'),
  isAvailable: yesOrNo('是否启用', '1'),
  /** Days that its own time touches. */
  beginRq: optionalDay('开始日期'),
  endRq: optionalDay('结束日期'),
}

/** What is left out or empty filters nothing. */
type ProjectFilter = Partial<z.infer<z.ZodObject<typeof projectFilterFields>>>

/** The condition on `project`. */
export const matchingProjects = ({
  projectName,
  partnerName,
  saleBuySelf,
  projectTypeId,
  dmPartnerId,
  userId,
  projectShouldType,
  projectFinishDate,
  isAvailable,
  invoiceYeType,
  endRq,
  beginRq,
  orderByAscDesc: _,
  ...rest
}: ProjectFilter) =>
  and(
    mentioning(project.projectName, projectName),
    partnerName
      ? sql`exists (select 1 from ${partner} where ${and(eq(partner.dmPartnerId, project.dmPartnerId), mentioning(partner.partnerName, partnerName))})`
      : undefined,
    among(project.saleBuySelf, saleBuySelf),
    among(project.projectTypeId, projectTypeId),
    among(project.dmPartnerId, dmPartnerId),
    managedBy('project', userId),
    projectShouldType === undefined || projectShouldType < 0 ? undefined : eq(project.projectShouldType, projectShouldType),
    projectFinishDate === undefined ? undefined : eq(project.isFinished, projectFinishDate),
    isAvailable === undefined ? undefined : eq(project.isAvalible, Number(isAvailable)),
    withInvoices({ ywType: 'PROJECT', ywId: project.dmProjectId, je: project.projectJe }, invoiceYeType),
    endRq ? or(isNull(project.beginRq), lte(project.beginRq, endRq)) : undefined,
    beginRq ? or(isNull(project.endRq), gte(project.endRq, beginRq)) : undefined,
    allRead(rest),
  )

/** What a list can ask for by itself, in place of the company's own order. */
const askedOrders = new Map([
  ['qqquery_table_aliasqq.dm_project_id asc', [asc(project.firstSpell), asc(project.projectName)]],
  ['qqquery_table_aliasqq.dm_project_id desc', []],
])

/** For `projectPage`, which puts the newest first where this says nothing. */
export async function orderOf(member: Member, asked: string): Promise<SQL[]> {
  const config = await readProjectConfig(member)
  const configured = [
    sortOf(projectSorts, config.orderby_inc_1, config.ascdesc_inc_1),
    sortOf(projectSorts, config.orderby_inc_2, config.ascdesc_inc_2),
  ].flatMap((sort) => {
    // With neither sort configured the result is an empty list, and projectPage is left with its
    // descending ids.
    if (!sort) return []
    // A sort by name goes by firstSpell first, and the name itself only decides between equal
    // ones.
    const columns = sort.field === 'projectName' ? [project.firstSpell, project.projectName] : [project[sort.field]]
    // The direction is a keyword, which can't be a bound parameter. PostgreSQL would put nulls
    // first when descending, hence `nulls last`.
    return columns.map((column) => sql`${column} ${sql.raw(sort.direction)} nulls last`)
  })
  // `??` lets the empty list of the descending entry stand: it means newest first and must not
  // fall back to the configured order.
  return askedOrders.get(asked) ?? configured
}
