import { refuse } from './refusal'

const hour = 3_600_000
const most = 100e6

/** What each sender has had stored within the hour. Kept in memory, so that nobody's saves wait for each other. */
const stored = new Map<string, number>()
setInterval(() => stored.clear(), hour).unref()

const sizeOf = (value: unknown) => (typeof value === 'string' ? Buffer.byteLength(value) : 8)

/** Whatever changes of a row, all of it is written anew, and the old one stays until the database is tidied. */
const ofRow = 200

type Query = (...query: never[]) => Promise<{ command?: string; rowCount?: number | null }>

/** Counts what queries write, not what was sent: a few words can ask for copies of thousands of rows, or change as many. */
export function countStored(sender: string) {
  let changed = 0
  const before = () => stored.get(sender) ?? 0
  return {
    logQuery(query: string, values: unknown[]) {
      if (!/^(insert|update) /.test(query)) return
      const size = values.reduce<number>((sum, value) => sum + sizeOf(value), before())
      // What changes very many rows at once, and can't do with fewer, is done to its end.
      if (size - changed > most) refuse('一小时内保存的内容太多了，请稍后再试')
      stored.set(sender, size)
    },
    /** The same query, whose rows are counted, too. */
    counting: <Work extends Query>(query: Work) =>
      (async (...sent) => {
        const result = await query(...sent)
        const size = result.command === 'SELECT' ? 0 : (result.rowCount ?? 0) * ofRow
        changed += size
        stored.set(sender, before() + size)
        return result
      }) as Work,
  }
}
