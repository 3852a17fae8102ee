/*
 * Tests the upkeep of a company's partners, projects, departments and employees. The first three
 * share one course, written once and run with the words of each. The employee tests prepare their
 * records over the API and then bind and unbind accounts in the browser, once with success and
 * once with a refusal by the server.
 */
import { expect, test } from '@playwright/test'
import { newMember, newPerson, signIn } from './people'
import { card, confirm, save, sheet } from './screen'

for (const [kind, path, label, empty] of [
  ['a partner', 'dmpartner', '对方单位名称', '对方单位名称不能为空'],
  ['a project', 'dmproject', '项目名称', '项目名称不能为空'],
  ['a department', 'dmDept', '部门名称', '部门名称名称不能为空'],
]) {
  test(`${kind} is entered, stopped and removed`, async ({ page, request }) => {
    await signIn(page, await newPerson(request))
    await page.goto(`/setting/systemSetting/${path}`)
    await page.getByLabel('新增').click()
    await save(page)
    await expect(page.getByText(empty)).toBeVisible()
    await page.getByPlaceholder(`请输入${label}`).fill('云上')
    await save(page)
    await expect(page.getByText('保存成功')).toBeVisible()

    // The card carries a running number before the name; as the company is new, this record is
    // number 1.
    await card(page, '1、云上').click()
    await sheet(page).getByText('修改').click()
    await expect(page.getByPlaceholder(`请输入${label}`)).toHaveValue('云上')
    // The switch is on for a new record, so one click stops it, which the card's suffix confirms
    // after saving.
    await page.getByText('启用（').click()
    await save(page)
    await card(page, '云上 (已停用)').click()
    await sheet(page).getByText('删除').click()
    await page.getByRole('button', { name: '确认' }).click()
    await expect(page.getByText('删除成功')).toBeVisible()
    await expect(card(page, '云上')).toHaveCount(0)
  })
}

test('an employee is told apart from and bound to a member', async ({ page, request }) => {
  const person = await newPerson(request, { userName: '陈晓' })
  // Named differently from the member on purpose: the two cards can be told apart, and the binding
  // can't come from equal names.
  await person.ask('/api/employee/create', { companyId: person.companyId, employeeName: '阿晓' })
  // Who looks after the members alone is led there, too.
  await signIn(page, await newMember(request, person, [9011]))
  await page.goto('/userManage/index')
  await card(page, '陈晓').getByText('未绑定').click()
  await confirm(page)
  await card(page, '阿晓').getByText('点击选择').click()
  await page.getByRole('option', { name: '陈晓' }).click()
  await expect(page.getByText('绑定成功')).toBeVisible()
  await card(page, '阿晓').getByText('解除绑定').click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('解绑成功！')).toBeVisible()

  await page.getByLabel('更多操作').click()
  await page.getByText('导入账户').click()
  // After the import the member has an employee record that is bound already, since the card
  // offers to undo it.
  await expect(card(page, '陈晓')).toContainText('解除绑定')
})

test('why an employee could not be bound is still told on the screen below', async ({ page, request }) => {
  const person = await newPerson(request, { userName: '陈晓' })
  const { companyId } = person
  const { employeeId } = await person.ask<{ employeeId: number }>('/api/employee/create', { companyId, employeeName: '阿晓' })
  await signIn(page, person)
  await page.goto(`/setting/systemSetting/employee/detail?companyId=${companyId}&employeeId=${employeeId}`)
  // Styles that come with a screen have the last word: the arrow stands beside the text, not above it.
  await expect(page.locator('.van-cell__right-icon')).toHaveCSS('line-height', '24px')
  await page.getByText('绑定账号').click()
  // Removed behind the page's back while the list of accounts is open, so the choice made next has
  // to fail on the server.
  await person.ask('/api/employee/remove', { companyId, employeeId })
  await page.locator('.van-cell', { hasText: '陈晓' }).click()
  await expect(page).toHaveURL(/employee\/detail/)
  // The dialog of the screen that is left has faded by then.
  await page.waitForTimeout(500)
  // Only a visible dialog counts, as one that has been closed may still be in the document.
  await expect(page.locator('.van-dialog:visible')).toContainText('该人员不存在')
})
