import { mkdirSync } from 'node:fs'
import { mkdir, open, readdir, rename, rm, stat, statfs, type FileHandle } from 'node:fs/promises'
import { join } from 'node:path'
import { randomToken } from '../http/secrets'
import type { Settings } from '../settings'

/** Longer than any request takes. */
const cutOffAfter = 3_600_000

/** Files of companies, under names that only the server makes. */
export class FileStore {
  private directory: string

  constructor(private settings: Settings) {
    this.directory = join(settings.dataDir, 'files')
    mkdirSync(this.folder('arriving'), { recursive: true, mode: 0o700 })
  }

  /** The books need the disk too: files leave them a reserve. */
  async hasRoom() {
    const { bavail, bsize } = await statfs(this.directory)
    return bavail * bsize > this.settings.freeDisk
  }

  /** A new file, gone again if it can't be filled. */
  async receive<T>(fill: (file: ArrivingFile) => Promise<T>) {
    const id = randomToken(16)
    const path = join(this.folder('arriving'), id)
    const file = new ArrivingFile(id, path, await open(path, 'wx', 0o600))
    try {
      return await fill(file)
    } catch (error) {
      await file.discard()
      throw error
    }
  }

  async keep(file: ArrivingFile, companyId: number, name: string) {
    const folder = this.folder(companyId)
    await mkdir(folder, { recursive: true, mode: 0o700 })
    await file.moveTo(join(folder, name))
  }

  /** Fails at once, before any of the answer is sent, when the file is not there. */
  async read(companyId: number, name: string) {
    const file = await open(join(this.folder(companyId), name))
    return file.createReadStream()
  }

  /** The ids of files whose sender, or whose server, has gone in the middle. */
  async cutOff() {
    const ids = await readdir(this.folder('arriving'))
    const times = await Promise.all(ids.map((id) => stat(join(this.folder('arriving'), id)).then(({ mtimeMs }) => mtimeMs, Date.now)))
    return ids.filter((_id, index) => times[index] < Date.now() - cutOffAfter)
  }

  async namesOf(companyId: number) {
    return readdir(this.folder(companyId)).catch(() => [])
  }

  async remove(place: number | 'arriving', names: string[]) {
    for (const name of names) await rm(join(this.folder(place), name), { force: true })
  }

  /** Of a company, or of what is still on its way. */
  private folder(place: number | 'arriving') {
    return join(this.directory, String(place))
  }
}

/** A file on its way in. Its pieces go to the disk as they come, so that it needs no room in memory. */
export class ArrivingFile {
  size = 0
  /** Its first bytes tell what it is. */
  start = Buffer.alloc(0)
  private isKept = false

  constructor(
    readonly id: string,
    public path: string,
    private handle: FileHandle,
  ) {}

  async add(piece: Buffer) {
    if (piece.length === 0) return
    this.size += piece.length
    if (this.start.length < 8) this.start = Buffer.concat([this.start, piece.subarray(0, 8)])
    await this.handle.appendFile(piece)
  }

  /** Synced after the move, so that its name is on the disk as well. */
  async moveTo(path: string) {
    await rename(this.path, path)
    this.path = path
    await this.handle.sync()
    this.isKept = true
    await this.handle.close()
  }

  async discard() {
    if (this.isKept) return
    await this.handle.close()
    await rm(this.path, { force: true })
  }
}
