import { and, desc } from 'drizzle-orm'
import { right } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'
import { deptOrder, deptPage, deptRows } from '../books/departments/rows'
import { assign, assignable, assignedPage, takeBack } from '../books/managers/assignment'
import { findManagers, managedBy, type ManagedKind } from '../books/managers/managed'
import { matching, partnerOrder, partnerPage, partnerRows } from '../books/partners/rows'
import { matching as matchingProjects, orderOf, projectChoiceFields, projectFilterFields } from '../books/projects/filter'
import { projectPage, projectRows } from '../books/projects/rows'
import { mentioning } from '../db/filters'
import { dept, project } from '../db/masterData'
import { post } from '../http/endpoint'
import { chosen, id, ids, idsByUser, page, text } from '../http/fields'

/** Giving records to a member, and taking them back. `key` names their ids in the request. */
const saving = <Key extends string>(path: string, right: RightCode, kind: ManagedKind, key: Key) => [
  post(`${path}distribute-save`, { rights: [right], body: { userId: id('管辖人'), [key]: ids() } }, (member) => {
    const { userId, [key]: recordIds } = member.body as { userId: number } & Record<Key, number[]>
    return assign(member, kind, recordIds, userId)
  }),
  post(`${path}un-distribute-save`, { rights: [right], content: key, body: { [key]: idsByUser() } }, (member) =>
    takeBack(member, kind, member.body[key]),
  ),
]

const partnerQuery = {
  rights: [right.customers],
  transaction: false,
  body: { partnerName: text('客户名称'), partnerLxr: text('联系人'), partnerLb: text('客户分类'), userId: chosen('所属销售'), ...page },
} as const

const partners = [
  post('/api/partner/crm-distribute-query', partnerQuery, async (member) =>
    partnerPage(member, and(await assignable(member, 'partner'), matching({ ...member.body, isAvailable: 1 })), member.body),
  ),
  post('/api/partner/crm-un-distribute-query', partnerQuery, async (member) => {
    const { userId: userIds, ...filter } = member.body
    const where = matching({ ...filter, isAvailable: 1 })
    const rowsOf = (found: number[]) => partnerRows(member, found)
    return assignedPage(member, 'partner', { where, orderBy: await partnerOrder(member), userIds, rowsOf }, member.body)
  }),
  ...saving('/api/partner/crm-', right.customers, 'partner', 'dmPartnerIds'),
]

const { beginRq, endRq } = projectFilterFields
const projectQuery = { rights: [right.projects], transaction: false, body: { ...projectChoiceFields, beginRq, endRq, ...page } } as const

const projects = [
  post('/api/project/pm-distribute-query', projectQuery, async (member) => {
    const { data, ...more } = await projectPage(
      member,
      and(await assignable(member, 'project'), matchingProjects(member.body)),
      member.body,
      await orderOf(member, member.body.orderByAscDesc),
    )
    const managersOf = await findManagers(
      member.tx,
      'project',
      data.map(({ dmProjectId }) => dmProjectId),
    )
    return { data: data.map((row) => ({ ...row, nodbBelongToUserIds: managersOf(row.dmProjectId) })), ...more }
  }),
  post('/api/project/pm-un-distribute-query', projectQuery, async (member) => {
    const { userId: userIds, ...filter } = member.body
    const orderBy = [...(await orderOf(member, filter.orderByAscDesc)), desc(project.dmProjectId)]
    const rowsOf = (found: number[]) => projectRows(member, found)
    return assignedPage(member, 'project', { where: matchingProjects(filter), orderBy, userIds, rowsOf }, member.body)
  }),
  ...saving('/api/project/pm-', right.projects, 'project', 'dmProjectIds'),
]

const deptQuery = {
  rights: [right.assignDepts],
  transaction: false,
  body: { deptName: text('部门名称'), userId: chosen('管辖人'), ...page },
} as const

const depts = [
  post('/api/dept-manage/distribute-query', deptQuery, async (member) => {
    const { deptName, userId } = member.body
    const where = and(await assignable(member, 'dept'), mentioning(dept.deptName, deptName), managedBy('dept', userId))
    const deptList = await deptPage(member, where, member.body)
    const found = deptList.data.map(({ dmDeptId }) => dmDeptId)
    const managersOf = await findManagers(member.tx, 'dept', found)
    return { deptList, deptIdUserIdsMap: Object.fromEntries(found.map((dmDeptId) => [dmDeptId, managersOf(dmDeptId)])) }
  }),
  post('/api/dept-manage/un-distribute-query', deptQuery, async (member) => {
    const { deptName, userId: userIds } = member.body
    const where = mentioning(dept.deptName, deptName)
    const rowsOf = (found: number[]) => deptRows(member, found)
    return assignedPage(member, 'dept', { where, orderBy: deptOrder, userIds, rowsOf }, member.body)
  }),
  ...saving('/api/dept-manage/', right.assignDepts, 'dept', 'dmDeptIds'),
]

/** Who looks after partners, projects and departments. */
export const managers = [...partners, ...projects, ...depts]
