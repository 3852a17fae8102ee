/*
 * Opens the demonstration pages and the debug screen and checks that they work without errors,
 * most of them for somebody who isn't signed in. Where an account is needed, the test waits for
 * the page to store its subjectId and then logs that session in through the API. The route table
 * supplies the pages, so a demo route added there is tested as well.
 */
import { expect, test, type Page } from '@playwright/test'
import { routeTable } from '../src/app/routeTable'

/** What goes wrong in the page. That the server refuses people who aren't signed in is as it should be. */
function errorsOf(page: Page) {
  // Has to be called before the page is opened, since earlier events aren't delivered later. The
  // array is returned while still empty and keeps filling, so it is compared at the end of a test.
  const errors: string[] = []
  page.on('pageerror', ({ message }) => errors.push(message))
  page.on('console', (message) => {
    if (message.type() === 'error' && !message.text().includes('status of 401')) errors.push(message.text())
  })
  return errors
}

const info = (page: Page) => page.locator('.van-dialog__message')

test('the menu leads to nine demonstrations', async ({ page }) => {
  const errors = errorsOf(page)
  await page.goto('/debug/index')
  await page.getByText('DemoIndex').tap()
  const entries = page.locator('.van-cell')
  await expect(entries).toHaveText([
    '图标库',
    '日期选择',
    'Picker选择器',
    '带分组的树',
    '带分组标签的树',
    '图片上传',
    '数据列表展示',
    '表单1展示',
    'pdf使用测试',
  ])
  // The labels are read once, up front. Each tap leaves the menu, so it is opened again before the
  // next one.
  for (const entry of await entries.allTextContents()) {
    await page.getByText(entry, { exact: true }).tap()
    await expect(page).toHaveURL(/\/demo\/my/)
    await page.goto('/demo/index')
  }
  expect(errors).toEqual([])
})

for (const { path, title } of Object.values(routeTable).filter(({ path }) => path.startsWith('/demo/'))) {
  test(`${path} opens for people who are not signed in`, async ({ page }) => {
    const errors = errorsOf(page)
    // Waiting for the network to fall quiet gives late requests time to fail and be counted.
    await page.goto(path, { waitUntil: 'networkidle' })
    await expect(page).toHaveTitle(title)
    await expect(page).toHaveURL(path)
    await expect(page.locator('#app').first()).toContainText(/\S/)
    await expect(page.getByText('尚未上线')).toHaveCount(0)
    expect(errors).toEqual([])
  })
}

test('the debug screen never shows what a session is known by', async ({ page, request }) => {
  await page.goto('/debug/index')
  await page.waitForFunction(() => localStorage.getItem('subjectId'))
  await page.getByText('会话信息').tap()
  await expect(info(page)).toHaveText(/^subjectId: \*{6}\nRefreshToken: $/)

  const subjectId = await page.evaluate(() => localStorage.getItem('subjectId') ?? '')
  // request keeps its own cookies apart from the page, so the header is what ties this login to
  // the page's session. The reload lets the page take it up.
  await request.post('/api/user-login/loginByDemo', { headers: { subjectId } })
  await page.reload()
  await page.getByText('账号信息').tap()
  await expect(info(page)).toContainText('userId：18')
  await page.getByRole('button', { name: '确认' }).tap()
  await page.getByText('会话信息').tap()
  // The token is now filled but masked; before the login the same line ended empty.
  await expect(info(page)).toHaveText(/^subjectId: \*{6}\nRefreshToken: \*{6}$/)
})

test('an amount is shared by the projects of the sample receivable', async ({ page, request }) => {
  await page.goto('/demo/index')
  await page.waitForFunction(() => localStorage.getItem('subjectId'))
  const subjectId = await page.evaluate(() => localStorage.getItem('subjectId') ?? '')
  await request.post('/api/user-login/loginByDemo', { headers: { subjectId } })
  await page.goto('/demo/myForm1')
  await expect(page.locator('.van-field', { hasText: '归属项目' })).toHaveCount(3)
})

test('a picture is added, named and deleted in the sample form', async ({ page }) => {
  await page.goto('/demo/customForm')
  const model = page.locator('pre')
  const names = page.getByPlaceholder('备注')
  await expect(names).toHaveCount(2)

  await page.locator('.van-uploader__upload').tap()
  // Listening starts before the tap and is awaited after it, otherwise the event could pass
  // unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('文件夹').tap()
  await (await chooser).setFiles('src/views/demo/samples/receipt.png')
  // Two samples are there already, so index 2 is the new picture.
  await names.nth(2).fill('收据')
  await expect(model).toContainText('"name": "收据"')
  await expect(page.getByText('拍照')).toBeHidden()

  await page.getByRole('button', { name: '删除' }).last().tap()
  await page.getByRole('button', { name: '取消' }).tap()
  await expect(names).toHaveCount(3)
  await page.getByRole('button', { name: '删除' }).last().tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(names).toHaveCount(2)
})
