import type { ReportBalanceTotals } from '@/api/reports'
import type { TotalRow } from '@/components/MyTotalBar.vue'
import type { Report, ReportSubject } from '@/store/reports'
import { numberFormat } from '@/utils/formatUtil'
import { groupTree } from '@/utils/treeUtil'

export const isTop = ({ parentDmBalanceKmId }: ReportSubject) => parentDmBalanceKmId === 0

/** The subjects of each side, with or without those below others. */
export function subjectTree(subjects: readonly ReportSubject[], withDetails: boolean) {
  const rows = subjects
    .filter((subject) => withDetails || isTop(subject))
    .map((subject) => ({
      ...subject,
      hasChild: withDetails && subject.hasChild,
      _itemJe: numberFormat(subject.itemJe),
      _itemStatJe4thisYear: `自年初累计: ${numberFormat(subject.itemStatJe4thisYear)}`,
    }))
  return groupTree(rows, 'kmLb', 'dmBalanceKmId', 'parentDmBalanceKmId', 0)
}

const totalsOf = {
  收入: ['reportAllIncome', 'reportIncome', 'reportIncome4profit'],
  支出: ['reportAllPayment', 'reportPayment', 'reportPayment4profit'],
} as const satisfies Record<string, (keyof ReportBalanceTotals)[]>

/** What all subjects of a side come to, what those that count in the totals do, and what those do that count in the profit. */
export function totalRows({ reportBalanceAddon: period, reportBalanceAddon_4thisYear: thisYear }: Report, side: string): TotalRow[] {
  const kind = side === '收入' ? '收入' : '支出'
  const names = ['全部科目', `纳入计算总${kind}`, '纳入计算利润']
  return totalsOf[kind].flatMap((figure, at) => [
    { key: `合计(${names[at]})`, value: numberFormat(period[figure]), fold: at > 0 },
    { key: '自年初累计', value: numberFormat(thisYear[figure]), fold: at > 0 },
  ])
}

/** The largest five of a side. */
export const largest = (subjects: readonly ReportSubject[], incPay: number) =>
  subjects
    .filter(({ itemIncPay, itemJe }) => itemIncPay === incPay && itemJe)
    .sort((one, other) => other.itemJe - one.itemJe)
    .slice(0, 5)
