/*
 * Measures a restart, signing in, and the time that the server adds to a request. The first two
 * are taken on a server from startServer, which is stopped before the last is taken on an app
 * inside this process with a data directory of its own. That last figure is a difference of
 * medians: the whole request less the wire less the queries.
 */
import { eq } from 'drizzle-orm'
import { createApp, createServices } from '../server/app'
import { demoCompanyId } from '../server/books/people/users'
import { plantDemo } from '../server/db/demo'
import { storedFile } from '../server/db/files'
import { openDatabase } from '../server/db/open'
import { identify } from '../server/http/access'
import { readSettings } from '../server/settings'
import { median, medians, newDataDir, newSession, post, removeDataDir, report, startServer, testCode } from './kit'

/** Signing in, what a request costs before its own work, and memory. */
export async function measureFrame() {
  const first = await startServer()
  // This server runs only to leave a data directory for the next start, so stop(true) has to keep
  // it.
  await first.stop(true)
  const server = await startServer(first.dataDir)
  const { address } = server
  report('start with an existing database', server.startMs, 'ms')
  report('memory after a restart', server.memoryMb(), 'MB', 500)

  const subjectId = await newSession(address)
  const lookAtPicture = () => fetch(`${address}/common/random/ajax/image?subjectId=${subjectId}`).then((answer) => answer.text())
  const account = { mobile: '13800001111', password: 'lvcha27' }
  // The session fetches a picture before registering and again before signing in, as both send a
  // picture code.
  await lookAtPicture()
  await post(address, '/app/index/ajax/random/mobile/register', { mobile: account.mobile, randomCode_image: testCode }, subjectId)
  await post(address, '/app/index/ajax/register/save', { ...account, mobileCode: testCode }, subjectId)
  await lookAtPicture()
  report(
    'signing in',
    await median(9, () => post(address, '/api/user-login/loginByMobile', { ...account, randomImgCode: testCode }, subjectId)),
    'ms',
    300,
  )

  report('memory after signing in', server.memoryMb(), 'MB')
  await server.stop()
  await measureOwnWork()
}

/** What a request costs beside its own work: the wire, and the database's time for the same queries, are taken off. */
async function measureOwnWork() {
  const dataDir = newDataDir()
  const { db, close } = await openDatabase({ dataDir })
  await plantDemo(db)
  const services = await createServices(db, { ...readSettings({}), dataDir })
  const app = await createApp(db, services)
  const address = await app.listen({ port: 0, host: '127.0.0.1' })
  const subjectId = await newSession(address)
  await post(address, '/api/user-login/loginByDemo', {}, subjectId)
  const [wire, database, request] = await medians(2000, [
    () => fetch(`${address}/api/public/get-info-map`).then((answer) => answer.text()),
    async () => {
      // This work has to repeat the queries of the request below. One that is added only there
      // would be counted as the cost of the frame.
      await identify(db, services.checkCodes, { subjectId, network: '127.0.0.1', companyId: demoCompanyId })
      await db.transaction((tx) => tx.select().from(storedFile).where(eq(storedFile.companyId, demoCompanyId)).limit(1))
    },
    () => post(address, '/api/file/get-base64-img-history', { companyId: demoCompanyId, size: 1 }, subjectId),
  ])
  report('a request that asks the database nothing', wire, 'ms')
  report('one that checks session, membership and right, and reads a row', request, 'ms')
  // With 2.0 ms for the request, 0.5 for the wire and 0.8 for the database, 0.7 ms remain, under
  // the limit of 1.
  report('what the frame adds to wire and database', request - wire - database, 'ms', 1)
  await app.close()
  await close()
  removeDataDir(dataDir)
}
