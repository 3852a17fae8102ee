/*
 * Takes orders through the browser, from an empty company to the delivered goods. Units, types and
 * most commodities are set up over the API first, then the signed-in page does what a user would.
 * The steps within a test build on each other: the amounts expected later follow from the
 * quantities, units and deletions before them.
 */
import { expect, test, type APIRequestContext, type Page } from '@playwright/test'
import { newPerson, signIn } from './people'
import { card, chooseIn, dialog, field, save as saveForm, sheet } from './screen'

/** Somebody who sells five kinds of stationery, two of them in boxes, too. */
async function seller(request: APIRequestContext) {
  const person = await newPerson(request)
  const { ask, companyId } = person
  for (const jldwName of ['个', '箱']) await ask('/api/stuff/create-jldw', { companyId, jldwName, isAvailable: 1, orderby: 100000 })
  const units = await ask<{ dmJldwId: number; jldwName: string }[]>('/api/stuff/list-jldws', { companyId })
  // Looked up by name because the ids are given by the server; the order of the list doesn't
  // matter.
  const [piece, box] = ['个', '箱'].map((name) => units.find(({ jldwName }) => jldwName === name)!.dmJldwId)
  const boxed = { jldw1: piece, jldw2: box, jldw1Rate: 1, jldw2Rate: 12, jldwCombineName: '个:箱(1:12)' }
  await ask('/api/stuff/create-jldw-combine', { companyId, ...boxed, isAvailable: 1, orderby: 100000 })
  // Takes the first combination listed, which relies on the new company having no other before it.
  const [{ dmJldwCombineId }] = await ask<{ dmJldwCombineId: number }[]>('/api/stuff/list-jldw-combines', { companyId })
  const sold: [name: string, price: number][] = [
    ['铅笔', 1.5],
    ['橡皮', 0.8],
    ['直尺', 2],
    ['胶水', 3.3],
    ['订书机', 18],
  ]
  for (const [stuffName, stuffJldw1Xsdj] of sold) {
    // Only the glue is sold in both units: 3.30 apiece or 36 for a box of 12. The others have a
    // single unit and no second price.
    const unit = stuffName === '胶水' ? { stuffJldwCombine: dmJldwCombineId, stuffJldw2Xsdj: 36 } : { stuffJldw1: piece }
    // Sent as JSON, whereas `ask` sends a form, so the session header and the check of the answer
    // are repeated here.
    const response = await request.post('/api/stuff/create-stuff', {
      data: { companyId, stuffName, stuffJldw1Xsdj, ...unit, isAvailable: 1 },
      headers: { subjectId: person.subjectId },
    })
    expect(response.ok(), await response.text()).toBe(true)
  }
  return person
}

const pick = (page: Page, name: string) => page.getByRole('checkbox', { name }).first().click()
/**
 * Counts from 1, as the lines of an order are spoken of; nth counts from 0.
 */
const quantity = (page: Page, number: number) => page.getByPlaceholder('请输入数量').nth(number - 1)
/**
 * The bracket tells this button of the order from a plain 保存, which the commodity form has and
 * `saveForm` presses.
 */
const save = (page: Page) => page.getByRole('button', { name: /^保存 \(/ }).click()

test('a company adds its first commodity from an order, which then takes it, for less than a cent apiece', async ({ page, request }) => {
  const person = await newPerson(request)
  const { ask, companyId } = person
  await ask('/api/stuff/create-jldw', { companyId, jldwName: '张', isAvailable: 1, orderby: 100000 })
  await ask('/api/stuff/create-stuff-type', { companyId, stuffTypeName: '纸品', isAvailable: 1 })
  await signIn(page, person)
  await page.goto('/dashboard')
  await page.getByText('购货订单').click()
  await page.getByLabel('新增').click()
  const remark = page.getByPlaceholder('请输入备注')
  await remark.fill('急单')
  await page.getByText('请先添加商品').click()
  await page.locator('.van-popup:visible').getByRole('button', { name: '添加商品' }).click()
  await dialog(page).getByRole('button', { name: '确认' }).click()

  await page.getByPlaceholder('请输入商品名称').fill('复印纸')
  await page.getByPlaceholder('请选择商品类型').click()
  await page.getByRole('option', { name: '纸品' }).click()
  await page.getByPlaceholder('请选择计量单位').click()
  await page.getByRole('option', { name: '张' }).click()
  await page.getByPlaceholder('请输入采购价').fill('0.0245')
  await page.getByPlaceholder('请输入销售价').fill('0.15')
  await saveForm(page)

  // The order was left for the commodity form and come back to, and what had been typed before
  // must have outlived that.
  await expect(remark).toHaveValue('急单')
  await page.getByText('请先添加商品').click()
  await pick(page, '复印纸')
  await page.getByText('确定(1)').click()
  await expect(page.getByText('￥0.15')).toBeVisible()
  await quantity(page, 1).fill('1000')
  // 1000 × 0.0245 = 24.50. A price cut to whole cents would give 20.00 instead, so this shows that
  // the further decimals are kept.
  await page.getByPlaceholder('请输入单价').fill('0.0245')
  await save(page)
  await expect(card(page)).toContainText('购货金额：24.50')
})

test('a salesman takes an order of five items, changes it, has it audited and delivers it', async ({ page, request }) => {
  await signIn(page, await seller(request))
  await page.goto('/dashboard')
  await page.getByText('销货订单').click()
  await page.getByLabel('新增').click()
  await expect(page.getByRole('heading', { name: '新增销货单' })).toBeVisible()
  await save(page)
  await expect(page.getByText('至少需要选择一个商品')).toBeVisible()

  await page.getByText('请先添加商品').click()
  await pick(page, '订书机')
  await page.getByPlaceholder('请输入编号/名称/备注').fill('胶')
  // Waits until the search has taken effect. The stapler picked before is now hidden but must stay
  // picked, or the count of 5 below would not be reached.
  await expect(page.getByRole('checkbox', { name: '订书机' })).toHaveCount(0)
  await pick(page, '胶水')
  await page.getByPlaceholder('请输入编号/名称/备注').fill('')
  for (const name of ['铅笔', '橡皮', '直尺']) await pick(page, name)
  await page.getByText('确定(5)').click()
  await expect(quantity(page, 1)).toBeFocused()
  // Enter has to move the focus to the next quantity, as nothing else here does. The lines stand
  // in the order in which the goods were created, not picked: 10 × 1.5 + 20 × 0.8 + 3 × 2 + 4 ×
  // 3.3 + 5 × 18 = 140.20.
  for (const typed of ['10', '20', '3', '4', '5']) {
    await page.keyboard.type(typed)
    await page.keyboard.press('Enter')
  }
  await expect(page.getByText('￥140.20')).toBeVisible()

  await page.getByRole('switch').click()
  await field(page, '联系人').getByRole('textbox').fill('王芳')
  await field(page, '手机号').getByRole('textbox').fill('12345678901')
  await save(page)
  await expect(page.getByText('请输入正确的手机号')).toBeVisible()
  await field(page, '手机号').getByRole('textbox').fill('13812345678')
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(card(page)).toContainText('销货金额：140.20')

  await card(page).click()
  await sheet(page).getByText('修改').click()
  await expect(quantity(page, 2)).toHaveValue('20.0000')
  // The fourth line is the glue. Its 4 pieces become 4 boxes, at 36 each.
  await page.getByPlaceholder('请选择单位').nth(3).click()
  const units = page.locator('.van-picker:visible')
  await units.getByText('箱', { exact: true }).click()
  await units.getByText('确认').click()
  await page.getByLabel('删除商品').first().click()
  await quantity(page, 1).fill('2.5')
  // Nothing of that is lost by a look at the invoices.
  await field(page, '关联发票').getByRole('button').click()
  await sheet(page).getByText('选取发票关联').click()
  await expect(page.getByRole('heading', { name: '选取发票进行关联' })).toBeVisible()
  await page.goBack()
  await expect(quantity(page, 1)).toHaveValue('2.5')
  await page.getByPlaceholder('请填写优惠金额').fill('1')
  await save(page)
  // 2.5 × 0.8 + 3 × 2 + 4 × 36 + 5 × 18 = 242, less the discount of 1.
  await expect(card(page)).toContainText('销货金额：241.00')

  await card(page).click()
  await sheet(page).getByText('审核', { exact: true }).click()
  await expect(page.getByText('操作成功')).toBeVisible()
  // The name that `newPerson` gives when none is asked for.
  await expect(card(page)).toContainText('审核人：陈晓')
  await chooseIn(page, '更多操作', '出库')
  await card(page).click()
  await page.getByRole('button', { name: '出库', exact: true }).click()
  await expect(page.getByRole('heading', { name: '新增出库单' })).toBeVisible()
  // Four of the five lines are left after the deletion.
  await expect(page.getByText('关联出库单号：XH')).toHaveCount(4)
  await save(page)
  await expect(card(page)).toContainText('订单状态：全部出库')
})
