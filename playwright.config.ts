/*
 * Runs the browser tests at phone size against the built server, which must already be in dist.
 * The port decides both where the server listens and where the tests look, and the server's data
 * goes into a temporary folder.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { join } from 'node:path'
import { defineConfig } from '@playwright/test'

const port = Number(process.env.E2E_PORT ?? 8090)
const address = `http://localhost:${port}`

/** Each worker reads this file, too, and finds the folder that was made for the server. */
const folder = (process.env.E2E_FOLDER ??= newFolder())

function newFolder() {
  // Only the process that made the folder gets here, so a worker that ends doesn't delete it under
  // the running server.
  const made = mkdtempSync(join(tmpdir(), 'books-e2e-'))
  process.once('exit', () => rmSync(made, { recursive: true, force: true }))
  return made
}

/**
 * Outside CI a server that already answers at the address is used as it is: then the `env` given
 * here, folders included, has no effect.
 */
export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: availableParallelism(),
  forbidOnly: Boolean(process.env.CI),
  retries: process.env.CI ? 2 : 0,
  reporter: process.env.CI ? 'line' : 'list',
  // Far more than a journey takes: machines can be busy with something else, too.
  timeout: 90_000,
  expect: { timeout: 15_000 },
  projects: [
    { name: 'roles', testMatch: 'offers.spec.ts', use: { trace: 'off' } },
    { name: 'journeys', testIgnore: 'offers.spec.ts' },
  ],
  use: {
    baseURL: address,
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    trace: 'retain-on-failure',
    launchOptions: { executablePath: process.env.CHROMIUM_PATH ?? '/usr/bin/chromium' },
  },
  webServer: {
    command: 'node dist/server/main.js',
    url: address,
    reuseExistingServer: !process.env.CI,
    env: {
      PORT: String(port),
      HOST: 'localhost',
      DATA_DIR: join(folder, 'data'),
      BACKUP_DIR: join(folder, 'backups'),
      TEST_CODE: '1234',
      DATABASE_URL: '',
    },
  },
})
