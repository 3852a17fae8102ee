/*
 * Plays the cashier's side of claims and applications: paying them, booking the payment in the
 * journal, linking entries or advances that already exist, and sending papers back. Each test gets
 * its own person from cashier(), whose helpers prepare records through the API, while the step
 * under test runs in the page. The amounts are chained from the 5000 opening balance and the
 * paper's total, so a changed figure has to be followed through the rest of its test. Two tests
 * let a request reach the server and drop its answer, then save again and compare the cash
 * balance.
 */
import { expect, test, type APIRequestContext, type Page } from '@playwright/test'
import { newPerson, signIn } from './people'
import { card, chooseIn, confirm, dialog, field, save, sheet, today } from './screen'

const travel = 5500001

/** Somebody with 5000 yuan in the cash box who pays the claims of 老王, and applications. */
async function cashier(request: APIRequestContext) {
  const person = await newPerson(request)
  const { companyId } = person
  // Puts companyId into each call. Form values are strings or numbers, so a list has to be turned
  // into a JSON string first, as claimOf does with its fees.
  const ask = <T>(path: string, form: Record<string, string | number> = {}) => person.ask<T>(path, { companyId, ...form })
  const firstOf = async (path: string) => Object.values(await ask<Record<string, { dmId: number }>>(path))[0].dmId

  const [{ accountId }] = await ask<{ accountId: number }[]>('/app/dm/getAccountsByCompanyId')
  const { employeeId } = await ask<{ employeeId: number }>('/api/employee/create', { employeeName: '老王' })
  const [baoxiaoTypeDmId, feeTypeDmId] = [await firstOf('/api/baoxiao/get-bx-types'), await firstOf('/api/baoxiao/get-bx-fee-types')]

  // The defaults describe a travel expense of today; form overrides any of them, as the next call
  // does to book the opening 5000 as income.
  const book = (balanceJe: number, form: Record<string, string | number> = {}) =>
    ask('/api/accountBalance/create', { accountId, balanceIncPay: -1, balanceJe, balanceRq: today(), dmBalanceKmId: travel, ...form })
  await book(5000, { balanceIncPay: 1, dmBalanceKmId: 5100003 })
  // Fixes who claims and on which day, and returns a function that takes the amounts. Each amount
  // becomes a fee line of one claim, so claim(300.1, 200.25) makes a single claim of 500.35, which
  // is then handed to the cashier.
  const claimOf =
    (employeeId: number, baoxiaoRq = today()) =>
    async (...amounts: number[]) => {
      const feeList = JSON.stringify(amounts.map((feeJe) => ({ feeTypeDmId, feeJe })))
      const baoxiaoId = await ask<number>('/api/baoxiao/create', { baoxiaoTypeDmId, baoxiaoRq, employeeId, feeList })
      await ask('/api/baoxiao/cnfk', { baoxiaoId, actionType: 'to' })
    }

  // Creates the application without handing it over, since one test does that step in the page;
  // oldApplication adds it through the API.
  const apply = (applyJe: number, applyRq = today()) => ask('/api/apply/create', { applyMenu: 'M', applyRq, applyJe, applySm: '采购' })

  return {
    ...person,
    ask,
    book,
    employeeId,
    // Asks the server each time, so it shows what has been booked and not what the page believes.
    cash: async () => (await ask<{ accountYe: number }[]>('/app/dm/getAccountsByCompanyId'))[0].accountYe,
    claim: claimOf(employeeId),
    /** By somebody whose account is no employee's. */
    ownClaim: claimOf(0),
    oldClaim: claimOf(employeeId, '2020-11-30'),
    application: apply,
    async oldApplication(applyJe: number) {
      await apply(applyJe, '2020-11-30')
      const { data } = await ask<{ data: { applyId: number }[] }>('/api/apply/query')
      await ask('/api/apply/submit-to-cnfk', { applyId: data[0].applyId, actionType: 'to' })
    },
  }
}

const openPayment = (page: Page) => card(page).getByText('付款', { exact: true }).click()

/**
 * The account is chosen by name, while any subject will do, so the first row is taken. Both
 * pickers show tree rows, and :visible keeps a closed one from matching.
 */
async function chooseAccountAndSubject(page: Page) {
  await field(page, '交易账户').click()
  await page.locator('.tree-row:visible', { hasText: '现金' }).click()
  await field(page, '支出科目').click()
  await page.locator('.grouped-tree:visible .tree-row').first().click()
}

// The claim is 500.35. With 100 taken as an advance, 自动 fills in the remaining 400.35, and the
// cash box falls from 5000 to 4599.65.
test('a claim is paid and booked once, although the answer got lost', async ({ page, request }) => {
  const person = await cashier(request)
  await person.claim(300.1, 200.25)
  await signIn(page, person)
  await page.goto('/baoxiao/index')
  await chooseIn(page, '更多操作', '出纳付款')
  await expect(card(page)).toContainText('老王')
  await openPayment(page)
  await save(page)
  await expect(page.getByText('金额不能为空')).toBeVisible()
  await field(page, '预借金额').locator('input').fill('100')
  await page.getByRole('button', { name: '自动' }).click()
  await expect(field(page, '实付金额').locator('input')).toHaveValue('400.35')
  await save(page)
  await expect(dialog(page)).toContainText('付款已保存成功！')
  await confirm(page)

  await expect(page.getByRole('heading', { name: '记一笔日记账' })).toBeVisible()
  await expect(field(page, '摘要').locator('textarea')).toHaveValue(/老王，.*，金额400.35，预借金额（100）。/)
  await chooseAccountAndSubject(page)
  // Lets the server do the booking, then cuts the connection so that the page gets no answer.
  // times: 1 lets the second save through. Had that one booked again, the balance would be
  // 4199.30.
  await page.route('**/cnfk-record-balance-create', async (route) => (await route.fetch(), route.abort()), { times: 1 })
  await save(page)
  await expect(dialog(page)).toContainText('没有收到服务器的答复')
  await confirm(page)
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(card(page)).toContainText('实付400.35元（已登实付日记账）')
  expect(await person.cash()).toBe(4599.65)

  await page.getByLabel('返回').click()
  await expect(page).toHaveURL(/baoxiao\/index/)
})

test('a payment that gets another day and project takes its entry along', async ({ page, request }) => {
  const person = await cashier(request)
  const { ask } = person
  await person.claim(80)
  await ask('/api/project/create', { projectName: '二期' })
  const { data } = await ask<{ data: { baoxiaoId: number }[] }>('/api/baoxiao/cnfk-query')
  const [{ baoxiaoId }] = data
  const [{ accountId }] = await ask<{ accountId: number }[]>('/app/dm/getAccountsByCompanyId')
  await ask('/api/baoxiao/cnfk-record-save', { baoxiaoId, cnShifuJe: 80, cnShifuRq: today() })
  await ask('/api/baoxiao/cnfk-record-balance-create', { baoxiaoId, accountId, dmBalanceKmId: travel, balanceZy: '差旅' })
  await signIn(page, person)
  await page.goto('/baoxiao/cnfk')
  await card(page, '已登实付日记账').click()
  await sheet(page).getByText('查看', { exact: true }).click()
  await page.getByText('(还想修改...)').click()
  await field(page, '付款日期').getByText('昨天').click()
  await page.getByRole('button', { name: '归属项目' }).click()
  await page.locator('.tree-row:visible', { hasText: '二期' }).click()
  await save(page)
  // The entry doesn't follow silently: the page first names what still has the old project and
  // day. The journal is looked at afterwards, since the change has to reach the entry and not just
  // the claim.
  await expect(dialog(page)).toContainText('以下记录仍为原来的归属项目、日期')
  await confirm(page)
  await expect(card(page, '实付80.00元')).toBeVisible()
  await page.goto('/accountBalance/index')
  await expect(card(page, '差旅')).toContainText('二期')
})

test('what the claimant had borrowed is set off, and given back', async ({ page, request }) => {
  const person = await cashier(request)
  const { ask } = person
  await person.ownClaim(550)
  const { employeeId: named } = await ask<{ employeeId: number }>('/api/employee/create', { employeeName: person.userName })
  // Two advances are open, 200 for an employee named like the claimant and 300 for 老王. The claim
  // carries no employee, so the single card expected below shows that the offer goes by the
  // claimant's name.
  for (const [employeeId, ysyfyjJe] of [
    [named, 200],
    [person.employeeId, 300],
  ])
    await ask('/api/ysyfyj/create-init', { balanceIncPay: -1, initYsyfyj: 1, ysyfyjJe, ywjyRq: '2020-11-30', employeeId })
  await signIn(page, person)
  await page.goto('/baoxiao/cnfk')
  await openPayment(page)
  await field(page, '预借金额').locator('input').fill('150')
  await page.getByText('当前报销人存在预借余额 , 点击前往查看').click()
  await expect(card(page)).toHaveCount(1)
  await page.getByRole('button', { name: '选取' }).click()
  await confirm(page)
  await expect(page.getByText('移入成功')).toBeVisible()
  await expect(card(page, '本次核销额：200.00元')).toBeVisible()
  // The linked advance replaces the 150 typed by hand; once it is taken out again, the 150 has to
  // come back.
  await expect(field(page, '预借金额').locator('input')).toHaveValue('200.00')

  // Typed but not saved, to check that taking the advance out doesn't reset the rest of the form.
  await field(page, '付款说明').locator('textarea').fill('现金')
  await card(page).first().click()
  await sheet(page).getByText('移出').click()
  await expect(dialog(page)).toContainText('在预收预付记录仍保留。')
  await confirm(page)
  await expect(page.getByText('移出成功')).toBeVisible()
  await expect(page.getByText('关联预借')).toHaveCount(0)
  await expect(field(page, '预借金额').locator('input')).toHaveValue('150')
  await expect(field(page, '付款说明').locator('textarea')).toHaveValue('现金')
})

// The advance of 200 is larger than the claim of 150, so 150 is set off, nothing is left to pay,
// and the claim is closed without a journal entry.
test('a claim that an advance covers whole leaves nothing to enter in the journal, and keeps its day without it', async ({
  page,
  request,
}) => {
  const person = await cashier(request)
  const { ask, employeeId } = person
  await person.claim(150)
  await ask('/api/ysyfyj/create-init', { balanceIncPay: -1, initYsyfyj: 1, ysyfyjJe: 200, ywjyRq: today(), employeeId })
  await signIn(page, person)
  await page.goto('/baoxiao/cnfk')
  await openPayment(page)
  await page.getByText('当前报销人存在预借余额 , 点击前往查看').click()
  await page.getByRole('button', { name: '选取' }).click()
  await confirm(page)
  await page.getByRole('button', { name: '自动' }).click()
  await field(page, '付款日期').getByText('昨天').click()
  // Read from the field rather than computed, so the later comparison holds whatever day 昨天 stands
  // for.
  const day = await field(page, '付款日期').locator('input').inputValue()
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await card(page, '实付0.00元（无需登记实付日记账）').click()
  await sheet(page).getByText('查看', { exact: true }).click()

  await card(page).first().click()
  await sheet(page).getByText('移出').click()
  await confirm(page)
  await expect(field(page, '预借金额').locator('input')).toHaveValue('0.00')
  await expect(field(page, '付款日期').locator('input')).toHaveValue(day)
})

// The entry of 400 has settled 100.5 of a debt. After the correction to 90 it has 310 left for the
// claim of 550, and 240 remain to be booked.
test('an entry that has settled something else pays a claim when the cashier insists', async ({ page, request }) => {
  const person = await cashier(request)
  const { ask } = person
  await person.claim(550)
  await person.book(400)
  const owed = { shouldIncPay: -1, shouldJe: 100.5, ywjyRq: today(), shouldRq: today(), dmBalanceKmId: travel }
  const { shouldIncPayId } = await ask<{ shouldIncPayId: number }>('/api/should-inc-pay/create', owed)
  await signIn(page, person)
  await page.goto(`/shouldIncPay/pay/cancel?companyId=${person.companyId}&shouldIncPayId=${shouldIncPayId}`)
  await chooseIn(page, '核销方式', '通过日记账核销')
  await page.getByRole('button', { name: '选取' }).click()
  await confirm(page)
  await expect(page.getByText('移入成功')).toBeVisible()

  await page.goto('/baoxiao/cnfk')
  await openPayment(page)
  await page.getByText('从日记账移入').click()
  await page.getByText('作为实付移入').click()
  await expect(page.getByText('选择日记账用于核销实付')).toBeVisible()
  await page.getByRole('button', { name: '选取' }).click()
  await confirm(page)
  await expect(dialog(page)).toContainText('已累计核销：100.5')
  // A colleague corrects that while the cashier reads it.
  const { record } = await ask<{ record: { checkcode: string } }>('/api/should-inc-pay/get-all-by-id', { shouldIncPayId })
  const [{ cancelId }] = await ask<{ cancelId: number }[]>('/api/should-inc-pay/cancel-list', { shouldIncPayId })
  const debt = { shouldIncPayId, shouldIncPayIdCheckCode: record.checkcode, dmMoneyRateId: 1 }
  await ask('/api/should-inc-pay/cancel-update', { ...debt, cancelId, cancelJe: 90, cancelRq: today() })
  await dialog(page).getByText('仍要继续核销').click()
  // The first insistence is refused because it was given for 100.5. The dialog then shows 90, and
  // the cashier has to insist again on the new figure.
  await expect(dialog(page)).toContainText('所选记录的核销刚刚有变动，请重新核对')
  await expect(dialog(page)).toContainText('已累计核销：90')
  // The text checks pass as soon as the words are there, which can be before the dialog is ready
  // for another click.
  await page.waitForTimeout(500)
  await dialog(page).getByText('仍要继续核销').click()
  await expect(card(page, '（实付）')).toBeVisible()
  await expect(page.getByText('支出合计：310.00元')).toBeVisible()

  // What is booked already isn't offered to be booked again, but for the rest.
  await page.getByRole('button', { name: '自动' }).click()
  await save(page)
  await confirm(page)
  await expect(field(page, '支出金额').locator('textarea')).toHaveValue('240.00元')
  await page.goBack()
  await expect(card(page, '（已登实付日记账）')).toBeVisible()
})

test('an entry of another day is found by letting go of the day, and says what it paid', async ({ page, request }) => {
  const person = await cashier(request)
  await person.claim(80)
  await person.book(70, { balanceRq: '2026-01-02' })
  await signIn(page, person)
  await page.goto('/baoxiao/cnfk')
  await openPayment(page)
  await page.getByText('从日记账移入').click()
  await page.getByText('作为实付移入').click()
  await expect(page.getByText('暂无数据')).toBeVisible()
  await page.getByLabel('不再限于查询日期').click()
  await card(page, '2026-01-02').getByRole('button', { name: '选取' }).click()
  await confirm(page)
  await expect(card(page, '（实付）')).toBeVisible()
  // Kept as a locator because it is checked in both states: shown while 80 is entered against an
  // entry of 70, gone when the field says 70 too.
  const difference = page.getByText('关联日记账中的实付为 70.00元')
  await page.getByRole('button', { name: '自动' }).click()
  await expect(field(page, '实付金额').locator('input')).toHaveValue('80.00')
  await expect(difference).toBeVisible()
  await field(page, '实付金额').locator('input').fill('70')
  await expect(difference).toHaveCount(0)
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await expect(dialog(page)).toContainText('少于报销金额80.00元，保存后该报销单即为已付款')
})

test('a claim that could not be read has nothing of the one before', async ({ page, request }) => {
  const person = await cashier(request)
  await person.claim(80)
  await person.claim(90)
  await signIn(page, person)
  await page.goto('/baoxiao/cnfk')
  await card(page, '80.00元').getByText('付款', { exact: true }).click()
  await expect(field(page, '报销人员')).toContainText('80.00元')
  await page.getByLabel('返回').click()
  await page.route('**/cnfk-record-get', (route) => route.abort(), { times: 1 })
  await card(page, '90.00元').getByText('付款', { exact: true }).click()
  await expect(page.getByText('没有读到数据')).toBeVisible()
  // Checked after the failure message is up, since a count of zero would also pass while the page
  // is still loading. Without the buttons nothing can be saved or returned for a claim that wasn't
  // read.
  await expect(page.getByText('80.00元')).toHaveCount(0)
  await expect(page.getByRole('button', { name: /保存|退回/ })).toHaveCount(0)
  await page.getByText('重新加载').click()
  await expect(field(page, '报销人员')).toContainText('90.00元')
})

test('an unpaid claim goes back to its claimant', async ({ page, request }) => {
  const person = await cashier(request)
  await person.claim(80)
  await signIn(page, person)
  await page.goto('/baoxiao/cnfk')
  await card(page).click()
  await sheet(page).getByText('退回').click()
  await expect(dialog(page)).toContainText('确实要退回给报销人（或填单人）吗？')
  await confirm(page)
  await expect(page.getByText('已退回审批')).toBeVisible()
  await expect(card(page)).toHaveCount(0)
})

test('an application is handed over, taken back, and paid in parts', async ({ page, request }) => {
  const person = await cashier(request)
  await person.application(1234.5)
  await signIn(page, person)
  await page.goto('/apply/index')
  // The action's label is both the menu item and part of the question, so one helper serves both
  // directions. The third call leaves the application with the cashier for the payment.
  const hand = async (action: string, done: string) => {
    await card(page).click()
    await sheet(page).getByText(action).click()
    await expect(dialog(page)).toContainText(`确实要${action}吗？`)
    await confirm(page)
    await expect(page.getByText(done)).toBeVisible()
  }
  await hand('直接提交付款记账', '提交成功')
  await hand('从付款记账处撤回', '撤回成功')
  await hand('直接提交付款记账', '提交成功')
  await chooseIn(page, '更多操作', '付款记账')
  await openPayment(page)
  await expect(field(page, '支出金额').locator('input')).toHaveValue('1234.5')
  await page.getByLabel('修改支出金额').click()
  await field(page, '支出金额').locator('input').fill('1000')
  await field(page, '摘要').locator('textarea').fill('')
  await chooseAccountAndSubject(page)
  // As with the claim, the booking happens and its answer is lost. The page asks about the unpaid
  // 234.50 on each save, which is why the second save needs a confirm too. A double booking would
  // leave 3000 in cash instead of 4000.
  await page.route('**/cnfk-balance-create', async (route) => (await route.fetch(), route.abort()), { times: 1 })
  await save(page)
  await expect(dialog(page)).toContainText('付款后还有234.50元未付')
  await confirm(page)
  await expect(dialog(page)).toContainText('没有收到服务器的答复')
  await confirm(page)
  await save(page)
  await confirm(page)
  await expect(card(page)).toContainText('已付1,000.00元，未付234.50元')
  expect(await person.cash()).toBe(4000)

  await openPayment(page)
  await expect(page.getByText('支出合计：1,000.00元')).toBeVisible()
  await expect(field(page, '支出金额').locator('input')).toHaveValue('234.5')

  await card(page).click()
  await sheet(page).getByText('移出').click()
  await confirm(page)
  await expect(page.getByText('移出成功')).toBeVisible()
  // With its single entry taken out, the application is unpaid again: it may go back to the
  // applicant, and the full 1234.5 is proposed.
  await expect(page.getByRole('button', { name: '退回给申请人' })).toBeVisible()
  await expect(field(page, '支出金额').locator('input')).toHaveValue('1234.5')

  await person.book(1500)
  await page.getByRole('button', { name: '选择关联记录' }).click()
  await page.getByText('从日记账移入').click()
  await card(page, '1,500.00元').getByRole('button', { name: '选取' }).click()
  // 1500 is more than the open 1234.50, so the page asks first and links the entry after the
  // confirm.
  await expect(dialog(page)).toContainText('付款金额超过了未付的1,234.50元')
  await page.waitForTimeout(500)
  await confirm(page)
  await expect(page.getByText('支出合计：1,500.00元')).toBeVisible()
})

// Runs the same steps for both papers. They are dated 2020-11-30 and handed over today, so the
// list as it opens leaves them out and counts them in a link instead. The choice made there has to
// survive opening a payment and returning.
for (const kind of ['claim', 'application'] as const)
  test(`the ${kind} of an earlier year that was handed over today is a tap away, also after a look at its payment`, async ({
    page,
    request,
  }) => {
    const person = await cashier(request)
    await (kind === 'claim' ? person.oldClaim(300) : person.oldApplication(300))
    await signIn(page, person)
    await page.goto(kind === 'claim' ? '/baoxiao/cnfk' : '/apply/cnfk')
    await page.getByText('更早未付款：1笔共300.00元').click()
    await expect(card(page)).toContainText('2020-11-30')
    await expect(page.getByText('更早未付款')).toHaveCount(0)
    await openPayment(page)
    await page.getByLabel('返回').click()
    await expect(card(page)).toContainText('2020-11-30')
  })

test('the claim of an earlier year that was paid, but not booked, is a tap away', async ({ page, request }) => {
  const person = await cashier(request)
  await person.oldClaim(300)
  await signIn(page, person)
  const toList = () => chooseIn(page, '更多操作', '出纳付款')
  await page.goto('/baoxiao/index')
  await toList()
  await page.getByText('更早未付款').click()
  await openPayment(page)
  await page.getByRole('button', { name: '自动' }).click()
  await save(page)
  // Declining to book leaves the claim paid but without an entry, the state this test needs.
  await dialog(page).getByRole('button', { name: '取消' }).click()
  await expect(page.getByRole('heading', { name: '出纳付款' })).toBeVisible()
  await expect(page.getByText('暂无数据')).toBeVisible()
  await page.getByLabel('返回').click()
  await toList()
  await page.getByText('更早已付款未记账：1笔共300.00元').click()
  await expect(card(page)).toContainText('未登实付日记账')
})
