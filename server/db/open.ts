import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { Halt } from '../halt'
import { openServer } from './connections'
import { isEmpty } from './copy'
import type { OpenDatabase } from './db'
import { openEmbedded } from './embedded'
import { migrate } from './migrate'

export interface Place {
  databaseUrl?: string
  dataDir: string
}

export async function openDatabase(place: Place): Promise<OpenDatabase> {
  const open = await connect(place)
  try {
    if (place.databaseUrl && existsSync(join(place.dataDir, 'db')) && (await isEmpty(open.db)))
      throw new Halt(
        `DATABASE_URL leads to an empty database, but there are books in ${place.dataDir}. Bring them over with "npm run restore", or move ${join(place.dataDir, 'db')} away to begin anew.`,
      )
    await migrate(open.db)
    return open
  } catch (error) {
    await open.close()
    throw error
  }
}

/** As it is, whatever version it has. */
export const connect = async ({ databaseUrl, dataDir }: Place) => (databaseUrl ? openServer(databaseUrl) : openEmbedded(dataDir))
