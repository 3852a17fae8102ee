/*
 * Runs one command and ends, or starts the server and keeps it going. Both need the settings, so
 * these are read first. The server then opens the database, builds services and app on it, and
 * listens before the repeated work begins. Errors that nothing else catches reach one handler,
 * which picks the message and the exit code.
 */
import './time'
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { pino } from 'pino'
import { createApp, createServices } from './app'
import { backUp } from './backup'
import { reminderOfDebts } from './books/debts/reminders'
import { clearFiles, clearUnshown } from './books/files/store'
import { openDatabase } from './db/open'
import { isDisconnection } from './db/connections'
import { clearOutdated } from './db/clearOutdated'
import { plantDemo } from './db/demo'
import { demoKeeper } from './db/demo/restore'
import { leaveWhenMoved } from './db/place'
import { Halt, Late, Told } from './halt'
import { actAsOwner } from './owner'
import { restore } from './restore'
import { readSettings, writtenNames } from './settings'

/** What to do when the system refuses to write. */
const ways: Record<string, ((path?: string) => string) | undefined> = {
  EACCES: (path = 'what is in them') => `DATA_DIR, BACKUP_DIR and ${path} must belong to the server's own user.`,
  ENOSPC: () => 'Make room on the disk, or name another one in BACKUP_DIR.',
}
// Set before the settings are read, so that a failure there is told in the same way. Rejected
// promises that nobody handles arrive here, too.
process.on('uncaughtException', (error: NodeJS.ErrnoException) => {
  const way = ways[error.code ?? '']
  console.error(way ? `${error.message}. ${way(error.path)}` : error instanceof Told ? error.message : error)
  process.exit(error instanceof Halt ? 78 : error instanceof Late || isDisconnection(error) ? 75 : 1)
})

const file = 'server.env'
// Variables that are set already win over the file. Just the names written in the file are handed
// on to be checked, because the environment also holds those of other programs.
if (existsSync(file)) process.loadEnvFile(file)
const settings = readSettings(process.env, existsSync(file) ? writtenNames(readFileSync(file, 'utf8')) : [])
const commands: Record<string, (() => Promise<string>) | undefined> = {
  backup: () => backUp(settings),
  restore: () => restore(settings, ...process.argv.slice(3)),
}
const command = commands[process.argv[2]]
// For root, `actAsOwner` can run the same command again as another user and exit, and then nothing
// after it is reached in this process.
if (command) {
  actAsOwner(settings)
  console.log(await command())
  process.exit()
}
const { db, tidy, close } = await openDatabase(settings)
await plantDemo(db, settings.demo)
// With `prepare`, the start pauses here, the database open, until stdin ends. Any input lets it go
// on; none closes the database and leaves.
if (process.argv[2] === 'prepare' && !(await isToldToGoOn())) {
  await close()
  process.exit()
}
void leaveWhenMoved(settings)
const log = pino({ base: undefined })
const services = await createServices(db, settings, log)
const app = await createApp(db, services)
// The new error doesn't take over the code: EACCES for a port would otherwise bring the advice
// about folders.
await app.listen({ port: settings.port, host: settings.host }).catch(({ code, message }) => {
  throw new (code === 'EACCES' ? Halt : Told)(`HOST and PORT can't be used: ${message}`)
})
console.log(`簿朗通: http://localhost:${settings.port}`)
// Comes after `listen`, so that systemd counts the service as started once it takes connections.
if (process.env.NOTIFY_SOCKET) spawnSync('systemd-notify', ['--ready'])

/**
 * Runs at once, and sets the next run when this one has ended or failed, so that two runs of the
 * same work don't overlap. The timer alone doesn't keep the process alive.
 */
async function every(minutes: number, work: () => Promise<unknown>) {
  try {
    if (!db.watch?.isOutdated) await work()
  } catch (error) {
    log.error({ message: String((error as Error).cause ?? error) }, 'tidying failed')
  }
  setTimeout(() => void every(minutes, work), minutes * 60_000).unref()
}
// If one step fails, those after it wait for the next round, ten minutes later.
void every(10, async () => {
  await clearOutdated(db)
  await clearFiles(db, services)
  if (!(await services.files.hasRoom())) log.warn('the disk is nearly full: uploads are refused')
  await tidy()
})
void every(24 * 60, () => clearUnshown(db, services))
if (settings.demo) void every(1, demoKeeper(db))
void every(30, reminderOfDebts(db, services))

for (const signal of ['SIGTERM', 'SIGINT'] as const) {
  // Requests that are still being answered need the database, so it closes after the app. A second
  // signal of the same kind finds no handler and ends the process at once.
  process.once(signal, async () => {
    await app.close()
    await close()
    process.exit(0)
  })
}

/** Whoever has started the server before the app was built says when it is. */
async function isToldToGoOn() {
  let told = false
  for await (const _word of process.stdin) told = true
  return told
}
