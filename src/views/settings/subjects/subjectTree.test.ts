/*
 * Checks the order of the subject list and the actions offered for a subject. Both tests build
 * bare subjects through one helper and pass them to the plain functions of `subjectTree`, so no
 * component or store takes part. The expected arrays fix the order as well as the content.
 */
import { expect, test } from 'vitest'
import type { Subject } from '@/components/trees/tree'
import { actionsFor, idsIn, pinnedFirst } from './subjectTree'

/**
 * Company 7 stands for a company's own subject; cases with `companyId: 0` get the shared one's
 * rules.
 */
const subject = (fields: Partial<Subject>) => ({ companyId: 7, parentDmBalanceKmId: 0, isAvalible: 1, ...fields }) as Subject

test('pinned subjects come first, in the order of their ids as texts', () => {
  const subjects = new Map([3, 5, 12, 105].map((id) => [id, subject({ dmBalanceKmId: id })]))
  const ids = (pins: string) => pinnedFirst(subjects, idsIn(pins)).map(({ dmBalanceKmId }) => dmBalanceKmId)
  // As texts, "12" sorts before "5". No subject has the id 999, so it drops out.
  expect(ids('5;12;999')).toEqual([12, 5, 3, 105])
  expect(ids('')).toEqual([3, 5, 12, 105])
  expect(subjects.size).toBe(4)
})

test.each([
  { fields: {}, pinned: false, actions: ['添加', '修改', '停用', '置顶', '删除'] },
  { fields: { isAvalible: 0 }, pinned: true, actions: ['添加', '修改', '启用', '取消置顶', '删除'] },
  { fields: { parentDmBalanceKmId: 5 }, pinned: false, actions: ['修改', '停用', '置顶', '删除'] },
  { fields: { companyId: 0 }, pinned: true, actions: ['取消置顶'] },
  { fields: { companyId: 0, isAllowAddChild: 1, nodbIsAllowStop: 1 }, pinned: false, actions: ['置顶', '添加', '停用'] },
  { fields: { companyId: 0, parentDmBalanceKmId: 5 }, pinned: false, actions: ['停用', '置顶', '删除'] },
])('$fields offers $actions', ({ fields, pinned, actions }) => {
  expect(actionsFor(subject(fields), pinned)).toEqual(actions)
})
