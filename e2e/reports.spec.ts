/*
 * Builds monthly reports from entries made through the API and follows their figures back to the
 * records behind them. Amounts are chosen so that each expected total can be reached only by the
 * right choice of records. The tests share the helpers that book entries and build the report, and
 * each starts with a new person, so no figures carry over from one to another. A report has to be
 * built again before changed settings are looked for in its totals.
 */
import { expect, test, type Page } from '@playwright/test'
import { newMember, newPerson, signIn, type Person } from './people'
import { card, chooseIn, dialog, sheet, tab, today, total } from './screen'

/**
 * today() yields a date such as 2026-03-05, whose first seven characters, 2026-03, are the text by
 * which the card of the month is found.
 */
const month = today().slice(0, 7)
/**
 * Stationery and courier both count towards 行政支出, so 300 and 40 appear there as 340.00.
 */
const subjects = { sales: 5100003, stationery: 5500004, courier: 5500005 }

/** On the one account of the person's company. */
async function book({ companyId, ask }: Person, ...entries: Record<string, string | number>[]) {
  // The accounts arrive as an object, of which the first value is taken. A company without an
  // account would make the destructuring throw.
  const [{ accountId }] = Object.values(await ask<Record<string, { accountId: number }>>('/app/dm/getAccountsByCompanyId', { companyId }))
  // The entry is spread last, so it can add fields or replace the date of today. Each call is
  // awaited before the next, which keeps the entries in the order given.
  for (const entry of entries) await ask('/api/accountBalance/create', { companyId, accountId, balanceRq: today(), ...entry })
}
const income = (balanceJe: number) => ({ balanceIncPay: 1, balanceJe, dmBalanceKmId: subjects.sales })
const expense = (balanceJe: number, dmBalanceKmId = subjects.stationery) => ({ balanceIncPay: -1, balanceJe, dmBalanceKmId })

/**
 * Only visible rows count, because the same subject may also stand in a tab that is hidden.
 */
const subject = (page: Page, name: string) => page.locator('.tree-row:visible', { hasText: name })

async function build(page: Page) {
  // Needs the list of reports to be open, and returns only after the success message, so that the
  // caller can check the new figures.
  await card(page, month).getByText('重新生成').click()
  await expect(dialog(page)).toContainText('确实要生成报表吗？')
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('生成成功')).toBeVisible()
}

test('a month is built and looked at, and one of its subjects compared', async ({ page, request }) => {
  const person = await newPerson(request)
  await book(person, income(1000), expense(300))
  await signIn(page, person)
  // The clock is replaced before the page loads, so that the timers of the page are started on it
  // and can be moved forward.
  await page.clock.install()
  await page.goto('/dashboard')
  await page.getByText('报表', { exact: true }).click()
  await build(page)
  await expect(card(page, month)).toContainText(/收入：1,000.00支出：300.00利润：700.00月末账面余额：700.00/)

  // The list is read anew while the menu is open, which stays.
  await page.clock.fastForward('08:00')
  // Listening starts before the menu is opened, so that the response cannot slip through between
  // the two steps.
  const renewed = page.waitForResponse(/query-report-list/)
  await card(page, month).getByLabel('更多').click()
  await renewed
  await page.locator('.van-popover').getByText('重新生成').click()
  // Reaching the question shows that the menu still worked after the renewal; cancelling leaves
  // the report as it was built.
  await dialog(page).getByRole('button', { name: '取消' }).click()

  await card(page, month).getByText('看详情').click()
  await expect(tab(page, '月报表详细')).toHaveAttribute('aria-selected', 'true')
  await expect(page.locator('.profits:visible')).toContainText('700.00统计利润')
  await expect(total(page, '合计(全部科目)')).toHaveText('300.00')

  // A click on the name of a subject leads to the comparison, one on its figure to the records, as
  // the next test does.
  await subject(page, '行政支出').getByText('行政支出').click()
  await expect(tab(page, '科目对比')).toHaveAttribute('aria-selected', 'true')
  await expect(page.getByText('科目对比一览表(元)')).toBeVisible()
  await expect(page.locator('.chart-legend:visible')).toHaveText('行政支出300.00')
  await expect(page.locator('#kmCompare-1 canvas')).toBeVisible()

  await page.getByLabel('查询', { exact: true }).click()
  await sheet(page).getByText('上年').click()
  await sheet(page).getByRole('button', { name: '查询', exact: true }).click()
  await expect(sheet(page)).toHaveCount(0)
  await page.getByLabel('查询', { exact: true }).click()
  // 上年 has been applied before, so the month can only be back because of the reset.
  await sheet(page).getByRole('button', { name: '重置' }).click()
  await expect(sheet(page)).toContainText(month)
})

test('a figure leads to just the records that it is made of', async ({ page, request }) => {
  const person = await newPerson(request)
  const { companyId, ask } = person
  // Lets an entry dated today count for February 2020. The 500 carrying it must therefore be
  // missing from the 340.00 of this month.
  const ofAnotherMonth = { isMultiDetail: 0, reportYearMonth: '2020-02', reportYearMonthShow: 1 }
  await book(person, expense(300), expense(40, subjects.courier), { ...expense(500), ...ofAnotherMonth }, income(77))
  const receivable = { companyId, shouldIncPay: 1, ywjyRq: today(), shouldRq: today() }
  await ask('/api/should-inc-pay/create', { ...receivable, dmBalanceKmId: subjects.sales, shouldJe: 120 })
  // No subject is given, which puts these 8 under 未选科目.
  await ask('/api/should-inc-pay/create', { ...receivable, shouldJe: 8 })
  // Income is set to include receivables and expenses to use the journal alone; without this the
  // 120 and the 8 would not be in the figures below.
  await ask('/api/report-balance/report-config-update', {
    companyId,
    incomeCaculateType: 'BALANCE_ADD_SHOULD',
    paymentCaculateType: 'BALANCE',
    startMonth: 1,
    showAllKm: 0,
  })
  await signIn(page, person)
  await page.goto('/reportBalance/index')
  await tab(page, '月报表详细').click()
  await page.getByLabel('查询', { exact: true }).click()
  await sheet(page).getByText('本月').click()
  await sheet(page).getByRole('button', { name: '查询', exact: true }).click()

  await subject(page, '行政支出').getByText('340.00').first().click()
  await page.getByText('日记账: 340.00').click()
  await expect(tab(page, '看日记账')).toHaveAttribute('aria-selected', 'true')
  // Two records, 300 and 40, make up the 340.00. A third would mean that the 500 or the income of
  // 77 had slipped in.
  await expect(page.locator('.my-list-item:visible')).toHaveCount(2)
  await expect(total(page, '支出合计')).toHaveText('340.00元')

  // The tab of receivables is there only now.
  await tab(page, '月报表详细').click()
  await tab(page, '收入').click()
  // 197.00 is 77 from the journal and 120 receivable; the next click picks out the second part.
  await subject(page, '经营收入').getByText('197.00').first().click()
  await page.getByText('应收应付: 120.00').click()
  await expect(tab(page, '看应收账')).toHaveAttribute('aria-selected', 'true')
  await expect(total(page, '应收金额')).toHaveText('120.00元')

  await tab(page, '月报表详细').click()
  await subject(page, '未选科目').getByText('8.00').first().click()
  await page.getByText('应收应付: 8.00').click()
  await expect(total(page, '应收金额')).toHaveText('8.00元')
  await tab(page, '月报表详细').click()
  await subject(page, '未选科目').getByText('未选科目').click()
  await expect(page.locator('.chart-legend:visible')).toHaveText('未选科目8.00')
})

test('subjects are left out of the totals by those who may say so', async ({ page, request }) => {
  const person = await newPerson(request)
  await book(person, expense(300), expense(40, subjects.courier))
  await signIn(page, person)
  await page.goto('/reportBalance/index')
  await build(page)
  await expect(card(page, month)).toContainText('支出：340.00')

  await chooseIn(page, '更多操作', '报表设置')
  // Three subjects are chosen before anything is clicked, so adding one has to give four.
  await expect(page.getByText(/^已选3个：/)).toBeVisible()
  await subject(page, '文具耗材').click()
  await expect(page.getByText(/^已选4个：.*文具耗材/)).toBeVisible()
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('修改成功')).toBeVisible()
  await build(page)
  // 340 less the 300 of stationery leaves the 40 of courier.
  await expect(card(page, month)).toContainText('支出：40.00')

  await signIn(page, await newMember(request, person, [1022]))
  await page.goto('/reportBalance/config')
  // Waiting for the four subjects comes first: a button counts as hidden while it does not exist,
  // so the next check would pass on a page not yet loaded.
  await expect(page.getByText(/^已选4个：/)).toBeVisible()
  await expect(page.getByRole('button', { name: '保存' })).toBeHidden()
})
