/*
 * Merges three receivables by requests, opens the merged one in the browser and pays it in two
 * parts, taking a full-page screenshot at each stage.
 */
import { expect, test } from '@playwright/test'
import { newPerson, signIn } from './people'
import { card, confirm, dialog, field, save, today } from './screen'

test('tmp: a merged receivable is paid in parts', async ({ page, request }) => {
  const person = await newPerson(request)
  const { ask, companyId } = person
  const ids: number[] = []
  // The amounts add up to 200. "as const" keeps each pair a tuple, so the name stays a string and
  // the amount a number.
  for (const [projectName, shouldJe] of [['春季展会', 100], ['店面装修', 60], ['仓库搬迁', 40]] as const) {
    const { dmProjectId } = await ask<{ dmProjectId: number }>('/api/project/create', { companyId, projectName })
    const { shouldIncPayId } = await ask<{ shouldIncPayId: number }>('/api/should-inc-pay/create', {
      companyId, shouldIncPay: 1, shouldJe, ywjyRq: today(), shouldRq: today(), dmBalanceKmId: 5100003, dmProjectId })
    ids.push(shouldIncPayId)
  }
  // join() makes one comma-separated string of the ids, and the id that comes back is the merged
  // record's.
  const { shouldIncPayId } = await ask<{ shouldIncPayId: number }>('/api/should-inc-pay/merge', { companyId, shouldIncPay: 1, shouldIncPayIds: ids.join() })
  await signIn(page, person)
  await page.goto(`/shouldIncPay/inc/cancel?companyId=${companyId}&shouldIncPayId=${shouldIncPayId}`)
  const amount = page.getByPlaceholder('请输入金额').first()
  // Fills in one payment, takes the picture just before saving, then confirms the dialog about the
  // journal entry. The picker is accepted with whatever it preselects.
  const pay = async (sum: string, shot: string) => {
    await amount.fill(sum)
    await field(page, '收款日期').getByText('今天').click()
    await field(page, '收款账户').click()
    await page.locator('.tree-row:visible', { hasText: '现金' }).first().click()
    await page.getByRole('button', { name: '设金额' }).click()
    await page.locator('.van-picker:visible').getByText('确认').click()
    await page.waitForTimeout(500)
    await page.screenshot({ path: `/tmp/w8-${shot}.png`, fullPage: true })
    await save(page)
    await expect(dialog(page)).toContainText('已自动同步生成对应的日记账记录。')
    await confirm(page)
  }
  await pay('70', 'first')
  await page.waitForTimeout(800)
  await page.locator('.form-card').getByText('展开').click()
  await page.waitForTimeout(500)
  // After 70 and 80, 150 of the 200 are paid, so the last picture is taken with 50 still open.
  await pay('80', 'second')
  await page.waitForTimeout(800)
  await page.locator('.form-card').getByText('展开').click()
  await page.waitForTimeout(800)
  await page.screenshot({ path: `/tmp/w8-third.png`, fullPage: true })
  expect(card).toBeTruthy()
})
