/*
 * Declares what applications are searched by and turns the values into one SQL condition.
 * Conditions are joined with `and`, which skips undefined ones, while the keyword may match either
 * the search text or the number.
 */
import { and, or } from 'drizzle-orm'
import { z } from 'zod'
import { apply } from '../../db/applications'
import { allRead, among, between, containing } from '../../db/filters'
import { chosen, optionalDay, text } from '../../http/fields'

/**
 * A field added here has to be taken out by name in `matchingApplications` as well; otherwise it
 * ends up in `rest`, which goes to `allRead` and not into a condition of its own.
 */
export const applicationFilterFields = {
  beginRq: optionalDay('开始日期'),
  endRq: optionalDay('结束日期'),
  applyCode: text('申请单号', 30),
  /** Finds the number of an application, too. */
  applySm: text('关键字'),
  dmPartnerId: chosen('对方单位'),
  dmProjectId: chosen('项目'),
  dmDeptId: chosen('部门'),
  employeeId: chosen('经办人'),
  applyUserId: chosen('申请人'),
}

type ApplicationFilter = Partial<z.infer<z.ZodObject<typeof applicationFilterFields>>>

/** The condition on `apply`. */
export const matchingApplications = ({
  beginRq,
  endRq,
  applyCode,
  applySm,
  dmPartnerId,
  dmProjectId,
  dmDeptId,
  employeeId,
  applyUserId,
  ...rest
}: ApplicationFilter) =>
  and(
    between(apply.applyRq, beginRq, endRq),
    containing(apply.applyCode, applyCode),
    or(containing(apply.searchText, applySm), containing(apply.applyCode, applySm)),
    among(apply.dmPartnerId, dmPartnerId),
    among(apply.dmProjectId, dmProjectId),
    among(apply.dmDeptId, dmDeptId),
    among(apply.employeeId, employeeId),
    among(apply.createUserId, applyUserId),
    allRead(rest),
  )
