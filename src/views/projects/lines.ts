/*
 * Describes how a project's figures and details are shown: short lines for its card, all details
 * for its sheet, and the sums for the total bar. The figures of cards and sheets are formatted by
 * two small helpers, which differ in how they treat zero. Invoice figures appear in the sheet and
 * the totals only if the settings use invoices.
 */
import type { TotalRow } from '@/components/MyTotalBar.vue'
import type { DetailField, ItemField } from '@/components/lists/listConfig'
import type { useProjectStore, ProjectRow } from '@/store/projects/project'
import { dateMinFormat } from '@/utils/dateUtil'
import { numberFormat } from '@/utils/formatUtil'
import { typeLine } from './typeLine'

type Figure =
  | 'projectJe'
  | 'sumIncShouldedJe4show'
  | 'sumIncShouldYe4show'
  | 'sumPayShouldedJe4show'
  | 'sumPayShouldYe4show'
  | 'profitJe4show'
  | 'invoiceTotalJe'
  | 'notdbInvoiceYe'

/** The balances and the profit are always said, other figures where there are any. */
const figure = (label: string, name: Figure, look = '', always = false): ItemField<ProjectRow> => ({
  label,
  // The default of 0 is needed because a line that is always shown may have no figure.
  value: (project) => `${numberFormat(project[name] || 0)}元`,
  valueClass: `amount ${look}`,
  // Zero counts as no figure: a received amount of 0 hides its line, while a receivable balance of
  // 0 is still shown.
  show: (project) => always || project[name],
})

export const cardLines: ItemField<ProjectRow>[] = [
  typeLine('项目类型'),
  figure('项目金额', 'projectJe', '', true),
  figure('已收金额', 'sumIncShouldedJe4show', 'color-green'),
  figure('应收余额', 'sumIncShouldYe4show', 'color-green', true),
  figure('已付金额', 'sumPayShouldedJe4show', 'color-red'),
  figure('应付余额', 'sumPayShouldYe4show', 'color-red', true),
  figure('利润', 'profitJe4show', '', true),
]

/**
 * Unlike `figure`, this has no way to insist on a line, so a balance or profit of zero is missing
 * from the sheet though the card shows it.
 */
const amount = (label: string, name: Figure): DetailField<ProjectRow> => ({
  label,
  // No default is needed here, as `show` leaves out a figure that is missing or zero.
  value: (project) => `${numberFormat(project[name])}元`,
  show: (project) => project[name],
})

/**
 * Takes the store's settings, as the invoice lines and the wording of the calculation mode depend
 * on them.
 */
export const sheetLines = ({ conf, projectConfig }: ReturnType<typeof useProjectStore>): DetailField<ProjectRow>[] => [
  { label: '项目名称', value: 'projectName' },
  { label: '项目类型', value: ({ extType1 }) => (extType1 === '自有项目' ? '自有' : extType1), show: ({ extType1 }) => extType1 },
  { label: '项目分类', value: 'extType2', notSure: true },
  { label: '对方单位', value: 'partnerName', notSure: true },
  { label: '起止日期', value: ({ beginRq, endRq }) => `${beginRq} / ${endRq}` },
  amount('项目金额', 'projectJe'),
  amount('已收金额', 'sumIncShouldedJe4show'),
  amount('应收余额', 'sumIncShouldYe4show'),
  amount('已付金额', 'sumPayShouldedJe4show'),
  { label: '收款日期', value: 'lastIncBalanceRq', notSure: true },
  { label: '收付款方式', value: 'jeType', notSure: true },
  { label: '计算方式', value: ({ projectShouldType }) => projectConfig.projectShouldTypeMap?.[projectShouldType] },
  amount('利润', 'profitJe4show'),
  ...(conf.useInvoice ? [amount('发票金额', 'invoiceTotalJe'), amount('发票余额', 'notdbInvoiceYe')] : []),
  { label: '说明', value: 'projectBzu', notSure: true },
  { label: '附加票据', value: 'projectPics', type: 'file' },
  { label: '更新人', value: 'updateUserName', notSure: true },
  { label: '更新时间', value: ({ lastupdate_time }) => dateMinFormat(lastupdate_time), show: ({ lastupdate_time }) => lastupdate_time },
]

/** What the rows that are there come to. */
export function totalRows({ totals, conf }: ReturnType<typeof useProjectStore>): TotalRow[] {
  // The order here is the order of the total bar. The label also serves as the row's key, so no
  // two may be alike.
  const rows: [key: string, amount: number][] = [
    ['项目总金额', totals.projectJe],
    ['已收总金额', totals.aldyIncJe],
    ['应收总余额', totals.shouldIncYe],
    ['已付总金额', totals.aldyPayJe],
    ['应付总余额', totals.shouldPayYe],
    ['总利润', totals.profit],
    ...(conf.useInvoice
      ? ([
          ['发票总金额', totals.invoiceJe],
          ['发票总余额', totals.invoiceYe],
        ] as [string, number][])
      : []),
  ]
  // `toFixed` exists on numbers only, so each total has to be a number, not text. 1234.5 becomes
  // '1234.50元', without separators for thousands.
  return rows.map(([key, amount]) => ({ key, value: `${amount.toFixed(2)}元` }))
}
