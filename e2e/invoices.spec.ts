/*
 * Enters invoices by hand and from a photographed code, marks their tax as paid or deducted, and
 * undoes a deduction. register puts ready invoices into the books at the server, and openRegister
 * signs in and opens the list, so it has to come after them. The photograph is made in memory by
 * qrCode, which needs neither a camera nor a file. Amounts are checked both on the cards and in
 * the bar of totals.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { expect, test, type Page } from '@playwright/test'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import { newPerson, signIn, type Person } from './people'
import { card, choose, chooseIn, confirm, dialog, save, sheet, today } from './screen'

const totals = (page: Page) => page.locator('.my-total-bar')

/**
 * Books an input invoice of 200 at 13 %: 26 tax, 226 in total. The figures are fixed and not
 * worked out, so a test that overrides one of them has to see to the others.
 */
const register = ({ ask, companyId }: Person, invoice: object) =>
  ask('/api/invoice/create', {
    companyId,
    isOutput: 0,
    invoiceType: 1,
    invoiceDate: today(),
    invoiceRate: 0.13,
    invoiceAmounts: 200,
    invoiceRateAmounts: 26,
    invoiceTotal: 226,
    ...invoice,
  })

/** A picture with this code. */
async function qrCode(text: string) {
  // The writer's WebAssembly is read from the installed package, so nothing is downloaded. An ES
  // module has no require of its own, hence createRequire. The module must be prepared before the
  // first code is written.
  const wasm = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm')
  prepareZXingModule({ overrides: { wasmBinary: readFileSync(wasm) as unknown as ArrayBuffer } })
  const { image } = await writeBarcode(text, { format: 'QRCode', scale: 4 })
  return Buffer.from(await image!.arrayBuffer())
}

async function openRegister(page: Page, person: Person) {
  await signIn(page, person)
  await page.goto('/invoice/index')
}

test('an invoice is entered: its total and its tax follow from amount and rate', async ({ page, request }) => {
  await openRegister(page, await newPerson(request))
  await expect(page.getByText('暂无数据')).toBeVisible()
  await page.getByLabel('新增').click()
  await page.getByText('销项', { exact: true }).click()
  await choose(page, '发票类型', '增值税专用发票')
  await page.getByLabel('今天', { exact: true }).click()
  await page.getByPlaceholder('请输入发票税率').fill('0.06')
  // The rate chosen here replaces the 0.06 typed before: 100 then gives 13.00 tax and 113.00 in
  // total, not 6.00 and 106.00.
  await page.getByText('13%', { exact: true }).click()
  await page.getByPlaceholder('请输入发票金额').fill('100')
  await expect(page.getByPlaceholder('请输入发票含税总金额')).toHaveValue('113.00')
  await expect(page.getByPlaceholder('请输入发票税额')).toHaveValue('13.00')
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(card(page)).toContainText(/1、\s*销项发票.*专票.*未缴纳.*一键缴纳.*113\.00/)
  await expect(totals(page)).toContainText('未缴纳金额：100.00元')

  // Changed by its sheet: the tax is paid by then, and stays so.
  await page.getByRole('button', { name: '一键缴纳' }).click()
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expect(card(page)).toContainText('已缴纳')
  await expect(totals(page)).toContainText('未缴纳金额：100.00元')
  // A spot near the top left corner, since the card has buttons of its own and a click in the
  // middle might hit one.
  await card(page).click({ position: { x: 60, y: 20 } })
  await sheet(page).getByText('修改', { exact: true }).click()
  const amount = page.getByPlaceholder('请输入发票金额')
  await expect(amount).toHaveValue('100')
  await amount.fill('50')
  // 50 and 13 % of it, 6.50. The total follows a changed amount as it does a new one.
  await expect(page.getByPlaceholder('请输入发票含税总金额')).toHaveValue('56.50')
  await save(page)
  await expect(card(page)).toContainText(/已缴纳.*56\.50/)
  await expect(totals(page)).toContainText('未缴纳金额：0.00元')
})

test('an input invoice is deducted in a month, and that is undone', async ({ page, request }) => {
  const person = await newPerson(request)
  await register(person, {})
  await register(person, { invoiceType: 2 })
  await openRegister(page, person)
  await expect(card(page, '发票类型：普票')).toContainText('进项非专票无法抵扣')
  // Two invoices of 200 are there, but the ordinary one can't be deducted and is not counted.
  await expect(totals(page)).toContainText('未抵扣金额：200.00元')
  const invoice = card(page, '发票类型：专票')

  await invoice.getByRole('button', { name: '一键抵扣' }).click()
  await expect(page.getByText('选择抵扣月')).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(invoice).toContainText('已抵扣')
  await chooseIn(page, '更多操作', '刷新')
  await expect(totals(page)).toContainText('未抵扣金额：0.00元')

  await invoice.getByRole('button', { name: '撤销抵扣' }).click()
  await expect(dialog(page)).toContainText('确定要撤销抵扣吗')
  // Whoever has changed it meanwhile: what the server refuses hasn't been done.
  await page.route('**/api/invoice/update', (route) => route.abort(), { times: 1 })
  // This request is the one cut off, so the invoice must still count as deducted. The next tap on
  // 确认 just closes the message, and the undoing has to be started afresh.
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expect(dialog(page)).toContainText('保存失败')
  await expect(invoice).toContainText('已抵扣')
  await dialog(page).getByRole('button', { name: '确认' }).click()

  await invoice.getByRole('button', { name: '撤销抵扣' }).click()
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expect(invoice).toContainText('未抵扣')
})

test('a photographed invoice is in the books in six taps', async ({ page, request }) => {
  await openRegister(page, await newPerson(request))
  const day = today()
  // The code carries the day without dashes, while the card is expected to show it with them.
  const code = `01,10,033002100611,12345678,94.34,${day.replaceAll('-', '')},12345678901234567890,A1B2,`

  // The six taps are 新增, 添加附件, 从文件中获取, 6%, saving and the confirmation. A further required field
  // would break the count.
  await page.getByLabel('新增').click()
  await page.getByLabel('添加附件').click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('从文件中获取').click()
  await (await chooser).setFiles({ name: '发票.png', mimeType: 'image/png', buffer: await qrCode(code) })
  await expect(page.getByPlaceholder('请输入发票号码')).toHaveValue('12345678')
  await page.getByText('6%', { exact: true }).click()
  await save(page)
  await expect(dialog(page)).toContainText('没有选择是否销项，将保存为进项')
  await confirm(page)

  // The code gives 94.34, and 6 % of that is 5.66 when rounded, which makes 100.00.
  await expect(card(page)).toContainText(new RegExp(`普票.*${day}.*100\\.00`))
  await card(page).click({ position: { x: 60, y: 20 } })
  // The picture that was read is also kept, as the invoice's attachment.
  await expect(sheet(page).getByLabel('查看1个附件')).toBeVisible()
})
