/*
 * Describes how the settlements of a receivable or payable are listed and shown in detail. Row and
 * sheet share the formatted sum and the rule for which settlements lead to another record; the
 * caller supplies the jump and the operations.
 */
import { h, withModifiers } from 'vue'
import type { ShouldIncPayCancelRecord } from '@/api/debts'
import type { ListLook, Operations } from '@/components/lists/listConfig'
import { decimalMultiply } from '@/utils/commonUtil'
import { dateFormat, dateMinFormat, numberFormat } from '@/utils/formatUtil'
import { wayOf } from './ways'

/** What has settled a part of a receivable or payable. */
export interface Settlement extends ShouldIncPayCancelRecord {
  updateUserName: string
}

/**
 * Other currencies get the sum in yuan behind them: 100 at a rate of 7 is followed by 700 in
 * brackets. Amounts already in yuan stand alone.
 */
const sum = ({ cancelJe, notdbMoneyJldw, notdbMoneyRate }: Settlement) =>
  numberFormat(cancelJe) +
  notdbMoneyJldw +
  (notdbMoneyJldw === '元' ? '' : `（${numberFormat(decimalMultiply(cancelJe, notdbMoneyRate))}元）`)

/**
 * Money entered on the spot has no record behind it. Both the link colour and the jump depend on
 * this test, so they can't disagree.
 */
const hasSource = ({ ywType }: Settlement) => ywType !== 'OTHER'
const linked = (settlement: Settlement) => (hasSource(settlement) ? 'color-blue' : undefined)

/** Their rows and sheets. `jump` leads to the record that has settled a part. */
export function settlementLook(
  jump: (settlement: Settlement) => unknown,
  operations: Operations<Settlement>,
): ListLook<Settlement, Settlement> {
  // The click handler sits on the title of every settlement, so the test is needed here, too: for
  // `OTHER` nothing happens. In the row the click is also stopped, so that it doesn't bubble up to
  // the elements around it.
  const act = (settlement: Settlement) => hasSource(settlement) && jump(settlement)
  const source = (settlement: Settlement) =>
    h('span', { class: linked(settlement), onClick: withModifiers(() => act(settlement), ['stop']) }, `（${settlement.ywTitle}）`)
  return {
    titleField: 'cancelRq',
    listColon: '：',
    fieldsConfig: [
      { label: '核销金额', value: sum, valueClass: 'amount' },
      { label: '核销方式', value: (settlement) => h('span', [wayOf(settlement.ywType), source(settlement)]) },
      { label: '业务备注', value: 'cancelBz', show: ({ cancelBz }) => cancelBz },
    ],
    detailTitle: '核销明细详情',
    detailColon: '：',
    detailFieldsConfig: [
      { label: '核销金额', value: sum, valueClass: 'amount' },
      { label: '核销日期', value: ({ cancelRq }) => dateFormat(cancelRq) },
      { label: '核销方式', value: ({ ywType }) => wayOf(ywType) },
      { label: '业务备注', value: 'cancelBz', notSure: true },
      { label: '业务标题', value: 'ywTitle', valueClass: linked, onValueClick: act },
      { label: '附加票据', value: 'cancelPics', type: 'file' },
      { label: '更新人', value: 'updateUserName' },
      { label: '更新时间', value: ({ lastupdateTime }) => dateMinFormat(lastupdateTime) },
    ],
    detailOperOptions: operations,
  }
}
