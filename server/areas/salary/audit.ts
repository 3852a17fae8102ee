/*
 * Takes the audit requests, checks their fields and hands them to the functions that do the work
 * on the sheets. Submitting asks for the right to make sheets, while deciding declares no right of
 * its own and leaves it to decide whose turn it is. The two reading endpoints go through shown,
 * which admits checkers as well. For a comparison, 'salaryCheck' and 'shenpi' both become
 * 'changes' before validation, and any other value has to pass as a list of sheet ids.
 */
import { z } from 'zod'
import { decide, submit } from '../../books/salary/audit'
import { sheetBeside, sheetWithChanges } from '../../books/salary/comparing'
import { sheetsOfTemplate } from '../../books/salary/sheets'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import { ids, text } from '../../http/fields'
import { payRights, rowsAsked, safe, salaryMainId, shown, tplId } from './fields'

/** The sheets to compare with, or one of the words for what was changed before an audit. */
const compareMainIds = z.preprocess(
  (value) => (['salaryCheck', 'shenpi'].includes(String(value)) ? 'changes' : value),
  z.union([z.literal('changes'), ids('工资表')], '对比的工资表不正确'),
)

export const audit = [
  post('/api/salary/check-for-submit', { rights: payRights, unread: ['force'], body: { salaryMainId } }, (member) =>
    submit(member, member.body.salaryMainId),
  ),
  post(
    '/api/salary/check-for-next',
    { body: { salaryMainId, status: z.enum(['1', '2'], '请选择审核状态'), sm: safe('备注'), checkCreateTime: text('提交时间') } },
    (member) => {
      const { salaryMainId, status, sm, checkCreateTime } = member.body
      // The enum has let through only '1' and '2', so anything but '1' is a rejection here. The
      // time of submission goes along so that a verdict on an outdated submission can be refused.
      return decide(member, salaryMainId, status === '1', sm, checkCreateTime)
    },
  ),
  shown('/api/salary/check-list-salary-main-by-tpl-id', { tplId, tplIdCheckCode: checkCode('salaryTemplate', 'tplId') }, (member) =>
    sheetsOfTemplate(member, member.body.tplId),
  ),
  shown('/api/salary/check-query', { salaryMainId, ...rowsAsked, compareMainIds }, (member) => {
    // With the sheet and the comparison taken out, asked holds just the filters from rowsAsked,
    // which both functions take alike.
    const { salaryMainId, compareMainIds, ...asked } = member.body
    // The test for the word also narrows the type: in the other branch compareMainIds is the
    // parsed list of ids.
    return compareMainIds === 'changes'
      ? sheetWithChanges(member, salaryMainId, asked)
      : sheetBeside(member, salaryMainId, compareMainIds, asked)
  }),
]
