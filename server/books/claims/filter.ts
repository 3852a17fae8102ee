/*
 * Describes the filter of the claim list once, as form fields, and turns its values into one SQL
 * condition. The company condition is part of the result.
 */
import { and, eq } from 'drizzle-orm'
import { z } from 'zod'
import { baoxiao } from '../../db/claims'
import { allRead, among, between, containing } from '../../db/filters'
import { chosen, optionalDay, text } from '../../http/fields'

/**
 * The texts are the field names given to the helpers along with the kind of value.
 */
export const claimFilterFields = {
  beginRq: optionalDay('开始日期'),
  endRq: optionalDay('结束日期'),
  baoxiaoSm: text('关键字'),
  dmPartnerId: chosen('对方单位'),
  dmProjectId: chosen('项目'),
  dmDeptId: chosen('部门'),
  employeeId: chosen('报销人'),
  baoxiaoTypeDmId: chosen('报销单类型'),
}

/**
 * Derived from the fields above, so a field added there but not destructured below ends up in
 * `rest`, which goes to `allRead`.
 */
type ClaimFilter = Partial<z.infer<z.ZodObject<typeof claimFilterFields>>>

/** The condition on `baoxiao`. */
export const matchingClaims = (
  companyId: number,
  { beginRq, endRq, baoxiaoSm, dmPartnerId, dmProjectId, dmDeptId, employeeId, baoxiaoTypeDmId, ...rest }: ClaimFilter,
) =>
  and(
    eq(baoxiao.companyId, companyId),
    between(baoxiao.baoxiaoRq, beginRq, endRq),
    containing(baoxiao.searchText, baoxiaoSm),
    among(baoxiao.dmPartnerId, dmPartnerId),
    among(baoxiao.dmProjectId, dmProjectId),
    among(baoxiao.dmDeptId, dmDeptId),
    among(baoxiao.employeeId, employeeId),
    among(baoxiao.baoxiaoTypeDmId, baoxiaoTypeDmId),
    allRead(rest),
  )
