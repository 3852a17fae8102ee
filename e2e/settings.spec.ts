/*
 * Works through the settings screens in a browser: accounts, subjects, currency units, a code list
 * and the menu of modules. Each test makes its own person, signs in and lets openSettings tap its
 * way to one screen, so lists start from what a new company has. Records are mostly changed by
 * tapping a row and choosing from the sheet that opens. Where a test needs a company setting, a
 * rate or an entry beforehand, it sends it through the person's ask and not through the screens.
 */
import { expect, test, type Page } from '@playwright/test'
import { newPerson, signIn } from './people'
import { confirm, dialog, sheet, today } from './screen'

/**
 * Taps its way from /my to the settings and then through each entry of the path in turn; without a
 * path it stops at the settings. The search for 设置 is limited to list cells, and exact texts keep
 * longer entries from matching.
 */
async function openSettings(page: Page, ...path: string[]) {
  await page.goto('/my')
  await page.locator('.van-cell').getByText('设置', { exact: true }).click()
  for (const entry of path) await page.getByText(entry, { exact: true }).click()
}

test('a new account stands in the list and can be changed', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await openSettings(page, '账户信息')
  await page.getByLabel('新增').click()
  await expect(page.getByRole('heading', { name: '新增账户' })).toBeVisible()
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('账户名称名称不能为空')).toBeVisible()
  await page.getByPlaceholder('请输入账户名称').fill('基本户')
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('保存成功', { exact: true })).toBeVisible()

  // Locators are looked up anew at each use, so this one also finds the card after the list has
  // been redrawn.
  const card = page.locator('.my-list-item', { hasText: '基本户' })
  await expect(card).toContainText('账户类型：银行账户')
  await expect(card).toContainText('货币单位：元')

  await card.click()
  await sheet(page).getByText('修改').click()
  await expect(page.getByPlaceholder('请输入账户名称')).toHaveValue('基本户')
  // Gives the account the highest order number, which is why it is looked for as the last card at
  // the end of the test.
  await page.getByText('最大+1').click()
  await page.getByText('启用（').click()
  await page.getByLabel('保存').first().click()
  await expect(page.getByRole('heading', { name: '账户信息' })).toBeVisible()
  await expect(page.locator('.my-list-item').last()).toContainText('基本户 (已停用)')
})

test('only the managers of an account may change it', async ({ page, request }) => {
  const person = await newPerson(request)
  // Sent before signing in, so the setting is already in place when the app opens. The value is
  // JSON inside a string, with "1" switching on rights by account.
  await person.ask('/api/company/set-company-config', {
    companyId: person.companyId,
    configCode: 'companyConfig_code_accountBalance_jsons',
    configName: '',
    configValue: '{"right_by_account":"1"}',
  })
  await signIn(page, person)
  await openSettings(page, '账户信息')
  await expect(page.getByText('管理员始终具有全部账户的操作权限')).toBeVisible()
  // Works without a filter only while the company has a single account; with two matches
  // Playwright would refuse the click.
  await page.locator('.my-list-item').click()
  await sheet(page).getByRole('button', { name: '设置' }).click()
  await page.getByRole('option', { name: person.userName }).click()
  await page.getByText('确定', { exact: true }).click()
  await expect(page.getByText('修改成功')).toBeVisible()
  await expect(sheet(page)).toContainText(`管理人：${person.userName}`)
})

test('subjects are added on two levels', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await openSettings(page, '收支科目')
  await page.getByLabel('新增').click()
  await expect(dialog(page)).toContainText('添加科目')
  await page.getByPlaceholder('请输入科目名称').fill('办公费')
  await dialog(page).getByText('确认').click()
  await expect(page.getByText('新增成功！')).toBeVisible()

  // Rows show the name behind a dash. Anchoring the pattern at the end keeps it from matching a
  // row with more text after the name, such as (已停用).
  await page.getByText(/- 办公费$/).click()
  await sheet(page).getByText('添加', { exact: true }).click()
  await page.getByPlaceholder('请输入科目名称').fill('打印纸')
  await dialog(page).getByText('确认').click()
  const parent = page.locator('.tree-row', { hasText: '办公费' })
  // The new subject lies below its parent and isn't visible until the parent is unfolded.
  await parent.getByLabel('展开').click()
  await expect(page.getByText(/- 打印纸$/)).toBeVisible()

  await page.getByText(/- 打印纸$/).click()
  await sheet(page).getByText('停用').click()
  await dialog(page).getByText('确认').click()
  await expect(page.getByText('修改成功')).toBeVisible()
  await expect(page.locator('.tree-row', { hasText: '打印纸' })).toContainText('(已停用)')

  // Taps the name and not the middle of the row, which also holds the control for unfolding.
  await parent.getByText('办公费').click()
  await sheet(page).getByText('删除').click()
  await dialog(page).getByText('确认').click()
  // The child was switched off just before, yet it still counts: only deleting it would free the
  // parent.
  await expect(page.getByText('删除失败：该科目有下级科目，请先删除下级科目')).toBeVisible()
})

test('a currency unit has a rate, and the shared one is left alone', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await openSettings(page, '货币单位与汇率')
  await page.getByLabel('新增').click()
  await page.getByPlaceholder('请输入货币单位').fill('美元')
  // Zero lies just outside the allowed range. The 7.1234 that follows has exactly four decimals,
  // the most that the rule permits.
  await page.getByPlaceholder('请输入换人民币').fill('0')
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('换人民币率必须大于0且小数位最多4位。')).toBeVisible()
  await page.getByPlaceholder('请输入换人民币').fill('7.1234')
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('保存成功', { exact: true })).toBeVisible()
  const card = page.locator('.my-list-item', { hasText: '美元' })
  await expect(card).toContainText('换人民币率：1美元换人民币7.1234元')

  // The mark 、 stands between a card's number and its name. 元 alone would also match the card of
  // 美元, while 、元 finds only the shared unit.
  await page.locator('.my-list-item', { hasText: '、元' }).click()
  // The sheet of the shared unit has no entry for deleting; tapping the one it does have only
  // explains why.
  await expect(sheet(page).getByText('删除')).toHaveCount(0)
  await sheet(page).getByText('不可操作').click()
  await expect(page.getByText('平台默认货币单位, 不可操作')).toBeVisible()
  await dialog(page).getByText('确认').click()

  await card.click()
  await sheet(page).getByText('删除').click()
  await dialog(page).getByText('确认').click()
  await expect(page.getByText('删除成功')).toBeVisible()
  await expect(card).toHaveCount(0)
})

test('another rate is asked about as soon as entries count by it', async ({ page, request }) => {
  const admin = await newPerson(request)
  const { companyId, ask } = admin
  const { dmMoneyRateId } = await ask<{ dmMoneyRateId: number }>('/api/money-rate/create', {
    companyId,
    moneyJldw: '美元',
    lastMoneyRate: 7,
  })
  await signIn(page, admin)
  await openSettings(page, '货币单位与汇率')
  // Stops right after saving, since what follows differs: the first change goes through at once,
  // the second waits for an answer.
  const changeTo = async (rate: string) => {
    await page.locator('.my-list-item', { hasText: '美元' }).click()
    await sheet(page).getByText('修改').click()
    await page.getByPlaceholder('请输入换人民币').fill(rate)
    await page.getByRole('button', { name: '保存' }).last().click()
  }
  // Nothing has been booked in this unit yet, so 7 becomes 7.1 without a question.
  await changeTo('7.1')
  await expect(page.getByText('1美元换人民币7.1元')).toBeVisible()

  // The account is kept in the new unit through dmMoneyRateId, and the entry of 100 is booked to
  // that account. From then on the rate has an amount that depends on it, and the next change has
  // to be confirmed.
  const account = { companyId, accountName: '美元户', accountType: 'BANK', dmMoneyRateId }
  const { accountId } = await ask<{ accountId: number }>('/api/account/create', account)
  const entry = { companyId, accountId, balanceIncPay: 1, balanceRq: today(), balanceJe: 100, dmBalanceKmId: 5100003 }
  await ask('/api/accountBalance/create', entry)
  await changeTo('7.2')
  await expect(dialog(page)).toContainText('确实要将汇率由7.1改为7.2吗？')
  await confirm(page)
  await expect(page.getByText('1美元换人民币7.2元')).toBeVisible()
})

test('items of a code list are added, changed and found', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await openSettings(page, '报销费用类型')
  await page.getByLabel('新增').click()
  await page.getByPlaceholder('请输入名称').fill('洗车费')
  await dialog(page).getByText('确认').click()
  await expect(page.getByText('新增成功')).toBeVisible()

  await page.locator('.my-list-item', { hasText: '洗车费' }).click()
  await sheet(page).getByText('修改').click()
  await page.getByPlaceholder('请输入说明').fill('含停车')
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('修改成功')).toBeVisible()

  await page.getByLabel('查询').click()
  // These are the first letters of the pinyin of 洗车费: xi, che, fei. The search has to find the
  // item by them, though they stand nowhere in its name.
  await page.getByPlaceholder('请输入关键字或拼音字头查询').fill('xcf')
  await expect(page.locator('.my-list-item')).toHaveCount(1)
  await expect(page.locator('.my-list-item')).toContainText('1、洗车费')
  await expect(page.locator('.my-list-item')).toContainText('说明：含停车')
})

test('a module that is switched off leaves the home screen', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await openSettings(page, '系统菜单配置')
  // The click toggles the switch and doesn't set it, so the test relies on the module being on at
  // first.
  await page.getByRole('switch', { name: '用款申请' }).click()
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('保存成功', { exact: true })).toBeVisible()
  await expect(page.getByRole('heading', { name: '设置' })).toBeVisible()

  await page.goto('/dashboard')
  // Waits for another module first. Without this, the check for none would pass on a page that has
  // not drawn its modules yet.
  await expect(page.getByText('工作周记')).toBeVisible()
  await expect(page.getByText('用款申请')).toHaveCount(0)
})
