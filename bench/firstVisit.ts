import { chromium } from '@playwright/test'
import { newSession, post, report, startServer } from './kit'

const phoneSlowdown = 4

/** What comes over the wire before the sign-in page and the home screen can be used, and how soon that is. */
export async function measureFirstVisit() {
  const server = await startServer()
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH })

  async function visit(path: string, ready: string, subjectId = '') {
    const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })
    const page = await context.newPage()
    await page.addInitScript((id) => id && localStorage.setItem('subjectId', id), subjectId)
    const client = await context.newCDPSession(page)
    await client.send('Network.enable')
    await client.send('Emulation.setCPUThrottlingRate', { rate: phoneSlowdown })
    let bytes = 0
    client.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength))
    const start = performance.now()
    await page.goto(server.address + path, { waitUntil: 'commit' })
    await page.waitForSelector(ready)
    const ms = performance.now() - start
    await page.waitForLoadState('networkidle')
    await context.close()
    return { kb: bytes / 1024, ms }
  }

  const signIn = await visit('/user/login', 'button')
  report('sign-in page, over the wire', signIn.kb, 'KB', 130)
  report(`sign-in page, usable on a phone ${phoneSlowdown} times slower`, signIn.ms, 'ms', 1000)
  const subjectId = await newSession(server.address)
  await post(server.address, '/api/user-login/loginByDemo', {}, subjectId)
  const home = await visit('/dashboard', 'nav .tab', subjectId)
  report('home screen, over the wire', home.kb, 'KB', 190)
  report('home screen, usable', home.ms, 'ms')
  await browser.close()
  await server.stop()
}
