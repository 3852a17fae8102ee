/*
 * Follows goods through stock, records, monthly reports, projects and departments, with two menus
 * kept apart: 0 for office supplies and 3 for presents. keeper sets up a company and returns item
 * and move, which create goods and book them in or out directly at the server, so that the browser
 * is used for what is being tested. The expected sums follow from the prices and quantities given
 * there. The two menus also differ in how they write quantities, with two decimals in menu 0 and
 * none in menu 3.
 */
import { expect, test, type APIRequestContext, type Page } from '@playwright/test'
import { newMember, newPerson, signIn } from './people'
import { card, chooseIn, confirm, dialog, sheet, tab, today, total } from './screen'

const month = today().slice(0, 7)
/**
 * A bare date is read as midnight UTC, so one millisecond less falls on the last day of the month
 * before, across a new year too: 2025-01-01 gives 2024-12.
 */
const lastMonth = new Date(Date.parse(`${month}-01`) - 1).toISOString().slice(0, 7)

/** Somebody whose company keeps office supplies and, in a menu of their own, presents. */
async function keeper(request: APIRequestContext) {
  const person = await newPerson(request)
  const { ask, companyId, subjectId } = person
  // The settings travel as a JSON string inside the request. With sl_point_len at '0', menu 3
  // shows 7 where menu 0 shows 50.00.
  const configValue = JSON.stringify({ menu_0: { goods_type_valid: 1 }, menu_3: { title: '礼品', is_avalible: 1, sl_point_len: '0' } })
  await ask('/api/company/set-company-config', { companyId, configCode: 'ccc_goods_menu_jsons', configName: '物品管理jsons', configValue })

  // Creates an item and takes the first row of the query for it. That counts on the newest coming
  // first, so items of one menu must be made one after the other, not in parallel.
  async function item(goodsMenu: number, goodsName: string, goodsXsdj: number) {
    await ask('/api/goods/create', { companyId, goodsMenu, goodsName, goodsCgdj: goodsXsdj, goodsXsdj, goodsJldw: '个' })
    const { data } = await ask<{ data: { goodsId: number; goodsXsdj: number }[] }>('/api/goods/query', { companyId, goodsMenu })
    return { goodsMenu, ...data[0] }
  }

  // Books one record: 1 for goods coming in, -1 for goods handed out. more is spread last and so
  // can replace the date or the whole detailList as well as add a project or department.
  async function move(
    inOrOut: 1 | -1,
    { goodsMenu, goodsId, goodsXsdj }: Awaited<ReturnType<typeof item>>,
    inoutSl: number,
    more: object = {},
  ) {
    const detailList = [{ goodsId, goodsXsdj, inoutSl }]
    const response = await request.post('/api/goods-inout/create', {
      data: { companyId, goodsMenu, inOrOut, inoutRq: today(), detailList, ...more },
      headers: { subjectId },
    })
    // The server's answer is given as the message, so a refused record shows its reason in the
    // test's output.
    expect(response.ok(), await response.text()).toBe(true)
  }

  return { person, item, move }
}

const line = (page: Page, label: string) => sheet(page).locator('dl > div', { hasText: label })

test('each goods menu has items, records and a flow of its own', async ({ page, request }) => {
  const { person, item, move } = await keeper(request)
  const [paper, mug] = [await item(0, '复印纸', 20), await item(3, '马克杯', 30)]
  const pen = await item(0, '中性笔', 2)
  await move(1, paper, 50)
  await move(1, pen, 5)
  const detailList = [
    { goodsId: paper.goodsId, goodsXsdj: 20, inoutSl: 8 },
    { goodsId: pen.goodsId, goodsXsdj: 2, inoutSl: 5 },
  ]
  // The list in more takes the place of the single line made from paper and 8. From paper itself
  // only the menu still counts.
  await move(-1, paper, 8, { detailList })
  await move(1, mug, 7)
  await signIn(page, person)

  await page.goto('/dashboard')
  await page.getByText('物品', { exact: true }).click()
  // Of the paper 50 - 8 = 42 are left at 20 each, which makes 840; of the pens 5 - 5 = 0.
  await expect(total(page, '总金额')).toHaveText('840.00元')
  await expect(card(page, '中性笔').getByText('入库')).toBeVisible()
  await card(page, '复印纸').click()
  await sheet(page).getByText('查看流水').click()
  await expect(page.getByLabel('不再限于物品名称：复印纸')).toBeVisible()
  await expect(card(page)).toHaveCount(2)
  // The record also holds 5 pens, but the flow is limited to paper: 8, not 13.
  await expect(total(page, '出库总数量')).toHaveText('8.00')
  await expect(card(page, '领用')).toContainText('名称：复印纸')

  await card(page, '领用').click()
  await expect(line(page, '备注')).toContainText('复印纸')
  await sheet(page).getByText('删除').click()
  await confirm(page)
  await expect(page.getByText('删除成功')).toBeVisible()
  await expect(card(page)).toHaveCount(1)
  await page.getByLabel('返回').click()
  await expect(page.getByRole('heading', { name: '物品管理' })).toBeVisible()
  // Deleting the record gives its 8 back: 42 becomes 50 again.
  await expect(card(page, '复印纸')).toContainText('数量余额：50.00')

  await page.getByLabel('返回').click()
  await page.getByText('礼品', { exact: true }).click()
  await expect(card(page)).toHaveCount(1)
  await expect(card(page)).toContainText('数量余额：7')
  await chooseIn(page, '更多操作', '查看流水')
  await expect(card(page)).toHaveCount(1)
  // 7 mugs at 30 each.
  await expect(card(page)).toContainText('210.00元')
})

test('a month is reported, and again once something else came in; its figures lead to the flow and to other months', async ({
  page,
  request,
}) => {
  const { person, item, move } = await keeper(request)
  const [mug, bag] = [await item(3, '马克杯', 30), await item(3, '帆布袋', 10)]
  // Booked into the month before, so that this month opens with a balance of 5 mugs.
  await move(1, mug, 5, { inoutRq: `${lastMonth}-15` })
  await move(1, bag, 20)
  await move(-1, mug, 2)
  await signIn(page, person)

  await page.goto(`/goods/index?menu=3&title=${encodeURIComponent('礼品')}`)
  await chooseIn(page, '更多操作', '礼品报表')
  // A locator is looked up again at each use, so this one still serves after the reload below.
  const cell = page.getByRole('listitem').filter({ hasText: month })
  await cell.getByText('生成报表').click()
  await expect(dialog(page)).toContainText('确实要生成报表吗？')
  await confirm(page)
  await expect(page.getByText('生成成功')).toBeVisible()
  await cell.getByText('查看详情').click()
  // 5 at the start of the month, less the 2 handed out, leaves 3 at its end.
  await expect(card(page, '马克杯')).toContainText('月初/月末余额：5 / 3')
  // 20 bags at 10 each. The mugs of last month, worth 150, are not part of it.
  await expect(total(page, '入库总金额')).toHaveText('200.00元')
  await page.getByRole('switch', { name: '图表' }).click()
  await expect(page.locator('figure', { hasText: '入库Top5' })).toContainText('帆布袋')
  await expect(page.locator('figure', { hasText: '领用Top5' })).toContainText('马克杯')

  await card(page, '马克杯').click()
  await expect(page.getByRole('heading', { name: '查询流水' })).toBeVisible()
  // The flow keeps to the month of the report: the mugs that came in last month are left out, and
  // the 2 handed out remain.
  await expect(card(page)).toHaveCount(1)
  await expect(card(page)).toContainText('领用')
  await page.getByLabel('返回').click()
  await expect(page.getByRole('heading', { name: '月报表详细' })).toBeVisible()
  await page.getByLabel('返回').click()

  // This goes straight to the server, so the open page doesn't know of it until it is reloaded.
  // The finished report is then out of date and can be made again.
  await move(1, bag, 1)
  await page.reload()
  await expect(cell.getByText('重新生成')).toBeVisible()
  await chooseIn(page, '更多操作', '月报表统计')
  // 20 bags from before and the 1 that came in after the first report.
  await expect(card(page, '帆布袋')).toContainText('入库/领用数量：21 / 0')
  await page.getByLabel('返回').click()
  await chooseIn(page, '更多操作', '礼品对比')
  await page.getByLabel('查询').click()
  await sheet(page).getByRole('button', { name: '查询' }).click()
  // Without a name the query is refused and the sheet stays open, so the name can be chosen there.
  await expect(sheet(page)).toContainText('礼品名称不能为空')
  await sheet(page).getByPlaceholder('点击选择礼品名称').click()
  await page.getByRole('option', { name: '马克杯' }).click()
  await sheet(page).getByRole('button', { name: '查询' }).click()
  await expect(page.locator('.my-chart canvas')).toBeVisible()
})

test('a project and a department show what was handed out for them, each goods menu apart', async ({ page, request }) => {
  const { person, item, move } = await keeper(request)
  const { ask, companyId } = person
  await ask('/api/project/pm-create', { companyId, projectName: '春季展会', projectJe: 5000 })
  const { data } = await ask<{ data: { dmProjectId: number }[] }>('/api/project/pm-query', { companyId })
  const [{ dmProjectId }] = data
  const { dmDeptId } = await ask<{ dmDeptId: number }>('/api/dept/create', { companyId, deptName: '门店', isFromCrm: 1 })
  const [paper, mug] = [await item(0, '复印纸', 20), await item(3, '马克杯', 30)]
  // Each pairing of menu and owner gets a quantity of its own (3, 4, 2 and 6), so a record in the
  // wrong place shows in the sums. Nothing has come in yet, and the server is expected to accept
  // handing out all the same.
  await move(-1, paper, 3, { dmProjectId })
  await move(-1, paper, 4, { dmDeptId })
  await move(-1, mug, 2, { dmProjectId })
  await move(1, mug, 6, { dmDeptId })
  await signIn(page, person)

  await page.goto('/project/index')
  await card(page, '春季展会').getByText('查看').click()
  await tab(page, '物品').click()
  // The 4 handed out for the department must not turn up at the project.
  await expect(card(page)).toHaveCount(1)
  await expect(card(page)).toContainText('领用(复印纸 3个)')
  await expect(total(page, '出库总数量')).toHaveText('3.00')
  await tab(page, '礼品').click()
  await expect(card(page)).toContainText('马克杯')
  await expect(total(page, '出库总数量')).toHaveText('2')
  await card(page).click()
  await sheet(page).getByText('前往礼品修改').click()
  await expect(dialog(page)).toContainText('确实要进入前往流水修改界面修改本记录吗？')
  await confirm(page)
  await expect(page).toHaveURL(/\/goods\/inout\/edit/)

  await page.goto('/dept/index')
  await card(page, '门店').getByText('查看').click()
  await tab(page, '礼品').click()
  await expect(total(page, '入库总数量')).toHaveText('6')
  await tab(page, '物品').click()
  await expect(total(page, '出库总数量')).toHaveText('4.00')
  await page.reload()
  // No tab is chosen after the reload, so the one for supplies must have been remembered.
  await expect(card(page)).toContainText('领用(复印纸 4个)')
})

test('who may only delete what comes in is offered nothing else', async ({ page, request }) => {
  const { person, item, move } = await keeper(request)
  const paper = await item(0, '复印纸', 20)
  await move(1, paper, 5)
  await move(-1, paper, 1)
  const member = await newMember(request, person, [501205])
  await signIn(page, member)

  await page.goto(`/goods/inout/index?menu=0&title=${encodeURIComponent('物品')}`)
  await expect(page.getByLabel('更多操作')).toHaveCount(0)
  await card(page, '领用').click()
  // Waits until the sheet is filled. Otherwise the count of 0 below could hold merely because no
  // button had been drawn yet.
  await expect(line(page, '记账人')).toBeVisible()
  // Its cross has a name, but no text.
  const offered = sheet(page).getByRole('button').filter({ hasText: /./ })
  await expect(offered).toHaveCount(0)
  await page.keyboard.press('Escape')
  await page.reload()
  await card(page, '入库').click()
  // The same locator now finds the sheet of an incoming record, where deleting is the one thing
  // offered.
  await expect(offered).toHaveText(['删除'])
})
