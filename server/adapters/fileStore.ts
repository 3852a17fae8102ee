import { mkdir, open, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { randomToken } from '../http/secrets'
import type { Settings } from '../settings'

/** Files of companies, under names that only the server makes. */
export class FileStore {
  private directory: string

  constructor({ dataDir }: Settings) {
    this.directory = join(dataDir, 'files')
  }

  async save(companyId: number, bytes: Buffer, ending: string) {
    const name = `${randomToken(16)}.${ending}`
    const folder = join(this.directory, String(companyId))
    await mkdir(folder, { recursive: true, mode: 0o700 })
    const unfinished = join(folder, `${name}.part`)
    const file = await open(unfinished, 'w', 0o600)
    try {
      await file.writeFile(bytes)
      await file.sync()
    } catch (error) {
      await rm(unfinished)
      throw error
    } finally {
      await file.close()
    }
    await rename(unfinished, join(folder, name))
    return name
  }

  /** Fails at once, before any of the answer is sent, when the file is not there. */
  async read(companyId: number, name: string) {
    const file = await open(join(this.directory, String(companyId), name))
    return file.createReadStream()
  }
}
