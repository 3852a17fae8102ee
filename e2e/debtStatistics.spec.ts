/*
 * Checks that the statistics of debts and settlements agree with the lists they are drawn from,
 * and that a tap on a partner leads to the matching records. The first two tests share one set of
 * debts, made through the API, and mostly compare a figure on one screen with the same figure on
 * another. The last one makes a single debt dated in the year before and looks for it from three
 * places.
 */
import { expect, test, type Page } from '@playwright/test'
import { newPerson, signIn, type Person } from './people'
import { card, chooseIn, dialog, sheet, tab, today, total } from './screen'

/** Two receivables of the school, one of them in dollars and partly settled, and one of nobody; a payable of the school. */
async function someDebts({ companyId, ask }: Person) {
  const { dmPartnerId } = await ask<{ dmPartnerId: number }>('/api/partner/create', { companyId, partnerName: '实验小学' })
  const dollars = { companyId, moneyJldw: '美元', lastMoneyRate: '7.1234' }
  const { dmMoneyRateId } = await ask<{ dmMoneyRateId: number }>('/api/money-rate/create', dollars)
  const owe = async (fields: Record<string, string | number>) => {
    const days = { ywjyRq: today(), shouldRq: today() }
    // The given fields are spread last so that they win over the defaults. That is how a debt gets
    // partner 0, which means nobody, or becomes a payable.
    const debt = { companyId, shouldIncPay: 1, dmBalanceKmId: 5100003, dmPartnerId, ...days, ...fields }
    return (await ask<{ shouldIncPayId: number }>('/api/should-inc-pay/create', debt)).shouldIncPayId
  }
  await owe({ shouldJe: 120.5, shouldZy: '课桌椅' })
  // In yuan this is 33.33 × 7.1234, about 237.42. No test states the converted sum; they compare
  // what two screens show, so the rounding isn't fixed here.
  const shouldIncPayId = await owe({ shouldJe: 33.33, dmMoneyRateId, shouldZy: '外教教材' })
  await owe({ shouldJe: 8, dmPartnerId: 0, shouldZy: '零售' })
  await owe({ shouldJe: 40, shouldIncPay: -1, dmBalanceKmId: 5500004, shouldZy: '场地费' })

  // The settlement below has to send the record's checkcode, so the record is read back first.
  const { record } = await ask<{ record: { checkcode: string } }>('/api/should-inc-pay/get-all-by-id', {
    companyId,
    shouldIncPayId,
    shouldIncPay: 1,
  })
  await ask('/api/should-inc-pay/cancel-other-create', {
    companyId,
    shouldIncPayId,
    shouldIncPay: 1,
    shouldIncPayIdCheckCode: record.checkcode,
    ywType: 'OTHER',
    ywTitle: '以货抵账',
    cancelJe: 10,
    dmMoneyRateId,
    cancelRq: today(),
    cancelBz: '',
  })
}

/**
 * Drops the unit, because the statistics show the bare number. innerText reads once without
 * retrying for a value, so the list must have settled before this is called.
 */
const numberOf = async (page: Page, name: string) => (await total(page, name).innerText()).replace('元', '')
const partner = (page: Page, name: string) => page.locator('.tree-row:visible', { hasText: name })

test('the sums by partner are those of the list, and lead to the records behind them', async ({ page, request }) => {
  const person = await newPerson(request)
  await someDebts(person)
  await signIn(page, person)
  await page.goto('/shouldIncPay/inc/index')
  await expect(card(page)).toHaveCount(3)
  await page.getByLabel('全部合计').click()
  const [owed, left] = [await numberOf(page, '应收金额'), await numberOf(page, '应收余额')]

  await chooseIn(page, '更多操作', '查询统计')
  await expect(total(page, '应收金额(元)')).toHaveText(owed)
  await expect(total(page, '应收余额')).toHaveText(left)
  await expect(partner(page, '无对方单位')).toContainText('8.00')
  const ofSchool = await partner(page, '实验小学').locator('.value').innerText()

  await partner(page, '实验小学').click()
  await expect(card(page)).toHaveCount(2)
  await expect(page.getByLabel('不再限于对方单位：实验小学')).toBeVisible()
  // Waits until the total is there with its unit, since the comparison after it reads the text
  // once and doesn't retry.
  await expect(total(page, '应收').first()).toHaveText(/元$/)
  expect(await page.locator('.my-total-bar:visible dd').first().innerText()).toBe(`${ofSchool}元`)

  await card(page, '120.50元').getByText('查看').click()
  await expect(page.getByText('应收账核销')).toBeVisible()
  await expect(page.getByText('120.50').first()).toBeVisible()
  await expect(page.getByText('录入收款信息')).toBeHidden()
  await page.goBack()
  // Coming back from a record keeps the restriction to the school; without it there would be
  // three.
  await expect(card(page)).toHaveCount(2)

  await tab(page, '应收应付统计').click()
  await partner(page, '无对方单位').click()
  await expect(card(page)).toHaveCount(1)
  await expect(card(page)).toContainText('8.00元')
})

test('what was settled is summed by partner and listed with what settled it', async ({ page, request }) => {
  const person = await newPerson(request)
  await someDebts(person)
  await signIn(page, person)
  await page.goto('/shouldIncPay/statistics')
  await tab(page, '核销明细').click()
  // Opened without coming from a partner, the details stay empty until they are asked for.
  await expect(page.getByText('暂无数据')).toBeVisible()
  await page.getByText('按当前条件查询').click()
  await expect(card(page)).toHaveCount(1)

  await tab(page, '核销统计').click()
  const sum = await partner(page, '实验小学').locator('.value').innerText()
  // The one settlement was made by other means, so the journal has no share in the sum.
  await expect(total(page, '其中：日记账核销')).toHaveText('0.00')
  await partner(page, '实验小学').click()
  await expect(card(page)).toContainText('核销方式：其他(以货抵账)')
  await expect(total(page, '核销金额小计（元）')).toHaveText(sum)

  await page.getByLabel('查询', { exact: true }).click()
  await sheet(page).locator('.condition', { hasText: '收支方向' }).locator('.van-field').click()
  await page.locator('.van-picker-column__item:visible', { hasText: '应付' }).click()
  await page.locator('.van-picker__confirm:visible').click()
  await sheet(page).getByRole('button', { name: '查询', exact: true }).click()
  // The school's payable of 40 was never settled, so this side has nothing to list, and that isn't
  // reported as an error.
  await expect(page.getByText('暂无数据')).toBeVisible()
  await expect(dialog(page)).toBeHidden()
})

test('early in a year the debts of the year before are a tap away', async ({ page, request }) => {
  const person = await newPerson(request)
  const lastYear = `${Number(today().slice(0, 4)) - 1}-01-01`
  const debt = { companyId: person.companyId, shouldIncPay: 1, dmBalanceKmId: 5100003, shouldJe: 60, shouldZy: '书架' }
  // Only ywjyRq lies in the year before, while shouldRq is today. The debt is missing at first all
  // the same, so the period goes by ywjyRq.
  await person.ask('/api/should-inc-pay/create', { ...debt, ywjyRq: lastYear, shouldRq: today() })
  await signIn(page, person)
  await page.goto('/shouldIncPay/statistics')
  await expect(page.getByText('暂无数据')).toBeVisible()
  await page.getByText(`从${lastYear}查起`).click()
  await expect(partner(page, '无对方单位')).toContainText('60.00')
  await tab(page, '应收应付明细').click()
  await page.getByText('按当前条件查询').click()
  // The earlier start chosen for the statistics doesn't carry over to the details and has to be
  // chosen again.
  await page.getByText(`从${lastYear}查起`).click()
  await expect(card(page)).toContainText('60.00元')

  await page.goto(`/shouldIncPay/partnerDetail?companyId=${person.companyId}`)
  await expect(page.getByText('暂无数据')).toBeVisible()
  await page.getByRole('button', { name: '上年' }).click()
  await expect(card(page)).toContainText('60.00元')
})
