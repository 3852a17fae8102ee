/*
 * Follows purchase orders through a browser, from ordering and audit to receipt, stock, payment
 * and invoice. shopkeeper sets up goods, stock and cash by requests and returns the person
 * together with functions that order, correct, receive and book. Tests call these before opening a
 * page, and also while one is open, to play a colleague who changes the same record meanwhile.
 * Most results are read from the page; linesOf asks the server where it matters what was really
 * stored.
 */
import { expect, test, type APIRequestContext, type Page } from '@playwright/test'
import { newPerson, signIn } from './people'
import { card, chooseIn, dialog, field, sheet } from './screen'

/**
 * The Swedish locale writes dates as year-month-day. The fixed time zone makes the day independent
 * of the machine: at 20:00 UTC this already gives the next day.
 */
const today = () => new Intl.DateTimeFormat('sv', { timeZone: 'Asia/Shanghai' }).format(new Date())

/** Somebody who trades in screws, of which 100 are in stock, with 500 yuan in the cash box. */
async function shopkeeper(request: APIRequestContext) {
  const person = await newPerson(request)
  const { companyId } = person
  // Adds the company to every request. The fields are limited to strings and numbers, which is why
  // lists of lines are sent as JSON text further down.
  const ask = <T>(path: string, fields: Record<string, string | number> = {}) => person.ask<T>(path, { companyId, ...fields })
  const [{ accountId }] = await ask<{ accountId: number }[]>('/app/dm/getAccountsByCompanyId')
  // The order of these requests matters: the commodity needs the id of its unit, and the opening
  // stock needs unit, commodity and warehouse. The ids are read back from the lists, where taking
  // the first is right as long as a new company has no others before it.
  await ask('/api/stuff/create-jldw', { jldwName: '个', orderby: 1, isAvailable: 1 })
  const [{ dmJldwId: stuffJldw }] = await ask<{ dmJldwId: number }[]>('/api/stuff/list-jldws')
  await ask('/api/stuff/create-stuff', { stuffName: '螺丝', stuffJldw1: stuffJldw, orderby: 1, isAvailable: 1 })
  const { data: stuffs } = await ask<{ data: { stuffId: number }[] }>('/api/stuff/query-stuff')
  const [{ stuffId }] = stuffs
  const [{ storeId }] = await ask<{ storeId: number }[]>('/api/stuff/list-warehouses')
  await ask('/api/stuff/create-stuff-store-ye', { stuffId, storeId, stuffJldw, assistCombineId: 0, initStuffSlye: 100 })

  // The price of 10 is repeated in the totals below as stuffSl * 10, so the two have to be changed
  // together. Ten pieces make 100.00 on the page.
  const line = (stuffSl: number) => ({ stuffId, stuffName: '螺丝', stuffJldw, stuffSl, stuffDj: 10, storeId })
  // Asks the server each time, so it sees changes made by the page as well as by the functions
  // here. correct and receive take the id of the line from it; tests read the ordered and received
  // quantities.
  async function linesOf(stuffOrderId: number) {
    type Line = { stuffOrderDetailId: number; stuffSl: number; stuffSlInout: number }
    return (await ask<{ orderDetailList: Line[] }>('/api/stuff/get-stuff-order-view', { stuffOrderId })).orderDetailList
  }
  // The direction goes into balanceIncPay as 1 or -1 and the amount stays positive. Every entry
  // gets the text 预付货款, by which the payment test finds its card later.
  const book = (balanceJe: number, balanceIncPay: 1 | -1, dmBalanceKmId: number) =>
    ask('/api/accountBalance/create', { accountId, balanceIncPay, balanceJe, balanceRq: today(), balanceZy: '预付货款', dmBalanceKmId })
  await book(500, 1, 5100003)

  return {
    ...person,
    book,
    /** Audited, unless it is to wait. */
    async order(stuffSl: number, spStatus: 0 | 1 = 1) {
      const stuffOrderId = await ask<number>('/api/stuff/create-stuff-order', {
        stuffOrderType: 'GH',
        stuffOrderRq: today(),
        stuffOrderReceiveRq: today(),
        stuffOrderTotalJe: stuffSl * 10,
        orderDetailList: JSON.stringify([line(stuffSl)]),
      })
      // 0 is falsy, so an order meant to wait skips the audit and stays open to changes.
      if (spStatus) await ask('/api/stuff/audit-stuff-order', { stuffOrderIds: stuffOrderId, spStatus })
      return stuffOrderId
    },
    /** Another quantity is ordered. */
    async correct(stuffOrderId: number, stuffSl: number) {
      // An order made here has a single line. Its id is sent back with the new quantity, so that
      // the request names the line already there.
      const [{ stuffOrderDetailId }] = await linesOf(stuffOrderId)
      await ask('/api/stuff/update-stuff-order', {
        stuffOrderId,
        stuffOrderRq: today(),
        stuffOrderReceiveRq: today(),
        stuffOrderTotalJe: stuffSl * 10,
        orderDetailList: JSON.stringify([{ ...line(stuffSl), stuffOrderDetailId }]),
      })
    },
    linesOf,
    /** For an order, or by itself. */
    async receive(stuffSl: number, stuffOrderId?: number) {
      // The id of the order's line is what ties the receipt to the order. Without an order it is
      // 0, and the receipt stands alone until it is linked.
      const [{ stuffOrderDetailId }] = stuffOrderId ? await linesOf(stuffOrderId) : [{ stuffOrderDetailId: 0 }]
      return ask<number>('/api/stuff/create-stuff-inout', {
        stuffInoutType: 'GH',
        stuffInoutRq: today(),
        stuffInoutJe: stuffSl * 10,
        inoutDetailList: JSON.stringify([{ ...line(stuffSl), stuffOrderDetailId }]),
      })
    },
  }
}

const openOrder = (page: Page, stuffOrderId: number) =>
  page.goto(`/stuff/order-cancel?stuffOrderType=GH&stuffOrderSymbol=1&stuffOrderId=${stuffOrderId}`)
const plate = (page: Page) => page.locator('.my-nameplate')
/**
 * The button carries the number of lines, as in 保存 (2); the pattern stops at the bracket, so it
 * fits any count.
 */
const save = (page: Page) => page.getByRole('button', { name: /^保存 \(/ }).click()
const confirm = (page: Page) => dialog(page).getByText('确认', { exact: true }).click()

test('what was ordered comes in by a document, which counts in stock once it is audited', async ({ page, request }) => {
  const person = await shopkeeper(request)
  await person.order(10)
  await signIn(page, person)
  await page.goto('/stuff/store-rkd-manage')
  await chooseIn(page, '新增', '购货入库')
  // The button shows how many orders are chosen. Tapping it at 0 has to bring up the hint instead
  // of an empty document.
  await page.getByText('确定(0)').click()
  await expect(page.getByText('请选择入库单')).toBeVisible()
  const keyword = page.getByPlaceholder('请输入编号/名称/备注')
  await keyword.fill('钉子')
  await expect(card(page)).toHaveCount(0)
  await keyword.fill('螺丝')
  await card(page, '未入库').click()
  await page.getByText('确定(1)').click()
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()

  await card(page, '购货入库单').click()
  await sheet(page).getByText('修改', { exact: true }).click()
  // Only 4 of the 10 ordered are taken in, which leaves the order partly received for the last
  // part of this test.
  await page.getByPlaceholder('请输入数量').fill('4')
  await page
    .locator('input[type=file]')
    .first()
    .setInputFiles({ name: '送货单.png', mimeType: 'image/png', buffer: await page.screenshot() })
  await save(page)
  await expect(card(page)).toContainText('数量：4.0000')
  await card(page).click()
  await expect(sheet(page).getByLabel('查看1个附件')).toBeVisible()
  await sheet(page).getByText('审核', { exact: true }).click()
  await expect(page.getByText('操作成功')).toBeVisible()
  await card(page).click()
  // Once audited, the document is closed to changes: the entry for changing is gone, and the one
  // for deleting is there but disabled.
  await expect(sheet(page).getByText('修改', { exact: true })).toHaveCount(0)
  await expect(sheet(page).getByText('删除', { exact: true })).toHaveAttribute('aria-disabled', 'true')

  await page.goto('/stuff/store-stock-manage')
  await expect(card(page)).toContainText('初期数量：100.00 个')
  await card(page).locator('.icon').click()
  await expect(page.getByText('刷新中...')).toBeVisible()
  // The opening 100 and the audited 4 make 104. The tap on the icon and the wait for 刷新中 come
  // first, so the figure is read after a refresh was asked for.
  await expect(card(page)).toContainText('库存数量：104.00 个')
  await chooseIn(page, '更多操作', '查看流水')
  await expect(card(page)).toContainText('数量：4.0000')
  await expect(page.getByText('40.00 元')).toHaveCount(2)

  await page.goto('/stuff/store-rkd-manage')
  await chooseIn(page, '新增', '购货入库')
  await card(page, '部分入库').click()
  await page.getByText('确定(1)').click()
  await save(page)
  // The form proposes the full 10 again although 4 have come, and 4 + 10 exceeds the order. With 6
  // the sum is exactly 10, and saving goes through without a question.
  await expect(dialog(page)).toContainText('螺丝：订单10，已入库4，本次入库10')
  await dialog(page).getByText('取消').click()
  await page.getByPlaceholder('请输入数量').fill('6')
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()
})

test('what a colleague has corrected is seen before an order is audited, and stays when it is changed', async ({ page, request }) => {
  const person = await shopkeeper(request)
  const stuffOrderId = await person.order(5, 0)
  await signIn(page, person)
  await page.goto('/dashboard')
  await page.getByText('购货订单').click()
  await expect(card(page)).toContainText('50.00')
  // The list on the page still shows 50.00 for 5 pieces. The sheet has to fetch the order anew and
  // show 500 times 10.
  await person.correct(stuffOrderId, 500)
  await card(page).click()
  await expect(sheet(page)).toContainText('5,000.00')
  // This change comes while the sheet is open, so the user would be auditing 5,000.00 where
  // 6,000.00 now stands. The audit has to stop and show the new figure first.
  await person.correct(stuffOrderId, 600)
  await sheet(page).getByText('审核', { exact: true }).click()
  await expect(dialog(page)).toContainText('已有新的修改')
  await confirm(page)
  await expect(sheet(page)).toContainText('6,000.00')

  await sheet(page).getByText('修改', { exact: true }).click()
  await page.getByPlaceholder('请输入备注').last().fill('急单')
  await page.getByLabel('修改关联发票').click()
  await page.getByText('选取发票关联', { exact: true }).click()
  await expect(page.getByText('选取发票进行关联')).toBeVisible()
  // The quantity changes while the form waits behind the invoice list, with a note already typed.
  // On return the form has to take over the 7 and still keep the note.
  await person.correct(stuffOrderId, 7)
  await page.goBack()
  await expect(dialog(page)).toContainText('该记录已有新的修改，现已填入表单，请核对后再保存')
  await confirm(page)
  await save(page)
  await expect(card(page)).toContainText('急单')
  // A 600 here would mean that the form had written its old quantity over the colleague's.
  expect(await person.linesOf(stuffOrderId)).toMatchObject([{ stuffSl: 7 }])
})

test('a delivery that a colleague receives while its picture is sent is not received twice', async ({ page, request }) => {
  const person = await shopkeeper(request)
  const stuffOrderId = await person.order(20)
  await signIn(page, person)
  await page.goto('/stuff/store-rkd-manage')
  await chooseIn(page, '新增', '购货入库')
  await card(page, '未入库').click()
  await page.getByText('确定(1)').click()
  const picture = { name: '送货单.png', mimeType: 'image/png', buffer: await page.screenshot() }
  await page.locator('input[type=file]').first().setInputFiles(picture)
  // Holds the upload until the colleague's receipt is stored. That puts the receipt after the tap
  // on save but before the picture has arrived, the gap in which a check made only at the tap
  // would miss it.
  await page.route('**/upload*', async (route) => {
    await person.receive(20, stuffOrderId)
    await route.continue()
  })
  await save(page)
  await expect(dialog(page)).toContainText('订单20，已入库20，本次入库20')
  await dialog(page).getByText('取消', { exact: true }).click()
  // Read from the server: 20 received and not 40, so the cancelled document was not stored.
  expect(await person.linesOf(stuffOrderId)).toMatchObject([{ stuffSlInout: 20 }])
})

test('an order is paid by a new entry and by one that was there already, which can be taken back', async ({ page, request }) => {
  const person = await shopkeeper(request)
  // An outgoing entry of 60 that belongs to no order yet. With the new payment of 40 it covers the
  // order's 100 exactly.
  await person.book(60, -1, 1100000)
  await signIn(page, person)
  await openOrder(page, await person.order(10))

  await expect(plate(page)).toContainText('100.00 元应付余额')
  await page.getByPlaceholder('请输入金额').fill('40')
  await expect(page.getByText('付款后余')).toContainText('60.00')
  await field(page, '付款日期').getByText('今天').click()
  await field(page, '付款账户').click()
  // Limited to visible rows, since other account trees may be on the page but hidden.
  await page.locator('.tree-row:visible', { hasText: '现金' }).click()
  await page.getByRole('button', { name: '提交付款' }).click()
  await expect(page.getByText('操作成功')).toBeVisible()
  await expect(plate(page)).toContainText('60.00 元应付余额')

  await page.getByText('选择付款方式').click()
  await page.getByRole('menuitem', { name: '日记账' }).click()
  const entry = card(page, '60.00')
  await entry.getByRole('button', { name: '选取' }).click()
  await confirm(page)
  await expect(entry).toContainText('已关联当前记录')
  await page.goBack()
  await expect(plate(page)).toContainText('0.00 元应付余额')
  // The new 40 and the linked 60 together.
  await expect(page.getByText('合计 ￥100.00')).toBeVisible()

  await card(page, '预付货款').click()
  await sheet(page).getByText('移出', { exact: true }).click()
  await expect(dialog(page)).toContainText('确实要对第 2 条记录进行移出')
  await confirm(page)
  // Taking out the linked entry leaves 100 - 40 = 60 to pay; the payment made on the page stays.
  await expect(plate(page)).toContainText('60.00 元应付余额')
  await expect(page.getByText('合计 ￥40.00')).toBeVisible()

  await chooseIn(page, '更多操作', '反审核')
  // The 40 already paid don't prevent taking back the audit, but they have to be named before it
  // is confirmed.
  await expect(dialog(page)).toContainText('已付款40.00元')
  await confirm(page)
  await expect(plate(page)).not.toContainText('审核通过')
})

test('what has come is found for its order; the next order is audited, not the first one', async ({ page, request }) => {
  const person = await shopkeeper(request)
  const first = await person.order(10)
  await person.order(5, 0)
  // Booked without an order, so that the first order has something to be linked with.
  await person.receive(4)
  await signIn(page, person)
  await openOrder(page, first)

  await chooseIn(page, '更多操作', '关联入库单')
  await sheet(page).getByRole('button', { name: '更多条件' }).click()
  const keyword = sheet(page).getByPlaceholder('请输入摘要或备注')
  await keyword.fill('螺丝--')
  await sheet(page).getByText('重置').click()
  await expect(keyword).toHaveValue('')
  await sheet(page).locator('.my-list-item').click()
  await sheet(page).getByText('关联', { exact: true }).click()
  await expect(page.getByText('请选择要关联的库单')).toBeVisible()
  await card(page, '螺丝').last().click()
  await sheet(page).getByText('关联', { exact: true }).click()
  // The server gives out both numbers, so only their prefixes are checked.
  await expect(dialog(page)).toContainText(/确定将入库单RK\d+关联到订单GH\d+/)
  await confirm(page)
  await expect(card(page, '螺丝').first()).toContainText('入库数量：4.0000')

  await chooseIn(page, '更多操作', '下一单')
  // The second order has 5 pieces at 10. Its 50.00 tells it apart from the first one with 100.00,
  // here and again after the audit, where it proves which order was audited.
  await expect(plate(page)).toContainText('50.00 元订单金额')
  await expect(plate(page)).not.toContainText('审核通过')
  await chooseIn(page, '更多操作', '审核')
  await expect(plate(page)).toContainText('审核通过')
  await expect(plate(page)).toContainText('50.00 元订单金额')
})

test('an order that needs no invoice says so', async ({ page, request }) => {
  const person = await shopkeeper(request)
  await signIn(page, person)
  await openOrder(page, await person.order(10))
  await page.getByLabel('详情').click()
  await page.getByLabel('修改关联发票').click()
  await sheet(page).getByText('设置为不需要发票').click()
  await confirm(page)
  await expect(page.getByText('设置成功')).toBeVisible()
  // The nameplate belongs to the order behind the sheet, so the setting has to show there as well.
  await expect(plate(page)).toContainText('已设置-不需要发票')
})

test('commodities that come in without an order are all kept where the first is', async ({ page, request }) => {
  await signIn(page, await shopkeeper(request))
  await page.goto('/stuff/store-rkd-manage')
  await chooseIn(page, '新增', '直接入库')
  // Adds the same commodity twice. The empty form and the filled one offer adding under different
  // words, one as text or the other as a label, so both kinds are tried. The exact match is needed
  // because 请先添加商品 contains 添加商品.
  for (const place of ['请先添加商品', '添加商品']) {
    await page
      .getByText(place, { exact: true })
      .or(page.getByLabel(place, { exact: true }))
      .click()
    await page.getByRole('checkbox', { name: '螺丝' }).click()
    await page.getByText('确定(1)').click()
  }
  const saved = page.getByRole('button', { name: '保存 (2)' })
  await field(page, '入库日期').getByText('今天').click()
  await saved.click()
  await expect(page.locator('.van-field__error-message', { hasText: '请选择仓库' })).toHaveCount(2)
  // The warehouse is chosen in the last row only, yet both rows are expected to have it
  // afterwards.
  await page.getByPlaceholder('请选择仓库').last().click()
  await page.locator('.van-popup:visible').getByText('默认仓库').click()
  for (const index of [0, 1]) await expect(page.getByPlaceholder('请选择仓库').nth(index)).toHaveValue('默认仓库')
  await saved.click()
  // No quantity was typed; the two rows together show as 2.
  await expect(card(page)).toContainText('数量：2.0000')
})
