import { inArray, sql } from 'drizzle-orm'
import type { RightCode } from '@/utils/rights'
import { role, roleRight } from '../companies'
import type { Db } from '../open'

interface SharedRole {
  roleId: number
  roleName: string
  roleSm: string
  codes: RightCode[]
}

const ofDepartments: RightCode[] = ['803301', '803302', '803303', '803304', '803305', '803306', '803307']

export const sharedRoles: SharedRole[] = [
  {
    roleId: 1,
    roleName: '财务负责人',
    roleSm: '全部财务与审批',
    codes: [
      '1012',
      '1014',
      '1021',
      '1022',
      '1023',
      '3011',
      '3013',
      '4011',
      '4013',
      '4021',
      '4023',
      '6011',
      '6013',
      '8561',
      '8562',
      '8564',
      '502100',
      '502103',
      '502105',
      '5011',
      '5021',
      '7011',
      '8011',
      '801301',
      '801302',
      '801303',
      '801304',
      '801305',
      '801306',
      '8032',
      ...ofDepartments,
      '8511',
      '8551',
      '8554',
      '8532',
      '9021',
      '9901',
    ],
  },
  {
    roleId: 2,
    roleName: '会计',
    roleSm: '记账、往来、发票、工资',
    codes: [
      '1012',
      '1021',
      '3011',
      '4011',
      '4013',
      '4021',
      '4023',
      '6011',
      '6013',
      '8562',
      '5021',
      '801301',
      '801302',
      '801303',
      '801304',
      '801306',
      ...ofDepartments,
      '8511',
      '8551',
      '8531',
      '9023',
      '9025',
      '9027',
      '9029',
      '9901',
    ],
  },
  {
    roleId: 3,
    roleName: '出纳',
    roleSm: '收付款、对账、报销付款',
    codes: ['1012', '3011', '3013', '4013', '4023', '6013', '8561', '502103', '502105', '8531'],
  },
  { roleId: 4, roleName: '部门主管', roleSm: '审批、查看部门', codes: ['502100', ...ofDepartments, '8531'] },
  {
    roleId: 5,
    roleName: '业务员',
    roleSm: '客户、项目、应收账',
    codes: ['4011', '7011', '8011', '801301', '801303', '8511', '8531', '9023'],
  },
  { roleId: 6, roleName: '仓管员', roleSm: '物品与固定资产', codes: ['5011', '5021', '8531'] },
  { roleId: 7, roleName: '普通员工', roleSm: '报销、用款申请、工作周记', codes: ['8531'] },
]

/** The roles that every company has, as this version knows them. */
export async function seedRoles(tx: Db) {
  const roles = sharedRoles.map(({ roleId, roleName, roleSm }) => ({ roleId, roleName, roleSm, companyId: 0 }))
  await tx
    .insert(role)
    .values(roles)
    .onConflictDoUpdate({ target: role.roleId, set: { roleName: sql`excluded.role_name`, roleSm: sql`excluded.role_sm` } })
  await tx.delete(roleRight).where(
    inArray(
      roleRight.roleId,
      roles.map(({ roleId }) => roleId),
    ),
  )
  await tx.insert(roleRight).values(sharedRoles.flatMap(({ roleId, codes }) => codes.map((rightCode) => ({ roleId, rightCode }))))
}
