import type { Page, Route } from '@playwright/test'

/** What can be seen of the app, and what has gone wrong since the last look. */
interface View {
  url: string
  /** The screen and its tab, as far as rights depend on them: forms of twenty receivables are one place. */
  place: string
  /** A question or a menu lies over it. */
  asks: boolean
  /** All that can be tapped, by name. */
  offers: string[]
  faults: string[]
}

declare const app: {
  /** Nothing when it isn't offered any more. */
  tap(offer: string): Promise<View | undefined>
  open(url: string): Promise<View>
}

/** Runs in the browser, before the app starts. */
function install() {
  let waitingFor = 0
  let changed = false
  let refused: string[] = []
  const { fetch } = window
  window.fetch = async (...request) => {
    waitingFor++
    try {
      const response = await fetch(...request)
      if (response.status === 403) refused.push(`refused: ${new URL(response.url).pathname}`)
      await response.clone().arrayBuffer()
      return response
    } finally {
      waitingFor--
      changed = true
    }
  }
  addEventListener('DOMContentLoaded', () => {
    new MutationObserver(() => (changed = true)).observe(document, { subtree: true, childList: true, attributes: true })
    const style = document.createElement('style')
    style.textContent = '* { transition-duration: 0s !important; animation-duration: 0s !important }'
    document.head.append(style)
  })

  const shown = (selector: string, within: ParentNode = document) =>
    [...within.querySelectorAll<HTMLElement>(selector)].filter((element) => element.checkVisibility())

  /** What lies over the screen. */
  const cover = () =>
    shown('.van-popup:not(.van-toast, .van-notify)').reduce<HTMLElement | undefined>(
      (top, one) => (top && Number(top.style.zIndex) > Number(one.style.zIndex) ? top : one),
      undefined,
    )

  const isBusy = () =>
    changed ||
    waitingFor > 0 ||
    !document.querySelector('#app *') ||
    shown('.van-loading, .waiting-for-screen').length > 0 ||
    shown('.list-empty').some(({ textContent }) => textContent.includes('加载中'))

  /** Nothing is on its way then, and nothing changes any more. */
  async function rest() {
    const end = performance.now() + 10_000
    do {
      changed = false
      await new Promise((go) => setTimeout(go, 20))
    } while (isBusy() && performance.now() < end)
  }

  const tappable =
    'button:enabled, a[href], [role=button], [role=tab], [role=link], [role=menuitem], .van-cell--clickable, .tappable, .action'
  const barred = '[aria-disabled=true], .color-disabled'
  /** They choose days, files and what a list is asked for. */
  const values = '.van-picker, .quick-buttons, .day, .date-bar, .query-form, .conditions, .my-img-uploader'

  function nameOf(element: HTMLElement) {
    const label = element.querySelector('.van-field__label')?.textContent
    const name = element.ariaLabel || label || element.textContent || element.querySelector('input')?.placeholder || ''
    const text = name.replace(/\s+/g, ' ').replace(/\d[\d.,:/-]*/g, '#')
    const kind = element.matches('.picker-field') ? '选择 ' : element.matches('[role=tab]') ? '标签 ' : ''
    return kind + text.trim().slice(0, 60)
  }

  function offered() {
    const found = new Map<string, HTMLElement>()
    for (const element of shown(tappable, cover())) {
      const name = nameOf(element)
      if (name && !found.has(name) && !element.closest(`${barred}, ${values}`)) found.set(name, element)
    }
    return found
  }

  function look(): View {
    const faults = refused
    refused = []
    if (document.body.textContent.includes('您没有使用')) faults.push('no right')
    if (!shown('[aria-label=返回], [aria-label=关闭], nav').length) faults.push('no way on')
    const { pathname, search } = location
    const query = new URLSearchParams(search)
    const kind = ['type', 'menu', 'shouldIncPay'].map((key) => query.get(key))
    return {
      url: pathname + search,
      place: [pathname, ...kind, ...shown('[role=tab][aria-selected=true]').map(nameOf)].filter(Boolean).join(' '),
      asks: Boolean(cover()?.matches('.van-dialog, :has(> .van-action-sheet__cancel)')),
      offers: [...offered().keys()],
      faults,
    }
  }

  function type(input: HTMLInputElement) {
    input.value ||= '1'
    input.dispatchEvent(new Event('input'))
  }

  /** Gives a form what it has missed: the first of what can be chosen, or 1. */
  async function fillIn() {
    const missing = shown('.van-field:has(.van-field__error-message)')
    for (const field of missing) {
      if (!field.matches('.picker-field')) {
        type(field.querySelector('input, textarea')!)
        continue
      }
      field.click()
      for (const choice of ['.tree-row:not(.disabled, .idle, :has(.fold))', '.van-picker__confirm, .right']) {
        await rest()
        shown(choice, cover())[0]?.click()
      }
      await rest()
    }
    return missing.length > 0
  }

  interface Vue {
    __vue_app__: { config: { globalProperties: { $router: { push(url: string): Promise<unknown> } } } }
  }

  Object.assign(window, {
    app: {
      async tap(offer) {
        if (!offered().has(offer)) return undefined
        if (offer.startsWith('保存')) shown('form textarea').forEach((field) => type(field as HTMLInputElement))
        for (let times = 0; times < 4; times++) {
          offered().get(offer)?.click()
          await rest()
          if (!(await fillIn())) break
        }
        return look()
      },
      async open(url) {
        await rest()
        for (let covers = Number(history.state.covers ?? 0); covers > 0; covers--) {
          history.back()
          await rest()
        }
        const { $router } = document.querySelector<HTMLElement & Vue>('#app')!.__vue_app__.config.globalProperties
        if (url === location.pathname + location.search) await $router.push('/guide/contactUs')
        await $router.push(url)
        await rest()
        return look()
      },
    } satisfies typeof app,
  })
}

const reading = /query|list|get|count|UserInfo|read-left|report-(main|detail|cancel)|(^|-)(stat|tj)(-|$)/i

const isId = (key: string, value: unknown) => /Ids?$|^\d+$/i.test(key) && key !== 'companyId' && /^\d/.test(String(value))
const missing = 999_999_999

/** What would change records is asked for some that don't exist: the server says whether he may, and everything stays. */
function askOnly(route: Route) {
  const { pathname } = new URL(route.request().url())
  if (reading.test(pathname.split('/').at(-1)!)) return route.continue()
  if (/user-?self|company\/create/.test(pathname)) return route.fulfill({ status: 400, json: { code: 400, msg: '试用' } })
  const body = route.request().postData() ?? ''
  if (body.startsWith('{')) {
    const asked = JSON.parse(body, (key, value: unknown) => (isId(key, value) ? (Array.isArray(value) ? [missing] : missing) : value))
    return route.continue({ postData: JSON.stringify(asked) })
  }
  const form = new URLSearchParams(body)
  for (const [key, value] of [...form]) if (isId(key, value)) form.set(key, String(missing))
  return route.continue({ postData: form.toString() })
}

interface Offer {
  name: string
  url: string
  /** The taps on that screen after which it is offered. */
  after: string[]
}

/** Leads back, to another record of the same screen, or out of the app. The quick menu offers everything to everybody. */
const leftOut = /^(返回|关闭|取消|重置|上一单|下一单|菜单|退出登录)$/

/**
 * Taps all that these screens offer, and all that is offered then, but on none of the `others`.
 * Resolves to what goes wrong, each with the taps that have led there.
 */
export async function walk(page: Page, screens: string[], others: string[]) {
  const faults: string[] = []
  const seen = new Set<string>()
  const untried = new Map<string, Offer>()
  /** The first ways to all that a screen has shown. */
  const ways = new Map<string, string[]>()
  let view: View
  let taps: string[]

  /** What is the same offer. A question belongs to the tap that it follows. */
  function keyOf(name: string) {
    if (name.startsWith('选择 ')) return name
    if (name.startsWith('标签 ')) return view.url.split('?')[0] + name
    return [view.place, view.asks && taps.at(-1), name].join()
  }

  function arrive(next: View, tap?: string) {
    const state = [next.url, next.place, ...next.offers].join()
    taps = ways.get(state) ?? (tap && next.url === view.url ? [...taps, tap] : [])
    ways.set(state, taps)
    view = next
    if (others.includes(view.url)) return
    for (const name of view.offers) {
      if (leftOut.test(name) || seen.has(keyOf(name))) continue
      seen.add(keyOf(name))
      untried.set(keyOf(name), { name, url: view.url, after: taps })
    }
  }

  const open = async (url: string) => arrive(await page.evaluate((to) => app.open(to), url))

  async function tap(name: string) {
    const next = await page.evaluate((offer) => app.tap(offer), name)
    if (next) arrive(next, name)
    return next
  }

  await page.addInitScript(install)
  await page.route(/\/(api|app)\//, askOnly)
  await page.goto('/guide/contactUs')
  for (const screen of screens) {
    await open(screen)
    while (untried.size) {
      const key = view!.offers.map(keyOf).find((one) => untried.has(one)) ?? [...untried.keys()].at(-1)!
      const { name, url, after } = untried.get(key)!
      if (!view!.offers.map(keyOf).includes(key)) {
        await open(url)
        for (const step of after) await tap(step)
      }
      untried.delete(key)
      const { place } = view!
      const way = [place, ...taps!, name].join(' → ')
      const next = await tap(name)
      // So does the grid of the home screen.
      const found = next?.faults.filter((fault) => place !== '/dashboard' || fault !== 'no right') ?? []
      faults.push(...found.map((fault) => `${way}: ${fault}`))
    }
  }
  return faults
}
