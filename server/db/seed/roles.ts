/*
 * Keeps the shared roles as a constant list and writes it to the database, one `role` row for an
 * entry and one `roleRight` row for each of its codes. Seeding can be repeated: roles are updated
 * in place by id, while their rights are deleted and inserted anew, so a code taken out of the
 * list is gone after the next run.
 */
import { inArray, sql } from 'drizzle-orm'
import { ofDepts, ofProjects, right } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'
import { role, roleRight } from '../companies'
import type { Db } from '../db'

interface SharedRole {
  /**
   * Seeding finds the row again by this number: under another one the role is inserted as new, and
   * the old row stays with its rights.
   */
  roleId: number
  roleName: string
  roleSm: string
  codes: RightCode[]
}

/**
 * Ids must differ: Postgres refuses an upsert that meets the same key twice in one statement.
 */
export const sharedRoles: SharedRole[] = [
  {
    roleId: 1,
    roleName: '财务负责人',
    roleSm: '全部财务与审批',
    codes: [
      right.overview,
      right.accountTypes,
      right.reports,
      right.readReports,
      right.configureReports,
      right.journal,
      right.reconcile,
      right.receivables,
      right.settleReceivables,
      right.payables,
      right.settlePayables,
      right.readAdvances,
      right.writeOffAdvances,
      right.payClaims,
      right.claimStatistics,
      right.handOverClaims,
      right.approve,
      right.payApplications,
      right.returnApplications,
      '5011',
      right.assets,
      right.customers,
      right.projects,
      ...ofProjects,
      right.assignDepts,
      ...ofDepts,
      right.invoices,
      right.salary,
      right.lockSalary,
      right.allWorkLogs,
      right.settings,
      right.allData,
    ],
  },
  {
    roleId: 2,
    roleName: '会计',
    roleSm: '记账、往来、发票、工资',
    codes: [
      right.overview,
      right.reports,
      right.journal,
      right.receivables,
      right.settleReceivables,
      right.payables,
      right.settlePayables,
      right.readAdvances,
      right.writeOffAdvances,
      right.claimStatistics,
      right.assets,
      right.projectIncome,
      right.projectSpending,
      right.projectDebts,
      right.projectAdvances,
      right.projectReports,
      ...ofDepts,
      right.invoices,
      right.salary,
      right.workLogs,
      right.partners,
      right.projectRecords,
      right.depts,
      right.employees,
      right.allData,
    ],
  },
  {
    roleId: 3,
    roleName: '出纳',
    roleSm: '收付款、对账、报销付款',
    codes: [
      right.overview,
      right.journal,
      right.reconcile,
      right.settleReceivables,
      right.settlePayables,
      right.writeOffAdvances,
      right.payClaims,
      right.payApplications,
      right.returnApplications,
      right.workLogs,
    ],
  },
  { roleId: 4, roleName: '部门主管', roleSm: '审批、查看部门', codes: [right.approve, ...ofDepts, right.workLogs] },
  {
    roleId: 5,
    roleName: '业务员',
    roleSm: '客户、项目、应收账',
    codes: [
      right.receivables,
      right.customers,
      right.projects,
      right.projectIncome,
      right.projectDebts,
      right.invoices,
      right.workLogs,
      right.partners,
    ],
  },
  { roleId: 6, roleName: '仓管员', roleSm: '物品与固定资产', codes: ['5011', right.assets, right.workLogs] },
  { roleId: 7, roleName: '普通员工', roleSm: '报销、用款申请、工作周记', codes: [right.workLogs] },
]

/** The roles that every company has, as this version knows them. */
export async function seedRoles(tx: Db) {
  // `companyId` is missing from the conflict update below, so the 0 is written only when a role is
  // new.
  const roles = sharedRoles.map(({ roleId, roleName, roleSm }) => ({ roleId, roleName, roleSm, companyId: 0 }))
  await tx
    .insert(role)
    .values(roles)
    .onConflictDoUpdate({ target: role.roleId, set: { roleName: sql`excluded.role_name`, roleSm: sql`excluded.role_sm` } })
  // Until the insert below, the listed roles hold no rights, and `identify` would give their
  // members an empty list. Both statements belong in one transaction. Roles with other ids keep
  // their rights.
  await tx.delete(roleRight).where(
    inArray(
      roleRight.roleId,
      roles.map(({ roleId }) => roleId),
    ),
  )
  // Role 6 gives three rows: '5011', `right.assets` and `right.workLogs`. Nothing here drops a
  // code that is listed twice.
  await tx.insert(roleRight).values(sharedRoles.flatMap(({ roleId, codes }) => codes.map((rightCode) => ({ roleId, rightCode }))))
}
