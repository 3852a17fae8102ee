import { expect, test, type Page } from '@playwright/test'

/** The server under test gives this code in every picture and SMS. */
const code = '1234'
const password = 'abc123'
const freshMobile = () => '139' + String(Math.floor(Math.random() * 1e8)).padStart(8, '0')

async function post(page: Page, path: string, form: Record<string, string>, subjectId: string) {
  const answer = await page.request.post(path, { form, headers: { subjectId } })
  expect(answer.ok(), await answer.text()).toBe(true)
}

/** A new user, as whom the page is then signed in. */
async function newUser(page: Page) {
  const mobile = freshMobile()
  const { data: subjectId } = await (await page.request.get('/api/user-login/get-subjectId')).json()
  await page.request.get('/common/random/ajax/image', { params: { subjectId } })
  await post(page, '/app/index/ajax/random/mobile/register', { mobile, randomCode_image: code }, subjectId)
  await post(page, '/app/index/ajax/register/save', { mobile, mobileCode: code, password, fromMsg: 'APP' }, subjectId)
  await page.addInitScript((id) => {
    localStorage.setItem('_ACCEPT_LICENSE', 'true')
    localStorage.getItem('subjectId') ?? localStorage.setItem('subjectId', id)
  }, subjectId)
  return mobile
}

const accepted = (page: Page) => page.addInitScript(() => localStorage.setItem('_ACCEPT_LICENSE', 'true'))
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const picture = (page: Page) => expect(page.getByAltText('图形验证码')).toHaveJSProperty('complete', true)

async function signIn(page: Page, mobile: string, secret: string, pictureCode = code) {
  await page.goto('/user/loginMobile')
  await page.getByPlaceholder('请输入手机号').fill(mobile)
  await page.getByPlaceholder('请输入密码').fill(secret)
  await page.getByPlaceholder('请输入验证码').fill(pictureCode)
  await picture(page)
  await press(page, '登录')
}

async function fillCodes(page: Page, sent: string) {
  await page.getByPlaceholder('请输入图形验证码').fill(code)
  await picture(page)
  await press(page, '发送验证码')
  await expect(page.getByText(sent)).toBeVisible()
  await expect(page.getByRole('button', { name: '秒后可重发' })).toBeDisabled()
  await page.getByPlaceholder('请输入短信验证码').fill(code)
}

test('the first visit asks for consent, and every way in for the agreement', async ({ page }) => {
  await page.goto('/user/login')
  await expect(page.getByText('温馨提示')).toBeVisible()
  await press(page, '同意并继续')
  const byMobile = page.getByRole('button', { name: '手机登录' })
  await expect(byMobile).toBeDisabled()

  await byMobile.click({ force: true })
  await expect(page.getByText('请先勾选同意用户协议')).toBeVisible()
  await press(page, '同意')
  await expect(page.getByRole('checkbox')).toBeChecked()
  await byMobile.click()
  await expect(page).toHaveURL('/user/loginMobile')
  await expect(page.getByText('温馨提示')).toBeHidden()
})

test('an agreement opened from the sign-in page leads back to it', async ({ page }) => {
  await accepted(page)
  await page.goto('/user/login')
  await page.getByRole('link', { name: '《簿朗通隐私政策》' }).click()
  await expect(page.getByRole('heading', { name: '簿朗通隐私政策' })).toBeVisible()
  await page.locator('.van-nav-bar__left').click()
  await expect(page).toHaveURL(/\/user\/login\?/)
  await expect(page.getByRole('checkbox')).not.toBeChecked()
})

test('the trial account opens with one tap', async ({ page }) => {
  await accepted(page)
  await page.goto('/user/login')
  await page.getByText('同意', { exact: false }).first().click({ position: { x: 5, y: 5 } })
  await press(page, '进入官方体验账号')
  await expect(page).toHaveURL('/dashboard')
})

test('a new user registers and goes on to a company', async ({ page }) => {
  await accepted(page)
  await page.goto('/user/login-by-wechat-bind-mobile?type=3')
  await press(page, '下一步')
  await expect(page.getByText('手机号码不能为空')).toBeVisible()
  await page.getByPlaceholder('请输入手机号').fill(freshMobile())
  await page.getByPlaceholder('请输入图形验证码').fill(code)
  await picture(page)
  await press(page, '下一步')
  await expect(page.getByText('发送成功')).toBeVisible()
  await page.getByPlaceholder('请输入短信验证码').fill(code)
  await press(page, '下一步')
  await page.getByPlaceholder('请输入用户名').fill('王小明')
  await page.getByPlaceholder('请设置登录密码').fill(password)
  await page.getByPlaceholder('请再输入一次登录密码').fill(password + '4')
  await press(page, '确定注册')
  await expect(page.getByText('两次输入密码不一致！')).toBeVisible()
  await page.getByPlaceholder('请再输入一次登录密码').fill(password)
  await press(page, '确定注册')
  await expect(page.getByText('注册成功')).toBeVisible()
  await expect(page).toHaveURL('/user/company-create-or-join')
})

test('a taken number cannot be registered again', async ({ page }) => {
  const mobile = await newUser(page)
  await page.goto('/user/login-by-wechat-bind-mobile?type=3&mobile=' + mobile)
  await page.getByPlaceholder('请输入图形验证码').fill(code)
  await picture(page)
  await press(page, '下一步')
  await expect(page.getByRole('dialog')).toContainText('该手机号已经注册')
  await expect(page.getByPlaceholder('请输入短信验证码')).toBeHidden()
})

test('a wrong password or picture code is told, and what was typed stays', async ({ page }) => {
  const mobile = await newUser(page)
  for (const [secret, pictureCode, message] of [
    ['wrong123', code, '手机号码或密码不正确'],
    [password, '0000', '图形验证码不正确'],
  ]) {
    await signIn(page, mobile, secret, pictureCode)
    await expect(page.getByRole('dialog')).toContainText(message)
    await expect(page.getByPlaceholder('请输入手机号')).toHaveValue(mobile)
  }
  await signIn(page, mobile, password)
  await expect(page).toHaveURL('/dashboard')
})

test('a forgotten password is replaced', async ({ page }) => {
  const mobile = await newUser(page)
  await page.goto('/user/loginMobile')
  await page.getByPlaceholder('请输入手机号').fill(mobile)
  await page.getByRole('link', { name: '忘记密码' }).click()
  await expect(page.getByPlaceholder('请输入手机号')).toHaveValue(mobile)
  await fillCodes(page, '验证码发送成功，请注意查收')
  await press(page, '下一步')
  await page.getByPlaceholder('请设置登录密码').fill('new456')
  await page.getByPlaceholder('请再输入一次登录密码').fill('new456')
  await press(page, '保存')
  await expect(page.getByText('重置成功')).toBeVisible()
  await expect(page).toHaveURL('/user/login')

  await signIn(page, mobile, password)
  await expect(page.getByRole('dialog')).toContainText('手机号码或密码不正确')
  await signIn(page, mobile, 'new456')
  await expect(page).toHaveURL('/dashboard')
})

test('a user moves to another number', async ({ page }) => {
  const old = await newUser(page)
  const mobile = freshMobile()
  await page.goto('/my/account')
  await page.goto('/userself/changeMobile')
  await page.getByPlaceholder('请输入完整的原手机号').fill(old)
  await page.getByPlaceholder('请输入手机号').fill(mobile)
  await fillCodes(page, '发送成功')
  await press(page, '保存')
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(page).toHaveURL('/my/account')

  await signIn(page, mobile, password)
  await expect(page).toHaveURL('/dashboard')
})
