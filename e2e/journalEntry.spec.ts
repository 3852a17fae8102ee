/*
 * Drives the journal entry form in a browser: creating, changing and moving entries, transfers
 * between accounts, entries split into lines or projects, and linked invoices. A test gets its own
 * person, lets openBooks or openExpense (which calls openBooks) store the starting data over the
 * API and sign in, then acts mainly through the page. The 1000 yuan stored at the start is behind
 * the balances that the tests expect, so changing it breaks them. Targets are mostly found by
 * visible Chinese text, which ties the helpers to the wording of the app.
 */
import { expect, test, type Page } from '@playwright/test'
import { newPerson, signIn, type Person } from './people'
import { dialog, save, today } from './screen'

const configCode = 'companyConfig_code_accountBalance_jsons'
const salesIncome = 5100003

/**
 * Hidden trees are left out, so a count of 0 means that the tree on screen has closed.
 */
const row = (page: Page, text: string | RegExp) => page.locator('.tree-row:visible').filter({ hasText: text })
/**
 * The label has to match as a whole: 科目 does not also find 支出科目. The result is the whole field, so
 * callers can also read what stands beside the input, such as the currency.
 */
const field = (page: Page, label: string) =>
  page.locator('.van-field').filter({ has: page.locator('.van-field__label').getByText(label, { exact: true }) })

/** A company with 1000 yuan in its cash box, its owner signed in. */
async function openBooks(page: Page, person: Person, config?: object) {
  const { ask, companyId } = person
  const [{ accountId }] = await ask<{ accountId: number }[]>('/app/dm/getAccountsByCompanyId', { companyId })
  const income = {
    companyId,
    accountId,
    balanceIncPay: 1,
    isMultiDetail: 0,
    balanceRq: today(),
    balanceJe: 1000,
    balanceZy: '货款',
    dmBalanceKmId: salesIncome,
  }
  await ask('/api/accountBalance/create', income)
  // The stored settings are read first and spread before the caller's, so { valid_multi_detail:
  // '1' } changes that one key and the others go back as they were.
  const { companyConfig } = await ask<{ companyConfig: { jsonDatas: object } }>('/api/accountBalance/get-config', { companyId, configCode })
  const configValue = JSON.stringify({ ...companyConfig.jsonDatas, ...config })
  if (config) await ask('/api/company/set-company-config', { companyId, configCode, configName: '', configValue })
  // Signing in comes last, so that the app starts with the entry and the settings already stored.
  await signIn(page, person)
  return accountId
}

/**
 * A name is needed when the plus button opens a menu instead of the form, as in the test of
 * entries made of lines.
 */
async function openForm(page: Page, name?: string) {
  await page.goto('/dashboard')
  await page.getByText('日记账', { exact: true }).first().click()
  // Waits for the income of openBooks to be listed, so this helper suits a company with just that
  // entry in view.
  await expect(page.locator('.my-list-item')).toHaveCount(1)
  await page.getByLabel('新增').click()
  if (name) await page.getByRole('menuitem', { name, exact: true }).click()
}

/**
 * Where several lines carry the same label, place says which of them is meant, counted from 0. The
 * parent is tapped first to bring its child into view, because row looks at visible rows.
 */
async function chooseSubject(page: Page, label: string, [parent, subject]: [string, string], place = 0) {
  await field(page, label).nth(place).click()
  await row(page, parent).click()
  await row(page, subject).click()
  await expect(row(page, subject)).toHaveCount(0)
}
const stationery: [string, string] = ['行政支出', '文具耗材']

test('an expense from the home screen', async ({ page, request }) => {
  await openBooks(page, await newPerson(request))
  await openForm(page)
  await expect(page.getByRole('tab', { name: '支出' })).toHaveAttribute('aria-selected', 'true')
  await expect(field(page, '交易日期').getByRole('textbox')).toHaveValue(today())
  await expect(field(page, '交易账户').getByRole('textbox')).toHaveValue(/现金/)

  await save(page)
  await expect(page.getByText('请输入交易金额')).toBeVisible()
  await expect(page.getByText('请选择收支科目')).toBeVisible()

  await page.getByPlaceholder('请输入金额').fill('300')
  await expect(page.getByText('(余额: 700.00元)')).toBeVisible()
  await chooseSubject(page, '支出科目', stationery)
  await save(page)
  await expect(page.getByText('创建成功')).toBeVisible()
  await expect(page.locator('.my-list-item', { hasText: '文具耗材' }).locator('.expense')).toHaveText('300.00元')
})

test('one sentence is an expense once the user has seen what it says, and the next one another', async ({ page, request }) => {
  await openBooks(page, await newPerson(request))
  await page.goto('/dashboard')
  await page.getByText('日记账', { exact: true }).first().click()
  await page.getByLabel('新增').click()
  const summary = page.getByPlaceholder('请输入摘要')
  await summary.click()
  // Called after a first press of a save button: that press fills in the form and reports it, and
  // a second press stores the entry.
  const seen = () => expect(page.getByText('已按摘要填写，请核对后再保存')).toBeVisible()
  await summary.pressSequentially('打车去客户处，付现金38.5元')
  await page.getByRole('button', { name: '保存并再记' }).click()
  await seen()
  await expect(page.getByPlaceholder('请输入金额')).toHaveValue('38.5')
  await page.getByRole('button', { name: '保存并再记' }).click()
  await expect(summary).toHaveValue('')
  await summary.pressSequentially('快递费18元')
  await save(page)
  await seen()
  await save(page)
  await expect(page.locator('.my-list-item', { hasText: '打车去客户处' }).locator('.expense')).toHaveText('38.50元')
  await expect(page.locator('.my-list-item', { hasText: '快递费' }).locator('.expense')).toHaveText('18.00元')
})

test('a summary in free words fills in the form, but not what the user has filled in', async ({ page, request }) => {
  await openBooks(page, await newPerson(request))
  await openForm(page)
  const summary = page.getByPlaceholder('请输入摘要')
  const amount = page.getByPlaceholder('请输入金额')
  await summary.fill('收到货款 260 元')
  await summary.blur()
  await expect(amount).toHaveValue('260')
  // The words decide the direction as well: a summary about a receipt turns the form from 支出 to
  // 收入, which makes the balance 1000 + 260 = 1260.
  await expect(page.getByRole('tab', { name: '收入' })).toHaveAttribute('aria-selected', 'true')
  await expect(page.getByText('(余额: 1,260.00元)')).toBeVisible()

  await amount.fill('280')
  await summary.fill('收到货款 260 元 微信')
  // The wait is set up before the blur that sends the request, otherwise a quick answer could be
  // missed.
  const answer = page.waitForResponse(/analysis-account-balance-zy/)
  await summary.blur()
  await answer
  // Both waits matter: the amount is 280 already, so checking it before the answer has been dealt
  // with would pass without proving anything.
  await expect(page.getByRole('button', { name: '智能识别摘要', exact: true })).toBeEnabled()
  await expect(amount).toHaveValue('280')
})

test('the amount of a stored entry is changed on purpose', async ({ page, request }) => {
  await openBooks(page, await newPerson(request))
  await page.goto('/accountBalance/index')
  await page.locator('.my-list-item', { hasText: '货款' }).click()
  await page.getByText('修改', { exact: true }).click()
  await expect(page.getByRole('heading', { name: '修改记一笔' })).toBeVisible()
  const amount = page.getByPlaceholder('请输入金额')
  await expect(amount).toHaveValue('1000')
  // A stored amount is locked until the warning is confirmed. fill waits for an enabled input, so
  // it would time out without the steps in between.
  await expect(amount).toBeDisabled()
  await page.getByLabel('修改金额').click()
  await expect(dialog(page)).toContainText('确实要修改金额吗，改变金额将影响账户的余额，确定继续？')
  await dialog(page).getByText('确认').click()
  await amount.fill('900.5')
  await save(page)
  await expect(page.getByText('保存成功', { exact: true })).toBeVisible()
  await expect(page.locator('.my-list-item', { hasText: '货款' })).toContainText('900.50元')
})

test('an entry moves to an account in another currency only after its user has read what becomes of the amount', async ({
  page,
  request,
}) => {
  const person = await newPerson(request)
  const { ask, companyId } = person
  await openBooks(page, person)
  const { dmMoneyRateId } = await ask<{ dmMoneyRateId: number }>('/api/money-rate/create', {
    companyId,
    moneyJldw: '美元',
    lastMoneyRate: 7,
  })
  await ask('/api/account/create', { companyId, accountName: '美元户', accountType: 'OTHER', dmMoneyRateId })
  const moved = async () =>
    (await ask<{ data: { accountName: string; balanceJe: number }[] }>('/api/accountBalance/query', { companyId })).data
  await page.goto('/dashboard')
  await page.getByText('日记账', { exact: true }).first().click()
  await page.locator('.my-list-item').click()
  await page.locator('.van-action-sheet:visible').getByText('修改', { exact: true }).click()
  await page.getByLabel('修改交易账户').click()
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await row(page, '美元户').click()
  // The figure is kept and the currency alone changes: at a rate of 7, 1000 yuan become 1000
  // dollars, not 142.86.
  await expect(dialog(page)).toContainText('金额将由1,000.00元变为1,000.00美元。')
  await dialog(page).getByRole('button', { name: '取消' }).click()
  // Cancelling must leave the stored entry where it was. toMatchObject on an array also checks its
  // length, so a second entry would fail too.
  expect(await moved()).toMatchObject([{ accountName: '现金' }])
  await field(page, '交易账户').click()
  await row(page, '美元户').click()
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('修改账户成功')).toBeVisible()
  await expect(field(page, '收入金额')).toContainText('美元')
  // No save is pressed: confirming the dialog stores the move. The query is made once and not
  // repeated, hence the wait for the message before it.
  expect(await moved()).toMatchObject([{ accountName: '美元户', balanceJe: 1000 }])
})

test('an amount moves from one account to another', async ({ page, request }) => {
  const person = await newPerson(request)
  await openBooks(page, person)
  await person.ask('/api/account/create', { companyId: person.companyId, accountName: '基本户', accountType: 'BANK', dmMoneyRateId: 1 })
  await page.goto('/accountBalance/index')
  await page.getByLabel('更多操作').click()
  await page.getByText('账户间转账').click()
  const choose = async (side: string, account: string) => {
    await page.getByPlaceholder(`点击选择${side}`).click()
    await row(page, account).click()
  }
  await choose('转出账户', '现金')
  await choose('转入账户', '现金')
  await page.getByPlaceholder('请输入金额').fill('100')
  await save(page)
  await expect(dialog(page)).toContainText('转出账户与转入账户不能相同！')
  await dialog(page).getByText('确认').click()
  await choose('转入账户', '基本户')
  await expect(page.getByText('(余额: 900.00)')).toBeVisible()
  await save(page)
  await expect(page.getByText('保存成功', { exact: true })).toBeVisible()
  // A transfer shows up as two entries of 100, one for each account. The text 1,000.00元 of the
  // stored income does not contain 100.00元, so it is not counted.
  await expect(page.locator('.my-list-item', { hasText: '100.00元' })).toHaveCount(2)
})

test('an entry is made of lines', async ({ page, request }) => {
  await openBooks(page, await newPerson(request), { valid_multi_detail: '1' })
  await openForm(page, '记一笔(含明细)')
  // Narrowed to the line cards, since the amount of the entry itself has the same placeholder and
  // comes first on the page.
  const amounts = page.locator('.line-card').getByPlaceholder('请输入金额')
  await amounts.nth(0).fill('60')
  await amounts.nth(1).fill('40')
  await chooseSubject(page, '科目', stationery, 0)
  await chooseSubject(page, '科目', ['差旅交通', '市内交通费'], 1)

  // With the keyboard open the field that has the focus is above the buttons.
  const size = page.viewportSize()!
  await page.getByPlaceholder('请输入备注').nth(1).focus()
  await page.setViewportSize({ ...size, height: 420 })
  // The function runs inside the page and cannot see variables of the test, so side is handed over
  // as an argument.
  const edge = async (selector: string, side: 'top' | 'bottom') =>
    page.locator(selector).evaluate((element, side) => element.getBoundingClientRect()[side], side)
  // Scrolling may lag behind the resize, so the positions are measured again until the focused
  // field ends above the footer.
  await expect.poll(async () => (await edge(':focus', 'bottom')) < (await edge('footer', 'top'))).toBe(true)
  await page.setViewportSize(size)

  const amount = page.getByPlaceholder('请输入金额').first()
  // The lines add up to 60 + 40 = 100, so 90 is refused. A tap on 明细合计 then takes the sum over as
  // the amount.
  await amount.fill('90')
  await save(page)
  await expect(page.getByText('明细合计金额 100 不等于交易金额')).toBeVisible()
  await page.getByText('明细合计', { exact: true }).click()
  await expect(amount).toHaveValue('100')
  await save(page)
  await expect(page.locator('.my-list-item', { hasText: '文具耗材' })).toContainText('100.00元')
})

test('an entry is shared by projects, and the next one follows at once', async ({ page, request }) => {
  const person = await newPerson(request)
  await openBooks(page, person)
  for (const projectName of ['春季展会', '店面装修']) await person.ask('/api/project/create', { companyId: person.companyId, projectName })
  await openForm(page)
  await page.getByPlaceholder('请输入金额').fill('100')
  await chooseSubject(page, '支出科目', stationery)
  await page.getByRole('button', { name: '归属项目' }).click()
  await row(page, '春季展会').click()
  await page.getByLabel('增加项目').click()
  await field(page, '归属项目2').click()
  await row(page, '店面装修').click()
  await field(page, '项目金额1').getByRole('textbox').fill('60')
  // 60 + 50 = 110 is more than the amount of 100, so saving stops with the total in the dialog.
  await field(page, '项目金额2').getByRole('textbox').fill('50')
  await page.getByRole('button', { name: '保存并再记' }).click()
  await expect(dialog(page)).toContainText('归属金额合计（110）')
  await dialog(page).getByText('确认').click()
  // The second 自动算 belongs to the second project, which gets what the first leaves: 100 − 60 = 40.
  await page.getByText('自动算').nth(1).click()
  await expect(field(page, '项目金额2').getByRole('textbox')).toHaveValue('40.00')

  await page.getByRole('button', { name: '保存并再记' }).click()
  await expect(page.getByText('创建成功')).toBeVisible()
  await expect(page.getByPlaceholder('请输入金额')).toHaveCount(1)
  await page.getByLabel('返回').click()
  await page.locator('.my-list-item', { hasText: '文具耗材' }).click()
  const sheet = page.locator('.van-action-sheet:visible')
  await expect(sheet).toContainText('春季展会')
  await expect(sheet).toContainText('店面装修')
})

test('who goes back before the entry is stored finds it in the list all the same', async ({ page, request }) => {
  await openBooks(page, await newPerson(request))
  await openForm(page)
  await page.getByPlaceholder('请输入金额').fill('300')
  await chooseSubject(page, '支出科目', stationery)
  // Replaced once the create request arrives. The request then stays pending until the test calls
  // store, which gives it time to leave the form.
  let store = () => {}
  await page.route('**/api/accountBalance/create', (route) => (store = () => void route.continue()))
  await save(page)
  await expect(page.locator('.wait-overlay')).toBeVisible()
  await page.goBack()
  // The one entry listed so far is the income. The new one has to appear after store() without a
  // reload.
  await expect(page.locator('.my-list-item')).toHaveCount(1)
  store()
  await expect(page.locator('.my-list-item', { hasText: '文具耗材' })).toContainText('300.00元')
})

/** The form of a stored expense of 600 yuan, and what can be done with its invoices. */
async function openExpense(page: Page, person: Person) {
  const { ask, companyId } = person
  const accountId = await openBooks(page, person, { pay_invoice_relate: '1' })
  const { balanceId } = await ask<{ balanceId: number }>('/api/accountBalance/create', {
    companyId,
    accountId,
    balanceIncPay: -1,
    isMultiDetail: 0,
    balanceRq: today(),
    balanceJe: 600,
    balanceZy: '下半年房租',
    dmBalanceKmId: 5500001,
  })
  // The form is reached by its address, which needs both ids. Waiting for 不需发票 makes sure that it
  // has loaded before a caller acts.
  await page.goto(`/accountBalance/rjzEdit?type=editor&accountId=${accountId}&balanceId=${balanceId}`)
  const invoices = field(page, '关联发票')
  await expect(invoices).toContainText('不需发票')
  return {
    invoices,
    async act(name: string) {
      await page.getByLabel('修改关联发票').click()
      await page.getByText(name, { exact: true }).click()
    },
    confirm: () => dialog(page).getByText('确认').click(),
  }
}

test('an invoice of the register is linked over the form, which keeps what is typed', async ({ page, request }) => {
  const person = await newPerson(request)
  const { ask, companyId } = person
  const invoicePics = JSON.stringify({ pics: [{ code: '1', name: 'rent.pdf', remark: '' }] })
  const invoice = { companyId, isOutput: 1, invoiceType: 2, invoiceDate: today(), invoiceRate: 0, invoiceRateAmounts: 0, invoicePics }
  // The two invoices have the same amount and differ in remark: a search for 房租 finds the first
  // and passes over 押金.
  for (const remark of ['全年房租', '押金'])
    await ask('/api/invoice/create', { ...invoice, invoiceAmounts: 1200, invoiceTotal: 1200, remark })
  const { invoices, act, confirm } = await openExpense(page, person)
  const summary = page.getByPlaceholder('请输入摘要')
  await summary.fill('还没有保存')

  await act('选取发票关联')
  await page.getByLabel('更多条件').click()
  await page.getByPlaceholder('请输入摘要或关键字').fill('房租')
  await page.getByRole('button', { name: '查询', exact: true }).click()
  await expect(page.getByRole('button', { name: '选取', exact: true })).toHaveCount(1)
  await page.getByRole('button', { name: '选取', exact: true }).click()
  await confirm()
  await expect(page.getByText('选取成功')).toBeVisible()
  // The whole invoice counts against the expense: 600 − 1200 = −600.
  await expect(invoices).toContainText('发票余额: -600.00')

  await act('选取发票关联')
  // On the second visit both invoices are listed, so the earlier search no longer applies. The
  // linked one is marked 已选 and the other can still be taken.
  await expect(page.getByText('已选', { exact: true })).toHaveCount(1)
  await expect(page.getByRole('button', { name: '选取', exact: true })).toHaveCount(1)
  await page.locator('.my-list-item').first().click()
  const picture = page.getByLabel('查看1个附件')
  await picture.click()
  await expect(page.getByLabel('查看附件')).toBeVisible()
  // Each step back closes one layer: the picture, then the details, then the list of invoices,
  // until the form is left.
  await page.goBack()
  await expect(page.getByLabel('查看附件')).toHaveCount(0)
  await expect(picture).toBeVisible()
  await page.goBack()
  await expect(picture).toBeHidden()
  await page.goBack()
  await expect(page.getByText('已选', { exact: true })).toHaveCount(0)

  await act('查看关联发票列表')
  const total = page.locator('.my-total-bar')
  await expect(total).toContainText('1,200.00元')
  await page.locator('.my-list-item', { hasText: '全年房租' }).click()
  await page.getByText('修改', { exact: true }).click()
  await page.getByText('等于发票总金额 1,200.00').click()
  await page.getByPlaceholder('请输入发票总金额').fill('600')
  await confirm()
  // A link can carry part of an invoice, here 600 of 1200. The list then shows the linked part
  // with the full total in brackets.
  await expect(total).toContainText('600.00元')
  await page.locator('.my-list-item', { hasText: '600.00（1,200.00）' }).click()
  await page.getByText('删除', { exact: true }).click()
  await confirm()
  await expect(invoices).toContainText('发票张数: 0')
  await expect(summary).toHaveValue('还没有保存')
})

test('a simple invoice is entered for an entry, and goes when the entry needs none', async ({ page, request }) => {
  const { invoices, act, confirm } = await openExpense(page, await newPerson(request))
  await act('录入并关联简易发票')
  await page.getByRole('button', { name: '今天' }).last().click()
  await page.getByPlaceholder('请输入发票金额').fill('200')
  await confirm()
  await expect(page.getByText('添加成功')).toBeVisible()
  await expect(invoices).toContainText('发票余额: 400.00')
  await act('查看关联发票列表')
  await page.getByText(`1、简易（${today()}）`).click()
  await page.getByText('删除', { exact: true }).click()
  await confirm()
  await act('设置为不需要发票')
  await expect(dialog(page)).toContainText('这将会清空已关联的发票')
  await confirm()
  await expect(page.getByText('设置成功')).toBeVisible()
  await expect(invoices).toContainText('不需发票')
})
