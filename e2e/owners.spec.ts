/*
 * Tests the pages of projects and departments, which gather the entries, debts and monthly reports
 * that belong to them. The helpers at the top create such records over the API, each given its
 * owner as an object with a project or department id. The tests then open the owner from its list
 * and compare the sums on the tabs with what was booked. Amounts also serve as names: a record of
 * 300 is found by the 300 in its text.
 */
import { expect, test, type Page } from '@playwright/test'
import { newMember, newPerson, signIn, type Person } from './people'
import { card, chooseIn, confirm, dialog, sheet, tab, today, total } from './screen'

/**
 * Cuts the day off a date written YYYY-MM-DD; the reports are asked for and found by this text.
 */
const month = today().slice(0, 7)

/** Their ids, by name. */
async function projects({ companyId, ask }: Person, ...names: string[]) {
  for (const projectName of names) await ask('/api/project/pm-create', { companyId, projectName, projectJe: 5000 })
  const { data } = await ask<{ data: { dmProjectId: number; projectName: string }[] }>('/api/project/pm-query', { companyId })
  // Follows the order of the names, not of the server's list, so the result can be taken apart by
  // position. Each object is ready to be spread into a request as the owner.
  return names.map((name) => ({ dmProjectId: data.find(({ projectName }) => projectName === name)!.dmProjectId }))
}

type Belongs = { dmProjectId: number } | { dmDeptId: number }

async function book({ companyId, ask }: Person, balanceIncPay: 1 | -1, balanceJe: number, owner: Belongs) {
  // Books on the first account the company has. The account itself is not given to the owner, only
  // the entry is.
  const [{ accountId }] = await ask<{ accountId: number }[]>('/api/account/list-account-ye', { companyId })
  const dmBalanceKmId = balanceIncPay === 1 ? 5100003 : 5500004
  const entry = { balanceIncPay, balanceJe, balanceRq: today(), dmBalanceKmId, balanceZy: `第${balanceJe}笔` }
  await ask('/api/accountBalance/create', { companyId, accountId, ...entry, ...owner })
}

async function owe({ companyId, ask }: Person, shouldIncPay: 1 | -1, shouldJe: number, settled: number, owner: Belongs) {
  const dmBalanceKmId = shouldIncPay === 1 ? 5100003 : 5500004
  // The amount goes into the text by which a test finds the card, so debts within one test need
  // different amounts.
  const fields = { shouldIncPay, shouldJe, dmBalanceKmId, ywjyRq: today(), shouldRq: today(), shouldZy: `第${shouldJe}号` }
  const { shouldIncPayId } = await ask<{ shouldIncPayId: number }>('/api/should-inc-pay/create', { companyId, ...fields, ...owner })
  // With 0 the debt stays open and nothing is sent; otherwise one settlement is added, such as 60
  // of 100, which leaves 40.
  if (settled)
    await ask('/api/should-inc-pay/cancel-other-create', {
      companyId,
      shouldIncPayId,
      cancelJe: settled,
      cancelRq: today(),
      ywTitle: '抵货款',
    })
}

/** From the list, by the name. */
async function openOwner(page: Page, list: string, name: string) {
  await page.goto(list)
  await card(page, name).getByText('查看').click()
}

test('a project shows what it has received, what it is owed and what its months came to', async ({ page, request }) => {
  const admin = await newPerson(request)
  const [fair] = await projects(admin, '春季展会')
  await book(admin, 1, 300, fair)
  await owe(admin, 1, 100, 60, fair)
  await owe(admin, 1, 200, 150, fair)
  await signIn(page, admin)

  await openOwner(page, '/project/index', '春季展会')
  await page.getByLabel('重新计算已收金额').click()
  await expect(dialog(page)).toContainText('确实要重新计算金额吗？')
  await confirm(page)
  await expect(page.getByText('重新计算成功')).toBeVisible()

  // Two debts of 100 and 200 make 300; 60 and 150 of them are settled, so 210 is received and 90
  // is still owed.
  await tab(page, '应收').click()
  await expect(total(page, '应收金额')).toHaveText('300.00元')
  await expect(total(page, '应收余额')).toHaveText('90.00元')
  // The amount received comes to light only when the bar of totals is pressed.
  await page.locator('.my-total-bar:visible').click()
  await expect(total(page, '已收金额')).toHaveText('210.00元')
  await card(page, '第200号').getByText('查看').click()
  await expect(page).toHaveURL(/\/shouldIncPay\/inc\/cancel/)
  await expect(page.getByText('抵货款')).toBeVisible()
  // Seen from the project, the settlement can be read but no further one is offered.
  await expect(page.getByText('核销', { exact: true })).toHaveCount(0)

  await page.goBack()
  await expect(tab(page, '应收')).toHaveAttribute('aria-selected', 'true')
  await tab(page, '报表').click()
  // Several tabs may hold a card of this month, so hidden ones are left out. The locator is
  // resolved anew at each use and so also serves after the report was built and the tabs were
  // changed.
  const row = card(page, month).filter({ visible: true })
  await row.getByText('生成报表').click()
  await expect(dialog(page)).toContainText('确实要生成报表吗？')
  await confirm(page)
  await expect(page.getByText('生成成功')).toBeVisible()
  // The report is moments old, so building it again is refused; confirming merely closes the
  // message.
  await row.getByText('重新生成').click()
  await expect(dialog(page)).toContainText('重新生成报表的间隔不得低于1小时！')
  await confirm(page)
  await row.getByRole('heading').click()
  await expect(page.getByText('报表统计详情')).toBeVisible()
  // Leaving the tab with a report open and coming back must show the list of months again.
  await tab(page, '应付').click()
  await tab(page, '报表').click()
  await expect(row).toBeVisible()
})

test('a department shows its receivables and payables by turns, and one step leads back to the list', async ({ page, request }) => {
  const admin = await newPerson(request)
  const { companyId, ask } = admin
  const shop = await ask<{ dmDeptId: number }>('/api/dept/create', { companyId, deptName: '门店', isFromCrm: 1 })
  const owner = { dmDeptId: shop.dmDeptId }
  await owe(admin, 1, 100, 0, owner)
  await owe(admin, -1, 70, 0, owner)
  await book(admin, 1, 300, owner)
  // Built after the entries are booked, so the month is already there to be opened when the
  // browser gets to the tab.
  await ask('/api/report-balance/build-report-month', { companyId, yyyyMM: month })
  await signIn(page, admin)

  await openOwner(page, '/dept/index', '门店')
  await expect(page.getByRole('heading', { name: '部门详情 门店' })).toBeVisible()
  await tab(page, '应收').click()
  await expect(card(page)).toContainText('应收金额：100.00元')
  await tab(page, '应付').click()
  await expect(card(page)).toContainText('应付金额：70.00元')
  await expect(total(page, '应付余额')).toHaveText('70.00元')
  await expect(tab(page, '应付')).toHaveAttribute('aria-selected', 'true')
  await tab(page, '账户').click()
  // The 300 booked above went to an account of the company that was not assigned to the
  // department, so it doesn't count here.
  await expect(total(page, '总余额')).toHaveText('0.00元')

  await tab(page, '报表').click()
  await card(page, month).getByRole('heading').click()
  await expect(page.getByText('报表统计详情')).toBeVisible()
  await tab(page, '应收').click()
  await expect(card(page)).toContainText('应收金额：100.00元')
  // Tabs were changed several times and a report was opened, yet one step back must reach the
  // list. None of these may leave an entry of its own in the history.
  await page.goBack()
  await expect(page).toHaveURL(/\/dept\/index/)
})

test('nothing of the project seen before stands under the name of the next one, nor anything for one that is gone', async ({
  page,
  request,
}) => {
  const admin = await newPerson(request)
  const [fair, shop] = await projects(admin, '春季展会', '网上商城')
  await book(admin, 1, 300, fair)
  await signIn(page, admin)
  await openOwner(page, '/project/index', '春季展会')
  await tab(page, '收支').click()
  await expect(card(page, '第300笔')).toBeVisible()
  await page.getByLabel('返回').click()

  // Holds the answer back for half a second, so that there is a time when the second project is
  // open and its own entries are not there yet.
  await page.route('**/api/project/pm-balance-query', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 500))
    await route.continue()
  })
  await card(page, '网上商城').getByText('查看').click()
  await tab(page, '收支').click()
  await expect(page.getByText('第300笔')).toHaveCount(0)
  await expect(total(page, '总收入')).toHaveText('0.00元')

  // Removed over the API while its page is open, so the page learns of it only by the refresh.
  await admin.ask('/api/project/pm-remove', { companyId: admin.companyId, ...shop })
  await chooseIn(page, '更多操作', '刷新')
  await expect(dialog(page)).toContainText('该项目不存在')
  await confirm(page)
  await expect(page.getByText('没有读到数据')).toBeVisible()
})

test('who may see the incomes of projects alone sees neither expenses nor other tabs', async ({ page, request }) => {
  const admin = await newPerson(request)
  const [fair] = await projects(admin, '春季展会')
  await book(admin, 1, 300, fair)
  await book(admin, -1, 80, fair)
  await signIn(page, await newMember(request, admin, [801301]))

  await openOwner(page, '/project/index', '春季展会')
  // Compares the whole list of tabs in order, so an extra one fails. The tab that an administrator
  // sees as 收支 is called 收入 here.
  await expect(page.getByRole('tab')).toHaveText(['项目信息', '收入'])
  await tab(page, '收入').click()
  // Two entries were booked, 300 in and 80 out. The single card and the total of 300 show that the
  // expense is neither listed nor subtracted.
  await expect(card(page)).toHaveCount(1)
  await expect(total(page, '总收入')).toHaveText('300.00元')
  await expect(page.getByText('总支出')).toHaveCount(0)
  await card(page).click()
  // The button is still shown, but marked as disabled for this member.
  await expect(sheet(page).getByRole('button', { name: '前往日记账修改' })).toHaveAttribute('aria-disabled', 'true')
  await sheet(page).getByRole('button', { name: '关闭' }).click()
  await page.getByLabel('查询').first().click()
  // Seeing the keyword first proves that the sheet is open; otherwise the absence checked next
  // would mean nothing.
  await expect(sheet(page)).toContainText('关键字')
  await expect(sheet(page)).not.toContainText('收支方向')
})
