import { h, withModifiers } from 'vue'
import type { RouteLocationRaw } from 'vue-router'
import type { YsyfyjCancelRecord } from '@/api/advances'
import { mayGo } from '@/app/forRights'
import type { Destination } from '@/app/routeTable'
import { useUserStore } from '@/store/session/user'
import { decimalMultiply } from '@/utils/decimals'
import { dateFormat, dateMinFormat, numberFormat } from '@/utils/formatUtil'
import type { ListLook, Operations } from '../lists/listConfig'

/** What has settled a part of a receivable, a payable or an advance. `Kind` says which kinds of records can. */
export interface WriteOff<Kind extends string> extends Omit<YsyfyjCancelRecord, 'ysyfyjId' | 'ywType' | 'lastupdateUserid'> {
  ywType: Kind
  updateUserName: string
  /** In yuan, where that is kept: its currency may be worth something else now. */
  notdbCancelJe?: number
}

/** As its form sends it. */
export interface WriteOffFields<Kind extends string> extends Pick<
  WriteOff<Kind>,
  'ywType' | 'ywId' | 'ywTitle' | 'cancelRq' | 'dmMoneyRateId' | 'cancelBz'
> {
  cancelJe: string
  cancelPics?: string
}

/** A way in which records are settled: an area has a table with one for each kind. */
export interface Way<Settled> {
  /** "日记账" */
  text: string
  /** What the menu puts behind that: 通过其他方式核销. */
  more?: string
  /** The screen on which a record is settled so. */
  to: (settled: Settled) => RouteLocationRaw
  /** The record that has settled a part; left out: only the write-off tells of it. */
  source?: (ids: { companyId: number; ywId: number }) => Destination
}

export interface WriteOffTable<Kind extends string, Settled = never> {
  ways: Record<Kind, Way<Settled>>
  /** The record that is settled, as its ways want it. */
  settled: () => Settled
  /** Whether this record can be settled in that way; if left out, in all of them. */
  offers?: (ywType: Kind) => boolean
  toForm: (writeOff: WriteOff<Kind>) => Destination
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

type Settled = Pick<WriteOff<string>, 'cancelJe' | 'notdbCancelJe' | 'notdbMoneyJldw' | 'notdbMoneyRate'>

const sum = ({ cancelJe, notdbMoneyJldw, notdbMoneyRate, notdbCancelJe = decimalMultiply(cancelJe, notdbMoneyRate) }: Settled) =>
  numberFormat(cancelJe) + notdbMoneyJldw + (notdbMoneyJldw === '元' ? '' : `（${numberFormat(notdbCancelJe)}元）`)

/** Their rows and sheets. `jump` leads to the record that has settled a part. */
export function writeOffLook<Kind extends string, Settled>(
  { ways, sheetTitle, noteLabel }: WriteOffTable<Kind, Settled>,
  jump: (writeOff: WriteOff<Kind>) => unknown,
  operations: Operations<WriteOff<Kind>>,
): ListLook<WriteOff<Kind>, WriteOff<Kind>> {
  const wayOf = ({ ywType }: WriteOff<Kind>) => ways[ywType].text
  function hasSource({ ywType, ywId }: WriteOff<Kind>) {
    const to = ways[ywType].source?.({ companyId: useUserStore().currentCompanyId, ywId })
    return Boolean(to && mayGo(to))
  }
  const linked = (writeOff: WriteOff<Kind>) => (hasSource(writeOff) ? 'color-blue' : undefined)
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
