/*
 * Links employees to the members of a company through the userId in the employee's row. Binding
 * and the bulk creation lock the company first, because they depend on the rows of several
 * employees, whereas unbinding concerns one row and locks only that.
 */
import { and, eq, isNull } from 'drizzle-orm'
import { right } from '@/utils/rightNames'
import { createRecord, lockOwn } from '../../books/masterData/records'
import { needMembers } from '../../books/people/companyUsers'
import { lockCompany, noteDept } from '../../books/people/members'
import { companyMember } from '../../db/companies'
import { employee } from '../../db/masterData'
import { user } from '../../db/session'
import { post } from '../../http/endpoint'
import { id } from '../../http/fields'
import { refuse } from '../../http/refusal'

const rights = [right.settings, right.employees, right.members] as const
const employeeId = id('人员编号')

/** Which member an employee is. Each has at most one of the other. */
export const employeeUsers = [
  post('/api/employee/bind-user', { rights, body: { employeeId, userId: id('账号') } }, async ({ tx, company, userId, body }) => {
    const { companyId } = company
    // Without this lock two requests could bind the same member to two employees at once, each
    // clearing the old link before it sees the other's new one.
    await lockCompany(tx, companyId)
    await lockOwn({ tx, company }, 'employee', body.employeeId)
    await needMembers({ tx, company }, body.userId)
    // Called before the link changes, as it is when unbinding.
    await noteDept(tx, companyId, 'employeeId', body.employeeId)
    // The member's former link goes first: if member 7 belongs to employee 3 and is bound to
    // employee 5, then 3 ends up with null and 5 with 7. Whoever 5 was linked to before is simply
    // overwritten. The company is part of the condition because the same user may be an employee
    // elsewhere.
    await tx
      .update(employee)
      .set({ userId: null })
      .where(and(eq(employee.companyId, companyId), eq(employee.userId, body.userId)))
    await tx
      .update(employee)
      .set({ userId: body.userId, lastupdateUserId: userId, lastupdateTime: new Date() })
      .where(eq(employee.employeeId, body.employeeId))
  }),

  post('/api/employee/unbind-user', { rights, body: { employeeId } }, async ({ tx, company, userId, body }) => {
    await lockOwn({ tx, company }, 'employee', body.employeeId)
    await noteDept(tx, company.companyId, 'employeeId', body.employeeId)
    // Only the link is cleared; the employee's record stays.
    await tx
      .update(employee)
      .set({ userId: null, lastupdateUserId: userId, lastupdateTime: new Date() })
      .where(eq(employee.employeeId, body.employeeId))
  }),

  post('/api/employee/batch-make-employee-no-bind-user', { rights }, async (member) => {
    const { tx, company } = member
    await lockCompany(tx, company.companyId)
    // The left join gives a member without an employee a row of nulls, and isNull keeps just
    // those. Running it again therefore creates nobody twice.
    const unbound = await tx
      .select({ userId: user.userId, userName: user.userName })
      .from(companyMember)
      .innerJoin(user, eq(user.userId, companyMember.userId))
      .leftJoin(employee, and(eq(employee.companyId, companyMember.companyId), eq(employee.userId, companyMember.userId)))
      .where(and(eq(companyMember.companyId, company.companyId), eq(companyMember.state, 'active'), isNull(employee.employeeId)))
      .orderBy(companyMember.joinTime, user.userId)
    if (unbound.length === 0) refuse('没有需要导入的信息了')
    // One after the other, so that the records are created in the order in which the members
    // joined.
    for (const { userId, userName } of unbound) await createRecord(member, 'employee', { employeeName: userName, userId })
  }),
]
