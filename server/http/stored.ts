import { refuse } from './refusal'

const hour = 3_600_000
const most = 100e6

/** What each sender has had stored within the hour. Kept in memory, so that nobody's saves wait for each other. */
const stored = new Map<string, number>()
setInterval(() => stored.clear(), hour).unref()

const sizeOf = (value: unknown) => (typeof value === 'string' ? Buffer.byteLength(value) : 8)

/** Counts what queries write, not what was sent: a few words can ask for copies of thousands of rows. */
export const countStored = (sender: string) => ({
  logQuery(query: string, values: unknown[]) {
    if (!/^(insert|update) /.test(query)) return
    const size = values.reduce<number>((sum, value) => sum + sizeOf(value), stored.get(sender) ?? 0)
    if (size > most) refuse('一小时内保存的内容太多了，请稍后再试')
    stored.set(sender, size)
  },
})

/** Whatever changes of a row, all of it is written anew, and the old one stays until the database is tidied. */
const ofRow = 200

type Query = (...query: never[]) => Promise<{ command?: string; rowCount?: number | null }>

/** The same query, which counts how many rows it has changed: the next one is refused when they were too many. */
export const countingRows = <Work extends Query>(query: Work, sender: string) =>
  (async (...sent) => {
    const result = await query(...sent)
    if (result.command !== 'SELECT') stored.set(sender, (stored.get(sender) ?? 0) + (result.rowCount ?? 0) * ofRow)
    return result
  }) as Work
