/** What a form holds, so that it can be compared. */
export const written = (values: object): Record<string, string> =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [name, JSON.stringify(value)]))

/** As typed, or as it is stored: 42 is 42.00. */
function isSame(one: string, other: string) {
  const [a, b] = [one, other].map((text) => Number(String(text).replaceAll('"', '') || NaN))
  return one === other || a === b
}

/**
 * The record has been changed since the form began with `start`, by somebody else or in another window: that takes the place of what
 * stood there, the rest of what the user has typed stays. The user hears of it. If it leaves the form as it was, an answer may have
 * been lost: then it answers how the change is known.
 */
export function takeChanges<Model extends object>(
  stored: Partial<Model>,
  model: Model,
  start: Record<string, string>,
  overruled?: (stored: Partial<Model>, names: readonly string[]) => unknown,
) {
  const [now, held] = [written(stored), written(model)]
  const changed = Object.entries(stored).filter(([name]) => now[name] !== start[name])
  const news = changed.filter(([name]) => !name.startsWith('lastupdate') && !isSame(now[name], held[name]))
  const lost = news.map(([name]) => name).filter((name) => held[name] !== start[name])
  const changes = Object.fromEntries(changed) as Partial<Model>
  Object.assign(model, changes)
  Object.assign(start, now)
  if (lost.length) overruled?.(stored, lost)
  if (news.length) throw new Error(`该记录已有新的修改，现已填入表单${lost.length ? '，并替换了您在同一处填写的内容' : ''}，请核对后再保存`)
  return changed.some(([name]) => name.startsWith('lastupdate')) ? changes : undefined
}
