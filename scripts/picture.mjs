// A picture of a screen at phone size, signed in as the demonstration user:
//   node scripts/picture.mjs http://localhost:8080 /my/account my.png [--signed-out] [--full]
import { chromium } from '@playwright/test'

const [address, path, file, ...flags] = process.argv.slice(2)
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH ?? '/usr/bin/chromium' })
const page = await browser.newPage({
  viewport: { width: 390, height: 844 },
  deviceScaleFactor: 2,
  hasTouch: true,
  isMobile: true,
  locale: 'zh-CN',
})
// Errors are only printed: the picture is taken all the same.
page.on('pageerror', (error) => console.error('page error:', error.message))
page.on('console', (message) => message.type() === 'error' && console.error('console:', message.text()))

// Init scripts run before the page's own, at each load, so they must be added before `goto`.
await page.addInitScript(() => localStorage.setItem('_ACCEPT_LICENSE', '1'))
if (!flags.includes('--signed-out')) {
  // The id is fetched first, signed in by the header, and only then handed to the page, which
  // keeps one it already has.
  const { data: subjectId } = await (await page.request.get(`${address}/api/user-login/get-subjectId`)).json()
  await page.request.post(`${address}/api/user-login/loginByDemo`, { headers: { subjectId } })
  await page.addInitScript((id) => localStorage.getItem('subjectId') || localStorage.setItem('subjectId', id), subjectId)
}
await page.goto(address + path)
await page.waitForLoadState('networkidle')
await page.waitForTimeout(400)
// At a scale of 2, the 390 × 844 screen gives 780 × 1688 pixels; `--full` takes in the whole
// height of the page.
await page.screenshot({ path: file, fullPage: flags.includes('--full') })
await browser.close()
