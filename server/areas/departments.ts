/*
 * Serves the pages of departments: their configuration, the list with its statistics, the accounts
 * of one department and the tabs that ownerTabs builds. The list handler fetches one page first
 * and then asks for the statistics of just the ids on it, so both halves of the answer speak of
 * the same departments.
 */
import { and, eq } from 'drizzle-orm'
import { right, toSeeDepts } from '@/utils/rightNames'
import { readDocument } from '../books/config/documents'
import { deptAccounts } from '../books/departments/accounts'
import { deptPage } from '../books/departments/rows'
import { deptStatistics } from '../books/departments/statistics'
import { findOwner } from '../books/records/owner'
import { mentioning } from '../db/filters'
import { dept } from '../db/masterData'
import { post } from '../http/endpoint'
import { chosen, optionalDay, page, rawText, text, yesOrNo } from '../http/fields'
import { ownerTabs } from './projects/ownerTabs'

const filter = {
  deptName: text('部门名称'),
  isAvailable: yesOrNo('是否启用', '1'),
  /** Of what the statistics are. */
  beginRq: optionalDay('开始日期'),
  endRq: optionalDay('结束日期'),
}

export const departments = [
  post('/api/dept-manage/get-config', { unread: ['configCode'] }, async ({ tx, company }) => ({
    deptConfig: await readDocument(tx, company.companyId, 'ccc_dept_jsons'),
  })),

  post('/api/dept-manage/query', { rights: toSeeDepts, transaction: false, body: { ...filter, ...page } }, async (member) => {
    const { deptName, isAvailable, beginRq, endRq } = member.body
    // Without a choice this stays undefined, and drizzle's and() leaves undefined conditions out,
    // so departments of either state are listed.
    const isAsked = isAvailable === undefined ? undefined : eq(dept.isAvalible, Number(isAvailable))
    const deptList = await deptPage(member, and(mentioning(dept.deptName, deptName), isAsked), member.body)
    const found = deptList.data.map(({ dmDeptId }) => dmDeptId)
    return { deptList, accountBalanceStaticsMap: await deptStatistics(member, found, beginRq, endRq) }
  }),

  post(
    '/api/dept-manage/account-query',
    {
      rights: [right.members],
      // It only reads.
      demo: true,
      transaction: false,
      unread: ['dmPartnerId'],
      body: {
        dmDeptIdCheckCode: rawText('校验码', 20),
        dmDeptId: chosen('部门'),
        accountType: text('账户类型', 20),
        userId: chosen('账户管理人'),
      },
    },
    async (member) => {
      const { dmDeptIdCheckCode, dmDeptId, accountType, userId } = member.body
      const { id } = await findOwner(member, 'dept', dmDeptIdCheckCode, dmDeptId)
      // The department found by the check code must be among those chosen, if there are any. With
      // 7 found, [3, 5] gives an empty list, while [7, 9] and [] both give the accounts of 7.
      return dmDeptId.length && !dmDeptId.includes(id) ? [] : deptAccounts(member, id, accountType, userId)
    },
  ),

  ...ownerTabs('dept', '/api/dept-manage/', {
    incomes: right.deptIncome,
    expenses: right.deptSpending,
    debts: right.deptDebts,
    advances: right.deptAdvances,
    goods: () => [right.deptGoods],
  }),
]
