import { expect, test, type Page } from '@playwright/test'
import { newPerson, signIn, type Person } from './people'
import { card, chooseIn, dialog, field, sheet } from './screen'

const today = () => new Intl.DateTimeFormat('sv', { timeZone: 'Asia/Shanghai' }).format(new Date())
const totals = (page: Page) => page.locator('.my-total-bar')
const save = (page: Page) => page.locator('footer').getByRole('button', { name: '保存', exact: true }).click()

async function choose(page: Page, label: string, option: string) {
  await field(page, label).click()
  await page.locator('.van-picker:visible').getByText(option, { exact: true }).click()
  await page.getByRole('button', { name: '确认' }).click()
}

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
  await card(page).click({ position: { x: 60, y: 20 } })
  await sheet(page).getByText('修改', { exact: true }).click()
  const amount = page.getByPlaceholder('请输入发票金额')
  await expect(amount).toHaveValue('100')
  await amount.fill('50')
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
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expect(dialog(page)).toContainText('保存失败')
  await expect(invoice).toContainText('已抵扣')
  await dialog(page).getByRole('button', { name: '确认' }).click()

  await invoice.getByRole('button', { name: '撤销抵扣' }).click()
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expect(invoice).toContainText('未抵扣')
})
