import { isEmptyValue } from '@/utils/commonUtil'

/** Some lists hold one part at a time, such as the categories of one goods menu: `of` says which. */
interface Course {
  asked: number
  answered: number
  wanted?: unknown
  holds?: unknown
  pending?: Promise<unknown>
}

/** The loads of a list, known by the list itself: one that is emptied or reset begins anew. */
const courses = new WeakMap<object, Course>()

function courseOf(list: object) {
  const course = courses.get(list) ?? { asked: 0, answered: 0 }
  courses.set(list, course)
  return course
}

/** It was read, and may have nothing in it. */
export function isHeld(list: object, of?: unknown) {
  const { answered, holds } = courseOf(list)
  return (answered > 0 || !isEmptyValue(list)) && holds === of
}

/**
 * Asks for a list of a store and resolves to what the store then holds. Callers that lack the list at the same time
 * share one request. An answer is dropped when the list was reset or emptied since it was asked for (it may be another
 * company's, or older than a change), when a later request was answered first, and when another part is wanted now.
 */
export function loadList<K extends PropertyKey, S extends Record<K, object>>(
  store: S,
  name: K,
  ask: () => Promise<S[K]>,
  of?: unknown,
): Promise<S[K]> {
  const course = courseOf(store[name])
  if (course.pending && course.wanted === of && !isHeld(store[name], of)) return course.pending as Promise<S[K]>

  const load = async (turn: number) => {
    const list = await ask()
    if (courses.get(store[name]) === course && turn > course.answered && course.wanted === of) {
      store[name] = list
      courses.set(store[name], Object.assign(course, { answered: turn, holds: of }))
    }
    return store[name]
  }
  const pending = load(++course.asked)
  const finish = () => course.pending === pending && delete course.pending
  Object.assign(course, { wanted: of, pending })
  pending.then(finish, finish)
  return pending
}
