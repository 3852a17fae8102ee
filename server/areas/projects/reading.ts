/*
 * Declares the endpoints that read projects: the settings with their option labels, the list, one
 * row and the detail, and two recalculation requests. Apart from the settings, they share the
 * rights needed to see projects and hand their work to the project functions in the books. The
 * recalculation requests write nothing and only look the project up.
 */
import type { ProjectConfigAnswer } from '@/api/projects'
import { toSeeProjects } from '@/utils/rightNames'
import { readDocument } from '../../books/config/documents'
import { projectScope } from '../../books/projects/held'
import { matchingProjects, orderOf, projectFilterFields } from '../../books/projects/filter'
import { projectDetail, projectPage, projectRow } from '../../books/projects/rows'
import type { Member } from '../../http/access'
import { post } from '../../http/endpoint'
import { id, page } from '../../http/fields'

/**
 * Shared by the four endpoints that take a single project, so their rights and body cannot drift
 * apart.
 */
const one = { rights: toSeeProjects, body: { dmProjectId: id('项目') } } as const

/** The ways to reckon what a project is owed, has received, owes and has paid. */
const projectShouldTypeMap = {
  0: '根据本项目金额及关联日记账计算',
  1: '应收应付及已收已付均从应收应付模块计算',
  2: '应收应付及已收从应收应付模块计算，已付从日记账支出计算',
  3: '应收应付及已付从应收应付模块计算，已收从日记账收入计算',
}

/** Under letters, which keep the order that numbers would lose. */
const invoiceYeTypeMap = {
  a: { _key: '-1', _label: '无需发票' },
  b: { _key: '-2', _label: '无需发票或余额为0' },
  c: { _key: '-3', _label: '需要发票且余额为0' },
  d: { _key: '1', _label: '需要发票且余额大于0' },
  e: { _key: '2', _label: '需要发票且金额、余额均大于0' },
}

/**
 * Awaiting the lookup lets its refusal reach the caller. The record itself is dropped, so a
 * successful answer carries no data.
 */
const checked = async (member: Member & { body: { dmProjectId: number } }) => {
  await projectScope.find(member, member.body.dmProjectId)
}

/**
 * The order of the list is worked out before the page is read, because it may come from the
 * company's settings when the request names none.
 */
export const reading = [
  post('/api/project/pm-get-config', { unread: ['configCode'] }, async ({ tx, company }): Promise<ProjectConfigAnswer> => ({
    companyConfig: await readDocument(tx, company.companyId, 'ccc_project_jsons'),
    projectShouldTypeMap,
    invoiceYeTypeMap,
  })),

  post('/api/project/pm-query', { rights: toSeeProjects, transaction: false, body: { ...projectFilterFields, ...page } }, async (member) =>
    projectPage(member, matchingProjects(member.body), member.body, await orderOf(member, member.body.orderByAscDesc)),
  ),

  post('/api/project/pm-get-by-id', one, (member) => projectRow(member, member.body.dmProjectId)),
  post('/api/project/pm-detail-get', one, (member) => projectDetail(member, member.body.dmProjectId)),

  // Figures are reckoned whenever they are read, so they are right by now.
  post('/api/project/pm-recalculate-sum-balance', one, checked),
  post('/api/project/pm-recalculate-should-inc-pay-je', one, checked),
]
