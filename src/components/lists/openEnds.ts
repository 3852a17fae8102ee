import { toRaw } from 'vue'
import type { Condition } from './conditions'
import { present, type Entries } from './listConfig'

/** By list, so that they outlast a visit: ranges that it has set itself. */
const ownRanges = new WeakMap<object, Set<string>>()

/** An end that nobody has chosen goes on with the calendar. */
export function openEnds<Query>(list: object, conditions: Entries<Condition<Query>>) {
  const ranges = present(conditions).flatMap(({ days }) => (days ? [days.bounds] : []))
  const own = ownRanges.get(toRaw(list)) ?? new Set()
  ownRanges.set(toRaw(list), own)
  const written = (query: Partial<Query>, bounds: (typeof ranges)[number]) => JSON.stringify(bounds.map((key) => [key, query[key] ?? '']))

  return {
    note(asked: Query, usual: Partial<Query>) {
      for (const bounds of ranges) if (written(asked, bounds) === written(usual, bounds)) own.add(written(asked, bounds))
    },
    /** Only the day that the list begins on was chosen. */
    noteBegin(before: Query, asked: Query) {
      for (const bounds of ranges)
        if (own.has(written(before, bounds)) && before[bounds[1]] === asked[bounds[1]]) own.add(written(asked, bounds))
    },
    /** As it is asked for now, if that has changed. */
    moved(asked: Query, usual: Partial<Query>) {
      const ends: Partial<Query> = {}
      for (const bounds of ranges) {
        const [, to] = bounds
        if (!usual[to] || !asked[to] || usual[to] === asked[to] || !own.has(written(asked, bounds))) continue
        ends[to] = usual[to]
        own.add(written({ ...asked, ...ends }, bounds))
      }
      return Object.keys(ends).length ? ends : undefined
    },
  }
}
