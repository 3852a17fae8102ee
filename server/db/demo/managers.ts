/*
 * Assigns users to partners, projects and departments by turning one table of lists into rows of
 * id pairs, one insert for each kind. The ids are those of the demonstration company, so
 * plantManagers needs no company id, and the people and things named must be planted before it
 * runs.
 */
import { demoUserId } from '../../books/people/users'
import { deptManager } from '../departments'
import type { Db } from '../db'
import { partnerManager } from '../partners'
import { projectManager } from '../projects'
import { idOf } from './members'

/** Who looks after which partners, projects and departments. Some have nobody yet. */
const lookedAfter = [
  { userId: demoUserId, partners: [4, 11, 13, 14, 17, 19], projects: [1, 3, 5], depts: [1] },
  { userId: idOf('沈知夏'), partners: [], projects: [2, 6], depts: [2, 4] },
  { userId: idOf('周景行'), partners: [3, 11, 13, 16, 23], projects: [1, 4], depts: [3] },
  { userId: idOf('苏念一'), partners: [1, 5, 6, 9], projects: [2, 7], depts: [3] },
  { userId: idOf('叶远航'), partners: [2, 3, 8, 10, 11, 12, 15], projects: [1, 4], depts: [] },
  { userId: idOf('何大川'), partners: [], projects: [6], depts: [5] },
]

export async function plantManagers(tx: Db) {
  // Each pair becomes a row, so partner 11, listed under three users, gets three managers. An
  // empty list adds no row, and partner 7, listed nowhere, has no manager.
  await tx
    .insert(partnerManager)
    .values(lookedAfter.flatMap(({ userId, partners }) => partners.map((dmPartnerId) => ({ dmPartnerId, userId }))))
  await tx
    .insert(projectManager)
    .values(lookedAfter.flatMap(({ userId, projects }) => projects.map((dmProjectId) => ({ dmProjectId, userId }))))
  await tx.insert(deptManager).values(lookedAfter.flatMap(({ userId, depts }) => depts.map((dmDeptId) => ({ dmDeptId, userId }))))
}
