import { day, id, optionalAmount, optionalId, pictures, reference, text } from '../../http/fields'

/** What requests about advances carry. */

export const ysyfyjId = id('预收预付记录')

export const advanceFields = {
  ywjyRq: day('业务日期'),
  ysyfyjTypeId: reference('类别'),
  dmPartnerId: reference('对方单位'),
  employeeId: reference('经办人'),
  dmProjectId: reference('归属项目'),
  dmDeptId: reference('归属部门'),
  /** As long as that of the entry that it was made of. */
  ysyfyjZy: text('摘要', 500),
  ysyfyjCode: text('编号', 30),
  ysyfyjPics: pictures.transform((value) => value ?? ''),
  ysyfyjJe: optionalAmount('金额'),
  dmMoneyRateId: optionalId('货币单位').optional(),
}
