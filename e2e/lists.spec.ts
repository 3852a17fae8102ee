/*
 * Checks behaviour that lists share: loading more, searching, ticking by a long press, the hint in
 * an empty list, and the end date of a list left open overnight. The first test uses a demo page
 * under a demo login, the other two a new person's company. The last one controls the browser's
 * clock while the server keeps real time, so the dates it expects come from today() and not from
 * the page.
 */
import { expect, test } from '@playwright/test'
import { newPerson, newSession, signIn } from './people'
import { card, sheet, today } from './screen'

test('a list grows, is searched, and an item held for a moment is ticked', async ({ page, request }) => {
  const subjectId = await newSession(request)
  // loginByDemo signs the session in on the server, so signIn gets no more than its id.
  await request.post('/api/user-login/loginByDemo', { headers: { subjectId } })
  await signIn(page, { subjectId })
  await page.goto('/demo/myListView')
  const items = page.locator('.my-list-item')
  await expect(items).toHaveCount(15)
  await page.getByRole('button', { name: '加载更多' }).click()
  await expect(items.nth(15)).toContainText('16、')

  await page.getByRole('button', { name: '查询' }).click()
  const form = page.locator('.titled-sheet')
  await form.getByLabel('关键字').fill('茶')
  await form.getByLabel('类别').click()
  await page.locator('.van-picker').getByText('确认').click()
  await form.getByRole('button', { name: '查询' }).click()
  await expect(items).toContainText('春山茶舍')
  await expect(form).toBeHidden()

  const { x, y } = (await items.boundingBox())!
  // Touches are sent over the DevTools protocol, which needs Chromium. With no touchEnd until the
  // checkbox is ticked, it is the holding and not a tap that selects.
  const touch = await page.context().newCDPSession(page)
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: x + 20, y: y + 20 }] })
  await expect(items.getByRole('checkbox', { checked: true })).toBeVisible()
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await page.getByRole('button', { name: '停用' }).click()
  const toast = page.getByText('停用 1 个单位')
  await expect(toast).toBeVisible()
  const { x: left, y: top } = (await toast.boundingBox())!
  // elementFromPoint passes over elements that take no pointer events, so false means that a tap
  // on the toast reaches what lies under it.
  const tapped = ([x, y]: [number, number]) => Boolean(document.elementFromPoint(x, y)?.closest('.van-toast'))
  expect(await page.evaluate(tapped, [left + 5, top + 5] as [number, number])).toBe(false)
})

test('a new company is told where its first record is added, a search that finds nothing says nothing of it', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  const hint = page.getByText('点右上角的“+”新增')
  for (const path of ['/baoxiao/index', '/setting/systemSetting/dmproject', '/shouldIncPay/inc/index']) {
    await page.goto(path)
    await expect(hint).toBeVisible()
  }
  await page.getByLabel('查询', { exact: true }).click()
  await sheet(page).getByPlaceholder('请输入摘要或关键字').fill('墨盒')
  await sheet(page).getByRole('button', { name: '查询', exact: true }).click()
  await expect(page.getByLabel('不再限于关键字：墨盒')).toBeVisible()
  await expect(page.getByText('暂无数据')).toBeVisible()
  await expect(hint).toHaveCount(0)
})

test('a list that stays open ends today, also on a phone whose clock is a day slow', async ({ page, request }) => {
  const person = await newPerson(request)
  const { ask, companyId } = person
  const [{ accountId }] = await ask<{ accountId: number }[]>('/app/dm/getAccountsByCompanyId', { companyId })
  const entry = { companyId, accountId, balanceIncPay: 1, isMultiDetail: 0, balanceJe: 1, balanceZy: '货款', dmBalanceKmId: 5100003 }
  const day = 86400e3
  const tomorrow = new Date(Date.parse(today()) + day).toISOString().slice(0, 10)
  await ask('/api/accountBalance/create', { ...entry, balanceRq: today() })
  await signIn(page, person)
  // The browser starts a day behind, yet the date bar must show the real today. Going 48 hours
  // forward puts its clock a day ahead, and the bar has to follow to tomorrow.
  await page.clock.install({ time: Date.now() - day })
  await page.goto('/stuff/order-xh-manage')
  await expect(page.getByText('暂无数据')).toBeVisible()
  await expect(page.locator('.date-bar')).toContainText(today())
  await page.clock.fastForward('48:00:00')
  await expect(page.locator('.date-bar')).toContainText(tomorrow)

  await page.goto('/accountBalance/index')
  await expect(card(page)).toHaveCount(1)
  // Stored while the list is open, so it can appear only if the list asks again by itself.
  await ask('/api/accountBalance/create', { ...entry, balanceRq: tomorrow })
  await page.clock.fastForward('48:00:00')
  await expect(card(page)).toHaveCount(2)
})
