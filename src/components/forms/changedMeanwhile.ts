/** What a form holds, so that it can be compared. */
export const written = (values: object): Record<string, string> =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [name, JSON.stringify(value)]))

export const read = (texts: Record<string, string | undefined>) =>
  Object.fromEntries(Object.entries(texts).flatMap(([name, text]) => (text === undefined ? [] : [[name, JSON.parse(text)]])))

/** Whether the record has been changed since the form began with `start`. */
export const isNewer = (stored: object, start: Record<string, string>) =>
  Object.entries(written(stored)).some(([name, now]) => name.startsWith('lastupdate') && now !== start[name])

/** As typed, or as it is stored: 42 is 42.00. */
function isSame(one: string, other: string) {
  const [a, b] = [one, other].map((text) => Number(String(text).replaceAll('"', '') || NaN))
  return one === other || a === b
}

/** A line or a photo. */
type Item = Record<string, unknown>

/** What it says besides, of other records, nobody has typed: those change by themselves. */
const ofOthers = ['stuffSlOrdered', 'stuffSlInout']

const textOf = (item?: Item) =>
  JSON.stringify(item, (name, value: unknown) => (name && (typeof value === 'object' || ofOthers.includes(name)) ? undefined : value))

const isEqual = (one?: Item, other?: Item) => textOf(one) === textOf(other)

/** What names it once it is stored. */
const idOf = ({ id, mxh, inoutId, colname, _name, _stored }: Item) =>
  id || mxh || inoutId || colname || _name || (_stored as Item | undefined)?.name

/** By all that it says, where it has no id. */
const keyOf = (item: Item) => String(idOf(item) || textOf(item))

/** Whether this was stored of what was sent: what the form holds for itself isn't. */
const isStoredOf = (sent: Item, stored: Item) =>
  (!idOf(sent) || idOf(sent) === idOf(stored)) &&
  Object.entries(sent).every(
    ([name, value]) => !value || !stored[name] || typeof value === 'object' || isSame(String(value), String(stored[name])),
  )

/** What two have done to one list: both keep it, but for an item that both have changed. */
function merged(start: Item[], held: Item[], stored: Item[], sent: Item[]) {
  const known = new Map(start.map((item) => [keyOf(item), item]))
  const mine = [...held]
  const unanswered = [...sent]
  for (const item of stored) {
    const place = isEqual(known.get(keyOf(item)), item) ? -1 : unanswered.findIndex((other) => isStoredOf(other, item))
    if (place < 0) continue
    const [own] = unanswered.splice(place, 1)
    known.set(keyOf(item), item)
    const at = mine.findIndex((other) => isEqual(other, own))
    if (at >= 0) mine[at] = item
  }

  const [kept, there] = [mine, stored].map((items) => new Map(items.map((item) => [keyOf(item), item])))
  const isMissing = (item: Item) => !kept.has(keyOf(item)) && !there.has(keyOf(item))
  const isOwn = (item: Item) => sent.length > 0 && !sent.some((other) => keyOf(other) === keyOf(item))
  // Without ids nobody knows which of the others it has become.
  if (start.some((item) => !idOf(item) && isMissing(item) && !isOwn(item))) return { list: stored, hasNews: true, hasLost: true }

  const lost = mine.filter((item) => {
    const before = known.get(keyOf(item))
    const now = there.get(keyOf(item))
    return before && !isEqual(before, item) && !isEqual(before, now) && !isEqual(item, now)
  })
  const added = mine.filter((item) => !known.has(keyOf(item)))
  // Two new columns of one code: his stays who was first.
  const taken = added.filter((item) => item.colname && there.has(keyOf(item)))
  lost.push(...taken.filter((item) => !isEqual(item, there.get(keyOf(item)))))
  const list = stored.flatMap<Item>((item) => {
    const before = known.get(keyOf(item))
    return before && isEqual(before, item) ? (kept.get(keyOf(item)) ?? []) : item
  })
  list.push(...added.filter((item) => !taken.includes(item)))
  return { list, hasNews: list.length !== mine.length || !list.every((item, at) => isEqual(item, mine[at])), hasLost: lost.length > 0 }
}

/**
 * The record has been changed since the form began with `start`, by somebody else or in another window: that takes the place of what
 * stood there, the rest of what the user has typed stays. The user hears of it. What he has sent himself without an answer is no news
 * to him: if nothing else has changed, it answers how the change is known.
 */
export function takeChanges<Model extends object>(
  stored: Partial<Model>,
  model: Model,
  start: Record<string, string>,
  unanswered: readonly Model[] = [],
  overruled?: (stored: Partial<Model>, names: readonly string[]) => unknown,
) {
  const [now, held] = [written(stored), written(model)]
  const changes: Record<string, unknown> = {}
  const news: string[] = []
  /** News where the user has changed something, too, and where his own had to go for them. */
  const met: string[] = []
  const lost: string[] = []
  for (const [name, value] of Object.entries(stored)) {
    if (now[name] === start[name]) continue
    const sent = unanswered.map((form) => form[name as keyof Model])
    const isTyped = held[name] !== start[name]
    if (name.startsWith('lastupdate')) changes[name] = value
    else if (Array.isArray(value) && isTyped) {
      const both = merged(JSON.parse(start[name] ?? '[]'), model[name as keyof Model] as Item[], value, sent.flat() as Item[])
      changes[name] = both.list
      if (both.hasNews) met.push(name)
      if (both.hasLost) lost.push(name)
    } else if (!sent.some((own) => isSame(now[name], JSON.stringify(own)))) {
      changes[name] = value
      if (isSame(now[name], held[name])) continue
      if (isTyped) lost.push(name)
      ;(isTyped ? met : news).push(name)
    }
  }
  Object.assign(model, changes)
  Object.assign(start, now)
  if (met.length) overruled?.(stored, met)
  // What was worked out anew from the rest isn't somebody else's.
  const isReplaced = lost.some((name) => Array.isArray(stored[name as keyof Model]) || written(model)[name] === now[name])
  if (news.length || met.length)
    throw new Error(`该记录已有新的修改，现已填入表单${isReplaced ? '，并替换了您在同一处填写的内容' : ''}，请核对后再保存`)
  return Object.keys(changes).some((name) => name.startsWith('lastupdate')) ? (changes as Partial<Model>) : undefined
}
