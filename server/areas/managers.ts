/*
 * Serves the lists and actions by which partners, projects and departments are put under a
 * managing user and taken back. For each of the three kinds one query lists what the member can
 * assign, another what is assigned already, one save assigns a list of ids to a user, and one
 * takes ids back. The queries turn the request body into a condition and leave paging to the
 * helpers of the books. The saves hand the body on to assign or takeBack, with 'partner',
 * 'project' or 'dept' telling them which kind is meant.
 */
import { and, desc } from 'drizzle-orm'
import { right } from '@/utils/rightNames'
import { deptOrder, deptPage, deptRows } from '../books/departments/rows'
import { assign, assignable, assignedPage, takeBack } from '../books/managers/assignment'
import { findManagers, managedBy } from '../books/managers/managed'
import { matchingPartners, partnerOrder, partnerPage, partnerRows } from '../books/partners/rows'
import { matchingProjects, orderOf, projectChoiceFields, projectFilterFields } from '../books/projects/filter'
import { projectPage, projectRows } from '../books/projects/rows'
import { mentioning } from '../db/filters'
import { dept, project } from '../db/masterData'
import { post } from '../http/endpoint'
import { chosen, id, ids, idsByUser, page, text } from '../http/fields'

/**
 * Shared by the three distribute-save endpoints, so that userId is read by one rule and under one
 * label whatever is assigned.
 */
const manager = id('管辖人')

/**
 * Both partner queries read this body but use userId differently: the first passes it on with the
 * other filters, the second takes it out.
 */
const partnerQuery = {
  rights: [right.customers],
  transaction: false,
  body: { partnerName: text('客户名称'), partnerLxr: text('联系人'), partnerLb: text('客户分类'), userId: chosen('所属销售'), ...page },
} as const

const partners = [
  post('/api/partner/crm-distribute-query', partnerQuery, async (member) =>
    partnerPage(member, and(await assignable(member, 'partner'), matchingPartners({ ...member.body, isAvailable: 1 })), member.body),
  ),
  post('/api/partner/crm-un-distribute-query', partnerQuery, async (member) => {
    // Here userId says whose assignments are listed, so it goes to assignedPage as userIds. Left
    // in the filter, it would reach matchingPartners as well.
    const { userId: userIds, ...filter } = member.body
    // isAvailable stands after the spread, so the condition holds whatever the filter contains.
    const where = matchingPartners({ ...filter, isAvailable: 1 })
    const rowsOf = (found: number[]) => partnerRows(member, found)
    return assignedPage(member, 'partner', { where, orderBy: await partnerOrder(member), userIds, rowsOf }, member.body)
  }),
  post('/api/partner/crm-distribute-save', { rights: [right.customers], body: { userId: manager, dmPartnerIds: ids() } }, (member) =>
    assign(member, 'partner', member.body.dmPartnerIds, member.body.userId),
  ),
  post(
    '/api/partner/crm-un-distribute-save',
    { rights: [right.customers], content: 'dmPartnerIds', body: { dmPartnerIds: idsByUser() } },
    (member) => takeBack(member, 'partner', member.body.dmPartnerIds),
  ),
]

/**
 * Just the two dates are taken over from the filter fields; the rest of the body comes from the
 * choice fields and paging.
 */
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
    // One call covers the whole page and gives back a lookup function, so the map over the rows
    // below needs no query per project.
    const managersOf = await findManagers(
      member.tx,
      'project',
      data.map(({ dmProjectId }) => dmProjectId),
    )
    return { data: data.map((row) => ({ ...row, nodbBelongToUserIds: managersOf(row.dmProjectId) })), ...more }
  }),
  post('/api/project/pm-un-distribute-query', projectQuery, async (member) => {
    const { userId: userIds, ...filter } = member.body
    // The id comes last to break ties: projects equal in the chosen order would otherwise have no
    // fixed place and could show up on two pages or on none.
    const orderBy = [...(await orderOf(member, filter.orderByAscDesc)), desc(project.dmProjectId)]
    const rowsOf = (found: number[]) => projectRows(member, found)
    return assignedPage(member, 'project', { where: matchingProjects(filter), orderBy, userIds, rowsOf }, member.body)
  }),
  post('/api/project/pm-distribute-save', { rights: [right.projects], body: { userId: manager, dmProjectIds: ids() } }, (member) =>
    assign(member, 'project', member.body.dmProjectIds, member.body.userId),
  ),
  post(
    '/api/project/pm-un-distribute-save',
    { rights: [right.projects], content: 'dmProjectIds', body: { dmProjectIds: idsByUser() } },
    (member) => takeBack(member, 'project', member.body.dmProjectIds),
  ),
]

const deptQuery = {
  rights: [right.assignDepts],
  transaction: false,
  body: { deptName: text('部门名称'), userId: chosen('管辖人'), ...page },
} as const

const depts = [
  post('/api/dept-manage/distribute-query', deptQuery, async (member) => {
    const { deptName, userId } = member.body
    // The conditions are joined by drizzle's and, which leaves out those that are undefined. The
    // user narrows the list through managedBy here, whereas the next query gives him to
    // assignedPage.
    const where = and(await assignable(member, 'dept'), mentioning(dept.deptName, deptName), managedBy('dept', userId))
    const deptList = await deptPage(member, where, member.body)
    const found = deptList.data.map(({ dmDeptId }) => dmDeptId)
    const managersOf = await findManagers(member.tx, 'dept', found)
    // Unlike for projects, the managers come beside the page and not inside its rows, keyed by
    // department id. Departments 3 and 5 give an object with the keys '3' and '5'; an empty page
    // gives an empty object.
    return { deptList, deptIdUserIdsMap: Object.fromEntries(found.map((dmDeptId) => [dmDeptId, managersOf(dmDeptId)])) }
  }),
  post('/api/dept-manage/un-distribute-query', deptQuery, async (member) => {
    const { deptName, userId: userIds } = member.body
    const where = mentioning(dept.deptName, deptName)
    const rowsOf = (found: number[]) => deptRows(member, found)
    return assignedPage(member, 'dept', { where, orderBy: deptOrder, userIds, rowsOf }, member.body)
  }),
  post('/api/dept-manage/distribute-save', { rights: [right.assignDepts], body: { userId: manager, dmDeptIds: ids() } }, (member) =>
    assign(member, 'dept', member.body.dmDeptIds, member.body.userId),
  ),
  post(
    '/api/dept-manage/un-distribute-save',
    { rights: [right.assignDepts], content: 'dmDeptIds', body: { dmDeptIds: idsByUser() } },
    (member) => takeBack(member, 'dept', member.body.dmDeptIds),
  ),
]

/** Who looks after partners, projects and departments. */
export const managers = [...partners, ...projects, ...depts]
