import type { AssistCombine, Sent, Stuff, UnitPrices } from '@/api/catalogue'
import type { AttachmentItem } from '@/components/files/attachments'
import type { FormRow } from '@/components/forms/formTable'
import { needed } from '@/components/records/fieldRules'
import { useStuffStore } from '@/store/catalogue/stuff'

/** A commodity as its form holds it. */
export type StuffForm = Sent<Stuff> & {
  dmAssistCombineList?: AssistCombine[]
  /** 1: it comes in several units, which a combination names. */
  severalUnits: number
  pics: AttachmentItem[]
}

interface Priced {
  stuffJldw1?: string | number | null
  stuffJldwCombine?: string | number | null
}

/** The units that a commodity has prices for. */
export function pricedUnits({ stuffJldw1, stuffJldwCombine }: Priced) {
  const { getMultiUnitList, getUnitLabel } = useStuffStore()
  if (!stuffJldwCombine) return [{ slot: 1 as const, name: getUnitLabel(stuffJldw1), rate: '' }]
  return getMultiUnitList(stuffJldwCombine).map(({ idx, text, rateText }) => ({ slot: idx, name: text, rate: rateText }))
}

type Slot = ReturnType<typeof pricedUnits>[number]['slot']

const kinds = [
  ['Cgdj', '采购价'],
  ['Xsdj', '销售价'],
] as const

/** What one of a unit costs when it is bought and sold. Where the unit isn't named, it must have both prices. */
export const priceRows = <Model extends Partial<Record<keyof UnitPrices, unknown>>>(slot: Slot, unit?: string): FormRow<Model>[] =>
  kinds.map(([kind, label]) => ({
    name: `stuffJldw${slot}${kind}` as FormRow<Model>['name'],
    label: unit ? `${label}(${unit})` : label,
    type: 'number',
    ...(unit === undefined ? needed(`请输入${label}`) : { placeholder: `请输入${label}` }),
  }))
