/*
 * Takes the requests that tie salary rows to journal entries, splits each body into sheet, rows
 * and the remaining details, and passes them on. Everything that changes a booking asks for the
 * right to make sheets; listing the entries goes through shown and so is open to checkers too. The
 * field groups are shared so that booking rows singly and together accepts the same description of
 * an entry.
 */
import { bookEach, bookTogether, entriesOfSheet, linkEntry, unlinkEntry } from '../../books/salary/booking'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import { agreed, amount, day, id, ids, optionalId, reference, text } from '../../http/fields'
import { payRights, salaryDetailIds, salaryMainId, shown } from './fields'

const entryFields = {
  accountId: id('交易账户'),
  dmBalanceKmId: id('收支科目'),
  balanceRq: day('交易日期'),
  dmPartnerId: reference('对方单位'),
  dmProjectId: reference('归属项目'),
  dmDeptId: reference('归属部门'),
  employeeId: reference('经办人'),
}

const someRows = { salaryMainId, salaryDetailIds }
/**
 * The entry's id is accompanied by a check code made for it. Linking and unlinking both build on
 * this group, so neither takes the id without the code field.
 */
const oneEntry = { salaryMainId, balanceId: id('日记账'), balanceIdCheckCode: checkCode('balance', 'balanceId') }

export const booking = [
  post(
    '/api/salary/balance-batch-create',
    { rights: payRights, body: { ...someRows, ...entryFields, sfgzJes: text('实发工资', 100_000).optional() } },
    (member) => {
      const { salaryMainId, salaryDetailIds, sfgzJes, ...given } = member.body
      // The amounts are split into a list that runs parallel to salaryDetailIds: '3000,3000.5'
      // becomes two strings for two rows. When the field isn't sent, undefined is passed on
      // instead of a list.
      return bookEach(member, salaryMainId, salaryDetailIds, given, sfgzJes?.split(','))
    },
  ),
  post(
    '/api/salary/balance-multi-merge-create',
    { rights: payRights, body: { ...someRows, ...entryFields, balanceJe: amount('记账金额'), balanceZy: text('摘要', 500) } },
    (member) => {
      // Unlike booking row by row, given also holds the total and the summary here, as one entry
      // has to stand for all the rows.
      const { salaryMainId, salaryDetailIds, ...given } = member.body
      return bookTogether(member, salaryMainId, salaryDetailIds, given)
    },
  ),
  post('/api/salary/balance-selected-save', { rights: payRights, body: { ...oneEntry, salaryDetailIds, ...agreed } }, (member) => {
    // What remains in choice is the entry's id with its check code and the fields of agreed.
    const { salaryMainId, salaryDetailIds, ...choice } = member.body
    return linkEntry(member, salaryMainId, salaryDetailIds, choice)
  }),
  post('/api/salary/balance-selected-remove', { rights: payRights, body: oneEntry }, (member) =>
    unlinkEntry(member, member.body.salaryMainId, member.body.balanceId),
  ),
  shown('/api/salary/balance-list', { salaryMainId: optionalId('工资表'), balanceIds: ids('日记账') }, (member) =>
    entriesOfSheet(member, member.body.salaryMainId, member.body.balanceIds),
  ),
]
