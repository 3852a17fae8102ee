/*
 * Offers the routes for the rows of one pay sheet: reading, adding, changing, moving and removing
 * them. Each route checks its body by the fields declared for it and hands the member with the
 * sheet's id to the books, which do the work. Adding and changing also pass on templateTime, by
 * which a row worked out with outdated formulas can be refused.
 */
import { z } from 'zod'
import { createRow, insertRowAbove, moveRow, removeRows, updateRow } from '../../books/salary/rows'
import { wholeSheet } from '../../books/salary/sheets'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import { text } from '../../http/fields'
import { asRow, payRights, rowFields, rowsAsked, salaryDetailId, salaryDetailIds, salaryMainId, shown } from './fields'

/** When the template was changed last that the phone has worked the row out with. */
const templateTime = text('模板修改时间', 20)

/**
 * Create and update take the ids and templateTime out of the body first, so that they don't get
 * into the row that asRow builds. The reading route passes the whole body on as the filter, for
 * which rowsAsked gives the fields.
 */
export const rows = [
  shown('/api/salary/detail-query', { salaryMainId, ...rowsAsked }, (member) => wholeSheet(member, member.body.salaryMainId, member.body)),
  post(
    '/api/salary/detail-create',
    { rights: payRights, unread: ['employeeId'], body: { salaryMainId, templateTime, ...rowFields } },
    ({ body: { salaryMainId, templateTime, ...row }, ...member }) => createRow(member, salaryMainId, asRow(row), templateTime),
  ),
  post(
    '/api/salary/detail-update',
    {
      rights: payRights,
      unread: ['employeeId'],
      body: {
        salaryMainId,
        salaryDetailId,
        checkcode: checkCode('salaryDetail', 'salaryDetailId'),
        templateTime,
        ...rowFields,
      },
    },
    ({ body: { salaryMainId, salaryDetailId, templateTime, ...row }, ...member }) =>
      updateRow(member, salaryMainId, salaryDetailId, asRow(row), templateTime),
  ),
  post('/api/salary/detail-insert-up', { rights: payRights, body: { salaryMainId, salaryDetailId } }, (member) =>
    insertRowAbove(member, member.body.salaryMainId, member.body.salaryDetailId),
  ),
  post(
    '/api/salary/detail-move',
    { rights: payRights, body: { salaryMainId, salaryDetailId, upDown: z.enum(['up', 'down'], '移动方向不正确') } },
    (member) => moveRow(member, member.body.salaryMainId, member.body.salaryDetailId, member.body.upDown),
  ),
  post('/api/salary/detail-remove-by-ids', { rights: payRights, body: { salaryMainId, salaryDetailIds } }, (member) =>
    removeRows(member, member.body.salaryMainId, member.body.salaryDetailIds),
  ),
]
