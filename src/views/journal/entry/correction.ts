import type { Correction } from '@/api/journal'
import { paragraphs } from '@/components/forms/questions'
import { numberFormat } from '@/utils/formatUtil'

/** What a corrected entry pays, and what will be open of that; what a transfer leaves as it is. `others`: what is told besides. */
export function aboutCorrection({ uses, otherHalf }: Correction, others: string[] = []) {
  const paid = uses.map(
    ({ title, code, open, moneyJldw }) => title + code + (open === undefined ? '' : `：未结清${numberFormat(open)}${moneyJldw}`),
  )
  const texts = [
    ...others,
    ...(paid.length ? ['这笔款项已用于以下记录，修改后为：', ...paid] : []),
    ...(otherHalf
      ? [`这是账户间转账，${otherHalf.accountName}的${numberFormat(otherHalf.je)}${otherHalf.moneyJldw}不会随之修改，请一并核对。`]
      : []),
  ]
  return texts.length > 0 && paragraphs(texts, ['确定保存吗？'])
}
