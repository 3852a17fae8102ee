/*
 * Creates, changes and removes applications. Creating and changing share `valuesOf`, which checks
 * the references and works out the derived columns. Changing and removing first go through
 * `holdOwn`, and both report to the approvals, a change after it is written and a removal before
 * the row goes.
 */
import { eq } from 'drizzle-orm'
import { apply } from '../../db/applications'
import type { Member } from '../../http/access'
import { recordChanged, recordRemoved } from '../approvals/events'
import { findRecord } from '../approvals/kinds'
import { needChangeable } from '../approvals/rows'
import { needReferences } from '../masterData/references'
import { nameOfMember } from '../people/companyUsers'
import { takeCode } from '../records/codes'
import { searchText } from '../records/searchText'
import { takeBooksTurn } from '../records/turn'
import { needUnchanged } from '../records/unchanged'
import { applicationRow } from './rows'

/** An application as the forms give it. */
type ApplicationFields = Pick<
  typeof apply.$inferInsert,
  | 'applyRq'
  | 'applyJe'
  | 'dmMoneyRateId'
  | 'applySl'
  | 'applySljldw'
  | 'applySm'
  | 'applyBz'
  | 'applyPics'
  | 'employeeId'
  | 'dmProjectId'
  | 'dmDeptId'
  | 'dmPartnerId'
>

/**
 * `filer` is whose name is filled in when no employee is chosen. It is the member for a new
 * application, but the creator for a change, so that the name stays that of who applied;
 * `lastupdateUserId` is the acting member in both cases.
 */
async function valuesOf(member: Member, fields: ApplicationFields, filer = member.userId) {
  await needReferences(member.tx, member.company.companyId, [fields])
  return {
    ...fields,
    // Who applies deals with it himself, unless he names somebody.
    employeeName: fields.employeeId ? '' : await nameOfMember({ ...member, userId: filer }),
    searchText: searchText(fields.applyPics, fields.applySm),
    lastupdateUserId: member.userId,
  }
}

export async function createApplication(member: Member, fields: ApplicationFields) {
  const { tx, company, userId } = member
  const values = await valuesOf(member, fields)
  // The number is taken only after `valuesOf` has accepted the references.
  const [{ applyId }] = await tx
    .insert(apply)
    .values({ ...values, companyId: company.companyId, createUserId: userId, applyCode: await takeCode(member, apply) })
    .returning({ applyId: apply.applyId })
  return applyId
}

/** The member's own application, as long as he may change it. */
async function holdOwn(member: Member, applyId: number) {
  // The turn comes first, so that the checks below are made on a state that others waiting for
  // their turn can't change in between.
  await takeBooksTurn(member)
  const application = await applicationRow(member, applyId)
  needUnchanged(member, await findRecord(member, { ywType: 'APPLY_M', ywId: applyId }))
  await needChangeable(member, 'APPLY_M', application)
  return application
}

export async function changeApplication(member: Member, applyId: number, fields: ApplicationFields) {
  const { createUserid } = await holdOwn(member, applyId)
  // The time is set by hand here, whereas creating an application leaves that column out.
  await member.tx
    .update(apply)
    .set({ ...(await valuesOf(member, fields, createUserid)), lastupdateTime: new Date() })
    .where(eq(apply.applyId, applyId))
  await recordChanged(member, { ywType: 'APPLY_M', ywId: applyId })
}

export async function removeApplication(member: Member, applyId: number) {
  await holdOwn(member, applyId)
  // Has to come before the delete, while the application can still be found by its id.
  await recordRemoved(member, { ywType: 'APPLY_M', ywId: applyId })
  await member.tx.delete(apply).where(eq(apply.applyId, applyId))
}
