import { onLists, type Answer } from '@/api/request'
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

interface Followed {
  letters: string
  version: string
  isHeld(): boolean
  renew(): Promise<unknown>
  /** The version that it is being read for. */
  sought?: string
  reading?: Promise<unknown>
  /** What answers wait for meanwhile. */
  wait?: Promise<unknown>
}

const followed = new Map<object, Followed>()

/** Where others have changed the list, and answers have waited long enough: for who decides by it. */
export const renewalOf = (list: object) => followed.get(list)?.reading

const patience = 1000

/** What the server has counted under these letters, of which company: "1001 p12". */
const versionOf = (lists: string, letters: string) =>
  lists
    .split(' ')
    .filter((word, index) => !index || letters.includes(word[0]))
    .join(' ')

/**
 * Master data that others may change at any time. The server counts the changes under letters; when an answer tells of new ones, the
 * list is read anew before anybody sees the answer.
 */
export function loadFollowed<K extends PropertyKey, S extends Record<K, object>, Data>(
  store: S,
  name: K,
  letters: string,
  ask: () => Promise<Answer<Data>>,
  make: (data: Data) => S[K],
  of?: unknown,
): Promise<S[K]> {
  const askAndFollow = async () => {
    const { data, lists = '' } = await ask()
    const list = make(data)
    const isHeld = () => store[name] === list
    followed.set(list, { letters, version: versionOf(lists, letters), isHeld, renew })
    return list
  }
  const renew = () => loadList(store, name, askAndFollow, of)
  return renew()
}

function renewed(list: object, one: Followed, lists: string) {
  if (!one.isHeld()) return void followed.delete(list)
  const version = versionOf(lists, one.letters)
  const isOfCompany = parseInt(version) === parseInt(one.version)
  if (!isOfCompany || version === one.version) return
  if (one.sought !== version) {
    one.sought = version
    one.reading = one.renew()
    // Where it can't be read, the next answer tries again.
    const end = () => Object.assign(one, { sought: undefined, reading: undefined })
    one.wait = Promise.race([one.reading.then(end, end), new Promise((resolve) => setTimeout(resolve, patience))])
  }
  return one.wait
}

onLists((lists) => Promise.all(lists ? Array.from(followed, ([list, one]) => renewed(list, one, lists)) : []))
