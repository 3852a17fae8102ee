/*
 * Drives the screen where a receivable or payable is settled: by a new receipt or payment, by an
 * entry already in the journal, or by other means. Opening cash and debt are booked through the
 * API, then the browser signs in and works on that debt. The amounts are chosen so that the
 * expected balances can be worked out by hand. Within a test the steps build on one another, since
 * a later balance depends on what was saved, changed or removed before.
 */
import { expect, test, type APIRequestContext, type Page } from '@playwright/test'
import { newPerson, signIn, type Person } from './people'
import { card, chooseIn, confirm, dialog, field, leaveWhileSaving, save, sheet, today } from './screen'

/**
 * The sign is the direction of the money. It is sent to the server as it stands and also picks the
 * subject id and the address that belong to that side.
 */
const kinds = {
  1: { dmBalanceKmId: 5100003, path: 'inc' },
  [-1]: { dmBalanceKmId: 5500001, path: 'pay' },
}
type Side = keyof typeof kinds

/** Somebody with 5000 yuan in the cash box and a receivable (1) or payable (-1). */
async function bookkeeper(request: APIRequestContext, shouldIncPay: Side, shouldJe: number) {
  const person = await newPerson(request)
  const { ask, companyId } = person
  const [{ accountId }] = await ask<{ accountId: number }[]>('/app/dm/getAccountsByCompanyId', { companyId })
  // The direction is a parameter of its own, so a test can book an expense or an income whichever
  // side the debt is on.
  const book = (balanceIncPay: Side, balanceJe: number, balanceZy: string) =>
    ask('/api/accountBalance/create', {
      companyId,
      accountId,
      balanceIncPay,
      balanceJe,
      balanceZy,
      balanceRq: today(),
      dmBalanceKmId: kinds[balanceIncPay].dmBalanceKmId,
    })
  const owe = (shouldJe: number) =>
    ask<{ shouldIncPayId: number }>('/api/should-inc-pay/create', {
      companyId,
      shouldIncPay,
      shouldJe,
      ywjyRq: today(),
      shouldRq: today(),
      dmBalanceKmId: kinds[shouldIncPay].dmBalanceKmId,
    })
  // The opening income stays in the journal beside whatever a test adds, so it counts in the cash
  // balance and turns up when income is listed.
  await book(1, 5000, '期初')
  const { shouldIncPayId } = await owe(shouldJe)
  return { ...person, accountId, shouldIncPayId, book, owe }
}

/**
 * companyId is taken out of what signIn gets and travels in the address. The side has to fit the
 * debt, as it picks the route.
 */
async function openSettlement(page: Page, { companyId, ...person }: Person, shouldIncPay: Side, shouldIncPayId: number) {
  await signIn(page, { ...person })
  await page.goto(`/shouldIncPay/${kinds[shouldIncPay].path}/cancel?companyId=${companyId}&shouldIncPayId=${shouldIncPayId}`)
}

/**
 * Goes by position: another bold figure placed after the balance in the nameplate would be read
 * instead.
 */
const balance = (page: Page) => page.locator('.my-nameplate').locator('b').last()

async function fillIn(page: Page, word: '收款' | '付款') {
  await field(page, `${word}日期`).getByText('今天').click()
  await field(page, `${word}账户`).click()
  await page.locator('.tree-row:visible', { hasText: '现金' }).click()
}

test('what a receipt leaves of a receivable is let off', async ({ page, request }) => {
  await signIn(page, await bookkeeper(request, 1, 100))
  await page.goto('/shouldIncPay/inc/index')
  await card(page).getByText('核销', { exact: true }).click()
  await save(page)
  for (const message of ['金额不能为空', '日期不能为空', '账户不能为空']) await expect(page.getByText(message)).toBeVisible()

  const amount = page.getByPlaceholder('请输入金额')
  await amount.fill('90')
  await expect(page.getByText('(收款后余: 10.00元)')).toBeVisible()
  await fillIn(page, '收款')
  // 100 less the 90 typed leaves 10, which the dialog offers to let off in full.
  await page.getByRole('button', { name: '抹零扣费' }).click()
  await expect(dialog(page)).toContainText('应收金额: 10.00')
  await dialog(page).getByText('全', { exact: true }).first().click()
  await confirm(page)
  await expect(field(page, '抹零扣费').getByRole('textbox')).toHaveValue(/抹掉零头:\s10.00/)

  // The 10 let off stays in the form, so 95 + 10 = 105 no longer matches the balance of 100 and is
  // turned down. With 90 the sum is 100 again.
  await amount.fill('95')
  await save(page)
  await expect(dialog(page)).toContainText('合计金额与余额不一致')
  await confirm(page)
  await amount.fill('90')
  await save(page)
  await expect(dialog(page)).toContainText('已自动同步生成对应的日记账记录。')
  await confirm(page)
  await expect(balance(page)).toHaveText('0.00')
  await expect(card(page)).toContainText('核销金额：90.00元')
  await expect(amount).toBeHidden()

  await page.goto('/accountBalance/index')
  // Cash grows by what came in and not by the 10 let off: 5000 + 90 = 5090.
  await expect(card(page, '90.00元')).toContainText('5,090.00')
})

test('a payment on a balance that has changed meanwhile is refused, and stays typed', async ({ page, request }) => {
  const person = await bookkeeper(request, -1, 1000)
  const { ask, companyId, accountId, shouldIncPayId } = person
  await openSettlement(page, person, -1, shouldIncPayId)
  const amount = page.getByPlaceholder('请输入金额')
  await amount.fill('1100')
  await save(page)
  await expect(dialog(page)).toContainText('付款后余：小于0，是否继续保存？')
  await dialog(page).getByText('取消').click()

  await page.getByText('全', { exact: true }).click()
  await expect(amount).toHaveValue('1000.00')
  await fillIn(page, '付款')
  // Paid past the open page, after 1000 was filled in and before it is saved. The debt is then
  // 1000 - 400 = 600 while the form still counts on 1000.
  const payment = { companyId, shouldIncPayId, shouldIncPay: -1, accountId, balanceRq: today(), balanceJe: 400, endBj: 1 }
  await ask('/api/should-inc-pay/cancel-balance-create', payment)
  await save(page)
  await expect(dialog(page)).toContainText('余额刚刚有变动')
  await confirm(page)
  await expect(balance(page)).toHaveText('600.00')
  // The balance is renewed but the typed amount is kept, so 全 is clicked again to bring it down to
  // 600. With the 400 that makes 1,000.00 settled.
  await expect(amount).toHaveValue('1000.00')

  await page.getByText('全', { exact: true }).click()
  await save(page)
  await expect(dialog(page)).toContainText('已自动同步生成对应的日记账记录。')
  await confirm(page)
  await expect(balance(page)).toHaveText('0.00')
  await expect(page.getByText('核销金额合计：1,000.00元')).toBeVisible()
})

test('an entry of the journal settles a payable, another one too when the user insists, and is moved out', async ({ page, request }) => {
  const person = await bookkeeper(request, -1, 300)
  await person.book(-1, 500, '付包装款')
  await openSettlement(page, person, -1, person.shouldIncPayId)
  const pick = async () => {
    await chooseIn(page, '核销方式', '通过日记账核销')
    await expect(page.getByText('选择日记账用于核销')).toBeVisible()
  }
  await pick()
  await expect(page.getByLabel('收支方向')).toHaveValue('支出')
  // For a payable the direction is preset to expense, which leaves out the opening income of 5000
  // and shows the 500 entry alone.
  await expect(card(page)).toHaveCount(1)
  await page.getByRole('button', { name: '选取' }).click()
  await expect(dialog(page)).toContainText('确定要选取吗？')
  await confirm(page)
  await expect(page.getByText('移入成功')).toBeVisible()
  await expect(card(page)).toContainText('日记账')
  await expect(page.getByPlaceholder('请输入金额')).toBeHidden()
  await expect(balance(page)).toHaveText('0.00')
  await pick()
  await expect(card(page)).toContainText('已关联当前记录')

  const { shouldIncPayId } = await person.owe(1000)
  await openSettlement(page, person, -1, shouldIncPayId)
  await pick()
  // Switching to income brings up the opening entry, which runs against a payable, so picking it
  // raises a warning.
  await page.getByLabel('收支方向').click()
  await page.locator('.van-picker:visible').getByText('收入', { exact: true }).click()
  await page.locator('.van-picker:visible').getByText('确认').click()
  await page.getByRole('button', { name: '查询' }).click()
  await expect(card(page)).toContainText('收入')
  await page.getByRole('button', { name: '选取' }).click()
  await expect(dialog(page)).toContainText('所选日记账是一笔收入，将用于核销应付')
  await dialog(page).getByText('取消').click()
  await expect(page.locator('.van-dialog')).toBeHidden()
  await page.goBack()
  await pick()
  await page.getByRole('button', { name: '选取' }).click()
  await confirm(page)
  await expect(dialog(page)).toContainText('已累计核销：300')
  await dialog(page).getByText('仍要继续核销').click()
  // The first payable used 300 of the 500 entry, so only 200 is left for this one: 1000 - 200 =
  // 800. Moving the entry out gives the 200 back.
  await expect(balance(page)).toHaveText('800.00')

  await card(page).click()
  await sheet(page).getByText('移出').click()
  await expect(dialog(page)).toContainText('确定要移出该记录吗？（移除不影响关联的业务记录，并可重新移入）')
  await confirm(page)
  await expect(page.getByText('移出成功')).toBeVisible()
  await expect(page.getByText('暂无数据')).toBeVisible()
  await expect(balance(page)).toHaveText('1,000.00')
})

test('a receivable is settled otherwise; that is changed, and deleted', async ({ page, request }) => {
  const person = await bookkeeper(request, 1, 100)
  await openSettlement(page, person, 1, person.shouldIncPayId)
  await chooseIn(page, '核销方式', '通过其他方式核销')
  await field(page, '核销日期').getByText('今天').click()
  await page.getByPlaceholder('请输入标题').fill('以货抵款')
  await field(page, '核销金额').getByText('全').click()
  await expect(page.getByPlaceholder('请输入金额')).toHaveValue('100.00')
  // One cent above the whole debt, so the question comes up for a new record and an edited one
  // alike. 取消 leaves the form open for the next amount.
  const tooMuch = async () => {
    await page.getByPlaceholder('请输入金额').fill('100.01')
    await save(page)
    await expect(dialog(page)).toContainText('核销后余：小于0，是否继续保存？')
    await dialog(page).getByText('取消').click()
  }
  await tooMuch()
  await page.getByPlaceholder('请输入金额').fill('30')
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(card(page)).toContainText('其他')
  await expect(balance(page)).toHaveText('70.00')

  await card(page).click()
  await sheet(page).getByText('修改').click()
  await tooMuch()
  // Replaces the 30 and isn't added to it: 100 - 40.5 = 59.50.
  await page.getByPlaceholder('请输入金额').fill('40.5')
  await leaveWhileSaving(page, 'cancel-update')
  await expect(card(page)).toContainText('核销金额：40.50元')
  await expect(balance(page)).toHaveText('59.50')

  await card(page).click()
  await sheet(page).getByText('删除').click()
  await expect(dialog(page)).toContainText('（删除后不可恢复）')
  await confirm(page)
  await expect(page.getByText('删除成功')).toBeVisible()
  await expect(balance(page)).toHaveText('100.00')
})

test('a receipt is corrected where it was typed, and the journal with it; the journal tells what comes of a correction', async ({
  page,
  request,
}) => {
  const person = await bookkeeper(request, 1, 8000)
  const { ask, companyId, accountId, shouldIncPayId } = person
  await ask('/api/should-inc-pay/cancel-balance-create', { companyId, shouldIncPayId, accountId, balanceRq: today(), balanceJe: 5000 })
  await openSettlement(page, person, 1, shouldIncPayId)
  await card(page).click()
  await sheet(page).getByText('修改').click()
  await page.getByPlaceholder('请输入金额').fill('500')
  await save(page)
  // The receipt and its journal entry are corrected separately, hence the question. The debt
  // itself goes by the new amount: 8000 - 500 = 7500.
  await expect(dialog(page)).toContainText('日记账中仍为5,000.00元，是否一并修改？')
  await confirm(page)
  await expect(balance(page)).toHaveText('7,500.00')

  await page.goto(`/accountBalance/rjzEdit?type=editor&accountId=${accountId}&balanceId=${await lastEntry(person)}`)
  await page.getByLabel('修改金额').click()
  await confirm(page)
  await page.getByPlaceholder('请输入金额').fill('600')
  await save(page)
  // The dialog works out what the correction leaves open before it is saved: 8000 - 600 = 7400.
  await expect(dialog(page)).toContainText('未结清7,400.00元')
  await confirm(page)
  await expect(page.getByText('保存成功')).toBeVisible()
})

/** The one that was booked last. */
async function lastEntry({ ask, companyId }: Person) {
  const { data } = await ask<{ data: { balanceId: number }[] }>('/api/accountBalance/query', { companyId })
  // Goes by the highest id, not by the order of the answer. An empty list would give -Infinity,
  // but the opening entry booked by bookkeeper rules that out.
  return Math.max(...data.map(({ balanceId }) => balanceId))
}
