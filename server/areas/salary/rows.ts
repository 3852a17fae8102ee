import { z } from 'zod'
import { createRow, insertRowAbove, moveRow, removeRows, updateRow } from '../../books/salary/rows'
import { wholeSheet } from '../../books/salary/sheets'
import { checkCode } from '../../http/checkCode'
import { asRow, rowFields, rowsAsked, salaryDetailId, salaryDetailIds, salaryMainId, shown, worked } from './fields'

export const rows = [
  shown('/api/salary/detail-query', { salaryMainId, ...rowsAsked }, (member) => wholeSheet(member, member.body.salaryMainId, member.body)),
  worked('/api/salary/detail-create', { salaryMainId, ...rowFields }, (member) =>
    createRow(member, member.body.salaryMainId, asRow(member.body)),
  ),
  worked(
    '/api/salary/detail-update',
    {
      salaryMainId,
      salaryDetailId,
      checkcode: checkCode('salaryDetail', 'salaryDetailId'),
      ...rowFields,
    },
    (member) => updateRow(member, member.body.salaryMainId, member.body.salaryDetailId, asRow(member.body)),
  ),
  worked('/api/salary/detail-insert-up', { salaryMainId, salaryDetailId }, (member) =>
    insertRowAbove(member, member.body.salaryMainId, member.body.salaryDetailId),
  ),
  worked('/api/salary/detail-move', { salaryMainId, salaryDetailId, upDown: z.enum(['up', 'down'], '移动方向不正确') }, (member) =>
    moveRow(member, member.body.salaryMainId, member.body.salaryDetailId, member.body.upDown),
  ),
  worked('/api/salary/detail-remove-by-ids', { salaryMainId, salaryDetailIds }, (member) =>
    removeRows(member, member.body.salaryMainId, member.body.salaryDetailIds),
  ),
]
