import { median, newSession, post, report, startServer, testCode } from './kit'

/** Signing in, what a request costs before its own work, and memory. */
export async function measureFrame() {
  const first = await startServer()
  await first.stop(true)
  const server = await startServer(first.dataDir)
  const { address } = server
  report('start with an existing database', server.startMs, 'ms')
  report('memory after a restart', server.memoryMb(), 'MB', 500)

  const subjectId = await newSession(address)
  const lookAtPicture = () => fetch(`${address}/common/random/ajax/image?subjectId=${subjectId}`).then((answer) => answer.text())
  const account = { mobile: '13800001111', password: 'abc123' }
  await lookAtPicture()
  await post(address, '/app/index/ajax/random/mobile/register', { mobile: account.mobile, randomCode_image: testCode }, subjectId)
  await post(address, '/app/index/ajax/register/save', { ...account, mobileCode: testCode }, subjectId)
  await lookAtPicture()
  report('signing in', await median(9, () => post(address, '/api/user-login/loginByMobile', { ...account, randomImgCode: testCode }, subjectId)), 'ms', 300)

  const { companyId } = await post<{ companyId: number }>(address, '/api/company/create', { companyName: '测速' }, subjectId)
  const bare = await median(2000, () => fetch(`${address}/api/public/get-info-map`).then((answer) => answer.text()))
  const member = await median(2000, () => post(address, '/api/file/get-base64-img-history', { companyId, size: 1 }, subjectId))
  report('a request that asks the database nothing', bare, 'ms')
  report('one that checks session, membership and right, and one query', member, 'ms')
  report('the difference', member - bare, 'ms', 1)
  report('memory after the requests', server.memoryMb(), 'MB')
  await server.stop()
}
