/*
 * Reads departments page by page, with what the member may read worked into the condition.
 * deptPage runs the query and adds a check code to each row; deptRows goes through it for known
 * ids, so both give rows of the same shape.
 */
import { and, asc, desc, inArray, type SQL } from 'drizzle-orm'
import type { DeptManageRecord } from '@/api/departments'
import { dept } from '../../db/masterData'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { deptFields } from '../masterData/lists'
import { deptScope } from './held'

/**
 * The id decides between departments of equal orderby, so that pages neither repeat nor miss one.
 */
export const deptOrder = [desc(dept.orderby), asc(dept.dmDeptId)]

/** The departments under management that the member may see, as the app gets them. */
export async function deptPage(member: Member, where: SQL | undefined, asked: Page) {
  const { readable } = await deptScope.of(member)
  const query = member.tx
    .select(deptFields)
    .from(dept)
    .where(and(readable, where))
    .orderBy(...deptOrder)
  const { data, ...more } = await pageOf(query, asked)
  const shown = data.map((row): DeptManageRecord => ({
    ...row,
    checkcode: member.services.checkCodes.of('dept', row.dmDeptId),
  }))
  return { data: shown, ...more }
}

/**
 * Rows come in deptOrder, not in the order of ids, and those the member may not read are missing.
 */
export const deptRows = async (member: Member, ids: number[]) =>
  (await deptPage(member, inArray(dept.dmDeptId, ids), { startLimit: 0, countLimit: ids.length })).data
