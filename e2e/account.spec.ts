/*
 * Goes through what people do with their own account in the browser: changing name and password,
 * signing out, deleting the account, and founding, joining, leaving and restoring a company. The
 * tests make their own sessions and, but for the demonstration account, their own people, so none
 * depends on what another has changed. `person.ask` speaks to the server past the page, to end a
 * session unnoticed or to check what was really stored.
 */
import { expect, test } from '@playwright/test'
import { newPerson, newSession, signIn, testCode, type Person } from './people'

/**
 * Leaves out dialogs that are hidden but still in the page, so 确认 is sought in the open one and a
 * count of 0 means closed.
 */
const dialog = '.van-dialog:visible'

test('the name is changed', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await page.goto('/my')
  await page.getByRole('button', { name: '修改姓名' }).click()
  await page.getByPlaceholder('请输入姓名').fill('')
  await page.locator(dialog).getByText('确认').click()
  await expect(page.getByText('不能为空')).toBeVisible()

  // The refusal has left the dialog open: the field is filled again without pressing the button.
  await page.getByPlaceholder('请输入姓名').fill('王小明')
  await page.locator(dialog).getByText('确认').click()
  await expect(page.getByText('保存成功！')).toBeVisible()
  await expect(page.getByRole('heading', { name: '姓名: 王小明' })).toBeVisible()
  await expect(page.locator(dialog)).toHaveCount(0)
})

test('who has been signed out elsewhere is told so when saving, and signs in before the next screen', async ({ page, request }) => {
  const person = await newPerson(request)
  await signIn(page, person)
  await page.goto('/my')
  await page.getByRole('button', { name: '修改姓名' }).click()
  await page.getByPlaceholder('请输入姓名').fill('王小明')
  // Comes after the dialog is filled in, so that saving is what meets the ended session.
  await person.ask('/app/userself/logout')
  await page.locator(dialog).getByText('确认').click()
  // The question opens while the name dialog may still be visible, so its text picks the right
  // one.
  await page.locator(dialog, { hasText: '您已退出登录' }).getByText('留在此页').click()
  // Staying must not lose what was typed.
  await expect(page.getByPlaceholder('请输入姓名')).toHaveValue('王小明')
  await page.locator(dialog).getByText('取消').click()
  await page.getByText('修改密码').click()
  await expect(page).toHaveURL(/\/user\/login\?redirect=/)
})

test('who has been signed out elsewhere is led from a list to the sign-in page', async ({ page, request }) => {
  const person = await newPerson(request)
  await signIn(page, person)
  await page.goto('/dashboard')
  // Lets the home screen finish its own requests first, so that they are less likely to be the
  // ones refused.
  await page.waitForLoadState('networkidle')
  await person.ask('/app/userself/logout')
  await page.getByText('日记账', { exact: true }).click()
  const told = page.getByText('您已退出登录，请重新登录')
  // Where the home screen has asked for something meanwhile, the app knows already.
  await expect(told.or(page.getByText('没有账号，进入注册'))).toBeVisible()
  // `isVisible` answers at once without waiting, so it needs the line above to have waited for one
  // of the two outcomes. Both lead to the same address.
  if (await told.isVisible()) await page.getByText('去登录').click()
  await expect(page).toHaveURL('/user/login?redirect=/accountBalance/index')
})

test('a screen begins at its top, and is found again where it was left', async ({ page, request }) => {
  // Small enough that the page has to scroll to reach the row.
  await page.setViewportSize({ width: 320, height: 480 })
  await signIn(page, await newPerson(request))
  await page.goto('/my')
  const row = page.getByText('隐私设置')
  await row.scrollIntoViewIfNeeded()
  const left = await page.evaluate(() => scrollY)
  // On a page that did not scroll, `left` would be 0 and the last check would prove nothing.
  expect(left).toBeGreaterThan(50)
  await row.click()
  await page.getByText('用户协议').click()
  await expect(page.getByRole('heading', { name: '簿朗通用户协议' })).toBeInViewport()
  expect(await page.evaluate(() => scrollY)).toBe(0)

  // Once from the agreement to the privacy settings, once more to the first page.
  await page.getByLabel('返回').click()
  await page.getByLabel('返回').click()
  await expect(row).toBeVisible()
  // Polled, as the row can be visible before the page has been scrolled back.
  await expect.poll(() => page.evaluate(() => scrollY)).toBe(left)
})

test('the new password works, the old one no longer', async ({ page, request }) => {
  const person = await newPerson(request)
  await signIn(page, person)
  await page.goto('/my')
  await page.getByText('修改密码').click()
  await page.getByPlaceholder('请输入原登录密码').fill(person.password)
  await page.getByPlaceholder('请输入新登录密码').fill('xyz98765')
  // Differs from the new password in the last digit only.
  await page.getByPlaceholder('请再输入一次新登录密码').fill('xyz98764')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('两次输入密码不一致！')).toBeVisible()

  await page.getByPlaceholder('请再输入一次新登录密码').fill('xyz98765')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('修改成功，请使用新密码重新登录。')).toBeVisible()
  await expect(page).toHaveURL(/\/user\/login/)

  // Signs in past the page with a fresh session each time, so the outcome rests on the password
  // alone. Playwright does not throw on a 400, which lets the status be compared.
  const login = async (password: string) => {
    const subjectId = await newSession(request)
    const form = { mobile: person.mobile, password, randomImgCode: testCode }
    return (await request.post('/api/user-login/loginByMobile', { form, headers: { subjectId } })).status()
  }
  expect(await login(person.password)).toBe(400)
  expect(await login('xyz98765')).toBe(200)
})

test.describe('signing out', () => {
  const cases = { 'as usual': false, 'while the server does not answer': true }
  for (const [name, silent] of Object.entries(cases)) {
    test(`${name} leaves nobody signed in on this phone`, async ({ page, request }) => {
      await signIn(page, await newPerson(request))
      await page.goto('/my')
      // Fails the request in the browser, so the server never hears of it. It must be set up
      // before the button is pressed.
      if (silent) await page.route('**/userself/logout', (route) => route.abort())
      await page.getByRole('button', { name: '退出登录' }).click()
      await expect(page.getByText('确实要退出登录？')).toBeVisible()
      await page.locator(dialog).getByText('确认').click()
      await expect(page).toHaveURL(/\/user\/login/)

      // Loads the app anew: being on the sign-in page would not yet prove that the phone has
      // forgotten the session.
      await page.goto('/dashboard')
      await expect(page).toHaveURL(/\/user\/login\?redirect=/)
    })
  }
})

test('an account is deleted only by typing the words', async ({ page, request }) => {
  const person = await newPerson(request)
  await signIn(page, person)
  await page.goto('/my')
  await page.getByText('注销账号').click()
  // The space at the end is enough to be refused.
  await page.getByPlaceholder('请输入确认注销账号').fill('确认注销账号 ')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('只允许输入：确认注销账号')).toBeVisible()

  await page.getByPlaceholder('请输入确认注销账号').fill('确认注销账号')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('注销成功！')).toBeVisible()
  await expect(page).toHaveURL(/\/user\/login/)
  // The session has ended with the account, not just on the screen.
  await expect(person.ask('/api/user-self/get-company-list')).rejects.toThrow('未登录')
})

test('the demonstration account is not deleted', async ({ page, request }) => {
  // The demonstration account is signed in on the server first; `signIn` then needs only the
  // session.
  const subjectId = await newSession(request)
  await request.post('/api/user-login/loginByDemo', { headers: { subjectId } })
  await signIn(page, { subjectId })
  await page.goto('/my')
  await page.getByText('注销账号').click()
  await expect(page.getByText('演示账号不支持此操作')).toBeVisible()
  // Checked after the message has appeared, when a warning would have had its chance to open.
  await expect(page.getByText('警告')).toHaveCount(0)
})

test('a new user founds a company', async ({ page, request }) => {
  const person = await newPerson(request, { company: null })
  await signIn(page, person)
  await page.goto('/user/company-create-or-join')
  const next = page.getByRole('button', { name: '下一步' })
  await expect(next).toBeDisabled()
  await page.getByRole('radio', { name: '创建新公司' }).click()
  await next.click()

  // One press on the empty form must show both messages together.
  await page.getByRole('button', { name: '确定创建' }).click()
  await expect(page.getByText('公司名不能为空')).toBeVisible()
  await expect(page.getByText('所在行业不能为空')).toBeVisible()
  await page.getByPlaceholder('请设置公司名').fill('晨光文具店')
  await page.getByPlaceholder('请选择所在行业').click()
  await page.getByText('批发、零售').click()
  await page.locator('.van-picker').getByText('确认').click()
  await page.getByRole('button', { name: '确定创建' }).click()
  await expect(page).toHaveURL(/\/dashboard/)
  // The list must hold exactly one company, though it may have more fields than these two.
  expect(await person.ask('/api/user-self/get-company-list')).toMatchObject([{ companyName: '晨光文具店', companyDomain: '批发、零售' }])
})

test('an application by invite code waits in the history until it is withdrawn', async ({ page, request }) => {
  // The founder is needed only for the code and never opens a page.
  const inviteCode = await inviteCodeOf(await newPerson(request))
  const person = await newPerson(request, { company: null })
  await signIn(page, person)
  await page.goto('/user/company-create-or-join')
  await page.getByRole('radio', { name: '申请加入已有公司' }).click()
  await page.getByRole('button', { name: '下一步' }).click()

  // An unknown code first: its dialog is confirmed and the same form is used again.
  await page.getByPlaceholder('请输入邀请码').fill('00000000')
  await page.getByRole('button', { name: '申请加入' }).click()
  await page.locator(dialog).getByText('确认').click()
  await page.getByPlaceholder('请输入邀请码').fill(inviteCode)
  await page.getByPlaceholder('请输入申请留言').fill('我是小王')
  await page.getByRole('button', { name: '申请加入' }).click()
  const entry = page.getByText(`我使用邀请码 ${inviteCode} 申请加入，留言：我是小王`)
  await expect(entry).toBeVisible()

  await entry.click()
  await page.getByText('撤回申请').click()
  await page.locator(dialog).getByText('确认').click()
  await expect(page.getByText('撤回成功')).toBeVisible()
  // The withdrawn application stays in the history, marked as closed.
  await expect(page.locator('.van-cell.closed')).toHaveCount(1)
})

test('who leaves the last company can take it back', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await page.goto('/user/company-operate')
  await page.getByRole('button', { name: '退出当前公司' }).click()
  await expect(page.getByText('确实要退出 晨光文具店 吗？')).toBeVisible()
  await page.locator(dialog).getByText('确认').click()
  await expect(page.getByText('退出成功')).toBeVisible()
  // With no company left there is none to leave.
  await expect(page.getByRole('button', { name: '退出当前公司' })).toHaveCount(0)

  await page.getByRole('button', { name: '恢复' }).click()
  await expect(page.getByText('确实要恢复 晨光文具店 吗？')).toBeVisible()
  await page.locator(dialog).getByText('确认').click()
  await expect(page).toHaveURL(/\/dashboard/)
})

/**
 * Takes the first company in the list, and fails if the founder has none.
 */
async function inviteCodeOf(founder: Person) {
  const [{ inviteCode }] = await founder.ask<{ inviteCode: string }[]>('/api/user-self/get-company-list')
  return inviteCode
}
