import { isEmptyValue } from '@/utils/commonUtil'

interface Course {
  asked: number
  answered: number
  /** What the list was asked for, where it holds one part at a time. */
  holds?: unknown
  latest?: { of: unknown; list: Promise<unknown> }
}

/** The loads of a list, known by the list itself: one that is emptied or reset begins anew. */
const courses = new WeakMap<object, Course>()

function courseOf(list: object) {
  const course = courses.get(list) ?? { asked: 0, answered: 0 }
  courses.set(list, course)
  return course
}

/**
 * Asks for a list of a store anew. The answer is dropped when the list was reset or emptied in the meantime, for it may
 * be another company's or older than a change, and when a later request was answered first.
 */
export function reload<K extends PropertyKey, S extends Record<K, object>>(store: S, name: K, ask: () => Promise<S[K]>, of?: unknown): Promise<S[K]> {
  const course = courseOf(store[name])
  const turn = ++course.asked
  const load = async () => {
    const list = await ask()
    if (courses.get(store[name]) === course && turn > course.answered) {
      store[name] = list
      courses.set(store[name], Object.assign(course, { answered: turn, holds: of }))
    }
    return store[name]
  }
  const latest = { of, list: load() }
  course.latest = latest
  const forget = () => course.latest === latest && delete course.latest
  latest.list.then(forget, forget)
  return latest.list
}

/** The list as it is held, or loaded when it is empty or holds another part. Who needs it at the same time shares one request. */
export async function need<K extends PropertyKey, S extends Record<K, object>>(store: S, name: K, ask: () => Promise<S[K]>, of?: unknown): Promise<S[K]> {
  const { holds, latest } = courseOf(store[name])
  if (!isEmptyValue(store[name]) && holds === of) return store[name]
  return latest && latest.of === of ? (latest.list as Promise<S[K]>) : reload(store, name, ask, of)
}
