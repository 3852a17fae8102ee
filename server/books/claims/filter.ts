import { and, eq } from 'drizzle-orm'
import { z } from 'zod'
import { baoxiao } from '../../db/claims'
import { among, between, containing } from '../../db/filters'
import { chosen, optionalDay, text } from '../../http/fields'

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

type ClaimFilter = Partial<z.infer<z.ZodObject<typeof claimFilterFields>>>

/** The condition on `baoxiao`. */
export const matching = (companyId: number, filter: ClaimFilter) =>
  and(
    eq(baoxiao.companyId, companyId),
    between(baoxiao.baoxiaoRq, filter.beginRq, filter.endRq),
    containing(baoxiao.searchText, filter.baoxiaoSm),
    among(baoxiao.dmPartnerId, filter.dmPartnerId),
    among(baoxiao.dmProjectId, filter.dmProjectId),
    among(baoxiao.dmDeptId, filter.dmDeptId),
    among(baoxiao.employeeId, filter.employeeId),
    among(baoxiao.baoxiaoTypeDmId, filter.baoxiaoTypeDmId),
  )
