/*
 * Describes how an advance appears in lists and in its sheet, and builds the coloured title that
 * other lists of advances can reuse. `besideOthers` takes over the whole look and adds a button
 * that leads to the advance's edit form.
 */
import { h } from 'vue'
import { routeTo } from '@/app/routeTable'
import type { ListLook } from '@/components/lists/listConfig'
import type { AdvanceRow } from '@/store/advances/rows'
import { sheetLines } from '../lines'
import { sideOf } from '../sides'

/** Its day, and which way the money went. */
export const directedTitle = ({ ywjyRq, initYsyfyj, balanceIncPay }: AdvanceRow, way: string) =>
  h('span', [
    `${ywjyRq}${initYsyfyj ? '[初始]' : ''}`,
    h('span', { class: balanceIncPay === 1 ? 'color-green' : 'color-red', style: { whiteSpace: 'nowrap' } }, `（${way}）`),
  ])

export const advanceLook: ListLook<AdvanceRow, AdvanceRow> = {
  titleField: (advance) => directedTitle(advance, `预${sideOf(advance.balanceIncPay).mark}`),
  // The same flag turns off the edit button in `besideOthers`, so a greyed title and a disabled
  // button go together.
  titleFieldClass: ({ extOperable }) => (extOperable ? undefined : 'color-disabled'),
  listColon: '：',
  detailTitle: ({ balanceIncPay, ysyfyjCode }) => `${sideOf(balanceIncPay).alias}详情(${ysyfyjCode})`,
  detailLabelWidth: '5em',
  detailColon: '',
  detailFieldsConfig: sheetLines,
  // The row itself serves as the detail, so the sheet's lines must find their values on the row.
  knownDetail: (advance) => advance,
}

/** Advances beside other records: to be looked at, and the way to their own form. */
export const besideOthers: ListLook<AdvanceRow, AdvanceRow> = {
  ...advanceLook,
  detailOperOptions: {
    right: [
      {
        label: '前往预收预付修改',
        disabled: ({ extOperable }) => !extOperable,
        asks: '确实要进入前往预收预付修改界面修改本记录吗？',
        // The route needs the company as well as the advance, and both are taken from the row.
        to: ({ companyId, ysyfyjId }) => routeTo('YsyfyjEdit', { companyId, ysyfyjId }),
      },
    ],
  },
}
