import { refuse } from './refusal'

const hour = 3_600_000
const most = 100e6

/** What each sender has had stored within the hour. Kept in memory, so that nobody's saves wait for each other. */
const stored = new Map<string, number>()
setInterval(() => stored.clear(), hour).unref()

export function countStored(sender: string, content: unknown) {
  const size = (stored.get(sender) ?? 0) + JSON.stringify(content ?? null).length
  if (size > most) refuse('一小时内保存的内容太多了，请稍后再试')
  stored.set(sender, size)
}
