import type { Stuff } from '@/api/catalogue'
import type { StuffKind } from '@/api/orders'
import type { StuffStoreYe } from '@/api/stock'
import { useStuffStore } from '@/store/catalogue/stuff'
import { symbolOf } from '@/store/orders/options'
import { blankLine, recomputeLine, type PaperLine } from '@/store/orders/papers'
import { useStuffOrderStore } from '@/store/orders/stuffOrder'
import { decimalAdd } from '@/utils/decimals'

/** What a line can be chosen from: the units of its commodity, and what that comes in. */

const slots = [1, 2, 3] as const

export function unitsOf(stuff?: Stuff) {
  if (!stuff) return []
  const { getMultiUnitList, getUnitLabel } = useStuffStore()
  const single = { _key: stuff.stuffJldw1, _label: getUnitLabel(stuff.stuffJldw1) }
  const units = stuff.stuffJldwCombine ? getMultiUnitList(stuff.stuffJldwCombine) : stuff.stuffJldw1 ? [single] : []
  return units.map(({ _key, _label }, index) => ({ _key: String(_key), _label, slot: slots[index] }))
}

/** Those that are no longer offered stay only where they were chosen, or are to be taken from what is `left`. */
export const combinationsOf = (stuff: Stuff | undefined, chosen: string, left: readonly StuffStoreYe[] = []) =>
  (stuff?.dmAssistCombineList ?? [])
    .map((combination) => ({
      ...combination,
      _key: String(combination.dmAssistCombineId),
      _label: combination.assistCombineName,
    }))
    .filter(({ isAvailable, _key }) => isAvailable || _key === chosen || left.some((row) => String(row.assistCombineId) === _key))

const priceText = (price: number | null | undefined) => useStuffOrderStore().formatScale('jeScale', price)

/**
 * What the commodity sells for, whatever the line is for. Once it is said what it comes in, the purchase price of that counts:
 * without one of its own, what comes in costs what the commodity does.
 */
export function offerPrice(line: PaperLine, type: StuffKind, stuff?: Stuff) {
  if (!stuff) return
  const unit = unitsOf(stuff).find(({ _key }) => _key === line.stuffJldw)
  if (!unit) {
    // A unit that it had before has no price any more.
    Object.assign(line, { stuffDj: priceText(0), offeredDj: '', usualDj: '' })
    return
  }
  const combination = combinationsOf(stuff, line.assistCombineId).find(({ _key }) => _key === line.assistCombineId)
  const [cost, price] = [`stuffJldw${unit.slot}Cgdj`, `stuffJldw${unit.slot}Xsdj`] as const
  const usual = symbolOf(type) === 1 ? cost : price
  const priceOf = (kind: typeof usual) => combination?.[kind] ?? stuff[kind]
  line.stuffDj = line.offeredDj = priceText(combination?.[cost] ?? priceOf(combination ? usual : price))
  // What customers bring back comes in for what they have paid.
  line.usualDj = type === 'TH' ? '' : String(priceOf(usual) || '')
}

/** One of the first unit. */
export function lineOf(stuff: Stuff, type: StuffKind): PaperLine {
  const [unit] = unitsOf(stuff)
  const line = {
    ...blankLine(),
    stuffId: String(stuff.stuffId),
    stuffName: stuff.stuffName,
    stuffJldw: unit?._key ?? '',
    stuffDj: priceText(0),
  }
  offerPrice(line, type, stuff)
  recomputeLine(line)
  return line
}

/** How much of what was ordered is still to come or go. */
export function remainingOf({ stuffSlOrdered, stuffSlInout }: PaperLine, word: string) {
  const { shown } = useStuffOrderStore()
  const [ordered, moved] = [Number(stuffSlOrdered), Number(stuffSlInout)]
  if (stuffSlInout === '') return shown('slScale', 0)
  if (moved === 0) return `未${word}`
  const left = decimalAdd(ordered, -moved)
  return left * ordered > 0 ? shown('slScale', left) : `全部已${word}`
}
