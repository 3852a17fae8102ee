/*
 * Drives the bank reconciliation pages in a browser while the data behind them is made and altered
 * through API calls. The tests start from one new account with two entries adding up to 100.30,
 * then submit, undo or annotate reconciliations and check what the pages show. Calls made after a
 * page has loaded act as a colleague working at the same time, so their place between the clicks
 * is part of what is tested. The dates of the entries are fixed, except where a test needs one of
 * today.
 */
import { expect, test, type APIRequestContext, type Page } from '@playwright/test'
import { newPerson, signIn } from './people'
import { card, chooseIn, confirm, dialog, field, sheet, today } from './screen'

/** Somebody with an account and entries on it. */
async function bookkeeper(request: APIRequestContext) {
  const person = await newPerson(request)
  const { companyId, ask } = person
  const { accountId } = await ask<{ accountId: number }>('/api/account/create', {
    companyId,
    accountType: 'BANK',
    accountName: '基本户',
    dmMoneyRateId: 1,
  })
  const { dmBalanceKmId } = await ask<{ dmBalanceKmId: number }>('/api/balance-km/create', {
    companyId,
    balanceKmName: '货款',
    kmLb: '收入',
  })
  // Both helpers keep the ids of this account in their closures, so a test passes only date and
  // amount. They post directly and leave an open page as it is, which lets a test make that page
  // stale.
  const book = (balanceRq: string, balanceJe: number) =>
    ask('/api/accountBalance/create', { companyId, accountId, balanceRq, balanceJe, balanceIncPay: 1, dmBalanceKmId })
  const reconcile = (checkBankBalanceRq: string, checkBankYe: number) =>
    ask('/api/account-check-bank/save', { companyId, accountId, checkBankBalanceRq, checkBankYe, checkBankRemark: '', checkBankPics: '' })
  // These amounts are the base of the figures below: 100.10 after the first day, 100.30 after the
  // second. 2026-03-05 is the latest entry, and hence the date proposed for reconciling.
  await book('2026-03-02', 100.1)
  await book('2026-03-05', 0.2)
  // The new person is spread into the result, so a test can take out the helpers it needs and hand
  // the rest to signIn.
  return { ...person, accountId, book, reconcile }
}

async function choose(page: Page, action: '明细' | '对账') {
  await card(page, '基本户').click()
  await sheet(page).getByText(action, { exact: true }).click()
}

test('an account is reconciled with the bank', async ({ page, request }) => {
  // Only book is taken out here; the remaining object still holds what signIn needs.
  const { book, ...person } = await bookkeeper(request)
  await signIn(page, person)
  await page.goto('/accountBalance/index')
  await page.getByLabel('更多操作').click()
  await page.getByText('对账', { exact: true }).click()
  await expect(card(page, '基本户')).toContainText('上次对账到：(从未对账)')

  await choose(page, '对账')
  await expect(field(page, '本次将对账到').locator('input')).toHaveValue('2026-03-05')
  // Submitted with no balance typed, to see the empty field refused before the three decimals of
  // 100.333 are.
  await page.getByRole('button', { name: '提交对账' }).click()
  await expect(page.getByText('余额不能为空')).toBeVisible()
  await page.getByPlaceholder('请输入余额').fill('100.333')
  await page.getByRole('button', { name: '提交对账' }).click()
  await expect(page.getByText('金额最多只允许两位小数')).toBeVisible()
  await page.getByPlaceholder('请输入余额').fill('100')
  // The difference is the bank's balance less that of the books: 100 - 100.30 = -0.30.
  await expect(field(page, '差额')).toContainText('-0.30')

  // Somebody else books on the account: the difference shown is no longer true.
  await book('2026-03-04', 5)
  // The page still asks about -0.30, as it has not read the new entry. Only after the confirmation
  // is the change noticed; the books then stand at 105.30 and the difference becomes 100 - 105.30
  // = -5.30.
  await page.getByRole('button', { name: '提交对账' }).click()
  await expect(dialog(page)).toContainText('相差 -0.30元')
  await confirm(page)
  await expect(dialog(page)).toContainText('该账户的账面余额刚刚有变动')
  await dialog(page).getByText('确认').click()
  await expect(field(page, '差额')).toContainText('-5.30')
  // The running balance goes by the date of the entry, not by when it was booked: 100.10 + 5 =
  // 105.10, with the 0.20 of the following day not yet in it.
  await expect(card(page, '2026-03-04')).toContainText('余额：105.10')

  await page.getByRole('button', { name: '提交对账' }).click()
  await expect(dialog(page)).toContainText('相差 -5.30元')
  await dialog(page).getByText('取消').click()
  // 105.3 equals the books, so no question about a difference has to be answered before the
  // success message.
  await page.getByPlaceholder('请输入余额').fill('105.3')
  await page.getByRole('button', { name: '提交对账' }).click()
  await expect(page.getByText('保存成功', { exact: true })).toBeVisible()
  await expect(card(page, '基本户')).toContainText('上次对账到：2026-03-05')
})

test('the balance to be reconciled follows what is done in the journal', async ({ page, request }) => {
  const { book, ...person } = await bookkeeper(request)
  // The third entry bears today's date and brings the books to 105.30; it is the one deleted
  // below.
  await book(today(), 5)
  await signIn(page, person)
  await page.goto('/accountBalance/index')
  await chooseIn(page, '更多操作', '对账')
  await expect(card(page, '基本户')).toContainText('当前账面余额：105.30')
  await page.goBack()
  // Three entries exist, but the journal is expected to list one. Waiting for that count also
  // matters for the next click, since a locator that matches several elements makes click fail.
  await expect(card(page)).toHaveCount(1)
  await card(page).click()
  await sheet(page).getByText('删除').click()
  await confirm(page)
  await expect(page.getByText('删除成功')).toBeVisible()
  await chooseIn(page, '更多操作', '对账')
  // 105.30 - 5 = 100.30, so the page must have read the balance again after the deletion and not
  // shown the one from the first visit.
  await expect(card(page, '基本户')).toContainText('当前账面余额：100.30')
})

test('nobody reconciles an account whose entries could not be read', async ({ page, request }) => {
  const { companyId, accountId, ask, ...person } = await bookkeeper(request)
  await signIn(page, person)
  const entries = '**/query-from-check-bank'
  // Aborting makes the request fail as a broken connection would. The route has to be in place
  // before goto, or the entries would be read on loading.
  await page.route(entries, (route) => route.abort())
  await page.goto(`/accountCheckBank/detail?companyId=${companyId}&accountId=${accountId}`)
  await page.getByLabel('今天', { exact: true }).click()
  // The right balance is typed on purpose: the refusal must come from the unread entries, not from
  // a difference.
  await page.getByPlaceholder('请输入余额').fill('100.3')
  await page.getByRole('button', { name: '提交对账' }).click()
  await expect(dialog(page)).toContainText('还没有读到该账户的记录')
  await dialog(page).getByText('确认').click()
  // Asking the API proves that nothing was stored behind the dialog.
  expect(await ask('/api/account-check-bank/list-by-account', { companyId, accountId })).toMatchObject({ data: [] })

  await page.unroute(entries)
  await page.getByRole('button', { name: '重新加载' }).click()
  // The 100.3 typed before the reload is still in the field, so the difference is 100.3 - 100.30 =
  // 0.00.
  await expect(field(page, '差额')).toContainText('0.00')
})

test('what was booked late is shown with what came since', async ({ page, request }) => {
  const { book, reconcile, ...person } = await bookkeeper(request)
  // The order of these three calls makes the case: 2026-03-03 is booked after a reconciliation up
  // to 2026-03-05 and is therefore late, while 2026-03-06 lies beyond it.
  await reconcile('2026-03-05', 100.3)
  await book('2026-03-03', 7)
  await book('2026-03-06', 1)
  await signIn(page, person)
  await page.goto('/accountCheckBank/index')
  await choose(page, '对账')
  // An array demands exactly these rows in this order, so 2026-03-02 must be absent. The last
  // pattern ends right after the bracket and would fail if that row carried a mark like the other
  // two.
  await expect(page.locator('.entries-card .my-list-item h3')).toHaveText([
    /2026-03-03.*补记/,
    /2026-03-05.*已对账/,
    /2026-03-06 \(\d+\) $/,
  ])
  // The sum covers the listed rows only: 7 + 0.20 + 1 = 8.20.
  await expect(page.locator('.entries-card footer')).toHaveText('合计：8.20元')
})

test('the latest reconciliation is undone, from whichever row', async ({ page, request }) => {
  const { reconcile, ...person } = await bookkeeper(request)
  await reconcile('2026-03-02', 100.1)
  // A balance far from the books makes the latest reconciliation easy to recognise; the API stores
  // it despite the difference.
  await reconcile('2026-03-05', 1234.5)
  await signIn(page, person)
  await page.goto('/accountCheckBank/index')
  await choose(page, '明细')
  const rows = card(page, '撤销最后一次对账')
  await expect(rows.first()).toContainText('对账余额：1234.50')

  // The newest row stands first, so the last one is the oldest. Clicking there must nevertheless
  // offer the latest reconciliation, 2026-03-05.
  const undo = () => page.getByText('撤销最后一次对账').last().click()
  await undo()
  await expect(dialog(page)).toContainText('确定要撤销对账记录吗？\n对账到：2026-03-05')
  // A colleague is quicker.
  await reconcile('2026-03-06', 100.3)
  await dialog(page).getByText('确认').click()
  // The dialog named 2026-03-05, but 2026-03-06 has become the latest. Nothing may be undone then,
  // and the list is expected to show all three.
  await expect(page.getByText('撤销失败：该账户的对账记录刚刚有变动')).toBeVisible()
  await dialog(page).getByText('确认').click()
  await expect(dialog(page)).toHaveCount(0)
  await expect(rows).toHaveCount(3)

  // From three rows, two undos leave two and then one. Waiting until the dialog is gone keeps the
  // next pass from pressing the button of the old one.
  for (const left of [2, 1]) {
    await undo()
    await dialog(page).getByText('确认').click()
    await expect(rows).toHaveCount(left)
    await expect(dialog(page)).toHaveCount(0)
  }
  await expect(rows).toContainText('对账到：2026-03-02')
  await undo()
  await dialog(page).getByText('确认').click()
  // With the last reconciliation undone there is no row left to show, and the list of accounts
  // appears again.
  await expect(card(page, '基本户')).toContainText('(从未对账)')
})

test('the notes of a reconciliation that is gone say so, and lead back', async ({ page, request }) => {
  const { companyId, accountId, ...person } = await bookkeeper(request)
  await signIn(page, person)
  // No reconciliation was made for this new account, so the id 7 cannot belong to one of its own.
  await page.goto(`/accountCheckBank/edit?companyId=${companyId}&accountId=${accountId}&accountName=基本户&checkBankId=7`)
  await expect(page.getByText('这次对账已经撤销')).toBeVisible()
  await page.getByLabel('返回').click()
  await expect(page).toHaveURL('/dashboard')
})

test('a past reconciliation gets a remark and a picture, and loses the picture again', async ({ page, request }) => {
  const { reconcile, ...person } = await bookkeeper(request)
  await reconcile('2026-03-05', 100.3)
  await signIn(page, person)
  await page.goto('/accountCheckBank/index')
  await choose(page, '明细')

  const past = card(page, '撤销最后一次对账')
  await past.click()
  await sheet(page).getByText('追加说明与图片').click()
  // The double quotes are what gets this remark refused; the same words without them are accepted
  // below.
  await page.getByPlaceholder('请输入对账说明').fill('利息"次日"到账')
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('请输入正确的对账说明。')).toBeVisible()
  await page.getByPlaceholder('请输入对账说明').fill('利息次日到账')
  await page.getByRole('button', { name: '添加附件' }).click()
  // The wait begins before the click and is awaited after it, otherwise the event could pass
  // unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '从文件中获取' }).click()
  await (await chooser).setFiles('src/views/demo/samples/receipt.png')
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('保存成功', { exact: true })).toBeVisible()

  await expect(past).toContainText('对账说明：利息次日到账')
  await past.click()
  await expect(sheet(page).getByLabel('查看1个附件')).toBeVisible()
  await sheet(page).getByText('追加说明与图片').click()
  await page.getByRole('button', { name: '删除' }).click()
  await dialog(page).getByText('确认').click()
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('保存成功', { exact: true })).toBeVisible()
  // The details are opened afresh to see that removing the picture has left the remark in place.
  await past.click()
  await expect(sheet(page)).toContainText('利息次日到账')
  await expect(sheet(page).getByLabel('查看1个附件')).toHaveCount(0)
})
