/*
 * Fills in the forms around goods: a menu's settings, new items, goods handed out and goods coming
 * in. keeper prepares a company with the given menus and stocked items at the server, and the
 * tests then work through the forms in the browser. setUp serves twice: at the start, and in the
 * first test as the other user who changes the settings while a form is open. addLine is for
 * records being handed out or changed, where several lines follow one another. Refused input is
 * tried along with good input, and the form must stay usable after it.
 */
import { expect, test, type APIRequestContext, type Page } from '@playwright/test'
import { newPerson, signIn, type Person } from './people'
import { card, chooseIn, confirm, dialog, field, save, today } from './screen'

const document = { configCode: 'ccc_goods_menu_jsons', configName: '物品管理jsons' }

/** Somebody who keeps supplies: how their company's menus are set up, and what there is. */
async function keeper(request: APIRequestContext, menus: object, ...items: [name: string, price: number, stock: number][]) {
  const person = await newPerson(request)
  const { ask, companyId, subjectId } = person
  await setUp(person, menus)
  for (const [goodsName, goodsXsdj, inoutSl] of items) {
    // The purchase price is one below the sales price, so a sum shows which of the two was used.
    await ask('/api/goods/create', { companyId, goodsMenu: 0, goodsName, goodsCgdj: goodsXsdj - 1, goodsXsdj, goodsJldw: '个' })
    // The first row is taken for the item just created, which holds as long as the newest comes
    // first.
    const { data } = await ask<{ data: { goodsId: number }[] }>('/api/goods/query', { companyId, goodsMenu: 0 })
    const detailList = [{ goodsId: data[0].goodsId, goodsXsdj, inoutSl }]
    const stocked = { companyId, goodsMenu: 0, inOrOut: 1, inoutRq: today(), detailList }
    // An item with a stock of 0 gets no record at all: it exists, but there is nothing of it to
    // hand out.
    if (inoutSl) await request.post('/api/goods-inout/create', { data: stocked, headers: { subjectId } })
  }
  return person
}

const setUp = ({ ask, companyId }: Person, menus: object) =>
  ask('/api/company/set-company-config', { companyId, ...document, configValue: JSON.stringify(menus) })

const inMenu = `menu=0&title=${encodeURIComponent('物品')}`

/** Chooses an item for a new line and says how much of it. */
async function addLine(page: Page, word: string, name: string, quantity: string) {
  await page.getByLabel(`添加${word}明细`).click()
  await page.getByPlaceholder('点击选择物品名称').click()
  await page.getByRole('option', { name }).click()
  // Choosing an item moves the focus to the quantity. The keys typed below go to whatever has the
  // focus, so without this wait they could be lost.
  await expect(page.locator('[name=inoutSl]')).toBeFocused()
  // 全部 is not typed: it presses the button that fills in all there is.
  if (quantity === '全部') await dialog(page).getByText('全部').click()
  else await page.keyboard.type(quantity)
  await dialog(page).getByRole('button', { name: '保存' }).click()
  // The dialog closes once the line is accepted. Waiting for that keeps it from covering the next
  // step.
  await expect(dialog(page)).toHaveCount(0)
}

test('a menu is set up while somebody else changes another one', async ({ page, request }) => {
  const person = await keeper(request, { menu_0: { title: '物品', is_avalible: 1 }, menu_9: { title: '礼品' } })
  await signIn(page, person)
  await page.goto('/setting/systemSetting/index')
  await page.getByText('物品管理配置').click()
  await page.getByText('礼品（未启用）').click()
  // Keys count from 0 and names from 1, so menu_9 is shown as 菜单10.
  await expect(page.getByText('菜单10')).toBeVisible()
  await expect(page.getByText('计量单位')).toHaveCount(0)
  await page.getByLabel('启用').click()
  await page.getByLabel('物品类别').click()
  await page.getByPlaceholder('请输入名称').fill('')
  await page.locator('.page-buttons').getByText('保存').click()
  // Being visible would not be enough: the message may lie outside the screen, and the form has to
  // scroll to it.
  await expect(page.getByText('名称不能为空')).toBeInViewport()
  await page.getByPlaceholder('请输入名称').fill('年节礼品')

  // The open form still holds the old title of menu_0 at this point.
  await setUp(person, { menu_0: { title: '办公用品', is_avalible: 1 }, menu_9: { title: '礼品' } })
  await page.locator('.page-buttons').getByText('保存').click()
  await expect(page.getByText('保存成功')).toBeVisible()
  const menus = await person.ask('/api/goods/get-goods-menu', { companyId: person.companyId })
  // Both changes must survive. Had the form sent back all it had loaded, menu_0 would be 物品 again.
  // The answer names the menus by bare number, without the menu_ of the settings.
  expect(menus).toMatchObject({ 0: { title: '办公用品' }, 9: { title: '年节礼品', is_avalible: 1 } })
})

test('items are added one after the other, with a new category and a new unit, and changed', async ({ page, request }) => {
  await signIn(page, await keeper(request, { menu_0: { is_avalible: 1, goods_type_valid: 1 } }))
  await page.goto(`/goods/index?${inMenu}`)
  await page.getByLabel('新增').click()
  await save(page)
  // The menu was set up with goods_type_valid at 1, and here an item without a category is
  // refused.
  await expect(page.getByText('物品类别不能为空')).toBeVisible()

  await field(page, '物品类别').click()
  await page.getByLabel('添加一级类别').click()
  await dialog(page).getByRole('textbox').fill('文具')
  await confirm(page)
  // A category made on the way is also chosen for the item, with no further tap.
  await expect(field(page, '物品类别').getByRole('textbox')).toHaveValue('文具')
  await field(page, '计量单位').click()
  await page.getByLabel('添加计量单位').click()
  await page.getByPlaceholder('请输入计量单位').fill('打')
  await confirm(page)
  await page.getByPlaceholder('请输入物品名称').fill('铅笔')
  await page.getByPlaceholder('请输入采购单价').fill('8')
  await page.getByText('保存并再添').click()
  await expect(page.getByPlaceholder('请输入物品名称')).toHaveValue('')

  await page.getByPlaceholder('请输入物品名称').fill('橡皮')
  await save(page)
  // Only the name was entered for the second item, so its category was carried over from the
  // first.
  await expect(card(page, '橡皮')).toContainText('物品类别：文具')
  await card(page, '铅笔').click()
  await page.getByText('修改', { exact: true }).click()
  await expect(page.getByPlaceholder('请输入采购单价')).toHaveValue('8.00')
  await expect(field(page, '计量单位').getByRole('textbox')).toHaveValue('打')
  // The wait is set up before the tap, and the form is saved only after the answer: saved earlier,
  // it could still hold the old number.
  const next = page.waitForResponse('**/goods/get-max*')
  await page.getByText('最大+1').click()
  await next
  await save(page)
  // With the highest number the pencil comes first, although the eraser was added after it.
  await expect(card(page).first()).toContainText('铅笔')
})

test('what is there is handed out with a discount, and the record is changed', async ({ page, request }) => {
  await signIn(page, await keeper(request, { menu_0: { is_avalible: 1 } }, ['订书机', 20, 3], ['胶水', 15, 8], ['直尺', 2, 0]))
  await page.goto(`/goods/index?${inMenu}`)
  await chooseIn(page, '更多操作', '出库领用登记')
  await page.getByText('今天').click()
  await save(page)
  await expect(dialog(page)).toContainText('领用明细不能为空')
  await confirm(page)
  await page.getByLabel('添加领用明细').click()
  await page.getByPlaceholder('点击选择物品名称').click()
  // The ruler has a stock of 0 and is not offered. The other two must appear in exactly this
  // order.
  await expect(page.getByRole('option')).toHaveText([/胶水/, /订书机/])
  await page.getByRole('button', { name: '关闭' }).click()
  await dialog(page).getByText('取消').click()

  await addLine(page, '领用', '订书机', '全部')
  await addLine(page, '领用', '胶水', '2')
  await page.getByText('有优惠').click()
  await page.getByPlaceholder('请输入优惠金额').fill('10')
  await page.getByText('有预收').click()
  await page.getByPlaceholder('请输入预收金额').fill('5')
  const sums = page.locator('.my-data-card footer')
  // 3 staplers at 20 and 2 glues at 15 make 90 for 5 pieces. Less the discount of 10 that is 80,
  // and less the 5 received beforehand 75.
  await expect(sums).toHaveText('金额合计：90.00元数量合计：5.00实际金额合计：80.00元实际应收金额合计：75.00元')
  await save(page)

  await card(page, '领用').click()
  await page.getByText('修改', { exact: true }).click()
  await expect(sums).toContainText('75.00元')
  await addLine(page, '领用', '胶水', '1')
  await save(page)
  // The line dialog accepts an item that is already listed; the repetition is refused when the
  // whole record is saved.
  await expect(dialog(page)).toContainText('领用明细中不能有重复物品')
  await confirm(page)
  await page.getByLabel('删除第2条').click()
  await confirm(page)
  // 4 is refused and 3, the quantity the record already had, is accepted. Both rounds go through
  // the same line, so the form must still work after the refusal.
  for (const quantity of ['4', '3']) {
    await page.getByLabel('修改第1条').click()
    await page.locator('[name=inoutSl]').fill(quantity)
    await dialog(page).getByRole('button', { name: '保存' }).click()
    await save(page)
    if (quantity === '3') continue
    // None are left, since this record has taken all.
    await expect(dialog(page)).toContainText('订书机：数量余额3，本次领用4')
    await dialog(page).getByText('取消').click()
  }
  await expect(card(page, '领用')).toContainText('75.00元')
})

test('what comes in makes a new item, and its payable begins with day, summary and amount', async ({ page, request }) => {
  const menu = { is_avalible: 1, create_or_update_goods_when_in: '1', notice_inc_pay: '10' }
  const person = await keeper(request, { menu_0: menu }, ['订书机', 20, 0])
  await signIn(page, person)
  await page.goto(`/goods/index?${inMenu}`)
  await card(page, '订书机').getByText('入库').click()
  await expect(page.locator('[name=inoutSl]')).toBeFocused()
  await page.keyboard.type('3')
  await page.getByPlaceholder('请输入物品名称').fill('大 订书机')
  await dialog(page).getByRole('button', { name: '保存' }).click()
  // The space in the name is what is refused: the same name without it passes below.
  await expect(dialog(page)).toContainText('输入的内容有不合规的字符。')
  await page.getByPlaceholder('请输入物品名称').fill('大订书机')
  await dialog(page).getByRole('button', { name: '保存' }).click()
  // The form was opened from an existing item, so a different name brings up a choice, and here a
  // new item is made of it.
  await page.getByRole('button', { name: '创建新物品' }).click()
  await expect(card(page, '大订书机').locator('.color-red').first()).toContainText('大订书机')

  await page.getByText('今天').click()
  await page.getByText('保存并再记').click()
  await page.getByText('3、继续入库登记').click()
  await page.getByText('今天').click()
  // The second record is saved without choosing an item or typing a quantity again: the line is
  // still there from the first.
  await save(page)
  await page.getByText('2、前往登记应付账款').click()
  await expect(page.getByRole('heading', { name: '记应付' })).toBeVisible()
  // 3 pieces at 20 each, for this record alone and not for both.
  await expect(page.locator('[name=shouldJe]')).toHaveValue('60')
  // Anchored at both ends: the summary must begin with the day and end with the sum, and only what
  // follows the item's name is left open.
  await expect(page.locator('[name=shouldZy]')).toHaveValue(new RegExp(`^${today()},入库2,大订书机.*,小计60元$`))
  await expect(field(page, '业务日期').getByRole('textbox')).toHaveValue(today())

  // Both records are of the one new item.
  await page.goto(`/goods/index?${inMenu}`)
  await expect(card(page)).toHaveCount(2)
  // 3 pieces from each of the two records.
  await expect(card(page, '大订书机')).toContainText('数量余额：6.00')
})
