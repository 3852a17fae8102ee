/*
 * Measures in a slowed Chromium how much comes over the wire and how soon screens appear. Every
 * run has a browser context of its own, so nothing is cached from the run before. A script put
 * into the page notes the times from inside it. One session is made at the start and handed to the
 * signed-in visits through localStorage.
 */
import { chromium, type Browser } from '@playwright/test'
import { newSession, post, report, startServer } from './kit'

const phoneSlowdown = 4
const msToServer = 150

/** The time in the page, in milliseconds, at which something is there and drawn. */
type When = (selector: string, text?: string) => Promise<number>
declare global {
  interface Window {
    when: When
  }
}

/**
 * Playwright sends this function to the page as source text, so it can use its argument and the
 * page's globals but nothing else of this module. It runs before the page's own scripts, which
 * therefore find the stored values in place.
 */
function installWhen(stored: Record<string, string>) {
  Object.assign(localStorage, stored)
  window.when = (selector, text = '') =>
    new Promise((resolve) => {
      const look = () => {
        if (![...document.querySelectorAll(selector)].some((element) => element.textContent.includes(text))) return false
        // The frame callback runs before the browser paints and the timeout after that, so the
        // time includes the drawing.
        requestAnimationFrame(() => setTimeout(() => resolve(performance.now())))
        return true
      }
      if (look()) return
      // Runs look on every change until it succeeds once. look answers at once although the time
      // is taken later, so the observer is gone before a second time could be taken.
      const observer = new MutationObserver(() => look() && observer.disconnect())
      observer.observe(document, { childList: true, subtree: true })
    })
}

async function openPhone(browser: Browser, stored: Record<string, string>, latency = 0) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })
  const page = await context.newPage()
  await page.addInitScript(installWhen, stored)
  const client = await context.newCDPSession(page)
  await client.send('Network.enable')
  // -1 leaves the throughput unlimited; only the latency and the processor rate slow the page.
  await client.send('Network.emulateNetworkConditions', { offline: false, latency, downloadThroughput: -1, uploadThroughput: -1 })
  await client.send('Emulation.setCPUThrottlingRate', { rate: phoneSlowdown })
  return { page, client }
}

/** Of each figure the one in the middle of five runs. */
async function middle(measure: () => Promise<number[]>) {
  const runs: number[][] = []
  for (let run = 0; run < 5; run++) runs.push(await measure())
  // Each figure is sorted on its own, so time and size may come from different runs. Times of 700,
  // 650, 900, 720 and 680 give 700. Without the comparator numbers would sort as text, 1000 before
  // 700.
  return runs[0].map((_, figure) => runs.map((run) => run[figure]).sort((one, other) => one - other)[2])
}

/** What comes over the wire before the sign-in page and the home screen can be used, how soon that is, and how soon the next screen. */
export async function measureFirstVisit() {
  const server = await startServer()
  // Who watches the requests is told the line that each comes from: otherwise all code would be read a second time for that.
  const args = ['--js-flags=--no-enable-lazy-source-positions']
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH, args })
  const subjectId = await newSession(server.address)
  await post(server.address, '/api/user-login/loginByDemo', {}, subjectId)
  const { refreshToken } = await post<{ refreshToken: string }>(server.address, '/api/user-self/get-refresh-token', {}, subjectId)
  const signedIn = { subjectId, RefreshToken: refreshToken }

  async function visit(path: string, ready: string, stored: Record<string, string> = {}) {
    const { page, client } = await openPhone(browser, stored)
    let bytes = 0
    // Has to be set before the navigation, or the first responses could be missed.
    client.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength))
    await page.goto(server.address + path, { waitUntil: 'commit' })
    // performance.now() counts from the start of the navigation, so nothing is subtracted. As goto
    // returns on commit, the waiting begins while the page is still loading.
    const ms = await page.evaluate((ready) => window.when(ready), ready)
    const kb = bytes / 1024
    await page.context().close()
    return [ms, kb]
  }

  const [signIn, signInKb] = await middle(() => visit('/user/login', 'button'))
  report('sign-in page, over the wire', signInKb, 'KB', 110)
  report(`sign-in page, usable on a phone ${phoneSlowdown} times slower`, signIn, 'ms', 800)
  const [home, homeKb] = await middle(() => visit('/dashboard', '.account-types', signedIn))
  report('home screen, over the wire', homeKb, 'KB', 160)
  report('home screen, usable', home, 'ms', 1000)

  async function openEntry() {
    const { page } = await openPhone(browser, signedIn, msToServer)
    await page.goto(server.address + '/accountBalance/rjzEdit', { waitUntil: 'commit' })
    const ms = await page.evaluate(() => window.when('.van-field__control'))
    await page.context().close()
    return [ms]
  }

  async function tapJournal() {
    const { page } = await openPhone(browser, signedIn, msToServer)
    await page.goto(server.address + '/dashboard')
    // Lets the home screen finish loading, so that its own requests do not slow the tap.
    await page.waitForLoadState('networkidle')
    const times = await page.evaluate(async () => {
      const journal = [...document.querySelectorAll('button')].find(({ textContent }) => textContent.trim() === '日记账')!
      const start = performance.now()
      journal.click()
      // Both waits begin right after the click, so both times count from the tap and the rows are
      // not measured from the heading.
      const times = await Promise.all([window.when('h1', '收支明细'), window.when('.my-list-item')])
      return times.map((time) => time - start)
    })
    await page.context().close()
    return times
  }

  const phone = `the same phone ${msToServer} ms from the server:`
  const [entry] = await middle(openEntry)
  report(`${phone} a new entry can be typed`, entry, 'ms', 1200)
  const [frame, rows] = await middle(tapJournal)
  report(`${phone} the journal, tapped`, frame, 'ms', 200)
  report(`${phone} its rows`, rows, 'ms', 1000)

  await browser.close()
  await server.stop()
}
