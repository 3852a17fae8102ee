import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { stat } from 'node:fs/promises'
import { dirname, join, resolve } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { Halt } from '../halt'

export interface Place {
  databaseUrl?: string
  dataDir: string
  backupDir?: string
}

/** Says where the books were last. It lies beside the data, not among them, and stays when they are moved away. */
const noteOf = ({ dataDir }: Place) => `${resolve(dataDir)}.where`

/** Written there by who wants new books. */
const anew = 'anew'

const ownBooks = ({ dataDir }: Place) => join(dataDir, 'db')
const files = ({ dataDir }: Place) => join(dataDir, 'files')

function nameOf(place: Place) {
  if (!place.databaseUrl) return ownBooks(place)
  const url = new URL(place.databaseUrl)
  url.password = ''
  return url.href
}

export const lastPlace = (place: Place) => (existsSync(noteOf(place)) ? readFileSync(noteOf(place), 'utf8').trim() : undefined)

/** Whoever has backups has had books: without a note, DATA_DIR may be misspelt, or the machine a new one. */
const lastBackup = ({ backupDir }: Place) => backupDir && [join(backupDir, 'last')].find(existsSync)

export function notePlace(place: Place) {
  mkdirSync(files(place), { recursive: true, mode: 0o700 })
  const [note, name] = [noteOf(place), nameOf(place)]
  if (lastPlace(place) === name) return
  try {
    // It may be the one of who has typed something there.
    rmSync(note, { force: true })
    writeFileSync(note, `${name}\n`, { mode: 0o600 })
  } catch (error) {
    // Where the folder above isn't the server's, it does without.
    if (!['EACCES', 'EPERM', 'EROFS'].includes((error as NodeJS.ErrnoException).code ?? '')) throw error
  }
}

/** Once the books are here. Nobody goes on by mistake with those that the server has kept itself before. */
export function takePlace(place: Place) {
  const own = ownBooks(place)
  if (place.databaseUrl && existsSync(own)) renameSync(own, `${own}.moved-${Date.now()}`)
  notePlace(place)
}

/** A server that has kept books never begins with new ones instead: its data were moved away, or DATABASE_URL was taken out. */
export function needLastPlace(place: Place) {
  const last = lastPlace(place) ?? lastBackup(place)
  if (!last || last === anew) return
  if (!existsSync(files(place))) throw lost(place, `${place.dataDir} is missing or empty`, 'Correct DATA_DIR, put the folder back')
  if (last.includes('://') && !place.databaseUrl) throw lost(place, 'DATABASE_URL does not name it', 'Set it again')
}

/** Nor with an empty database or others, once it is open: DATABASE_URL leads elsewhere, or a restore was cut short. */
export function needLastBooks(place: Place, isEmpty: boolean) {
  const [last, own] = [lastPlace(place), ownBooks(place)]
  if (last === anew) return
  if (place.databaseUrl && existsSync(own)) {
    if (last && last !== own) throw lost(place, `other ones are in ${own}`, 'Mount the disk that belongs there, move them away')
    if (last || isEmpty)
      throw lost(place, 'DATABASE_URL leads elsewhere', 'Take it out again, bring them over into an empty database with "npm run restore"')
  }
  if (isEmpty && (last ?? lastBackup(place)))
    throw lost(place, `${nameOf(place)} is empty`, place.databaseUrl ? 'Correct DATABASE_URL' : 'Put them back')
}

function lost(place: Place, fault: string, way: string) {
  const last = lastPlace(place)
  const known = !last && lastBackup(place) ? `There are backups in ${place.backupDir}` : `The books were last in ${last ?? ownBooks(place)}`
  return new Halt(
    `${known}, but ${fault}. ${way}, or go back to the last backup: "cd ${process.cwd()} && npm run restore last". To begin with new ones, type "echo ${anew} > ${noteOf(place)}". Then start the server.`,
  )
}

/** Nothing is written over books. */
export function needRoom({ dataDir, databaseUrl }: Place, isEmpty: boolean) {
  if (isEmpty) return
  const folder = resolve(dataDir)
  const { username, pathname } = new URL(databaseUrl ?? 'postgres:')
  const [name, user] = [pathname.slice(1) || username, username || pathname.slice(1)]
  const ways = databaseUrl
    ? [
        `runuser -u postgres -- psql -c "alter database ${name} rename to before_$(date +%s)"`,
        `runuser -u postgres -- createdb -O ${user} ${name}`,
      ]
    : [`mv ${folder} ${join(dirname(folder), 'before')}-$(date +%s)`]
  throw new Halt(`There are books already. Stop the server, move them away with this, and type the same again:\n${ways.join('\n')}`)
}

const moved = (folder: string) => new Halt(`${folder} was moved away while the server was working there. It has ended.`)

/** Fails once something else is where this folder was. */
export function holdFolder(folder: string) {
  const inode = () => statSync(folder, { throwIfNoEntry: false })?.ino
  const own = inode()
  return () => {
    if (inode() !== own) throw moved(folder)
  }
}

/** Ends a server without data at once, so that others can be put in their place. A network disk may take its time to answer. */
export async function leaveWhenMoved(place: Place) {
  const folder = place.databaseUrl ? files(place) : ownBooks(place)
  const { ino } = await stat(folder)
  for (;;) {
    await setTimeout(300, undefined, { ref: false })
    const found = await stat(folder).catch((error: NodeJS.ErrnoException) => (error.code === 'ENOENT' ? undefined : { ino }))
    if (found?.ino !== ino) throw moved(folder)
  }
}
