/*
 * Checks the home screen of a person who has some money: what it shows, where its buttons lead,
 * and that a change of company leaves no trace of the old sums. earn books the income at the
 * server before the browser signs in, so the first load already has it. The second test holds back
 * an answer on purpose to bring about a race that would otherwise be rare.
 */
import { expect, test, type Page } from '@playwright/test'
import { newPerson, signIn, type Person } from './people'

/** Books an income on the first account of the person's company. */
async function earn({ companyId, ask }: Person, balanceJe: string) {
  // A new company must come with at least one account. The first is a cash account, as the button
  // pressed in the first test shows.
  const [{ accountId }] = await ask<{ accountId: number }[]>('/api/account/list-account-ye', { companyId })
  const balanceRq = new Date().toISOString().slice(0, 10)
  await ask('/api/accountBalance/create', {
    companyId,
    accountId,
    balanceJe,
    balanceRq,
    balanceIncPay: 1,
    dmBalanceKmId: 5100003,
    balanceZy: '开业收入',
  })
}

const total = (page: Page) => page.getByRole('button', { name: '账户总余额' })

test('the home screen shows the money first and leads to the accounts and areas', async ({ page, request }) => {
  const person = await newPerson(request)
  await earn(person, '1234.50')
  await signIn(page, person)
  await page.goto('/dashboard')
  for (const text of ['进销存管理', '商品管理', '财务核心', '业务管理', '更多业务', '联系客服', '销货']) {
    await expect(page.getByText(text, { exact: true }).first()).toBeVisible()
  }
  await expect(total(page)).toContainText('1,234.50')
  await expect(page.getByText('本月收入')).toBeVisible()

  // The amount is part of the button's name, so finding it also proves that the whole income
  // counts as cash.
  await page.getByRole('button', { name: '现金 1,234.50' }).click()
  await expect(page).toHaveURL('/account/list/CASH')
  await expect(page.getByText('1,234.50元')).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: '收支', exact: true }).click()
  await expect(page.getByRole('tab', { name: '看应付账' })).toHaveAttribute('aria-selected', 'true')
  await page.getByRole('tab', { name: '报表', exact: true }).click()
  await expect(page.getByText('查询月份')).toBeVisible()
  await page.getByRole('tab', { name: '账户', exact: true }).click()
  await expect(page.getByText('1,234.50元')).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: '销货', exact: true }).click()
  await expect(page).toHaveURL('/stuff/order-form?stuffOrderType=XH&stuffOrderSymbol=-1&type=create')
})

test('after a change of company the money of the old one never shows, however late it comes', async ({ page, request }) => {
  const person = await newPerson(request, { company: '晨光文具店' })
  await earn(person, '300')
  await person.ask('/api/company/create', { companyName: '远山茶行', companyDomain: '批发、零售' })
  await signIn(page, person)
  await page.goto('/dashboard')
  await expect(total(page)).toContainText('300.00')

  // The function given to Promise runs at once, so answerLate is the real resolve before anything
  // calls it. The empty one just gives the variable a first value.
  let answerLate = () => {}
  const late = new Promise<void>((resolve) => (answerLate = resolve))
  const ofOldCompany = (body: string | null) => body?.includes(`companyId=${person.companyId}`)
  // Set up after the first load, which must go through. From here on requests for the old company
  // wait, while those for the new one pass.
  await page.route('**/api/dashboard/list-account-type-ye', async (route) => {
    if (ofOldCompany(route.request().postData())) await late
    await route.continue()
  })
  await page.getByRole('button', { name: '晨光文具店' }).click()
  await expect(page.getByRole('link', { name: '加入或创建或退出公司' })).toBeVisible()
  await page.getByRole('button', { name: '远山茶行' }).click()
  await expect(page.getByText('切换成功')).toBeVisible()
  await expect(page.getByRole('banner').getByRole('button')).toHaveText('远山茶行')
  // No digit may stand before 0.00. A plain search for 0.00 would also find it in the old 300.00.
  await expect(total(page)).toContainText(/^\D*0\.00$/)

  const answered = page.waitForResponse((response) => Boolean(ofOldCompany(response.request().postData())))
  answerLate()
  // Waits for the whole body, so the late answer has really arrived before the sum is checked
  // again. Without this the last check could pass too early.
  await (await answered).finished()
  await expect(total(page)).toContainText(/^\D*0\.00$/)
})
