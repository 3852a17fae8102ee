// `npm start`, `npm test` and `npm run bench` on a fresh checkout: whatever is missing is installed and built first.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, utimesSync } from 'node:fs'
import { tmpdir, userInfo } from 'node:os'
import { delimiter, join } from 'node:path'

const root = new URL('..', import.meta.url).pathname
process.chdir(root)

function run(command, args, env = {}) {
  const { status, signal } = spawnSync(command, args, {
    stdio: 'inherit',
    env: { ...process.env, ...env },
    shell: process.platform === 'win32',
  })
  if (status !== 0) process.exit(status ?? (signal === 'SIGINT' ? 0 : 1))
}

/** Side by side. What each of them prints is shown when it has ended; a failure ends the run once all have. */
async function runTogether(...commands) {
  const results = commands.map(
    ([command, ...args]) =>
      new Promise((done) => {
        const child = spawn(command, args, { stdio: ['ignore', 'pipe', 'pipe'], shell: process.platform === 'win32' })
        const printed = []
        for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => printed.push(text))
        child.on('close', (status) => {
          process.stdout.write(Buffer.concat(printed))
          done(status ?? 1)
        })
      }),
  )
  const failed = (await Promise.all(results)).find(Boolean)
  if (failed) process.exit(failed)
}

const changed = (path) => (existsSync(path) ? statSync(path).mtimeMs : 0)
const newest = (path) =>
  statSync(path).isDirectory() ? Math.max(changed(path), ...readdirSync(path).map((name) => newest(join(path, name)))) : changed(path)

function install() {
  if (changed('node_modules/.package-lock.json') < changed('package-lock.json')) run('npm', ['ci', '--no-audit', '--no-fund'])
}

function isOutdated() {
  const sources = [
    'src',
    'server',
    'bench',
    'scripts',
    'public',
    'index.html',
    'package-lock.json',
    'vite.config.ts',
    'vite.server.config.ts',
  ]
  return Math.min(changed('dist/app/index.html'), changed('dist/server/main.js')) < Math.max(...sources.map(newest))
}

function build() {
  if (isOutdated()) run('npm', ['run', '--silent', 'build'])
}

/** The app's build writes the types of the components: they change when one is added, removed or renamed. */
function describeComponents() {
  const types = 'src/components.d.ts'
  const folders = readdirSync('src/components', { recursive: true }).map((name) => join('src/components', name))
  if (changed(types) > Math.max(...['src/components', ...folders].filter((path) => statSync(path).isDirectory()).map(changed))) return
  run('npx', ['vite', 'build', '--logLevel', 'error'])
  utimesSync(types, new Date(), new Date())
}

function installPackages(what, ...packages) {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) {
    console.error(`No ${what} found: install it${what === 'Chromium' ? ', or name it in CHROMIUM_PATH' : ''}.`)
    process.exit(1)
  }
  run('apt-get', ['update', '-qq'])
  run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...packages], { DEBIAN_FRONTEND: 'noninteractive' })
}

/** The browser that the journeys run in: the one named, one on PATH, or Debian's. */
function chromium() {
  const known = ['chromium', 'chromium-browser', 'google-chrome'].flatMap((name) =>
    process.env.PATH.split(delimiter).map((folder) => join(folder, name)),
  )
  const found = process.env.CHROMIUM_PATH ?? known.find(existsSync)
  if (found) return found
  installPackages('Chromium', 'chromium', 'fonts-noto-cjk')
  return '/usr/bin/chromium'
}

/** Where PostgreSQL's programs are: on PATH, or where Debian keeps them. */
function postgres() {
  const versions = () => (existsSync('/usr/lib/postgresql') ? readdirSync('/usr/lib/postgresql') : []).sort((a, b) => Number(b) - Number(a))
  const find = () =>
    [...process.env.PATH.split(delimiter), ...versions().map((version) => `/usr/lib/postgresql/${version}/bin`)].find((folder) =>
      existsSync(join(folder, 'initdb')),
    )
  return find() ?? (installPackages('PostgreSQL', 'postgresql'), find())
}

const checks = [
  ['npx', 'prettier', '--check', '--log-level', 'warn', '--cache', '.'],
  ['npx', 'vue-tsc', '--noEmit'],
  ['npx', 'eslint', '--cache', '--cache-location', 'node_modules/.cache/eslint/', '.'],
]

const commands = {
  async start() {
    install()
    if (!isOutdated()) return run('node', ['dist/server/main.js'])
    const vite = ['npx', 'vite', 'build', '--logLevel', 'error']
    await runTogether([...vite, '--config', 'vite.server.config.ts'])
    // The first start takes as long as the build: the server gets its database ready meanwhile.
    const server = spawn('node', ['dist/server/main.js', 'prepare'], { stdio: ['pipe', 'inherit', 'inherit'] })
    server.on('close', (status) => process.exit(status ?? 1))
    process.on('SIGINT', () => {}).on('SIGTERM', () => server.kill())
    await runTogether(vite)
    // The app's build has written types into src, after the server's.
    utimesSync('dist/server/main.js', new Date(), new Date())
    server.stdin.end('go on')
  },
  async test() {
    install()
    const CHROMIUM_PATH = chromium()
    build()
    await runTogether(...checks, ['npx', 'vitest', 'run'])
    run('npx', ['playwright', 'test', '--project', 'journeys'], { CHROMIUM_PATH })
  },
  /** Taps all that each role is offered. */
  roles() {
    install()
    const CHROMIUM_PATH = chromium()
    build()
    run('npx', ['playwright', 'test', '--project', 'roles', ...process.argv.slice(3)], { CHROMIUM_PATH })
  },
  /** The built-in database does one thing after the other: only here do several write at once, so that a forgotten lock shows. */
  postgres() {
    install()
    const bin = postgres()
    const folder = mkdtempSync(join(tmpdir(), 'books-postgres-'))
    // PostgreSQL refuses to run as root.
    const asPostgres = (program, ...args) => {
      const command = [join(bin, program), '-D', join(folder, 'data'), ...args]
      const options = { cwd: folder, stdio: ['ignore', 'ignore', 'inherit'] }
      const { status } =
        userInfo().uid === 0
          ? spawnSync('runuser', ['-u', 'postgres', '--', ...command], options)
          : spawnSync(command[0], command.slice(1), options)
      return status
    }
    if (userInfo().uid === 0) spawnSync('chown', ['postgres', folder])
    const settings = `-k ${folder} -c listen_addresses='' -c max_connections=300 -c fsync=off`
    process.on('exit', () => {
      asPostgres('pg_ctl', '-m', 'immediate', 'stop')
      rmSync(folder, { recursive: true })
    })
    if (
      asPostgres('initdb', '-U', 'books', '--auth=trust', '-E', 'UTF8', '--no-locale') ||
      asPostgres('pg_ctl', '-w', '-l', join(folder, 'log'), '-o', settings, 'start')
    )
      process.exit(1)
    const DATABASE_URL = `postgres://books@localhost/postgres?host=${folder}`
    run('npx', ['vitest', 'run', '--project', 'server', ...process.argv.slice(3)], { DATABASE_URL })
  },
  async check() {
    install()
    describeComponents()
    await runTogether(...checks)
  },
  /** The SQL that brings a database from the last migration to the tables as they are now; with `--custom` a file for SQL of its own. */
  migration() {
    const given = process.argv.slice(3)
    const words = given.filter((word) => word !== '--custom')
    // However it is typed, "what-has-changed".
    const name = (words.join('-') || 'tables').replace(/(?<=[a-z0-9])(?=[A-Z])|[_\s]+/g, '-').toLowerCase()
    const folder = 'server/db/migrations'
    const before = readdirSync(folder)
    run('npx', ['drizzle-kit', 'generate', '--name', name, ...(words.length < given.length ? ['--custom'] : [])])
    // Only the newest picture of the tables is compared with: older ones would add thousands of lines each.
    const pictures = readdirSync(join(folder, 'meta')).filter((name) => name.endsWith('_snapshot.json'))
    for (const name of pictures.sort().slice(0, -1)) rmSync(join(folder, 'meta', name))
    const made = readdirSync(folder).filter((name) => !before.includes(name))
    const drops = made.flatMap((name) => readFileSync(join(folder, name), 'utf8').match(/^.*DROP (TABLE|COLUMN).*;/gm) ?? [])
    if (drops.length)
      console.log(`All companies will lose what they have in these:

${drops.join('\n')}

If one should only get another name, take the migration back with "git stash push -u ${folder}". A table keeps the old one
in "pgTable"; for a column, make the migration again, and choose "rename" with the arrow keys before you press Enter.`)
  },
  bench() {
    install()
    const CHROMIUM_PATH = chromium()
    build()
    run('node', ['dist/server/bench.js', ...process.argv.slice(3)], { CHROMIUM_PATH })
  },
}

await commands[process.argv[2]]()
