/*
 * Sets up what commodities are described by, such as units, categories and attributes, and checks
 * that the commodity forms and lists take it up; fee types get a test of their own. Preparation
 * happens largely in the page, because making those records is part of what is tested, while the
 * API supplies the warehouses and the packing of the last test. Units and attributes are made
 * before the form that offers them, with one unit added from inside that form. Popups and layers
 * can overlap, so the helpers narrow their search to the last button or the visible popup.
 */
import { expect, test, type Page } from '@playwright/test'
import { newPerson, signIn } from './people'
import { card, chooseIn, confirm, dialog, field, sheet } from './screen'

/**
 * Takes the last such button, as a form opened over another page can leave more than one, and
 * Playwright refuses to click when a locator matches several.
 */
const save = (page: Page) => page.getByRole('button', { name: '保存', exact: true }).last().click()
const add = (page: Page) => page.getByLabel('新增', { exact: true }).click()

/** A row of the list that a field opens. */
async function pick(page: Page, placeholder: string, option: string) {
  // Placeholders repeat within a form, so the first is taken. Options are sought in the visible
  // popup, because a closed one can stay in the page with the same names.
  await page.getByPlaceholder(placeholder).first().click()
  await page.locator('.van-popup:visible').getByRole('option', { name: option }).click()
}

test('units are made and combined, and a commodity is priced in one', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await page.goto('/stuff/goods-manage')
  await chooseIn(page, '更多操作', '计量单位')
  for (const unit of ['听', '提']) {
    await add(page)
    await page.getByPlaceholder('请输入单位名称').fill(unit)
    await save(page)
    await expect(card(page, unit)).toContainText(`、${unit}`)
  }
  await page.getByText('组合单位', { exact: true }).click()
  await add(page)
  await pick(page, '请选择主计量单位', '听')
  // The same unit can't stand on both sides: saving leaves one error, and picking 提 instead lets
  // the form through.
  await pick(page, '副计量单位', '听')
  await save(page)
  await expect(page.locator('.van-field__error-message', { hasText: '请选择计量单位' })).toHaveCount(1)
  await pick(page, '副计量单位', '提')
  await page.getByPlaceholder('转换率').first().fill('12')
  // The name isn't typed: the form builds it from the two units and the rate of 12.
  await expect(field(page, '组合名称').locator('textarea')).toHaveValue('听:提(1:12)')
  await save(page)
  await expect(card(page, '听:提(1:12)')).toContainText('副计量单位1：提')

  await page.goto('/stuff/goods-manage')
  await add(page)
  await page.getByPlaceholder('请输入商品名称').fill('螺丝')
  await save(page)
  await expect(page.locator('.van-field__error-message').first()).toHaveText('请选择计量单位')
  await pick(page, '请选择计量单位', '听')
  await page.getByPlaceholder('请输入采购价').fill('1')
  await page.getByPlaceholder('请输入销售价').fill('2')
  await save(page)
  await expect(card(page, '螺丝')).toContainText('采购单价：1.00/听')
  await expect(card(page, '螺丝')).toContainText('销售单价：2.00/听')

  await card(page, '螺丝').getByRole('switch').click()
  await expect(dialog(page)).toContainText('确定要将螺丝(螺丝)设置为常用')
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expect(card(page, '螺丝').getByRole('switch')).toHaveAttribute('aria-checked', 'true')

  await card(page, '螺丝').getByText('初期设置').click()
  await add(page)
  await pick(page, '请选择默认仓库', '仓库')
  await page.getByPlaceholder('请输入初期数量').fill('100')
  await save(page)
  await expect(card(page, '螺丝')).toContainText('初期数量：100')
  await card(page, '螺丝').click()
  await sheet(page).getByText('删除', { exact: true }).click()
  await dialog(page).getByRole('button', { name: '取消' }).click()
  await expect(page.getByText('取消删除')).toBeVisible()
  await expect(card(page, '螺丝')).toHaveCount(1)
})

test('a category says what its commodities differ by, and they come in every combination of it', async ({ page, request }) => {
  const person = await newPerson(request)
  await signIn(page, person)
  await page.goto('/stuff/type-manage')
  await add(page)
  await page.getByPlaceholder('请输入类别名称').fill('雨衣')
  await page.getByRole('checkbox', { name: '配置属性' }).click()
  await save(page)
  await expect(page.getByText('雨衣 (颜色 尺码 品牌)')).toBeVisible()

  await page.goto('/stuff/fzsx-manage')
  await add(page)
  await page.getByPlaceholder('请选择商品类型').click()
  await page.getByRole('option', { name: '雨衣' }).click()
  // Two kinds with two values each give the four cards expected below, and two once the list is
  // limited to 颜色.
  const values = { 颜色: ['红', '蓝'], 尺码: ['S', 'M'] }
  for (const [kind, names] of Object.entries(values)) {
    await field(page, '属性类型').click()
    await page.locator('.van-popup:visible').getByRole('option', { name: kind }).click()
    for (const name of names) {
      await page.getByPlaceholder('请输入属性名称').fill(name)
      await page.getByRole('button', { name: '创建并再记' }).click()
      // Waits until the form has emptied the field, so that the clearing can't wipe out the next
      // name.
      await expect(page.getByPlaceholder('请输入属性名称')).toHaveValue('')
    }
  }
  await page.getByLabel('返回').click()
  await expect(card(page)).toHaveCount(4)
  await page.getByLabel('查询', { exact: true }).click()
  await page.getByPlaceholder('请选择商品类型').click()
  await page.getByRole('option', { name: '雨衣' }).click()
  await page.getByPlaceholder('请选择', { exact: true }).click()
  await page.getByRole('option', { name: '颜色' }).click()
  await page.getByRole('button', { name: '查询', exact: true }).last().click()
  await expect(card(page)).toHaveCount(2)
  // Letting go of the category drops 颜色 as well, since all four cards are back.
  await page.getByLabel('不再限于商品类别：雨衣').click()
  await expect(card(page)).toHaveCount(4)

  const { companyId, ask } = person
  await ask('/api/stuff/create-warehouse', { companyId, storeName: '城南仓库' })
  // The new warehouse is there before the other one is removed, and the form then proposes 城南仓库 by
  // itself.
  await ask('/api/stuff/remove-warehouse', { companyId, storeId: 1 })
  await page.goto('/stuff/goods-manage')
  await add(page)
  await expect(page.getByPlaceholder('请选择默认仓库')).toHaveValue('城南仓库')
  await page.getByPlaceholder('请输入商品名称').fill('成人雨衣')
  await page.getByPlaceholder('请选择商品类型').click()
  await page.getByRole('option', { name: '雨衣' }).click()
  await page.getByPlaceholder('请选择计量单位').click()
  await page.locator('.van-popup:visible').getByText('添加', { exact: true }).click()
  await dialog(page).getByPlaceholder('请输入单位名称').fill('件')
  await confirm(page)
  await page.getByRole('option', { name: '件', exact: true }).click()
  await page.getByPlaceholder('请输入采购价').fill('18')
  await page.getByPlaceholder('请输入销售价').fill('35')
  for (const kind of ['颜色', '尺码']) await page.getByRole('checkbox', { name: kind }).click()
  await page.getByText('辅助生成组合').click()
  for (const name of ['红', '蓝', 'S', 'M']) await dialog(page).getByRole('checkbox', { name }).click()
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await page.getByText('已选择 4 个').click()
  const names = page.getByPlaceholder('请输入组合名称')
  // evaluateAll doesn't wait, so the count has to be reached first. The names sit in the fields'
  // values and are compared in order: the second attribute changes fastest.
  await expect(names).toHaveCount(4)
  expect(await names.evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value))).toEqual([
    '红_S',
    '红_M',
    '蓝_S',
    '蓝_M',
  ])
  // Changes the price of 蓝_M alone, the last row; the test ends by opening the saved commodity
  // again to find 19.5 in that row.
  await page.getByPlaceholder('请输入采购价').last().fill('19.5')
  await page.getByLabel('返回').last().click()
  await save(page)

  await card(page, '成人雨衣').click()
  await sheet(page).getByText('修改').click()
  await page.getByText('已选择 4 个').click()
  await expect(page.getByPlaceholder('请输入采购价').last()).toHaveValue('19.5')
})

test('a fee type is made, put first, stopped and removed', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await page.goto('/stuff/goods-manage')
  await chooseIn(page, '更多操作', '费用类型')
  for (const name of ['运费', '装卸费']) {
    await add(page)
    await save(page)
    await expect(dialog(page)).toContainText('请输入类型名称')
    await confirm(page)
    await page.getByPlaceholder('请输入类型名称').fill(name)
    await page.getByText('最大+1').click()
    // 最大+1 replaces the 100000 in the field, and the save must not come before that.
    await expect(page.getByPlaceholder('请输入排序号')).not.toHaveValue('100000')
    await save(page)
    // A higher sort number stands further up: each new type becomes number 1, so 装卸费 later pushes
    // 运费 down to 2.
    await expect(card(page, `1、${name}`)).toContainText('是否启用：已启用')
  }

  await card(page, '运费').click()
  await sheet(page).getByText('修改').click()
  await page.getByRole('switch').click()
  await save(page)
  await expect(card(page, '2、运费')).toContainText('是否启用：未启用')

  await card(page, '运费').click()
  await sheet(page).getByText('删除', { exact: true }).click()
  await confirm(page)
  await expect(page.getByText('删除成功')).toBeVisible()
  // An array makes toHaveText check the number of cards too, so this also says that one card is
  // left.
  await expect(card(page)).toHaveText([/装卸费/])
})

test('a commodity whose packing is a single unit can be given another one', async ({ page, request }) => {
  const person = await newPerson(request)
  const { companyId, ask } = person
  for (const jldwName of ['听', '提']) await ask('/api/stuff/create-jldw', { companyId, jldwName })
  const units = await ask<{ dmJldwId: number; jldwName: string }[]>('/api/stuff/list-jldws', { companyId })
  const jldw1 = units.find(({ jldwName }) => jldwName === '听')!.dmJldwId
  // jldw1 alone makes a combination of one unit. The form must let it be replaced by the plain
  // unit 提, with the price of 2.00 carried over.
  await ask('/api/stuff/create-jldw-combine', { companyId, jldwCombineName: '听(1)', jldw1 })
  const [{ dmJldwCombineId }] = await ask<{ dmJldwCombineId: number }[]>('/api/stuff/list-jldw-combines', { companyId })
  const prices = { stuffJldw1Cgdj: 1, stuffJldw1Xsdj: 2 }
  await ask('/api/stuff/create-stuff', { companyId, stuffName: '螺丝', stuffJldwCombine: dmJldwCombineId, ...prices })

  await signIn(page, person)
  await page.goto('/stuff/goods-manage')
  await expect(card(page, '螺丝')).toContainText('销售单价：2.00/听')
  await card(page, '螺丝').click()
  await sheet(page).getByText('修改').click()
  await pick(page, '请选择计量单位', '提')
  await save(page)
  await expect(card(page, '螺丝')).toContainText('销售单价：2.00/提')
})
