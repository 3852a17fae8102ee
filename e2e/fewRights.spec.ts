/*
 * Runs the app as company members who hold few rights and checks that the screens offer what those
 * rights allow and nothing beyond it. newPerson supplies a person with a company, newMember turns
 * that and a list of numeric rights into a member, and signIn opens the browser as the member.
 * Records go in through the person's own ask calls, so that there is something for the member's
 * screens to show or to withhold. The last test grants a right in the middle of a session.
 */
import { expect, test } from '@playwright/test'
import { newMember, newPerson, signIn } from './people'
import { today } from './screen'

const homes = [
  { who: 'an employee', rights: [8531], offered: ['用款申请', '工作周记'], money: false },
  { who: 'a salesman', rights: [4011, 7011, 1014], offered: ['客户管理', '应收账', '用款申请', '工作周记', '收支'], money: true },
]
// One test is registered for each entry. The title is built from who, so every entry needs a
// different one: Playwright refuses two tests of the same title in a file.
for (const { who, rights, offered, money } of homes) {
  test(`the home screen of ${who} offers what the role allows`, async ({ page, request }) => {
    await signIn(page, await newMember(request, await newPerson(request), rights))
    await page.goto('/dashboard')
    const more = page.locator('main > *', { hasText: '更多业务' })
    // Given a list, toHaveText compares number and order too, so one button too many fails as
    // surely as a missing one.
    await expect(more.getByRole('button')).toHaveText(offered)
    await expect(page.getByText('账户总余额')).toHaveCount(Number(money))
  })
}

test('who may only read the journal finds no way to change it', async ({ page, request }) => {
  const admin = await newPerson(request)
  const { companyId } = admin
  const [{ accountId }] = await admin.ask<{ accountId: number }[]>('/api/account/list-account-ye', { companyId })
  const entry = { balanceIncPay: -1, balanceJe: '12.50', balanceRq: new Date().toISOString().slice(0, 10), dmBalanceKmId: 5500004 }
  await admin.ask('/api/accountBalance/create', { companyId, accountId, ...entry, balanceZy: '签字笔' })

  await signIn(page, await newMember(request, admin, [3012]))
  await page.goto('/accountBalance/index')
  await page.getByText('签字笔').click()
  const sheet = page.locator('.van-action-sheet:visible')
  await expect(sheet).toContainText('12.50')
  // A count of 0 would also hold for a sheet that is still empty. The wait for 12.50 above rules
  // that out.
  await expect(sheet.getByRole('button', { name: /删除|修改|复制/ })).toHaveCount(0)
  await page.getByRole('button', { name: '关闭' }).click()
  await expect(page.getByLabel('新增')).toHaveCount(0)
  await page.getByLabel('更多操作').click()
  await expect(page.locator('.van-popover__action')).toHaveText(['刷新'])
})

test('who works on receivables alone is told so at the journal, and nothing of payables and balances', async ({ page, request }) => {
  const admin = await newPerson(request)
  const debt = { companyId: admin.companyId, ywjyRq: today(), shouldJe: 100 }
  // One record of each sign, so that there is a payable which the member must not get to see.
  for (const shouldIncPay of [1, -1]) await admin.ask('/api/should-inc-pay/create', { ...debt, shouldIncPay })
  await signIn(page, await newMember(request, admin, [4011]))
  await page.goto('/accountBalance/index')
  await expect(page.getByText('您没有使用“日记账”的权限')).toBeVisible()
  await page.goto('/dashboard')
  await page.getByRole('button', { name: '收支' }).click()
  await expect(page.getByRole('tab')).toHaveText(['看应收账'])
  await page.goto('/shouldIncPay/statistics')
  await expect(page.getByText('应收金额(元)')).toBeVisible()
  await expect(page.locator('.partner-totals').getByRole('tab')).toHaveText(['应收'])
})

test('who is given a right while the app is open finds it at home', async ({ page, request }) => {
  const admin = await newPerson(request)
  const { companyId } = admin
  await signIn(page, await newMember(request, admin, [8531]))
  await page.goto('/dashboard')
  await page.getByRole('button', { name: '工作周记' }).click()
  await expect(page).toHaveURL(/workLog/)
  const { roles } = await admin.ask<{ roles: { roleId: number }[] }>('/api/role/get-role-rights', { companyId })
  // The last role in the list is taken to be the one the member holds. Nothing is reloaded and
  // nobody signs in again between this grant and the final check.
  await admin.ask('/api/role/change-role-right-status', { companyId, roleId: roles.at(-1)!.roleId, rightId: 4011, status: 1 })
  await page.goBack()
  await expect(page.getByRole('button', { name: '应收账' })).toBeVisible()
})
