import { h, withModifiers } from 'vue'
import type { RouteLocationRaw } from 'vue-router'
import type { YsyfyjCancelRecord } from '@/api/advances'
import { decimalMultiply } from '@/utils/decimals'
import { dateFormat, dateMinFormat, numberFormat } from '@/utils/formatUtil'
import type { OptionItem } from '@/utils/optionTables'
import type { ListLook, Operations } from '../lists/listConfig'

/** What has settled a part of a receivable, a payable or an advance. `Kind` says which kinds of records can. */
export interface WriteOff<Kind extends string> extends Omit<YsyfyjCancelRecord, 'ysyfyjId' | 'ywType' | 'lastupdateUserid'> {
  ywType: Kind
  updateUserName: string
}

/** As its form sends it. */
export interface WriteOffFields<Kind extends string> extends Pick<
  WriteOff<Kind>,
  'ywType' | 'ywId' | 'ywTitle' | 'cancelRq' | 'dmMoneyRateId' | 'cancelBz'
> {
  cancelJe: string
  cancelPics?: string
}

/** How a record can be settled, as the menu and the popover call it. */
export const waysOf = <Kind extends string>(kinds: readonly OptionItem[]) =>
  kinds.map(({ _key, _label }) => ({
    ywType: _key as Kind,
    text: _label,
    name: `通过${_label}${{ YSYFYJ: '预借', OTHER: '方式' }[_key] ?? ''}核销`,
  }))

export interface WriteOffTable<Kind extends string> {
  ways: ReturnType<typeof waysOf<Kind>>
  /** Whether this record can be settled in that way; if left out, in all of them. */
  offers?: (ywType: Kind) => boolean
  /** The screen on which a record is settled in this way. */
  wayTo: (ywType: Kind) => RouteLocationRaw
  toForm: (writeOff: WriteOff<Kind>) => RouteLocationRaw
  /** To the record that has settled a part. */
  toSource: (writeOff: WriteOff<Kind>) => RouteLocationRaw
  sheetTitle: string
  /** How the sheet calls its note. */
  noteLabel: string
  /** What taking it back is called, and what is asked before. */
  removal: (writeOff: WriteOff<Kind>) => { verb: string; question: string }
  removalFailed: string
  remove: (writeOff: WriteOff<Kind>) => Promise<unknown>
  /** Reads what has changed by that. */
  removed: () => unknown
}

type Settled = Pick<WriteOff<string>, 'cancelJe' | 'notdbMoneyJldw' | 'notdbMoneyRate'>

const sum = ({ cancelJe, notdbMoneyJldw, notdbMoneyRate }: Settled) =>
  numberFormat(cancelJe) +
  notdbMoneyJldw +
  (notdbMoneyJldw === '元' ? '' : `（${numberFormat(decimalMultiply(cancelJe, notdbMoneyRate))}元）`)

const hasSource = ({ ywType }: { ywType: string }) => ywType !== 'OTHER'
const linked = (writeOff: { ywType: string }) => (hasSource(writeOff) ? 'color-blue' : undefined)

/** Their rows and sheets. `jump` leads to the record that has settled a part. */
export function writeOffLook<Kind extends string>(
  { ways, sheetTitle, noteLabel }: WriteOffTable<Kind>,
  jump: (writeOff: WriteOff<Kind>) => unknown,
  operations: Operations<WriteOff<Kind>>,
): ListLook<WriteOff<Kind>, WriteOff<Kind>> {
  const wayOf = ({ ywType }: WriteOff<Kind>) => ways.find((way) => way.ywType === ywType)?.text
  const act = (writeOff: WriteOff<Kind>) => hasSource(writeOff) && jump(writeOff)
  const source = (writeOff: WriteOff<Kind>) =>
    h('span', { class: linked(writeOff), onClick: withModifiers(() => act(writeOff), ['stop']) }, `（${writeOff.ywTitle}）`)
  return {
    titleField: 'cancelRq',
    listColon: '：',
    fieldsConfig: [
      { label: '核销金额', value: sum, valueClass: 'amount' },
      { label: '核销方式', value: (writeOff) => h('span', [wayOf(writeOff), source(writeOff)]) },
      { label: noteLabel, value: 'cancelBz', show: ({ cancelBz }) => cancelBz },
    ],
    detailTitle: sheetTitle,
    detailColon: '：',
    detailFieldsConfig: [
      { label: '核销金额', value: sum, valueClass: 'amount' },
      { label: '核销日期', value: ({ cancelRq }) => dateFormat(cancelRq) },
      { label: '核销方式', value: wayOf },
      { label: noteLabel, value: 'cancelBz', notSure: true },
      { label: '业务标题', value: 'ywTitle', valueClass: linked, onValueClick: act },
      { label: '附加票据', value: 'cancelPics', type: 'file' },
      { label: '更新人', value: 'updateUserName' },
      { label: '更新时间', value: ({ lastupdateTime }) => dateMinFormat(lastupdateTime) },
    ],
    detailOperOptions: operations,
  }
}
