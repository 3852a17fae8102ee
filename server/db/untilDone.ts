import { setTimeout } from 'node:timers/promises'

/** For what has happened outside and must be noted, or it would happen twice: the database may be away for a moment. */
export async function untilDone<T>(work: () => Promise<T>) {
  for (const end = Date.now() + 60_000; ; await setTimeout(500)) {
    try {
      return await work()
    } catch (error) {
      if (Date.now() > end) throw error
    }
  }
}
