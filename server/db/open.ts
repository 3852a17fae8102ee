import { openServer } from './connections'
import { isEmpty } from './copy'
import type { OpenDatabase } from './db'
import { openEmbedded } from './embedded'
import { needLastBooks, needLastPlace, settle, type Place } from './place'
import { migrate } from './migrate'

export async function openDatabase(place: Place): Promise<OpenDatabase> {
  needLastPlace(place)
  const open = await connect(place)
  try {
    needLastBooks(place, await isEmpty(open.db))
    await migrate(open.db)
    settle(place)
    return open
  } catch (error) {
    await open.close()
    throw error
  }
}

/** As it is, whatever version it has. */
export const connect = async ({ databaseUrl, dataDir }: Place) => (databaseUrl ? openServer(databaseUrl) : openEmbedded(dataDir))
