/*
 * Attaches files, looks at them in the preview and removes them, by touch as on a phone. attach
 * goes through the app's own menu and the browser's file chooser, while move sends raw touch
 * events for what a tap can't do: pinching and swiping. The tests on the demo pages need no
 * signing in; the last one uploads a picture for a new company and signs in to find it. Sizes and
 * positions are compared with the picture's box as it was before the first gesture.
 */
import { readFileSync } from 'node:fs'
import { expect, test, type Page } from '@playwright/test'
import { newPerson, signIn } from './people'

/**
 * Both paths are relative to the working directory, so the tests have to be started from the
 * project's root.
 */
const receipt = 'src/views/demo/samples/receipt.png'
const ledger = 'src/views/demo/samples/ledger.pdf'

/**
 * The name must match exactly, or a longer name containing it would do as well. tap needs a
 * browser context with touch switched on.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()

async function attach(page: Page, file: string) {
  await press(page, '添加附件')
  // The wait starts before the tap that opens the chooser. Started afterwards, it could miss the
  // event.
  const chooser = page.waitForEvent('filechooser')
  await press(page, '从文件中获取')
  await (await chooser).setFiles(file)
}

/** Moves fingers over the glass; each is given by where it starts and where it ends. */
async function move(page: Page, ...fingers: [from: [number, number], to: [number, number]][]) {
  // Playwright's own touchscreen only taps, so the events go through the DevTools protocol, which
  // ties these tests to Chromium.
  const glass = await page.context().newCDPSession(page)
  const steps = 6
  // Seven events in all: step 0 puts the fingers down at their starts, steps 1 to 6 move them, and
  // the last lands exactly on the ends. A finger going from 145 to 95 moves by 50 / 6 each time.
  for (let step = 0; step <= steps; step++) {
    const touchPoints = fingers.map(([from, to], id) => ({
      id,
      x: from[0] + ((to[0] - from[0]) * step) / steps,
      y: from[1] + ((to[1] - from[1]) * step) / steps,
    }))
    await glass.send('Input.dispatchTouchEvent', { type: step ? 'touchMove' : 'touchStart', touchPoints })
  }
  await glass.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

test('a picture and a PDF are attached and looked at', async ({ page }) => {
  await page.goto('/demo/myImgUploader')
  await attach(page, receipt)
  await attach(page, ledger)
  const remarks = page.getByPlaceholder('备注')
  await remarks.first().fill('三月"收据"<b>')
  await expect(remarks.first()).toHaveValue('三月收据b')

  await page.getByRole('button', { name: '查看附件' }).first().tap()
  const preview = page.getByRole('dialog', { name: '查看附件' })
  const picture = preview.locator('img')
  await expect(preview).toContainText('三月收据b')
  const upright = (await picture.boundingBox())!

  await press(page, '旋转')
  // The natural size changes with the turn, which styling alone could not bring about: the picture
  // itself is made anew. Three more turns complete the circle and must restore the first box.
  await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth > img.naturalHeight)).toBe(true)
  for (let turn = 0; turn < 3; turn++) await press(page, '旋转')
  await expect.poll(() => picture.boundingBox()).toEqual(upright)

  // What is between the fingers stays there while they spread.
  await move(
    page,
    [
      [145, 400],
      [95, 400],
    ],
    [
      [245, 400],
      [295, 400],
    ],
  )
  // The fingers go from 100 apart (145 and 245) to 200 apart (95 and 295), hence twice the width.
  await expect.poll(async () => (await picture.boundingBox())!.width).toBeCloseTo(upright.width * 2, 0)
  const { x, width } = (await picture.boundingBox())!
  // The middle between the fingers stays at 195, so the share of the picture to the left of it
  // must be the same as before.
  expect((195 - x) / width).toBeCloseTo((195 - upright.x) / upright.width, 2)
  await move(
    page,
    [
      [145, 400],
      [195, 400],
    ],
    [
      [345, 400],
      [295, 400],
    ],
  )
  // Half the distance undoes the doubling. This time the middle is 245, and still the picture has
  // to come back to its first place.
  await expect.poll(() => picture.boundingBox()).toEqual(upright)

  await move(page, [
    [300, 400],
    [100, 400],
  ])
  await expect(preview).toContainText('2 / 2')
  await expect(preview).toContainText('/ 5')
  const number = page.getByLabel('页码')
  await press(page, '上一页')
  // One step back from where the document opens leads round to the last of its 5 pages.
  await expect(number).toHaveValue('5')
  await number.fill('2')
  await number.press('Enter')
  await expect(preview.locator('.pdf-page').nth(1).locator('canvas')).toBeInViewport()
  await press(page, '关闭')

  await page.getByRole('button', { name: '删除' }).first().tap()
  await press(page, '确认')
  await expect(remarks).toHaveCount(1)
})

test('a step back closes the preview and leaves the form as it is', async ({ page }) => {
  await page.goto('/demo/index')
  await page.getByText('图片上传').tap()
  await attach(page, receipt)
  const thumbnail = page.getByRole('button', { name: '查看附件' })
  const preview = page.getByRole('dialog', { name: '查看附件' })

  await thumbnail.tap()
  await expect(preview).toBeVisible()
  await page.goBack()
  await expect(preview).toBeHidden()
  await expect(thumbnail).toBeVisible()

  await thumbnail.tap()
  await press(page, '关闭')
  await expect(preview).toBeHidden()
  // Its step in the history goes a moment later.
  await expect.poll(() => page.evaluate(() => Boolean(history.state.covers))).toBe(false)
  // The preview's own history entry must be gone by now, or this step would use it up and the form
  // would stay.
  await page.goBack()
  await expect(page).toHaveURL('/demo/index')
  await expect(page.getByText('图片上传')).toBeVisible()
})

test('a preview that the network kept away is told of, and opens by the button', async ({ page }) => {
  // The preview's script is fetched separately, so it can fail while the page works. The block has
  // to be lifted before the retry, which needs the same script.
  const code = '**/MyFilePreview*.js'
  await page.route(code, (route) => route.abort())
  await page.goto('/demo/myImgUploader')
  await attach(page, receipt)
  await press(page, '查看附件')
  await expect(page.getByText('附件没有打开，请检查网络后再试。')).toBeVisible()
  await page.unroute(code)
  await press(page, '重新加载')
  await expect(page.getByRole('dialog', { name: '查看附件' })).toBeVisible()
})

test("one of the company's latest pictures is looked at", async ({ page, request }) => {
  const { companyId, ask, ...person } = await newPerson(request)
  const dataBase64 = `data:image/png;base64,${readFileSync(receipt, 'base64')}`
  await ask('/api/file/upload-base64-img', { companyId, uploadPath: 'assets_pics ', suffix: 'png', dataBase64 })
  await signIn(page, person)
  await page.goto('/accountBalance/selectRecentImage')
  await press(page, '图片1')
  await press(page, '查看大图')
  // 600 is the width expected of the uploaded file itself; a reduced copy would fail here.
  await expect(page.getByRole('dialog', { name: '查看附件' }).locator('img')).toHaveJSProperty('naturalWidth', 600)
})
