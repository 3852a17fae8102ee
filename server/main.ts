import './time'
import { createApp, createServices } from './app'
import { clearFiles } from './books/files/store'
import { openDatabase } from './db/open'
import { clearOutdated } from './db/clearOutdated'
import { plantDemo } from './db/demo'
import { readSettings } from './settings'

const settings = readSettings()
const { db, tidy, close } = await openDatabase(settings)
await plantDemo(db)
const services = await createServices(db, settings)
const app = await createApp(db, services, { log: true })
await app.listen({ port: settings.port, host: settings.host })
console.log(`簿朗通: http://localhost:${settings.port}`)

async function keepTidy() {
  try {
    await clearOutdated(db)
    await clearFiles(db, services)
    if (!(await services.files.hasRoom())) app.log.warn('the disk is nearly full: uploads are refused')
    await tidy()
  } catch (error) {
    app.log.error({ message: String((error as Error).cause ?? error) }, 'tidying failed')
  }
  setTimeout(keepTidy, 600_000).unref()
}
void keepTidy()

for (const signal of ['SIGTERM', 'SIGINT'] as const) {
  process.once(signal, async () => {
    await app.close()
    await close()
    process.exit(0)
  })
}
