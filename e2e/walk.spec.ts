/*
 * Opens a menu screen, taps its entries one after the other, and demands that each leads somewhere
 * that isn't a dead end, with no error on the console and a way back. `walks` pairs a kind of user
 * with a menu, and each pair becomes a test. It signs in with what `find` resolves to, then lets
 * `watch` listen before the first page is loaded. The steps share one page and one list of faults,
 * so each must leave the menu as the next expects it.
 */
import { expect, test, type APIRequestContext, type Page } from '@playwright/test'
import { newMember, newPerson, newSession, signIn } from './people'

/** What menus offer is read from the screen: an entry that is new is walked by itself. */
const menus = [
  { menu: '首页', path: '/dashboard', entries: 'main button:enabled, header a, .sell' },
  { menu: '菜单', path: '/apply/index', button: '菜单', entries: '.menu-grid button' },
  { menu: '我的', path: '/my/account', entries: '.van-cell--clickable' },
  { menu: '设置', path: '/setting/systemSetting/index', entries: '.van-cell--clickable' },
]

const administrator = {
  who: 'the administrator of a company with everything in it',
  async find(request: APIRequestContext) {
    const subjectId = await newSession(request)
    await request.post('/api/user-login/loginByDemo', { form: { invitationCode: '18' }, headers: { subjectId } })
    return { subjectId }
  },
}
const member = {
  who: 'a member with one right',
  find: async (request: APIRequestContext) => newMember(request, await newPerson(request), [3012]),
}
/**
 * The member skips 设置, the last menu: 4 walks for the administrator and 3 for him make 7 tests.
 */
const walks = [...menus.map((menu) => ({ ...administrator, ...menu })), ...menus.slice(0, 3).map((menu) => ({ ...member, ...menu }))]

/** What goes wrong without a word, and whether the page waits for anything. */
function watch(page: Page) {
  const faults: string[] = []
  page.on('console', (message) => message.type() === 'error' && faults.push(`${message.text()} ${message.location().url}`))
  page.on('pageerror', ({ stack = '' }) => faults.push(stack))

  const waiting = new Set<unknown>()
  let quietSince = 0
  const answered = (request: unknown) => {
    waiting.delete(request)
    quietSince = Date.now()
  }
  page.on('request', (request) => waiting.add(request))
  page.on('requestfinished', answered)
  page.on('requestfailed', answered)
  // An answer often sets off the next request, so an empty set isn't enough: after a last answer
  // at 5000 ms, this holds from 5101 ms on, unless something new was asked meanwhile.
  const rest = () => expect.poll(() => waiting.size === 0 && Date.now() > quietSince + 100, { intervals: [50] }).toBe(true)
  return { faults, rest }
}

for (const { who, find, menu, path, button, entries } of walks)
  test(`${who} gets somewhere by each entry of ${menu}, and back`, async ({ page, request }) => {
    // Three dozen screens, on a machine that may be busy with something else.
    test.setTimeout(240_000)
    await signIn(page, await find(request))
    const { faults, rest } = watch(page)
    const all = page.locator(entries)
    const deadEnd = page.locator('.error-page').or(page.getByText('APP版本尚未上线'))
    const choice = page.locator('.van-action-sheet__item:visible')
    const message = page.locator('.van-dialog:visible, .van-toast:visible')
    // Only the path counts: a changed query, or a sheet over the menu, is still the same screen.
    const hasLeft = () => new URL(page.url()).pathname !== path
    async function begin() {
      await page.goto(path)
      await rest()
      if (button) await page.getByLabel(button).click()
      // The goods menus come when the rest is there.
      let before = 0
      // The old `before` is read ahead of the assignment. Counts of 8, 12 and 12 compare 0 with 8,
      // 8 with 12, then 12 with 12, which ends the wait.
      const isSteady = async () => before === (before = await all.count())
      await expect.poll(isSteady, { intervals: [1000] }).toBe(true)
    }

    await begin()
    const texts = await all.allInnerTexts()
    // A selector that no longer matches would otherwise pass without one tap.
    expect(texts.length).toBeGreaterThan(3)
    for (const [at, text] of texts.entries())
      await test.step(text, async () => {
        // Entries are found again by position, which only means the same entry while their number
        // is unchanged.
        await expect(all).toHaveCount(texts.length)
        // A menu that is still opening would be scrolled away below the tap.
        await expect(page.locator('[class*=enter-active]')).toHaveCount(0)
        await all.nth(at).click()
        await expect.poll(async () => hasLeft() || (await choice.or(message).count()) > 0).toBe(true)
        if (await choice.count()) await choice.first().click()
        await rest()
        await expect(deadEnd).toHaveCount(0)
        expect(faults).toEqual([])
        // A message or sheet may still cover the menu: loading the page again removes it.
        if (!hasLeft()) return begin()
        await expect(page.getByLabel('返回').or(page.locator('nav')).first()).toBeVisible()
        await page.goBack()
        await rest()
        if (button) await page.getByLabel(button).click()
      })
  })
