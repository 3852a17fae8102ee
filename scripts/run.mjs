// `npm start`, `npm test` and `npm run bench` on a fresh checkout: whatever is missing is installed and built first.
import { spawnSync } from 'node:child_process'
import { existsSync, readdirSync, statSync } from 'node:fs'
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

const changed = (path) => (existsSync(path) ? statSync(path).mtimeMs : 0)
const newest = (path) =>
  statSync(path).isDirectory() ? Math.max(changed(path), ...readdirSync(path).map((name) => newest(join(path, name)))) : changed(path)

function install() {
  if (changed('node_modules/.package-lock.json') < changed('package-lock.json')) run('npm', ['ci', '--no-audit', '--no-fund'])
}

function build() {
  const sources = ['src', 'server', 'bench', 'public', 'index.html', 'package-lock.json', 'vite.config.ts', 'vite.server.config.ts']
  if (Math.min(changed('dist/app/index.html'), changed('dist/server/main.js')) < Math.max(...sources.map(newest)))
    run('npm', ['run', '--silent', 'build'])
}

/** The browser that the journeys run in: the one named, one on PATH, or Debian's. */
function chromium() {
  const known = ['chromium', 'chromium-browser', 'google-chrome'].flatMap((name) =>
    process.env.PATH.split(delimiter).map((folder) => join(folder, name)),
  )
  const found = process.env.CHROMIUM_PATH ?? known.find(existsSync)
  if (found) return found
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) {
    console.error('No Chromium found: install it, or name it in CHROMIUM_PATH.')
    process.exit(1)
  }
  run('apt-get', ['update', '-qq'])
  run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium', 'fonts-noto-cjk'], { DEBIAN_FRONTEND: 'noninteractive' })
  return '/usr/bin/chromium'
}

const commands = {
  start() {
    install()
    build()
    run('node', ['dist/server/main.js'])
  },
  test() {
    install()
    const CHROMIUM_PATH = chromium()
    build()
    run('npx', ['vue-tsc', '--noEmit'])
    run('npx', ['eslint', '.'])
    run('npx', ['vitest', 'run'])
    run('npx', ['playwright', 'test'], { CHROMIUM_PATH })
  },
  bench() {
    install()
    const CHROMIUM_PATH = chromium()
    build()
    run('node', ['dist/server/bench.js', ...process.argv.slice(3)], { CHROMIUM_PATH })
  },
}

commands[process.argv[2]]()
