import { expect, type Page } from '@playwright/test'

/** What journeys look for and do on nearly every screen. */

/** As the books count days. */
export const today = () => new Intl.DateTimeFormat('sv', { timeZone: 'Asia/Shanghai' }).format(new Date())

/** The records of a list, or those with this text. */
export const card = (page: Page, text?: string | RegExp) => page.locator('.my-list-item', { hasText: text })

export const sheet = (page: Page) => page.locator('.van-action-sheet:visible')

/** Not one that is just going away. */
export const dialog = (page: Page) => page.locator('.van-dialog:visible:not(.van-dialog-bounce-leave-active)')

export const field = (page: Page, label: string) => page.locator('.van-field', { hasText: label }).first()

export const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })

/** A sum in the bar below a list. */
export const total = (page: Page, name: string) => page.locator('.my-total-bar:visible div', { hasText: name }).last().locator('dd')

/** Answers the question that a dialog asks. */
export const confirm = (page: Page) => dialog(page).getByRole('button', { name: '确认', exact: true }).click()

/** The button below a form. */
export const save = (page: Page) => page.locator('footer').getByRole('button', { name: '保存', exact: true }).click()

/** Taps the button below a form and goes back before the server has answered this request. */
export async function leaveWhileSaving(page: Page, request: string) {
  let answer = () => {}
  const left = new Promise<void>((resolve) => (answer = resolve))
  await page.route(`**/${request}`, async (route) => {
    const response = await route.fetch()
    await left
    await route.fulfill({ response })
  })
  const sent = page.waitForRequest(`**/${request}`)
  await save(page)
  await sent
  await page.goBack()
  await expect(page.locator('.my-nameplate')).toBeVisible()
  const answered = page.waitForResponse(`**/${request}`)
  answer()
  await answered
  await page.unroute(`**/${request}`)
}

/** An entry of a menu that stands behind a button of the title bar. */
export async function chooseIn(page: Page, menu: string, entry: string) {
  await page.getByLabel(menu).click()
  await page.getByText(entry, { exact: true }).click()
}

/** One of the few options of a field, on wheels. */
export async function choose(page: Page, label: string, option: string) {
  await field(page, label).click()
  const picker = page.locator('.van-picker:visible')
  await picker.getByText(option, { exact: true }).click()
  await picker.getByText('确认').click()
  await expect(picker).toHaveCount(0)
}
