/*
 * Opens the database that a place names, and hands it over only once it is checked and migrated.
 * The order counts: the place's note is checked before connecting, emptiness is asked before
 * migrating, and the note is written last, so a refused database doesn't become the noted one.
 */
import { setTimeout } from 'node:timers/promises'
import { openServer } from './connections'
import { isEmpty } from './copy'
import type { OpenDatabase } from './db'
import { openEmbedded } from './embedded'
import { needLastBooks, needLastPlace, takePlace, type Place } from './place'
import { migrate } from './migrate'
import { ServerWatch } from './watch'

export async function openDatabase(place: Place): Promise<OpenDatabase> {
  needLastPlace(place)
  const open = await connect(place)
  try {
    needLastBooks(place, await isEmpty(open.db))
    await migrate(open.db)
    takePlace(place)
    return place.databaseUrl ? watched(open, new ServerWatch(place.databaseUrl)) : open
  } catch (error) {
    await open.close()
    throw error
  }
}

function watched({ db, close, ...open }: OpenDatabase, watch: ServerWatch): OpenDatabase {
  // Both close at the same time, and whoever closes waits for them three seconds at most.
  const closeAll = async () => void (await Promise.all([watch.close(), close()]))
  // One that has fallen silent doesn't say goodbye.
  return { ...open, db: Object.assign(db, { watch }), close: () => Promise.race([closeAll(), setTimeout(3000)]) }
}

/** As it is, whatever version it has. */
export const connect = async ({ databaseUrl, dataDir }: Place) => (databaseUrl ? openServer(databaseUrl) : openEmbedded(dataDir))
