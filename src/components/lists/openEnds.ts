import { toRaw } from 'vue'
import { onNewDay } from '../newDay'
import type { Condition } from './conditions'
import { present, type Entries, type Member } from './listConfig'

/** How a range came about: which of the usual queries has it, and whether somebody has chosen the day that it begins on. */
interface Own {
  usual: number
  isBegun: boolean
}

/** By list, so that they outlast a visit: ranges that it has set itself. */
const ownRanges = new WeakMap<object, Map<string, Own>>()

/** Days that nobody has chosen go on with the calendar: they are those of what is usually asked for, on any day. */
export function openEnds<Query>(list: object, conditions: Entries<Pick<Condition<Query>, 'ends'>>) {
  const ranges = present(conditions).flatMap(({ ends }) => (ends ? [ends] : []))
  const own = ownRanges.get(toRaw(list)) ?? new Map<string, Own>()
  ownRanges.set(toRaw(list), own)
  const written = (query: Partial<Query>, ends: (typeof ranges)[number]) => JSON.stringify(ends.map((key) => [key, query[key] ?? '']))

  return {
    note(asked: Query, usual: Partial<Query>[]) {
      for (const ends of ranges) {
        const found = usual.findIndex((one) => written(asked, ends) === written(one, ends))
        if (found >= 0) own.set(written(asked, ends), { usual: found, isBegun: false })
      }
    },
    /** Only the day that the list begins on was chosen. */
    noteBegin(before: Query, asked: Query) {
      for (const ends of ranges) {
        const known = own.get(written(before, ends))
        if (known && before[ends[1]] === asked[ends[1]]) own.set(written(asked, ends), { ...known, isBegun: true })
      }
    },
    /** As it is asked for now, if that has changed. */
    moved(asked: Query, usual: Partial<Query>[]) {
      const days: Partial<Query> = {}
      for (const ends of ranges) {
        const known = own.get(written(asked, ends))
        if (!known || !usual[known.usual][ends[1]]) continue
        const now = usual[known.usual]
        const changed = ends.filter((key, index) => !(known.isBegun && index === 0) && now[key] !== asked[key])
        for (const key of changed) days[key] = now[key]
        if (changed.length) own.set(written({ ...asked, ...days }, ends), known)
      }
      return Object.keys(days).length ? days : undefined
    },
  }
}

/** For figures, whose query has no list: as long as no days are chosen, it asks for the usual ones. */
export function keepUsualDays<Query extends object>(query: Query, ends: [Member<Query>, Member<Query>], usual: () => Partial<Query>) {
  const { note, moved } = openEnds<Query>(query, [{ ends }])
  const follow = () => void Object.assign(query, moved(query, [usual()]))
  if (ends.every((key) => !query[key])) Object.assign(query, usual())
  follow()
  note(query, [usual()])
  onNewDay(follow)
}
