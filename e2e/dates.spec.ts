/*
 * Stops at a fixed day in February 2052 and checks the range that the date field shows, once after
 * the shortcut for the month and once after choosing both ends on the wheels.
 */
import { expect, test } from '@playwright/test'

test('this month, from its first day to its last', async ({ page }) => {
  await page.clock.install({ time: new Date('2052-02-10T09:00:00+08:00') })
  await page.goto('/demo/myDatePicker')
  const row = page.locator('.van-field', { hasText: '日期' })
  await expect(row).toContainText(/2052-02-05.~.2052-02-11/)
  await page.getByRole('button', { name: '本月' }).tap()
  // 2052 is a leap year, so the month has to end on the 29th.
  await expect(row).toContainText(/2052-02-01.~.2052-02-29/)
})

test('the wheels give the date they stand on', async ({ page }) => {
  await page.clock.install({ time: new Date('2052-02-10T09:00:00+08:00') })
  await page.goto('/demo/myDatePicker')
  const row = page.locator('.van-field', { hasText: '日期' })
  await row.tap()
  const start = page.getByRole('tabpanel', { name: '开始日期' })
  // Without exact, 3日 would also match 13日 and 23日.
  await start.getByText('3日', { exact: true }).tap()
  await page.getByRole('tab', { name: '结束日期' }).tap()
  await page.getByRole('tabpanel', { name: '结束日期' }).getByText('12日', { exact: true }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(row).toContainText(/2052-02-03.~.2052-02-12/)
})
