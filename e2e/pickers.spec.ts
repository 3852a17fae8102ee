/*
 * Tests the pickers of the forms by touch: searching a list, adding what is missing from it,
 * drawing a long one bit by bit and splitting an amount over projects. Most of it runs on a demo
 * page that holds these fields, the last test on real forms. Records are created and checked over
 * the API with the same person's session that the browser uses.
 */
import { expect, test, type Page } from '@playwright/test'
import { newPerson, signIn } from './people'

/**
 * Takes the first match, since a label may also occur within the text of a later field.
 */
const row = (page: Page, label: string) => page.locator('.van-field', { hasText: label }).first()
/**
 * A dialog is found by its accessible name or, where it has none, by the title in its text.
 */
const dialog = (page: Page, title: string) => page.getByRole('dialog', { name: title }).or(page.locator('.van-dialog', { hasText: title }))

async function openDemo(page: Page, person: Parameters<typeof signIn>[1]) {
  await signIn(page, person)
  await page.goto('/demo/myListPicker')
}

test('a partner who is missing from the list is added on the spot', async ({ page, request }) => {
  const person = await newPerson(request)
  await openDemo(page, person)
  await row(page, '对方单位').tap()
  await page.getByPlaceholder('请输入搜索关键字').fill('春和')
  await page.getByRole('img', { name: '添加对方单位' }).tap()
  const adding = dialog(page, '添加对方单位')
  await expect(adding.getByLabel('对方名称')).toBeFocused()
  // The word searched for in vain is carried over as the name of the new partner.
  await expect(adding.getByLabel('对方名称')).toHaveValue('春和')
  // Both fields are made wrong at once, and both messages have to appear together.
  await adding.getByLabel('对方名称').fill('')
  await adding.getByLabel('电话').fill('123')
  await adding.getByRole('button', { name: '确认' }).tap()
  await expect(adding).toContainText('名称不能为空')
  await expect(adding).toContainText('请输入正确的号码。')
  await adding.getByLabel('对方名称').fill('春和茶舍')
  await adding.getByLabel('电话').fill('13800000001')
  await adding.getByRole('button', { name: '确认' }).tap()
  await expect(page.getByText('添加成功')).toBeVisible()
  await expect(row(page, '对方单位').getByRole('textbox')).toHaveValue('春和茶舍')

  const partners = await person.ask<object[]>('/api/partner/list-for-setting', { companyId: person.companyId })
  // The whole list is compared, so this also shows that the refused attempt before left no record
  // behind.
  expect(partners).toEqual([expect.objectContaining({ partnerName: '春和茶舍', partnerTel: '13800000001', isFromCrm: 1 })])
  await row(page, '对方单位').tap()
  // Names are also found by the initials of their pinyin: chun he cha she gives "chcs". No initial
  // is an x, so "chx" finds nothing, which proves that the list reacts before the right letters
  // are typed.
  await page.getByPlaceholder('请输入搜索关键字').fill('chx')
  await expect(page.getByRole('option')).toHaveCount(0)
  await page.getByPlaceholder('请输入搜索关键字').fill('chcs')
  await expect(page.getByRole('option')).toHaveText(['春和茶舍'])
})

test('a long list is drawn as far as it was scrolled, and its last record can be chosen', async ({ page, request }) => {
  const person = await newPerson(request)
  // More than three times the 20 options drawn at first, so the rest must be added while
  // scrolling.
  const names = Array.from({ length: 70 }, (_, index) => `客户${index + 1}`)
  for (const partnerName of names) await person.ask('/api/partner/create', { companyId: person.companyId, partnerName })
  await openDemo(page, person)
  await row(page, '对方单位').tap()
  await expect(page.getByRole('option')).toHaveCount(20)
  const list = page.getByRole('listbox')
  const height = () => list.evaluate(({ scrollHeight }) => scrollHeight)
  const before = await height()
  await list.evaluate((element) => element.scrollTo(0, element.scrollHeight))
  await expect(page.getByRole('option')).toHaveCount(70)
  // The room for options not yet drawn is reserved from the start; otherwise the scroll bar would
  // jump as they are added.
  expect(await height()).toBe(before)
  const last = page.getByRole('option').last()
  // Read from the screen, so the test doesn't depend on how the list is sorted.
  const name = await last.innerText()
  await last.tap()
  await expect(row(page, '对方单位').getByRole('textbox')).toHaveValue(name)
})

test('an amount is split over projects, to the cent', async ({ page, request }) => {
  const person = await newPerson(request)
  for (const projectName of ['门店', '网店']) await person.ask('/api/project/create', { companyId: person.companyId, projectName })
  await openDemo(page, person)
  await row(page, '金额').getByRole('textbox').fill('0.3')
  await page.getByRole('button', { name: '增加项目', exact: true }).tap()
  for (const [index, [project, amount]] of [
    ['门店', '0.1'],
    ['网店', '0.21'],
  ].entries()) {
    await row(page, `归属项目${index + 1}`)
      .getByRole('textbox')
      .tap()
    await page.getByRole('option', { name: project }).tap()
    await page.getByLabel(`项目金额${index + 1}`).fill(amount)
  }
  await page.getByRole('button', { name: '检查' }).tap()
  // innerText includes line breaks as they are laid out, while textContent drops those made by
  // elements.
  await expect(dialog(page, '出错了')).toContainText('归属金额合计（0.31）\n超过收支金额（0.3）了', { useInnerText: true })
  await page.getByRole('button', { name: '确认' }).tap()
  // The last button belongs to the second project, which gets what the first leaves over. In
  // floating point 0.3 - 0.1 is 0.19999999999999998, so the result must be rounded, not cut, to
  // read 0.20.
  await page.getByRole('button', { name: '自动算' }).last().tap()
  await expect(page.getByLabel('项目金额2')).toHaveValue('0.20')
  await page.getByRole('button', { name: '检查' }).tap()
  // The demo page shows the values it would send as JSON; with two projects the entry is marked as
  // split.
  await expect(dialog(page, '归属项目')).toContainText('"isMultiProject":1')
})

test('what a colleague has added meanwhile is found in a form, and what the form led to add is offered there', async ({
  page,
  request,
}) => {
  const { companyId, ask, ...person } = await newPerson(request)
  await signIn(page, person)
  await page.goto(`/project/add?companyId=${companyId}`)
  await row(page, '对方单位').tap()
  // Created after the picker was opened, so the search has to find a partner who was not there at
  // that moment.
  await ask('/api/partner/create', { companyId, partnerName: '春和茶舍' })
  // Two words parted by a space, one in characters and one in initials; the name matches both.
  await page.getByPlaceholder('请输入搜索关键字').fill('茶 ch')
  await expect(page.getByRole('option')).toHaveText(['春和茶舍'])
  await page.getByRole('img', { name: '添加对方单位' }).tap()
  await page.getByLabel('对方名称').fill('春和茶舍')
  await dialog(page, '添加对方单位').getByRole('button', { name: '确认' }).tap()
  // The same name is not forbidden, but asked about first. The question stays unanswered, as the
  // test goes on to another form.
  await expect(page.getByText('已有“春和茶舍”，确定要再添加一个同名的吗？')).toBeVisible()

  await page.goto('/stuff/goods-edit?type=add')
  await row(page, '商品类别').tap()
  await page.getByLabel('添加商品类别').tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await page.getByPlaceholder('请输入类别名称').fill('茶叶')
  // Takes the last such button, because the form left behind may still be in the document with a
  // save button of its own.
  await page.getByRole('button', { name: '保存', exact: true }).last().tap()
  // Back in the first form, the picker must offer the new type without a reload of the page.
  await row(page, '商品类别').tap()
  await expect(page.getByRole('option', { name: '茶叶' })).toBeVisible()
})
