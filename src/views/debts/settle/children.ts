/*
 * Describes how the records merged into a receivable or payable are listed and opened. The side
 * gives the wording of the labels, and together with the settings it decides through `sheetLines`
 * what the detail sheet holds.
 */
import type { ListLook } from '@/components/lists/listConfig'
import type { DebtSettings } from '@/store/debts/config'
import type { DebtRow } from '@/store/debts/rows'
import { numberFormat } from '@/utils/formatUtil'
import { sheetLines } from '../lines'
import type { Side } from '../sides'

/** The records that were merged into one. */
export const childLook = (side: Side, settings: DebtSettings): ListLook<DebtRow, DebtRow> => ({
  titleField: 'ywjyRq',
  listColon: '：',
  fieldsConfig: [
    { label: `${side.should}日期`, value: 'shouldRq' },
    {
      label: `${side.should}金额`,
      // The amount stays in the record's own currency, with the unit directly behind it and no sum
      // in yuan.
      value: ({ shouldJe, notdbMoneyJldw }) => numberFormat(shouldJe) + notdbMoneyJldw,
      valueClass: 'amount',
    },
    { label: '收支科目', value: 'dmBalanceKmName' },
    { label: '归属项目', value: 'dmProjectName', show: ({ dmProjectName }) => dmProjectName },
  ],
  detailTitle: `${side.should}明细详情`,
  detailColon: '：',
  detailFieldsConfig: sheetLines(side, settings),
})
