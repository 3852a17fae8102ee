/*
 * Follows departments from their monthly figures to being given to a member. Everything is booked
 * on the first department, so its sums can be told apart from the second one's. The later steps
 * depend on which condition is in force, because refreshing, resetting and assigning each change
 * what is listed.
 */
import { expect, test } from '@playwright/test'
import { newMember, newPerson, signIn } from './people'
import { card, chooseIn, confirm, dialog, field, sheet, today } from './screen'

test('departments show what they took in and paid out this month, and are given to a member', async ({ page, request }) => {
  const admin = await newPerson(request)
  const { companyId, ask } = admin
  const [{ accountId }] = await ask<{ accountId: number }[]>('/app/dm/getAccountsByCompanyId', { companyId })
  const made: number[] = []
  for (const deptName of ['门店', '仓库'])
    made.push((await ask<{ dmDeptId: number }>('/api/dept/create', { companyId, deptName, isFromCrm: 1 })).dmDeptId)
  // The date defaults to today, which puts an entry in the current month, and the sign of the
  // direction picks the subject.
  const book = (balanceIncPay: number, balanceJe: number, balanceRq = today()) =>
    ask('/api/accountBalance/create', {
      companyId,
      accountId,
      dmDeptId: made[0],
      balanceIncPay,
      balanceJe,
      balanceRq,
      dmBalanceKmId: balanceIncPay > 0 ? 5100003 : 5500004,
      balanceZy: '流水',
    })
  await book(1, 1000)
  await book(-1, 250.5)
  // Lies outside the current month on purpose: it shows only when the period is lifted, as 1000 +
  // 70 = 1070.
  await book(1, 70, '2020-03-01')
  await newMember(request, admin, [8032], { userName: '李小红' })

  await signIn(page, admin)
  await page.goto('/dashboard')
  await page.getByRole('button', { name: '部门管理' }).click()
  await expect(card(page, '门店')).toContainText(/收入金额：1,000.00元.*支出金额：250.50元.*收支差：749.50元/)
  await card(page, '门店').getByText('收支差').click()
  await expect(sheet(page)).toContainText(/部门名称门店.*收支差749.50元/)
  await expect(sheet(page)).not.toContainText('没有读到')
  await page.getByRole('button', { name: '关闭' }).click()
  await page.getByLabel('查询').click()
  await sheet(page).getByRole('button', { name: '重置' }).click()
  await expect(card(page, '门店')).toContainText('收入金额：1,070.00元')
  await expect(sheet(page)).toHaveCount(0)
  await chooseIn(page, '更多操作', '刷新')
  // Refreshing restores the month that the reset had lifted, so the old 70 drops out again.
  await expect(card(page, '门店')).toContainText('收入金额：1,000.00元')

  await chooseIn(page, '更多操作', '分配管辖')
  const askFor = async (name: string) => {
    await page.getByLabel('查询').click()
    await sheet(page).getByPlaceholder('请输入要查询部门的名称关键字').fill(name)
    await sheet(page).getByRole('button', { name: '查询' }).click()
    await expect(card(page)).toHaveCount(1)
  }
  await askFor('门店')
  await chooseIn(page, '更多操作', '刷新')
  // Refreshing also clears the name asked for, which makes both departments available to tick.
  await expect(card(page)).toHaveCount(2)
  await card(page, '门店').click()
  await card(page, '仓库').click()
  await page.getByRole('button', { name: '确定分配' }).click()
  await confirm(page)
  await expect(dialog(page)).toContainText('没有指定分配给哪个用户。')
  // The refusal leaves the form open, so the user can still be chosen and confirmed.
  await field(page, '选择用户').click()
  await page.getByRole('option', { name: '李小红' }).click()
  await confirm(page)
  await expect(page.getByText('分配成功！')).toBeVisible()
  await expect(card(page, '管辖人：李小红')).toHaveCount(2)

  await askFor('仓库')
  await card(page, '仓库').click()
  await page.getByRole('button', { name: '确定分配' }).click()
  await field(page, '选择用户').click()
  await page.getByRole('option', { name: '李小红' }).click()
  await confirm(page)
  // A successful assignment lifts the search for 仓库 by itself.
  await expect(card(page)).toHaveCount(2)
  await card(page, '仓库').click()
  await page.getByRole('button', { name: '确定分配' }).click()
  // The member chosen last time must not linger, or the next departments could be given to the
  // wrong person unnoticed.
  await expect(field(page, '选择用户').locator('input')).toHaveValue('')
})
