/*
 * Checks the built app in an old Chromium, which is unpacked from an npm package on first use and
 * then kept in a cache folder. A fixture launches it and hands the tests a phone-sized page. One
 * test opens a series of screens and a PDF while collecting page errors; the other lets the
 * browser itself judge the selectors and declarations of the built style sheets.
 */
import { createReadStream, createWriteStream, existsSync, mkdirSync, readdirSync, readFileSync, renameSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { createBrotliDecompress } from 'node:zlib'
import { chromium, expect, test as base, type Page } from '@playwright/test'
import postcss from 'postcss'
import { newSession, signIn } from './people'

const browserFile = 'node_modules/.cache/chromium-92'

/** Chromium of 2021, as phones have it whose web view is never updated. Locators don't work in it, `evaluate` does. */
const test = base.extend<{ oldPage: Page }>({
  oldPage: async ({ contextOptions, baseURL }, use) => {
    if (!existsSync(browserFile)) {
      const packed = createRequire(import.meta.url)
        .resolve('@sparticuz/chromium')
        .replace('build/index.js', 'bin/chromium.br')
      // Unpacked under a name of this process and renamed when complete, so that a parallel worker
      // or a run after a crash doesn't take half a file for the browser.
      const part = `${browserFile}.${process.pid}`
      mkdirSync(dirname(browserFile), { recursive: true })
      await pipeline(createReadStream(packed), createBrotliDecompress(), createWriteStream(part, { mode: 0o755 }))
      renameSync(part, browserFile)
    }
    const browser = await chromium.launch({ executablePath: browserFile, args: ['--disable-gpu', '--no-zygote'] })
    // This page is made outside Playwright's own page fixture, so baseURL has to be handed on; the
    // relative paths below would not resolve without it.
    await use(await browser.newPage({ ...contextOptions, baseURL, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true }))
    await browser.close()
  },
})

test.skip(process.platform !== 'linux' || process.arch !== 'x64', 'the old browser exists for Linux only')

const textOf = (page: Page) => page.evaluate(() => document.body.innerText)

test('a screen of each kind and a PDF are shown by a browser of 2021', async ({ oldPage: page, request }) => {
  const errors: Error[] = []
  page.on('pageerror', (error) => errors.push(error))
  const subjectId = await newSession(request)
  await request.post('/api/user-login/loginByDemo', { headers: { subjectId } })
  await signIn(page, { subjectId })

  for (const [path, words] of [
    ['/dashboard', '账户总余额'],
    ['/accountBalance/index', '交易账户'],
    ['/goods/index?menu=0&title=物品', '数量余额'],
    ['/goods/inout/add?companyId=1&menu=0&title=物品&type=in', '入库'],
    ['/stuff/order-xh-manage', '对方单位'],
    ['/salary/index', '实发总额'],
    ['/salary/report/stat', '工资统计'],
    ['/assets/index', '资产编码'],
    ['/workLog/index', '工作计划'],
  ]) {
    await page.goto(path)
    await expect.poll(() => textOf(page), path).toContain(words)
  }

  await page.goto('/demo/myPdf')
  /** How many dots of the first page's heading are ink. */
  const ink = () =>
    page.evaluate(() => {
      const canvas = document.querySelector('canvas')
      // Looks at the top twelfth of the canvas, four bytes a pixel, and counts by the first of
      // them, red. Without a canvas the data is empty and the count 0, so the poll goes on until
      // something is drawn.
      const { data = [] } = canvas?.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height / 12) ?? {}
      return data.filter((value, at) => at % 4 === 0 && value < 100).length
    })
  await expect.poll(ink, { timeout: 15_000 }).toBeGreaterThan(100)
  expect(errors).toEqual([])
})

test('a browser of 2021 understands every line of the style sheets', async ({ oldPage: page }) => {
  const folder = 'dist/app/built'
  const rules = readdirSync(folder)
    .filter((name) => name.endsWith('.css'))
    .flatMap((name) => {
      const found: { selector: string; lines: [string, string][] }[] = []
      postcss.parse(readFileSync(`${folder}/${name}`, 'utf8')).walkRules(({ selector, parent, nodes }) => {
        // The steps of an animation have selectors like "50%", on which querySelector would throw.
        // They become "*", so that their declarations are still checked.
        const isStep = parent?.type === 'atrule' && 'name' in parent && String(parent.name).endsWith('keyframes')
        const lines = nodes.flatMap((node) => (node.type === 'decl' ? [[node.prop, node.value] as [string, string]] : []))
        found.push({ selector: isStep ? '*' : selector, lines })
      })
      return found
    })
  const unknown = await page.evaluate((rules) => {
    /** Of several ways to say the same, one is enough. Makers' own additions, the tint of a tick and evenly long lines may be missing. */
    const optional = /^-|^accent-color$|^text-wrap$/
    return rules.flatMap(({ selector, lines }) => {
      // What only moves one screen over the other.
      if (selector.includes('::view-transition')) return []
      try {
        document.querySelector(selector)
      } catch {
        // A selector that can't be parsed is reported itself, and its declarations are not looked
        // at.
        return [selector]
      }
      // Collects names, not pairs: after "height: 100vh; height: 100dvh" the name height counts as
      // understood through the first line, so the second is not reported.
      const understood = lines.filter(([name, value]) => CSS.supports(name, value)).map(([name]) => name)
      return lines
        .filter(([name]) => !optional.test(name) && !understood.includes(name))
        .map(([name, value]) => `${selector} { ${name}: ${value} }`)
    })
  }, rules)
  expect(unknown).toEqual([])
})
