const slots = [1, 2, 3] as const

type Combination = { [Slot in (typeof slots)[number] as `jldw${Slot}` | `jldw${Slot}Rate`]?: string | number | null }

/** What a combination of units is called: "个:箱(1:12)". It ends before the first unit that it lacks. */
export function combinationName(combination: Combination, nameOf: (unit?: string | number | null) => string | undefined) {
  const units = slots.map((slot) => nameOf(combination[`jldw${slot}`]))
  const rates = slots.map((slot) => Number(combination[`jldw${slot}Rate`]) || 0)
  const missing = units.findIndex((name) => !name)
  const count = missing < 0 ? units.length : missing
  return count ? `${units.slice(0, count).join(':')}(${rates.slice(0, count).join(':')})` : ''
}
