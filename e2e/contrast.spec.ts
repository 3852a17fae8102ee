/*
 * Visits a series of pages in a demo session and fails where words have a contrast of less than
 * 4.5 to 1 with their background. For each path the test waits for a known phrase and then has the
 * browser run faintWords, which returns the offending words with their ratios. An empty list
 * passes; otherwise the failure shows the path beside the list.
 */
import { expect, test } from '@playwright/test'
import { newSession, signIn } from './people'

/** Words of the page that stand out too little from their ground, with the contrast that they reach. */
function faintWords() {
  // Playwright sends the function to the page as source, so its helpers have to stay inside it:
  // nothing from the module can be reached there.
  type Colour = number[]
  const read = (colour: string): Colour => colour.match(/[\d.]+/g)!.map(Number)
  // Lays a translucent colour over an opaque one. Black with alpha 0.5 on white gives 0 * 0.5 +
  // 255 * 0.5 = 127.5 per channel; a missing alpha counts as 1.
  const mix = ([r, g, b, alpha = 1]: Colour, ground: Colour) => [r, g, b].map((part, at) => part * alpha + ground[at] * (1 - alpha))
  const light = (colour: Colour) => {
    const [r, g, b] = colour.map((part) => (part <= 10 ? part / 3294.6 : ((part / 255 + 0.055) / 1.055) ** 2.4))
    return 0.2126 * r + 0.7152 * g + 0.0722 * b
  }
  /** None where a gradient or a picture is the ground. */
  function groundOf(element: Element | null): Colour | undefined {
    if (!element) return [255, 255, 255]
    const { backgroundColor, backgroundImage } = getComputedStyle(element)
    if (backgroundImage !== 'none') return
    const own = read(backgroundColor)
    // Three parts mean an opaque colour, which ends the climb. With a fourth part the parents show
    // through and are worked out first.
    if (own[3] === undefined) return own
    const below = groundOf(element.parentElement)
    return below && mix(own, below)
  }

  return [...document.querySelectorAll('body *')].flatMap((element) => {
    const placeholder = element instanceof HTMLInputElement && !element.value ? element.placeholder : ''
    // Only the element's own text counts, since text in children is judged with their own colours.
    const words = placeholder || [...element.childNodes].map((node) => (node instanceof Text ? node.data.trim() : '')).join('')
    const ground = groundOf(element)
    if (!words || !ground || !element.checkVisibility({ checkOpacity: true }) || element.closest(':disabled')) return []
    const colour = mix(read(getComputedStyle(element, placeholder ? '::placeholder' : null).color), ground)
    const [dark, bright] = [light(colour), light(ground)].sort((one, other) => one - other)
    // Grey 119 on white has a luminance of about 0.184, so 1.05 / 0.234 gives 4.48 and is
    // reported.
    const contrast = (bright + 0.05) / (dark + 0.05)
    return contrast < 4.5 ? [`${words}: ${contrast.toFixed(2)}`] : []
  })
}

test('words can be read on their ground', async ({ page, request }) => {
  const subjectId = await newSession(request)
  // The demo login is tied to the session by its header, so the session must exist first and is
  // then handed to the browser.
  await request.post('/api/user-login/loginByDemo', { headers: { subjectId } })
  await signIn(page, { subjectId })
  for (const [path, words] of [
    ['/dashboard', '账户余额'],
    ['/accountBalance/index', '收支科目'],
    ['/accountBalance/rjzEdit', '交易账户'],
    ['/shouldIncPay/inc/index', '应收余额'],
    ['/ysyfyj/index', '预收余额'],
    ['/baoxiao/index', '审批不同意'],
    ['/baoxiao/add', '暂无数据'],
    ['/shenpi/index', '审批事项'],
    ['/reportBalance/index', '收入支出一览表'],
    ['/baoxiao/sp?companyId=1&baoxiaoId=1000003', '费用合计'],
    ['/goods/index?menu=0&title=物品', '领用'],
    ['/demo/myDataList', '加载更多'],
    ['/userself/changePassword', '保存'],
    ['/guide/contactUs', '查看二维码添加'],
  ]) {
    await page.goto(path)
    await expect(page.getByText(words).first()).toBeVisible()
    expect(await page.evaluate(faintWords), path).toEqual([])
  }
})
