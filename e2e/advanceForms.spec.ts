/*
 * Takes money paid in advance through the browser, from marked journal entries to the write-offs
 * that lower its balance. The tests first lay their records down over the API with `bookkeeper`,
 * then sign in as that person and go on in the page. Since `bookkeeper` asks for a new person on
 * each call, no test counts on records of another. Within a test the order matters: the balances
 * expected on screen are what is left of the 1000 after the steps before.
 */
import { expect, test, type APIRequestContext, type Page } from '@playwright/test'
import { newPerson, signIn } from './people'
import { card, chooseIn, confirm, dialog, field, leaveWhileSaving, save, sheet, today } from './screen'

type Side = 1 | -1
/**
 * Keyed by side, so that an entry or a debt gets the subject that fits its direction. The key
 * `[-1]` is stored as the string '-1', which a lookup with the number -1 finds as well.
 */
const subjects = { 1: 5100003, [-1]: 5500001 }

/** Somebody whose partner 顺达物流 has paid 1000 ahead (1), or was paid it (-1). */
async function bookkeeper(request: APIRequestContext, side: Side) {
  const person = await newPerson(request)
  const { ask, companyId } = person
  const [{ accountId }] = await ask<{ accountId: number }[]>('/app/dm/getAccountsByCompanyId', { companyId })
  const { dmPartnerId } = await ask<{ dmPartnerId: number }>('/api/partner/create', { companyId, partnerName: '顺达物流' })
  // Account and partner are fixed here, so a test names just direction, amount and summary.
  // Without the last argument the entry is an ordinary one; with 1 it is marked and can be read in
  // as an advance.
  const book = (balanceIncPay: Side, balanceJe: number, balanceZy: string, ysyfBj: 0 | 1 = 0) =>
    ask('/api/accountBalance/create', {
      companyId,
      accountId,
      dmPartnerId,
      balanceIncPay,
      balanceJe,
      balanceZy,
      ysyfBj,
      isMultiDetail: 0,
      balanceRq: today(),
      dmBalanceKmId: subjects[balanceIncPay],
    })
  // This income is not marked and so never turns into an advance. It comes first, so that 4000 is
  // still in the account when the deposit of 1000 goes out (side -1).
  await book(1, 5000, '期初')
  await book(side, 1000, '定金', 1)
  // Lists the marked entries that wait to be read. Just the deposit is marked by now, so the first
  // row is the right one; its id has to be sent back together with its check code.
  const [entry] = await ask<{ balanceId: number; checkcode: string }[]>('/api/ysyfyj/ysyfyj-balance-read', { companyId })
  const read = { companyId, balanceIds: entry.balanceId, balanceCheckCodes: entry.checkcode }
  await ask('/api/ysyfyj/ysyfyj-balance-read-create', read)
  const list = { companyId, startLimit: 0, countLimit: 10 }
  // A function and not a stored result, so that a test can ask again after it has changed
  // something in the page. It sees at most 10 advances.
  const advances = async () =>
    (await ask<{ data: { ysyfyjId: number; ysyfyjJe: number; ysyfyjYe: number; ysyfyjZy: string }[] }>('/api/ysyfyj/query', list)).data
  const [{ ysyfyjId }] = await advances()
  return { ...person, dmPartnerId, ysyfyjId, book, advances }
}

/**
 * The nameplate can hold several bold figures; the last is the amount still open. It serves for
 * advances and for payables alike, depending on which screen is shown.
 */
const balance = (page: Page) => page.locator('.my-nameplate b').last()

/**
 * Writing off is offered on the card itself, changing only in the sheet that opens from it. Both
 * ways need a list with one card, as Playwright refuses to click when a locator matches several.
 */
async function openFromList(page: Page, action: '核销' | '修改') {
  await page.goto('/ysyfyj/index')
  if (action === '核销') return card(page).getByText(action, { exact: true }).click()
  await card(page).click()
  await sheet(page).getByText(action, { exact: true }).click()
}

/** Among records to choose from, whichever way their money went. */
async function searchAll(page: Page, direction: string) {
  await page.getByLabel(direction).click()
  // `:visible` passes over pickers that are in the DOM but closed. The choice takes effect in two
  // steps: the picker is confirmed, then the query is sent.
  await page.locator('.van-picker:visible').getByText('全部', { exact: true }).click()
  await page.locator('.van-picker:visible').getByText('确认').click()
  await page.getByRole('button', { name: '查询' }).click()
}

test('an entry is moved into an advance and out again; what was filled in meanwhile is stored', async ({ page, request }) => {
  const person = await bookkeeper(request, 1)
  // Booked after `bookkeeper` has read the deposit in, so this entry is marked but belongs to no
  // advance yet. That makes it the one that can be moved in.
  await person.book(1, 200.5, '追加定金', 1)
  await signIn(page, person)
  await openFromList(page, '修改')
  await expect(page.getByRole('heading', { name: '预收业务修改' })).toBeVisible()
  const summary = page.getByPlaceholder('请输入摘要')
  // Typed but not saved. The checks further down expect this text after each trip to another
  // screen, so the form must keep its draft. The locator is evaluated anew at each use and
  // therefore outlives those trips.
  await summary.fill('春季订单定金')
  await page.getByRole('button', { name: '从日记账移入' }).click()
  await expect(page.getByLabel('收支类型')).toHaveValue('收入')
  // The two are the 1000 that is already in the advance and the 200.50 that is free. The opening
  // 5000 is not marked and stays out.
  await expect(card(page)).toHaveCount(2)
  // An entry that already belongs to an advance leads to that advance. Here it is the very one
  // being changed, so the way ends in the same form with its draft.
  await card(page, '1,000.00').getByRole('button', { name: '查看关联的预收预付' }).click()
  await confirm(page)
  await expect(summary).toHaveValue('春季订单定金')
  await page.getByRole('button', { name: '从日记账移入' }).click()
  await card(page, '200.50').getByRole('button', { name: '移入' }).click()
  await expect(dialog(page)).toContainText('确定要移入吗？')
  await confirm(page)
  await expect(page.getByText('移入成功')).toBeVisible()

  await expect(card(page)).toHaveCount(2)
  await expect(page.getByText('收入：1,200.50元')).toBeVisible()
  // The amount follows the entries: 1000 + 200.5 = 1200.5. The field holds the bare number, the
  // total above it is formatted with separator and two decimals.
  await expect(page.getByPlaceholder('请输入金额')).toHaveValue('1200.5')
  await expect(summary).toHaveValue('春季订单定金')

  await card(page, '200.50').click()
  await sheet(page).getByText('修改').click()
  await expect(dialog(page)).toContainText('确定要前往日记账修改吗？')
  await confirm(page)
  await expect(page.getByRole('heading', { name: '修改记一笔' })).toBeVisible()
  // The entry is changed in the journal's own form. Saving there leads back to the advance, where
  // the card has the new summary and the draft is still in place.
  await page.getByPlaceholder('请输入摘要').fill('第二笔定金')
  await save(page)
  await expect(card(page, '200.50')).toContainText('第二笔定金')
  await expect(summary).toHaveValue('春季订单定金')

  await card(page, '1,000.00').click()
  await sheet(page).getByText('移出').click()
  await confirm(page)
  await expect(page.getByText('移出成功')).toBeVisible()
  // 1200.5 - 1000 = 200.5, so moving an entry out lowers the amount at once, before the form is
  // saved.
  await expect(page.getByPlaceholder('请输入金额')).toHaveValue('200.5')

  // An advance needs a partner or a handler. With the partner cleared and no handler the save is
  // refused, and the form stays open to be completed.
  await field(page, '对方单位').getByLabel('清除').click()
  await save(page)
  await expect(dialog(page)).toContainText('对方单位 与 经办人 至少一项有值！')
  await confirm(page)
  await field(page, '对方单位').click()
  await page.locator('.tree-row:visible', { hasText: '顺达物流' }).click()
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(card(page, '春季订单定金')).toContainText('200.50元')
})

test('a deposit that was booked for the wrong customer is corrected in the journal, and the advance goes along', async ({
  page,
  request,
}) => {
  const { ask, companyId, dmPartnerId, ...person } = await bookkeeper(request, 1)
  await ask('/api/partner/create', { companyId, partnerName: '实验小学' })
  // A debt of 60 by the same partner, written off below from the advance of 1000. It has to be
  // settled before the journal is corrected, or the dialog would have no record to name as staying
  // with the old partner.
  const owed = { companyId, shouldIncPay: 1, shouldJe: 60, ywjyRq: today(), shouldRq: today(), dmBalanceKmId: subjects[1], dmPartnerId }
  const { shouldIncPayId } = await ask<{ shouldIncPayId: number }>('/api/should-inc-pay/create', owed)
  await signIn(page, person)
  await page.goto(`/shouldIncPay/inc/cancel?companyId=${companyId}&shouldIncPayId=${shouldIncPayId}`)
  await chooseIn(page, '核销方式', '通过预收预付预借核销')
  // No card is named, as the advance of this partner is the only one on offer.
  await page.getByRole('button', { name: '选取' }).click()
  await confirm(page)
  await expect(page.getByText('移入成功')).toBeVisible()

  await page.goto('/accountBalance/index')
  await card(page, '定金').click()
  await sheet(page).getByText('修改', { exact: true }).click()
  await field(page, '对方单位').click()
  await page.locator('.tree-row:visible', { hasText: '实验小学' }).click()
  await save(page)
  // Changing the partner of the entry touches two kinds of records. The advance made from it is
  // ticked and goes along; the receivable it has settled is only listed and keeps its former
  // partner.
  await expect(dialog(page).getByRole('checkbox', { name: /预收1（.*）：1,000.00元/ })).toBeChecked()
  await expect(dialog(page)).toContainText(/以下记录已由这笔款项核销，仍为原来的对方单位。.*应收1（.*）：60.00元/)
  await confirm(page)
  await page.goto('/ysyfyj/index')
  await expect(card(page, '实验小学')).toContainText('1,000.00')
})

test('an advance from before the books: amount, partner and what is let off', async ({ page, request }) => {
  const person = await bookkeeper(request, 1)
  await signIn(page, person)
  await page.goto('/ysyfyj/index')
  await page.getByText('这里添加初始预付').click()
  await confirm(page)
  await expect(page.getByRole('heading', { name: '预付业务修改' })).toBeVisible()
  // An advance from before the books has no journal entries behind it, so that section is hidden
  // and the amount is typed by hand.
  await expect(page.getByText('关联的日记账明细')).toBeHidden()
  // The record exists as soon as its creation is confirmed, still without an amount. Saving it
  // like that must be refused.
  await save(page)
  await expect(page.getByText('应收金额不能为空')).toBeVisible()
  await page.getByPlaceholder('请输入金额').fill('500')
  await page.getByPlaceholder('请输入摘要').fill('押金')
  await field(page, '对方单位').click()
  await page.locator('.tree-row:visible', { hasText: '顺达物流' }).click()

  await page.getByRole('button', { name: '抹零扣费' }).click()
  await expect(dialog(page)).toContainText('挂账金额: 500.00')
  await field(page, '扣手续费').getByRole('textbox').fill('5')
  await confirm(page)
  // `\s` accepts whatever white space stands between label and figure, also a no-break space.
  await expect(field(page, '抹零扣费').getByRole('textbox')).toHaveValue(/扣手续费:\s5.00/)
  await expect(page.getByPlaceholder('请输入金额')).toHaveValue('500')
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  // What is let off lowers the balance and not the amount: 500 - 5 = 495. The record is found by
  // its summary because the list also holds the advance of 1000 from `bookkeeper`.
  expect((await person.advances()).find(({ ysyfyjZy }) => ysyfyjZy === '押金')).toMatchObject({ ysyfyjJe: 500, ysyfyjYe: 495 })
})

test('an advance is written off against an entry that went the other way, and that is taken back', async ({ page, request }) => {
  const person = await bookkeeper(request, -1)
  // The advance was paid out, so this 300 coming back is its natural counterpart. The 40 below
  // goes the same way as the advance and serves to bring up the warning.
  await person.book(1, 300, '退回定金')
  await person.book(-1, 40, '补付定金')
  await signIn(page, person)
  await openFromList(page, '核销')
  const pick = () => chooseIn(page, '核销方式', '通过日记账核销')
  await pick()
  // The search starts with the direction opposite to that of the advance. The payment of 40 is
  // therefore looked for only after the filter has been widened to all.
  await expect(page.getByLabel('收支类型')).toHaveValue('收入')
  await searchAll(page, '收支类型')
  await card(page, '40.00').getByRole('button', { name: '选取' }).click()
  await expect(dialog(page)).toContainText('所选日记账是一笔支出，将用于核销预付')
  // Cancelling must leave the balance alone: the 700 expected below is 1000 - 300, with nothing
  // taken off for the 40.
  await dialog(page).getByText('取消').click()
  await card(page, '300.00').getByRole('button', { name: '选取' }).click()
  await confirm(page)
  await expect(page.getByText('移入成功')).toBeVisible()
  await expect(balance(page)).toHaveText(/^700.00/)
  await expect(page.getByText('核销金额合计：300.00元')).toBeVisible()

  await pick()
  // Once used, the entry is still listed but leads to the advance it was used for. Following it
  // returns to this one, with the balance unchanged.
  await card(page, '300.00').getByRole('button', { name: '查看关联的预收预付' }).click()
  await confirm(page)
  await expect(balance(page)).toHaveText(/^700.00/)

  await card(page, '退回定金').click()
  await sheet(page).getByText('移出').click()
  await expect(dialog(page)).toContainText('确定要将该记录从当前预收预付记录中移出吗？')
  await confirm(page)
  await expect(page.getByText('移出成功')).toBeVisible()
  // Moving the entry out gives its 300 back: 700 + 300 = 1000.
  await expect(balance(page)).toHaveText(/^1,000.00/)
})

test('an advance is written off with a claim that is with the cashier', async ({ page, request }) => {
  const person = await bookkeeper(request, -1)
  const { ask, companyId } = person
  // The answer is an object keyed by id, not a list. Any valid type will do here, so the first
  // value is taken.
  const firstOf = async (path: string) => Object.values(await ask<Record<string, { dmId: number }>>(path, { companyId }))[0].dmId
  // The fee lines travel as a JSON string inside the request, not as a nested array.
  const feeList = JSON.stringify([{ feeTypeDmId: await firstOf('/api/baoxiao/get-bx-fee-types'), feeJe: 120 }])
  const claim = {
    companyId,
    baoxiaoTypeDmId: await firstOf('/api/baoxiao/get-bx-types'),
    baoxiaoRq: today(),
    baoxiaoSm: '送货油费',
    feeList,
  }
  const baoxiaoId = await ask<number>('/api/baoxiao/create', { ...claim, dmPartnerId: person.dmPartnerId })
  // Hands the claim on to the cashier, the state in which this test wants it to be offered for a
  // write-off.
  await ask('/api/baoxiao/cnfk', { companyId, baoxiaoId, actionType: 'to' })

  await signIn(page, person)
  await openFromList(page, '核销')
  await chooseIn(page, '核销方式', '通过费用报销核销')
  await card(page, '送货油费').getByRole('button', { name: '选取' }).click()
  await confirm(page)
  await expect(page.getByText('移入成功')).toBeVisible()
  // The claim counts with its whole amount: 1000 - 120 = 880.
  await expect(balance(page)).toHaveText(/^880.00/)

  await chooseIn(page, '核销方式', '通过费用报销核销')
  await card(page, '120.00').getByRole('button', { name: '查看关联的预收预付' }).click()
  await expect(card(page, '送货油费')).toContainText('核销金额：120.00元')
})

test('an advance is written off by other means, which is changed', async ({ page, request }) => {
  await signIn(page, await bookkeeper(request, 1))
  await openFromList(page, '核销')
  // The choice is opened by hand here, so that its options can be looked at before one is picked.
  // For an advance that was received, expense claims must not be among them.
  await page.getByLabel('核销方式').click()
  await expect(page.getByText('通过费用报销核销')).toHaveCount(0)
  await page.getByText('通过其他方式核销').click()
  await field(page, '核销日期').getByText('今天').click()
  // One hundredth more than the balance of 1000. The save must be refused with a dialog, after
  // which the form is still open for a smaller amount.
  await page.getByPlaceholder('请输入金额').fill('1000.01')
  await page.getByPlaceholder('请输入标题').fill('以货抵款')
  await save(page)
  await expect(dialog(page)).toBeVisible()
  await confirm(page)
  await page.getByPlaceholder('请输入金额').fill('30')
  await save(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(balance(page)).toHaveText(/^970.00/)

  await card(page, '以货抵款').click()
  await sheet(page).getByText('修改').click()
  await page.getByPlaceholder('请输入金额').fill('40.5')
  await leaveWhileSaving(page, 'cancel-other-create-or-update')
  await expect(card(page, '以货抵款')).toContainText('核销金额：40.50元')
  // The new amount replaces the old one instead of adding to it: 1000 - 40.5 = 959.5, not 970 -
  // 40.5.
  await expect(balance(page)).toHaveText(/^959.50/)
})

test('an advance settles a payable, and is looked at from there', async ({ page, request }) => {
  const person = await bookkeeper(request, -1)
  const { ask, companyId, dmPartnerId } = person
  const owed = { companyId, shouldIncPay: -1, shouldJe: 600, ywjyRq: today(), shouldRq: today(), dmPartnerId, dmBalanceKmId: subjects[-1] }
  await ask('/api/should-inc-pay/create', owed)
  // The same partner also has a received advance of 80, which goes the wrong way for a payable. It
  // is there for the warning below.
  await ask('/api/ysyfyj/create-init', { companyId, balanceIncPay: 1, ysyfyjJe: 80, ywjyRq: today(), dmPartnerId })
  // Marked but not read in, so the screen that offers advances has something to point to.
  await person.book(-1, 50, '押金', 1)
  await signIn(page, person)
  await page.goto('/shouldIncPay/pay/index')
  await card(page).getByText('核销', { exact: true }).click()
  await chooseIn(page, '核销方式', '通过预收预付预借核销')
  await expect(page.getByText('选择预收预付记录用于核销')).toBeVisible()
  await page.getByText('有待读取的挂账记录，点击前往读取').click()
  // The unread entry is turned into an advance from within the write-off, and the way leads back
  // to the choice, where its 50 can now be picked.
  await page.getByText('确定创建').click()
  await expect(card(page, '挂账金额：50.00元')).toBeVisible()
  await searchAll(page, '收支方向')
  await card(page, '（预收）').getByRole('button', { name: '选取' }).click()
  await expect(dialog(page)).toContainText('所选记录是一笔预收，将用于核销应付')
  await dialog(page).getByText('取消').click()
  await card(page, '挂账金额：1,000.00元').getByRole('button', { name: '选取' }).click()
  await confirm(page)
  await expect(page.getByText('移入成功')).toBeVisible()
  // The advance of 1000 is larger than the debt of 600, so only 600 is used: the payable drops to
  // 0.00 here, and the advance keeps 400, as its own page shows below.
  await expect(balance(page)).toHaveText('0.00')

  await card(page, '预收预付').locator('.color-blue').click()
  await expect(dialog(page)).toContainText('确定要跳转查看记录吗？')
  await confirm(page)
  await expect(page.getByRole('heading', { name: '预付业务详情' })).toBeVisible()
  await expect(balance(page)).toHaveText(/^400.00/)
  await expect(page.getByText('已核销应收应付：600.00')).toBeVisible()
  await expect(page.getByText('挂账支出合计：1,000.00元')).toBeVisible()
})
