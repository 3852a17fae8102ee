/*
 * Drives a phone browser through consent, sign-in, registration, password reset and change of
 * number, and through what the app shows when its code or server does not come. Tests that need an
 * existing user get one from newPerson; the registration test draws a random number instead, so
 * each works on its own data. Pages opened without signIn first get the consent flag through
 * accepted, except where the consent dialog itself is tested. enter and fillCodes hold the steps
 * that several tests share, and leave the judging of the result to their callers.
 */
import { expect, test, type Page, type Route } from '@playwright/test'
import { newPerson, signIn, testCode as code } from './people'

/**
 * Eight random digits follow 138, padded so that the length is always eleven: a draw of 4211
 * becomes 00004211 and gives 13800004211. Nothing checks that the number is free; the tests rely
 * on chance for that.
 */
const freshMobile = () => '138' + String(Math.floor(Math.random() * 1e8)).padStart(8, '0')
/**
 * An init script runs before the page's own scripts on every later navigation, so this has to be
 * called before goto. Called after it, the app would already have started without the flag.
 */
const accepted = (page: Page) => page.addInitScript(() => localStorage.setItem('_ACCEPT_LICENSE', 'true'))
/**
 * The exact match matters: without it 同意 would also find 同意并继续.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const refusal = (page: Page) => page.locator('.van-dialog__message')
/**
 * Resolves only when the browser has finished loading the image, retrying until then.
 */
const picture = (page: Page) => expect(page.getByAltText('图形验证码')).toHaveJSProperty('complete', true)

/** Each digit of the code can be seen. */
test('the picture of the code is shown whole', async ({ page }) => {
  await accepted(page)
  await page.goto('/user/loginMobile')
  await picture(page)
  // The natural size is known only after loading; before that it is 0 by 0 and the ratio is NaN,
  // which is why picture(page) is awaited first.
  const { shown, whole } = await page.getByAltText('图形验证码').evaluate((image: HTMLImageElement) => ({
    shown: image.getBoundingClientRect(),
    whole: image.naturalWidth / image.naturalHeight,
  }))
  expect(shown.width).toBe(66)
  // One digit of precision allows a difference below 0.05, enough for rounding to pixels: a box of
  // 66 by 30 has the ratio 2.2, which fits an image of 2.24 but not one of 2.3.
  expect(shown.width / shown.height).toBeCloseTo(whole, 1)
})

/**
 * Loads the page anew each time, so nothing typed in an earlier attempt is left over. The right
 * picture code is the default, and callers pass another only to have it refused.
 */
async function enter(page: Page, mobile: string, password: string, pictureCode = code) {
  await page.goto('/user/loginMobile')
  await page.getByPlaceholder('请输入手机号').fill(mobile)
  await page.getByPlaceholder('请输入密码').fill(password)
  await page.getByPlaceholder('请输入验证码').fill(pictureCode)
  await picture(page)
  await press(page, '登录')
}

/**
 * Has the text message sent and fills in its code, but does not submit the form. The caller passes
 * the success text because it differs between the pages: resetting a password and changing a
 * number word it differently.
 */
async function fillCodes(page: Page, sent: string) {
  await page.getByPlaceholder('请输入图形验证码').fill(code)
  await picture(page)
  await press(page, '发送验证码')
  await expect(page.getByText(sent)).toBeVisible()
  // The name is matched as a part, so the seconds counting down in front of it don't matter. The
  // disabled button shows that a second message can't be asked for at once.
  await expect(page.getByRole('button', { name: '秒后可重发' })).toBeDisabled()
  await page.getByPlaceholder('请输入短信验证码').fill(code)
}

test('the first visit asks for consent, and every way in for the agreement', async ({ page }) => {
  // The consent flag is left unset here, since the dialog appears only without it.
  await page.goto('/user/login')
  await expect(page.getByText('温馨提示')).toBeVisible()
  await press(page, '同意并继续')
  await expect(page.getByText('温馨提示')).toBeHidden()
  const byMobile = page.getByRole('button', { name: '手机登录' })
  await expect(byMobile).toBeDisabled()

  // An ordinary click would wait for the button to become enabled and time out. Forcing it checks
  // that a tap on the disabled button is answered with the hint.
  await byMobile.click({ force: true })
  await expect(page.getByText('请先勾选同意用户协议')).toBeVisible()
  await press(page, '同意')
  await expect(page.getByRole('checkbox')).toBeChecked()
  await byMobile.click()
  await expect(page).toHaveURL('/user/loginMobile')
  // Consent was given on the page before, and has to hold on this one too.
  await expect(page.getByText('温馨提示')).toBeHidden()
})

test('an agreement opened from the sign-in page leads back to it', async ({ page }) => {
  await accepted(page)
  await page.goto('/user/login')
  await page.getByRole('link', { name: '《簿朗通隐私政策》' }).click()
  await expect(page.getByRole('heading', { name: '簿朗通隐私政策' })).toBeVisible()
  await page.getByLabel('返回').click()
  // The address comes back with a query string, so a pattern is used where the bare path would not
  // match.
  await expect(page).toHaveURL(/\/user\/login\?/)
  await expect(page.getByRole('checkbox')).not.toBeChecked()
})

test('the trial account opens with one tap, once the box is ticked that the hint points at', async ({ page }) => {
  await accepted(page)
  await page.goto('/user/login')
  await page.getByText('进入官方体验账号').click()
  await expect(page.getByText('请先勾选同意用户协议')).toBeVisible()
  await page.getByRole('checkbox').check()
  await page.getByText('进入官方体验账号').click()
  await expect(page).toHaveURL('/dashboard')
})

/**
 * Two ways to fail: cut gives no response at all, as with a lost network, while restarting gives a
 * real response with status 502. The app has to treat both as something that may pass.
 */
const cut = (route: Route) => route.abort()
const restarting = (route: Route) => route.fulfill({ status: 502 })

// Each row gives the words for the title, the addresses that fail and the way they fail. Without
// "as const" the three would be merged into one union type, and page.route would not accept them.
for (const [missing, addresses, answer] of [
  ['answers', /\/app\/userself\//, cut],
  ['its style sheet', /\.css$|favicon/, cut],
  ['all code', /\.js$|favicon/, cut],
  ['a server behind its proxy', /\/(built|api|app)\/|favicon/, restarting],
] as const) {
  test(`without ${missing} the page says so, and opens by itself as soon as they come`, async ({ page, request }) => {
    // Signing in comes before the addresses are blocked, so only the opening of the dashboard is
    // disturbed.
    await signIn(page, await newPerson(request))
    await page.route(addresses, answer)
    await page.goto('/dashboard')
    await expect(page.getByText('还没有打开，请检查网络')).toBeVisible()
    // The test neither reloads nor taps after this, so the balance can appear only if the page
    // tries again by itself.
    await page.unroute(addresses)
    await expect(page.getByText('账户总余额')).toBeVisible()
    await expect(page.getByText('还没有打开，请检查网络')).toHaveCount(0)
  })
}

test('code that never comes is waited for three times, then by a button', async ({ page }) => {
  let opened = 0
  await page.route(/\/built\/.*js/, cut)
  await page.route('**/user/login', (route) => {
    // Counts each load of the document and lets it through; only the scripts are cut.
    opened++
    return route.continue()
  })
  await page.goto('/user/login')
  // One load comes from goto and three from the page itself, which makes 4. The long timeout
  // leaves room for the pauses between its tries.
  await expect.poll(() => opened, { timeout: 60_000 }).toBe(4)
  await expect(page.getByText('连上后会自动打开。')).toBeHidden()
  await page.unroute(/\/built\/.*js/)
  await page.getByText('重新打开').click()
  await expect(page.getByText('进入官方体验账号')).toBeVisible()
})

// The function's name becomes part of the title, so the two tests have different titles, as
// Playwright demands within one file.
for (const answer of [cut, restarting]) {
  test(`a screen that didn't come is told of, and opens by the button: ${answer.name}`, async ({ page, request }) => {
    await signIn(page, await newPerson(request))
    await page.goto('/my/account')
    const leading = page.getByText('修改密码')
    await expect(leading).toBeVisible()
    // Blocked only once the account page stands, so that what fails is the code of the next screen
    // and not the app as a whole.
    await page.route('**/built/*', answer)
    await leading.click()
    await expect(refusal(page)).toHaveText('页面没有打开，请检查网络后再试。')
    await press(page, '重新加载')
    // With the files still blocked, trying again has to end in the same message and not in an
    // empty screen.
    await expect(refusal(page)).toHaveText('页面没有打开，请检查网络后再试。')
    await page.unroute('**/built/*')
    await press(page, '重新加载')
    await expect(page).toHaveURL('/userself/changePassword')
  })
}

test('an app older than its server opens anew, where its user was going', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await page.goto('/my/account')
  const leading = page.getByText('修改密码')
  await expect(leading).toBeVisible()
  // Status 404 means that the server is there but no longer has the file, so trying again can't
  // help. The app is expected to offer a fresh start here, where a cut line or a 502 gets a reload
  // button.
  await page.route('**/built/*', (route) => route.fulfill({ status: 404 }))
  await leading.click()
  await expect(refusal(page)).toContainText('重新打开簿朗通后，才能打开页面')
  await page.unroute('**/built/*')
  await press(page, '重新打开')
  await expect(page.getByPlaceholder('请输入原登录密码')).toBeVisible()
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
  // This wrong code passes the step unnoticed and is refused only when the registration is sent.
  // The test then corrects the code and registers without typing the name and passwords again, so
  // the form has to keep them.
  await page.getByPlaceholder('请输入短信验证码').fill('4321')
  await press(page, '下一步')
  await page.getByPlaceholder('请输入用户名').fill('王小明')
  await page.getByPlaceholder('请设置登录密码').fill('lvcha27')
  await press(page, '确定注册')
  await expect(page.getByText('请再输入一次密码')).toBeVisible()
  await page.getByPlaceholder('请再输入一次登录密码').fill('lvcha2')
  await press(page, '确定注册')
  await expect(page.getByText('两次输入密码不一致！')).toBeVisible()
  await page.getByPlaceholder('请再输入一次登录密码').fill('lvcha27')
  await press(page, '确定注册')
  await expect(refusal(page)).toHaveText('短信验证码不正确')
  await press(page, '确认')
  await page.getByPlaceholder('请输入短信验证码').fill(code)
  await press(page, '下一步')
  await press(page, '确定注册')
  await expect(page.getByText('注册成功')).toBeVisible()
  await expect(page).toHaveURL('/user/company-create-or-join')
})

test('a taken number cannot be registered again', async ({ page, request }) => {
  const { mobile } = await newPerson(request, { company: null })
  await accepted(page)
  // The number comes in through the address, so only the picture code has to be typed.
  await page.goto('/user/login-by-wechat-bind-mobile?type=3&mobile=' + mobile)
  await page.getByPlaceholder('请输入图形验证码').fill(code)
  await picture(page)
  await press(page, '下一步')
  await expect(refusal(page)).toHaveText('该手机号已经注册，请直接登录')
  await expect(page.getByPlaceholder('请输入短信验证码')).toBeHidden()
})

test('a wrong password or picture code is told, and what was typed stays', async ({ page, request }) => {
  const { mobile, password } = await newPerson(request)
  await accepted(page)
  // Each row has one thing wrong and the other right, so the message shows which of the two was
  // refused.
  for (const [secret, pictureCode, message] of [
    ['wrong123', code, '手机号码或密码不正确'],
    [password, '0000', '图形验证码不正确'],
  ]) {
    await enter(page, mobile, secret, pictureCode)
    await expect(refusal(page)).toHaveText(message)
    await expect(page.getByPlaceholder('请输入手机号')).toHaveValue(mobile)
  }
  await enter(page, mobile, password)
  await expect(page).toHaveURL('/dashboard')
})

test('a forgotten password is replaced', async ({ page, request }) => {
  const { mobile, password } = await newPerson(request)
  await accepted(page)
  await page.goto('/user/loginMobile')
  await page.getByPlaceholder('请输入手机号').fill(mobile)
  // No password looks like this. Were it said at once, the link would slip away from under the thumb.
  await page.getByPlaceholder('请输入密码').fill('abcde')
  // Playwright's tap sends touch events and needs a context with touch enabled.
  await page.getByRole('link', { name: '忘记密码' }).tap()
  await expect(page.getByPlaceholder('请输入手机号')).toHaveValue(mobile)
  await fillCodes(page, '验证码发送成功，请注意查收')
  await press(page, '下一步')
  await page.getByPlaceholder('请设置登录密码').fill('new456')
  await page.getByPlaceholder('请再输入一次登录密码').fill('new456')
  await press(page, '保存')
  await expect(page.getByText('重置成功')).toBeVisible()
  await expect(page).toHaveURL('/user/login')

  // Both halves count: the old password must be refused, and the new one must open the dashboard.
  await enter(page, mobile, password)
  await expect(refusal(page)).toHaveText('手机号码或密码不正确')
  await enter(page, mobile, 'new456')
  await expect(page).toHaveURL('/dashboard')
})

test('a user moves to another number', async ({ page, request }) => {
  const person = await newPerson(request)
  await signIn(page, person)
  const mobile = freshMobile()
  await page.goto('/my/account')
  await page.getByText('手机尾号').click()
  await page.getByText('修改手机号').click()
  await page.getByPlaceholder('请输入完整的原手机号').fill(person.mobile)
  await page.getByPlaceholder('请输入登录密码').fill(person.password)
  await page.getByPlaceholder('请输入手机号').fill(mobile)
  await fillCodes(page, '发送成功')
  await press(page, '保存')
  await expect(page.getByText('保存成功', { exact: true })).toBeVisible()
  await expect(page).toHaveURL('/my/account')
  // The middle four digits are masked: 13800004211 is shown as 138****4211. The fixed 138 holds
  // because freshMobile starts every number with it.
  await expect(page.getByText(`138****${mobile.slice(-4)}`)).toBeVisible()

  await enter(page, mobile, person.password)
  await expect(page).toHaveURL('/dashboard')
})
