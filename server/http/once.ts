import { and, eq, sql } from 'drizzle-orm'
import { hasChanged, type Db } from '../db/db'
import { requestKey } from '../db/session'
import { refuse } from './refusal'
import { tokenHash } from './secrets'

/**
 * Does the work of one key once: the same request again gets the first answer. The key is kept with the changes,
 * so a refused request leaves it free, and of two at a time the second waits for the first.
 */
export async function once(tx: Db, userId: number, sentKey: string, content: unknown, work: () => Promise<unknown>) {
  const key = tokenHash(sentKey)
  const contentHash = tokenHash(JSON.stringify(content))
  await tx.execute(sql`select pg_advisory_xact_lock(${userId}, ${parseInt(key.slice(0, 8), 16) | 0})`)
  const [first] = await tx
    .select()
    .from(requestKey)
    .where(and(eq(requestKey.userId, userId), eq(requestKey.key, key)))
  if (first) {
    if (first.contentHash !== contentHash) refuse('这条记录已经保存过，请返回列表核对。')
    return (first.answer as { data?: unknown }).data
  }
  const data = await work()
  if (await hasChanged(tx)) await tx.insert(requestKey).values({ userId, key, contentHash, answer: { data } })
  return data
}
