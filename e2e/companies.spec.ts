/*
 * Plays out how people come into a company, what they may do there and how they leave it, along
 * with a change of the company's name. Each test makes its own people through the request fixture
 * and signs one of them in on the default page. Where a second person acts in a browser, beside
 * opens a separate context, and control passes back and forth between the two pages. What one page
 * changes reaches the other only when that one reloads, moves on or sends its next request, and
 * the tests use this gap to see how an outdated screen copes.
 */
import { expect, test, type Browser, type Page } from '@playwright/test'
import { newMember, newPerson, signIn, type Person } from './people'
import { confirm, dialog, sheet } from './screen'

// Two people in two browsers.
test.describe.configure({ timeout: 90_000 })

/**
 * The text may stand anywhere in the row, so it has to be specific enough to pick out one:
 * Playwright refuses to click a locator that matches several elements.
 */
const card = (page: Page, text: string) => page.locator('.row', { hasText: text })

/** A second browser, in which somebody else is signed in. */
async function beside(browser: Browser, person: Person) {
  // A new context has cookies and storage of its own, so this sign-in does not replace the one on
  // the default page.
  const page = await (await browser.newContext()).newPage()
  await signIn(page, person)
  return page
}

async function openMenu(page: Page, entry: string) {
  await page.getByLabel('更多操作').click()
  await page.locator('.van-popover__action').getByText(entry).click()
}

test('who has the invite code applies, and is let in with a role', async ({ page, request, browser }) => {
  await signIn(page, await newPerson(request))
  await page.goto('/userManage/index')
  await openMenu(page, '邀请用户')
  await expect(dialog(page)).toContainText('确实要前往查看或邀请用户？')
  // Only the first request for the company is cut off. The page then has to offer 重新加载, and the
  // retry goes through because the route has used up its one time. It must be set before confirm,
  // which leads to the page that sends the request.
  await page.route('**/api/company/get-by-id', (route) => route.abort(), { times: 1 })
  await confirm(page)
  await page.getByText('重新加载').click()
  const code = page.locator('.van-cell', { hasText: '邀请码: ' })
  await expect(code).toContainText(/\d{8}/)
  // textContent reads the cell once without waiting for the digits, so the expectation above has
  // to come first. The pattern takes the first eight digits in a row.
  const inviteCode = /\d{8}/.exec((await code.textContent())!)![0]

  const applicant = await newPerson(request, { company: null, userName: '李小红' })
  const other = await beside(browser, applicant)
  await other.goto('/user/company-create-or-join')
  await other.getByRole('radio', { name: '申请加入已有公司' }).click()
  await other.getByRole('button', { name: '下一步' }).click()
  await other.getByPlaceholder('请输入邀请码').fill(inviteCode)
  await other.getByRole('button', { name: '申请加入' }).click()
  await expect(other.getByText(`我使用邀请码 ${inviteCode} 申请加入`)).toBeVisible()

  // The application came from the other browser; the reload makes this page fetch it.
  await page.reload()
  const application = card(page, '（申请加入记录）')
  await expect(application).toContainText('申请人：李小红')
  await application.getByRole('button', { name: '接受' }).click()
  await expect(dialog(page)).toContainText('同意加入')
  // Confirming without a role is refused and the dialog stays open, so the role and alias below go
  // into the same dialog.
  await confirm(page)
  await expect(dialog(page).getByText('不能为空')).toBeVisible()
  await dialog(page).getByText('设置角色').click()
  await page.locator('.van-picker').getByText('出纳').click()
  await page.locator('.van-picker').getByText('确认').click()
  await dialog(page).getByPlaceholder('请输入别名').fill('小红')
  await confirm(page)
  await expect(page.getByText('同意申请加入')).toBeVisible()
  // A locator is looked up anew on each use, so this finds the same row with its changed wording.
  await expect(application).toContainText('同意了申请')

  // The second application goes straight to the server, as only the dialog matters here: it has to
  // open empty, without the role and alias that were just given to the first applicant.
  const next = await newPerson(request, { company: null, userName: '王强' })
  await next.ask('/api/user-self/create-company-invite', { inviteCode })
  await page.reload()
  await card(page, '王强').getByRole('button', { name: '接受' }).click()
  await expect(dialog(page).getByLabel('设置角色')).toHaveValue('')
  await expect(dialog(page).getByLabel('设置别名')).toHaveValue('')
  await dialog(page).getByText('取消').click()
  // It goes by a step back, which would cut off the next page.
  await expect(dialog(page)).toBeHidden()

  await page.goto('/userManage/index')
  // The alias stands in brackets behind the name, so one text checks both.
  await expect(card(page, '李小红（小红）')).toContainText('角色：出纳')

  // The applicant's page was not reloaded after the approval: leaving the application is enough to
  // arrive in the company.
  await other.getByRole('button', { name: '取消返回' }).click()
  await expect(other.getByText('晨光文具店')).toBeVisible()
})

test('a user is invited by mobile number and accepts among the messages', async ({ page, request, browser }) => {
  await signIn(page, await newPerson(request))
  const guest = await newPerson(request, { company: null, userName: '江半夏' })
  await page.goto('/user/company-invite')
  await page.getByRole('button', { name: '邀请用户' }).click()
  await dialog(page).getByText('手机号', { exact: true }).click()
  // Five digits are nobody's mobile number, so the lookup has to fail and leave the form usable.
  await dialog(page).getByPlaceholder('请输入受邀请人手机号').fill('13912')
  await dialog(page).getByText('下一步').click()
  await expect(page.getByText('这个手机号还没有注册，请核对后再试')).toBeVisible()
  // The message lies over the invitation dialog, so two dialogs are open and last picks the upper
  // one. The number is then typed again into the one below.
  await dialog(page).last().getByText('确认').click()

  await dialog(page).getByPlaceholder('请输入受邀请人手机号').fill(guest.mobile)
  await dialog(page).getByText('下一步').click()
  await expect(page.getByLabel('受邀请人名称')).toHaveValue('江半夏')
  await dialog(page).getByText('设置角色').click()
  // Nothing is picked first, so the wheel gives the role it stands on. The last expectation of
  // this test shows which one: 财务负责人.
  await page.locator('.van-picker').getByText('确认').click()
  await dialog(page).getByText('确定').click()
  await expect(page.getByText('成功发送邀请')).toBeVisible()
  await expect(card(page, '（邀请加入记录）')).toContainText('留言：欢迎加入晨光文具店')

  const other = await beside(browser, guest)
  await other.goto('/')
  await other.getByText('晨光文具店 邀请您加入').click()
  await card(other, '邀请人：陈晓').getByRole('button', { name: '接受' }).click()
  await expect(other.getByText('同意邀请加入')).toBeVisible()
  await expect(other).toHaveURL(/dashboard/)
  await expect(other.getByText('晨光文具店')).toBeVisible()
  const companies = await guest.ask<{ companyName: string; roleName: string }[]>('/api/user-self/get-company-list')
  // toMatchObject wants arrays of equal length, so this also proves that the guest belongs to
  // exactly one company.
  expect(companies).toMatchObject([{ companyName: '晨光文具店', roleName: '财务负责人' }])
})

test('a role is made, and a right that it loses is gone while its holder works', async ({ page, request, browser }) => {
  const admin = await newPerson(request)
  const member = await newMember(request, admin, [9021, 9023], { userName: '李小红' })
  await signIn(page, admin)
  await page.goto('/userManage/index')
  await openMenu(page, '角色管理')
  await openMenu(page, '添加角色')
  await dialog(page).getByPlaceholder('请输入角色名称').fill('门店店长')
  await confirm(page)
  await expect(page.getByText('新增成功！')).toBeVisible()
  await card(page, '门店店长').click()
  await sheet(page).getByText('权限').click()
  await page.getByText('日记账', { exact: true }).click()
  const right = page.getByRole('switch', { name: '日记账查询' })
  await right.click()
  await expect(page.getByText('修改成功')).toBeVisible()
  // The reload shows that the switch was stored and not merely drawn. The group has to be opened
  // again before the switch can be found.
  await page.reload()
  await expect(page.getByRole('heading', { name: '角色权限 门店店长' })).toBeVisible()
  await page.getByText('日记账', { exact: true }).click()
  await expect(right).toBeChecked()

  const other = await beside(browser, member)
  // The member loads the settings while the right still exists, so the entry stays on the screen
  // after it has been taken away.
  await other.goto('/setting/systemSetting/index')
  await expect(other.getByText('公司信息')).toBeVisible()
  await page.getByLabel('返回').click()
  // 试用 is the role that the member holds, so switching off a right here takes it from somebody who
  // is at work.
  await card(page, '试用').click()
  await sheet(page).getByText('权限').click()
  await page.getByText('系统管理', { exact: true }).click()
  await page.getByRole('switch', { name: '系统设置' }).click()
  await expect(page.getByText('修改成功')).toBeVisible()

  await other.getByText('公司信息').click()
  await expect(dialog(other)).toContainText('权限异常')
  await confirm(other)
  await other.getByLabel('返回').click()
  // Waiting for an entry that remains makes sure the page is drawn; on a blank page the count of
  // zero below would pass too early.
  await expect(other.getByText('对方单位')).toBeVisible()
  await expect(other.getByText('公司信息')).toHaveCount(0)
})

test('a member gets an alias, a role and the administrator flag, and is removed while working', async ({ page, request, browser }) => {
  const admin = await newPerson(request)
  const member = await newMember(request, admin, [3012], { userName: '李小红' })
  await signIn(page, admin)
  await page.goto('/userManage/index')
  await card(page, '李小红').click()
  await sheet(page).getByText('修改').click()
  // This alias is refused and the form stays open, so the next one is typed into the same field.
  await page.getByPlaceholder('请输入备注别名').fill('a&b')
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('请输入正确的别名。')).toBeVisible()
  await page.getByPlaceholder('请输入备注别名').fill('库房小红')
  await page.getByText('管理员（勾选后，将具有全部权限）').click()
  await page.getByText('有权接收日记账变动通知').click()
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('保存成功', { exact: true })).toBeVisible()
  await expect(card(page, '李小红（库房小红）')).toContainText('管理员')

  const other = await beside(browser, member)
  // The role page is opened after the member became an administrator and before the removal, so
  // its list is already loaded when the membership ends.
  await other.goto('/userManage/role')
  await expect(card(other, '试用')).toBeVisible()
  await card(page, '李小红').click()
  await sheet(page).getByText('删除').click()
  await confirm(page)
  await expect(page.getByText('删除成功！')).toBeVisible()
  await expect(card(page, '李小红')).toHaveCount(0)

  // The row comes from the outdated list. Going on from it sends the removed member to the page
  // for people who have yet to create or join a company.
  await card(other, '试用').click()
  await sheet(other).getByText('权限').click()
  await expect(other).toHaveURL(/company-create-or-join/)
})

test('the company is renamed, and keeps its name while that fails', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await page.goto('/setting/companySetting')
  await page.getByText('公司名称').click()
  const name = dialog(page).getByPlaceholder('请输入公司名称')
  await expect(name).toHaveValue('晨光文具店')
  // The space within the name makes it invalid, and the dialog stays open with its message.
  await name.fill('晨光 文具')
  await confirm(page)
  await expect(dialog(page).getByText('输入值不合法')).toBeVisible()

  await name.fill('晨光文具总店')
  // Without a times limit this cuts off every update until unroute below, which therefore has to
  // come before the second attempt.
  await page.route('**/api/company/update', (route) => route.abort())
  await confirm(page)
  await expect(page.getByText('修改失败')).toBeVisible()
  await dialog(page).last().getByText('确认').click()
  // Once the failure message is closed, just the name dialog is left, still holding what was
  // typed, so the user can try again without retyping.
  await expect(dialog(page)).toHaveCount(1)
  await expect(name).toHaveValue('晨光文具总店')

  await page.unroute('**/api/company/update')
  await confirm(page)
  await expect(page.getByText('修改成功')).toBeVisible()
  await expect(page.getByRole('button', { name: /公司名称/ })).toContainText('晨光文具总店')
})
