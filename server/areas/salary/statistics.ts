/*
 * Offers two readings of pay over a span of months: sums by group and the single payments behind
 * them. Both share the filters in asked, and the second adds paging and exact or partial names.
 */
import { z } from 'zod'
import { groupings, payDetails, payStatistics } from '../../books/salary/statistics'
import { post } from '../../http/endpoint'
import { flag, optionalId, text } from '../../http/fields'
import { monthAsked, paging, payRights } from './fields'

const asked = {
  beginYyyyMm: monthAsked('开始月份'),
  endYyyyMm: monthAsked('结束月份'),
  tplId: optionalId('工资模板'),
  deptName: text('部门'),
  employeeName: text('姓名'),
}

/**
 * An empty or missing value becomes the first grouping before the enum looks at it; an unknown one
 * is refused.
 */
const groupByDept = z.preprocess((value) => value || groupings[0], z.enum(groupings, '统计方式不正确'))
const queryType = z.preprocess((value) => value || 'like', z.enum(['equals', 'like'], '查询方式不正确'))

export const statistics = [
  post('/api/salary/stat-list', { rights: payRights, body: { ...asked, groupByDept } }, (member) =>
    payStatistics(member, member.body, member.body.groupByDept),
  ),
  post(
    '/api/salary/stat-detail',
    { rights: payRights, body: { ...asked, ...paging, queryType, withoutDept: flag(), withoutName: flag() } },
    (member) => payDetails(member, member.body, member.body.queryType === 'equals', member.body),
  ),
]
