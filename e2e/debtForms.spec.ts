/*
 * Takes receivables and payables through their forms and compares the screen with what the server
 * has stored. Where a test needs settings, partners or records beforehand, configure, partner and
 * book create them through the API before the person signs in. book also hands back a function
 * that asks the server again, so a test can tell what was really saved from what is only typed.
 * Several tests disturb the form on purpose, by holding back a request, changing the record from
 * outside or leaving the page halfway.
 */
import { expect, test, type Page } from '@playwright/test'
import { newPerson, signIn, type Person } from './people'
import { card, dialog, field, save, sheet } from './screen'

/**
 * The Swedish locale writes year-month-day. The fixed zone makes the date independent of the
 * machine: 17:00 UTC on the 9th already gives the 10th.
 */
const day = (date = new Date()) => new Intl.DateTimeFormat('sv', { timeZone: 'Asia/Shanghai' }).format(date)
const subjects = { sales: 5100003, office: 5500004 }

const row = (page: Page, text: string) => page.locator('.tree-row:visible').filter({ hasText: text })
/**
 * The click needs a single match among all open dialogs, so a test with two that share a button
 * name has to narrow them down itself.
 */
const answer = (page: Page, text = '确认') => dialog(page).getByRole('button', { name: text }).click()

/**
 * The path runs from the top of the tree downwards. row sees only visible rows, so each parent has
 * to be opened before its child can be tapped.
 */
async function chooseSubject(page: Page, label: string, ...path: string[]) {
  await field(page, label).click()
  for (const name of path) await row(page, name).click()
}

/** The person's company keeps its receivables and payables as the document says. */
async function configure({ ask, companyId }: Person, changes: object) {
  const configCode = 'ccc_should_inc_pay_jsons'
  const { companyConfig } = await ask<{ companyConfig: { configValue: string } }>('/api/should-inc-pay/get-config', { companyId })
  // The settings are stored together as one JSON string, so they are read, merged and written back
  // whole; writing the changes alone would drop the rest.
  const configValue = JSON.stringify({ ...JSON.parse(companyConfig.configValue), ...changes })
  await ask('/api/company/set-company-config', { companyId, configCode, configName: '', configValue })
}

interface Stored {
  record: { shouldJe: number; shouldYe: number; shouldZy: string; dmPartnerId: number; notdbInvoiceYe: number }
}

/** A stored record, and what the server says of it later. */
async function book({ ask, companyId }: Person, shouldIncPay: 1 | -1, fields: Record<string, string | number> = {}) {
  const { partnerId } = { partnerId: await partner({ ask, companyId }, '顺达物流') }
  // 1 books a receivable and -1 a payable, each with a subject to suit. The caller's fields are
  // spread last and so replace the defaults, such as the amount or the partner.
  const { shouldIncPayId } = await ask<{ shouldIncPayId: number }>('/api/should-inc-pay/create', {
    companyId,
    shouldIncPay,
    ywjyRq: day(),
    shouldRq: day(),
    shouldJe: 1234.5,
    dmPartnerId: partnerId,
    dmBalanceKmId: shouldIncPay === 1 ? subjects.sales : subjects.office,
    ...fields,
  })
  // A function and not a value: each call fetches the record again, so it can be compared before
  // and after a save.
  const stored = async () => (await ask<Stored>('/api/should-inc-pay/get-all-by-id', { companyId, shouldIncPayId, shouldIncPay })).record
  return { shouldIncPayId, stored }
}

async function partner({ ask, companyId }: Pick<Person, 'ask' | 'companyId'>, partnerName: string) {
  const { dmPartnerId } = await ask<{ dmPartnerId: number }>('/api/partner/create', { companyId, partnerName })
  return dmPartnerId
}

test('a payable in a few taps', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await page.goto('/shouldIncPay/pay/add')
  await expect(page.getByPlaceholder('请输入金额')).toBeFocused()
  // Typed without a click, which works only because the form puts the focus on the amount by
  // itself.
  await page.keyboard.type('100')
  await page.getByRole('button', { name: '今天', exact: true }).click()
  await page.getByRole('button', { name: '月末', exact: true }).click()
  await chooseSubject(page, '应付科目', '行政支出', '文具耗材')
  await save(page)
  // On this quick form a missing partner raises only a question, and saying yes stores the
  // payable.
  await expect(dialog(page)).toContainText('当前对方单位为空，是否继续？')
  await answer(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(card(page, '应付金额：100.00元')).toBeVisible()
  await expect(page.locator('.my-total-bar')).toContainText('100.00元')
})

test('the next receivable follows at once: what is often the same stays', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await page.goto('/shouldIncPay/inc/add')
  // Three decimals are one too many; the form refuses and keeps its other entries, so only the
  // amount is corrected.
  await page.getByPlaceholder('请输入金额').fill('12.345')
  await page.getByRole('button', { name: '今天', exact: true }).click()
  await page.getByRole('button', { name: '下月末', exact: true }).click()
  await chooseSubject(page, '应收科目', '经营收入', '销售收入')
  const next = page.getByRole('button', { name: '保存并再记' })
  await next.click()
  await expect(page.getByText('请输入不超过2个小数位的金额。')).toBeVisible()
  await page.getByPlaceholder('请输入金额').fill('12.34')
  await next.click()
  await answer(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(page.getByPlaceholder('请输入金额')).toHaveValue('')
  await expect(field(page, '应收科目').getByRole('textbox')).not.toHaveValue('')
  // The subject has stayed but the dates have not, so saving straight away is stopped at the
  // business date.
  await next.click()
  await expect(page.getByText('业务日期不能为空')).toBeVisible()
})

test('a payable with a project; what the company wants to know is asked for', async ({ page, request }) => {
  const person = await newPerson(request)
  // Both settings matter below: the form offers a project, and an empty summary raises a question
  // before saving.
  await configure(person, { valid_pay_dmProjectId: 1, isnotnull_pay_shouldzy: '2' })
  await person.ask('/api/project/create', { companyId: person.companyId, projectName: '店面装修' })
  await partner(person, '顺达物流')
  await signIn(page, person)
  await page.goto('/shouldIncPay/pay/edit?type=create')
  await page.getByPlaceholder('请输入金额').fill('860')
  await expect(page.getByText('应付余额: 0.00 → 860.00元')).toBeVisible()
  await expect(field(page, '业务日期').getByRole('textbox')).toHaveValue(day())
  await save(page)
  // On the full form a missing partner stops the save, unlike on the quick form, where it could be
  // confirmed.
  await expect(page.getByText('请选择对方单位')).toBeVisible()
  await field(page, '对方单位').click()
  await row(page, '顺达物流').click()
  await chooseSubject(page, '应付科目', '行政支出', '文具耗材')
  await page.getByRole('button', { name: '归属项目' }).click()
  await row(page, '店面装修').click()
  await save(page)
  await expect(dialog(page)).toContainText('摘要为空，确定保存？')
  await answer(page)
  await expect(page.getByText('保存成功')).toBeVisible()
})

test('who goes back before a receivable is stored finds it in the list all the same', async ({ page, request }) => {
  const person = await newPerson(request)
  await book(person, 1)
  await signIn(page, person)
  await page.goto('/shouldIncPay/inc/index')
  await card(page).click()
  await sheet(page).getByText('修改', { exact: true }).click()
  await page.getByPlaceholder('请输入金额').fill('900')
  let store = () => {}
  // The handler does not answer the request but puts the means to do so into store. The update
  // therefore hangs until store is called, which gives time to leave the form.
  await page.route('**/api/should-inc-pay/update', (route) => (store = () => void route.continue()))
  await save(page)
  await expect(page.locator('.wait-overlay')).toBeVisible()
  await page.goBack()
  // The list still shows the old amount, since the update has not reached the server. Once it is
  // let through, the row has to change without a reload.
  await expect(card(page, '应收金额：1,234.50元')).toBeVisible()
  store()
  await expect(card(page, '应收金额：900.00元')).toBeVisible()
})

test('a receivable gets another customer, and so does its receipt if that is wanted', async ({ page, request }) => {
  const person = await newPerson(request)
  const { ask, companyId } = person
  const { shouldIncPayId, stored } = await book(person, 1)
  const { dmPartnerId } = await stored()
  const school = await partner(person, '实验小学')
  const [{ accountId }] = await ask<{ accountId: number }[]>('/app/dm/getAccountsByCompanyId', { companyId })
  const received = { companyId, shouldIncPayId, accountId, balanceRq: day(), balanceJe: 200 }
  await ask('/api/should-inc-pay/cancel-balance-create', received)
  // Reads the partner of the first entry in the account book, which is the receipt booked above.
  const payer = async () => {
    const { data } = await ask<{ data: { dmPartnerId: number }[] }>('/api/accountBalance/query', { companyId })
    return data[0].dmPartnerId
  }
  await signIn(page, person)
  await page.goto('/shouldIncPay/inc/index')
  await card(page).click()
  await sheet(page).getByText('修改', { exact: true }).click()
  await field(page, '对方单位').click()
  await row(page, '实验小学').click()
  await save(page)
  const receipt = dialog(page).getByRole('checkbox', { name: `（${day()}）：200.00元` })
  await expect(receipt).toBeChecked()
  // Cancelling must store nothing, not even the new partner. The next save asks again, with the
  // receipt ticked as before.
  await answer(page, '取消')
  expect((await stored()).dmPartnerId).toBe(dmPartnerId)
  await save(page)
  await expect(receipt).toBeChecked()
  await answer(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  // With the tick left in place, the record and its receipt both move to the new partner.
  expect([(await stored()).dmPartnerId, await payer()]).toEqual([school, school])
})

test('what is let off is stored at once, and what was typed meanwhile stays', async ({ page, request }) => {
  const person = await newPerson(request)
  await configure(person, { valid_inc_subend: 1 })
  const { shouldIncPayId, stored } = await book(person, 1, { shouldZy: '九月货款' })
  await signIn(page, person)
  await page.goto('/shouldIncPay/inc/index')
  await card(page).click()
  await sheet(page).getByText('修改', { exact: true }).click()
  const summary = page.getByPlaceholder('请输入摘要')
  await summary.fill('九月和十月货款')

  // The let-off is saved by a request of its own: 1234.50 less 10 leaves 1224.50. The summary
  // typed before is not part of it and must survive.
  await page.getByRole('button', { name: '抹零扣费' }).click()
  await expect(dialog(page)).toContainText('应收金额: 1,234.50')
  await field(page, '抹掉零头').getByRole('textbox').fill('10')
  await answer(page)
  await expect(page.getByText('修改成功')).toBeVisible()
  await expect(field(page, '抹零扣费').getByRole('textbox')).toHaveValue(/^10\.00/)
  await expect(page.getByText('1,224.50')).toBeVisible()
  await expect(summary).toHaveValue('九月和十月货款')

  await page.getByLabel('修改抹零扣费').click()
  // One cent more than the amount, so the remainder would be -0.01 and the form has to ask.
  await field(page, '抹掉零头').getByRole('textbox').fill('1234.51')
  await answer(page)
  const question = dialog(page).filter({ hasText: '抹零扣费后余：小于0，是否继续保存？' })
  await question.getByRole('button', { name: '取消' }).click()
  // Both dialogs have a 取消 button. The question has to be gone before answer looks for the other,
  // or two buttons would match.
  await expect(question).toHaveCount(0)
  await answer(page, '取消')

  // Raises the let-off to 20 behind the form's back, while the form still reckons with 10.
  const letOff = { companyId: person.companyId, shouldIncPayId, mdlt: 20, ksxf: '', qtfy: '', qtsm: '' }
  await person.ask('/api/should-inc-pay/update-sub-end', letOff)
  const amount = page.getByPlaceholder('请输入金额')
  // By the form's own count 9 less 10 is below zero, hence the first question. Saying yes sends
  // the save, and the answer brings the current balance: 1234.50 less 20 is 1214.50.
  await amount.fill('9')
  await save(page)
  await expect(dialog(page)).toContainText('修改后余：小于0，是否继续保存？')
  await answer(page)
  await expect(dialog(page)).toContainText('余额刚刚有变动，现为1214.50')
  await answer(page)
  await amount.fill('1234.50')
  await save(page)
  await expect(card(page, '应收余额：1,214.50元')).toBeVisible()
  // The full amount goes through with the newer let-off intact, and the summary typed at the start
  // is finally stored.
  expect(await stored()).toMatchObject({ shouldZy: '九月和十月货款', shouldYe: 1214.5 })
})

test('an invoice is entered for a payable; what is typed outlasts a visit to its invoices', async ({ page, request }) => {
  const person = await newPerson(request)
  await configure(person, { pay_invoice_relate: '1' })
  const { shouldIncPayId, stored } = await book(person, -1)
  await signIn(page, person)
  await page.goto(`/shouldIncPay/pay/edit?type=editor&companyId=${person.companyId}&shouldIncPayId=${shouldIncPayId}`)
  // The menu closes after each choice, so it is opened anew for every entry.
  const act = async (name: string) => {
    await page.getByLabel('修改关联发票').click()
    await page.getByText(name, { exact: true }).click()
  }
  await page.getByPlaceholder('请输入金额').fill('1300')
  await act('录入并关联简易发票')
  await dialog(page).getByRole('button', { name: '今天', exact: true }).click()
  await answer(page)
  await expect(page.getByText('发票金额不能为空')).toBeVisible()
  await page.getByPlaceholder('请输入发票金额').fill('50')
  await answer(page)
  await expect(page.getByText('添加成功')).toBeVisible()
  await expect(page.getByText('发票张数: 1')).toBeVisible()

  await page.getByRole('button', { name: '账期' }).click()
  await page.locator('.van-popup:visible').getByText('确认').click()
  await act('选取发票关联')
  await expect(page.getByText('选取发票进行关联')).toBeVisible()
  // The amount has not been saved yet, so it has to outlast the trip to the invoice list and back.
  await page.getByLabel('返回').click()
  await expect(page.getByPlaceholder('请输入金额')).toHaveValue('1300')
  // The period is a month, the first seven characters of the day.
  await expect(field(page, '账期').getByRole('textbox')).toHaveValue(day().slice(0, 7))
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  // 1300 less the invoice of 50 leaves 1250 without an invoice.
  expect(await stored()).toMatchObject({ shouldJe: 1300, notdbInvoiceYe: 1250 })
})

test('merged records: one is changed, one is moved out', async ({ page, request }) => {
  const person = await newPerson(request)
  const { ask, companyId } = person
  const dmPartnerId = await partner(person, '晨曦纸业')
  // The two records are booked one after the other and share a partner, given here in place of the
  // default.
  const parts = [await book(person, -1, { dmPartnerId, shouldJe: 100 }), await book(person, -1, { dmPartnerId, shouldJe: 60 })]
  // The merge yields a record with an id of its own, whose amount is the sum of its parts: 100 +
  // 60 = 160.
  const { shouldIncPayId } = await ask<{ shouldIncPayId: number }>('/api/should-inc-pay/merge', {
    companyId,
    shouldIncPay: -1,
    shouldIncPayIds: parts.map(({ shouldIncPayId }) => shouldIncPayId).join(),
  })
  await signIn(page, person)
  const form = `/shouldIncPay/pay/edit?type=editor&companyId=${companyId}&shouldIncPayId=${shouldIncPayId}`
  await page.goto(form)
  await expect(field(page, '应付金额').getByRole('textbox')).toHaveValue(/160\.00/)
  await card(page).filter({ hasText: '100.00' }).click()
  await sheet(page).getByText('修改', { exact: true }).click()
  await expect(page.getByRole('heading', { name: '修改应付账明细' })).toBeVisible()
  // While a part is edited, the nameplate shows the total of the merged record and not the part's
  // own 100.00.
  await expect(page.locator('.my-nameplate')).toContainText('160.00')
  await page.getByPlaceholder('请输入金额').fill('110')
  await save(page)
  // The total follows the part: 110 + 60 = 170.
  await expect(field(page, '应付金额').getByRole('textbox')).toHaveValue(/170\.00/)

  const moveOut = async (sum: string) => {
    // The sum is matched as part of the row's text, so it must not also end a larger one: 60.00
    // would fit 160.00 too, but not 110.00.
    await card(page).filter({ hasText: sum }).click()
    await sheet(page).getByText('移出', { exact: true }).click()
    await answer(page)
    await expect(page.getByText('移出成功')).toBeVisible()
  }
  await moveOut('60.00')
  await expect(field(page, '应付金额').getByRole('textbox')).toHaveValue(/110\.00/)
  await moveOut('110.00')
  // When the last part has been moved out, nothing is left to edit and the form has to close.
  await expect(page.getByRole('heading', { name: '修改应付账' })).toHaveCount(0)
})
