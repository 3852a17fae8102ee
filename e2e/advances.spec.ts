/*
 * Works on the list of advances: reading marked journal entries in, merging, deleting, viewing
 * with fewer rights and adding opening records. The tests set up people and records over the API
 * and then act in the page. Several of them go through `readIn`, which turns waiting entries into
 * advances and needs at least one such entry. Merging and deleting are checked by counting cards,
 * so what the list is limited to at that moment is part of each expectation.
 */
import { expect, test, type APIRequestContext, type Page } from '@playwright/test'
import { newMember, newPerson, signIn } from './people'
import { card, chooseIn, confirm, dialog, field, sheet, today, total } from './screen'

/** Somebody whose journal has incomes that are marked as advances, the last one on top. */
async function bookkeeper(request: APIRequestContext, ...amounts: number[]) {
  const person = await newPerson(request)
  const { ask, companyId } = person
  const [{ accountId }] = await ask<{ accountId: number }[]>('/app/dm/getAccountsByCompanyId', { companyId })
  // Booked one after another, since the order of the rows depends on it.
  for (const balanceJe of amounts) {
    const income = { companyId, accountId, balanceIncPay: 1, balanceJe, balanceRq: today(), dmBalanceKmId: 5100003 }
    // The amount is written into the summary as well, for instance 第50.5号, which lets a test pick
    // a card by name.
    await ask('/api/accountBalance/create', { ...income, balanceZy: `第${balanceJe}号`, ysyfBj: 1, isMultiDetail: 0 })
  }
  return person
}

/** As the list offers it, with all that is ticked at first. */
async function readIn(page: Page, ...left: string[]) {
  await page.getByText('有待读取的挂账记录，点击前往读取').click()
  await expect(page.getByText('请选取日记账挂账记录，以创建预收预付预借记录')).toBeVisible()
  // Everything is ticked at the start, so a tap on a card takes it out. What is passed in `left`
  // stays behind in the journal as waiting.
  for (const sum of left) await card(page, sum).click()
  await page.getByRole('button', { name: '确定创建' }).last().click()
  await expect(page.getByText('保存成功')).toBeVisible()
}

test('marked entries of the journal become advances, which are merged and deleted', async ({ page, request }) => {
  await signIn(page, await bookkeeper(request, 100, 50.5, 20))
  await page.goto('/dashboard')
  await page.getByRole('button', { name: '预收预付' }).click()
  await readIn(page, '收入：20.00')
  await expect(card(page)).toHaveCount(2)
  // Only 100 and 50.5 were read in, the 20 was left: 100 + 50.5 = 150.50. The merged card further
  // down must have the same sum.
  await expect(total(page, '预收余额')).toHaveText('150.50元')

  await chooseIn(page, '更多操作', '合并')
  for (const name of ['第100号', '第50.5号']) await card(page, name).click()
  await page.getByText('合并', { exact: true }).click()
  await expect(dialog(page)).toContainText('您选择了2行预收预付记录进行批合并，是否继续？')
  await confirm(page)
  await expect(page.getByText('合并成功')).toBeVisible()
  await expect(card(page)).toHaveCount(1)
  await expect(card(page)).toContainText('预收金额：150.50元')

  await card(page).click()
  await expect(sheet(page)).toContainText('预收详情(')
  await sheet(page).getByText('删除', { exact: true }).click()
  await expect(dialog(page)).toContainText('确定要删除吗？')
  await confirm(page)
  await expect(page.getByText('删除成功')).toBeVisible()
  await expect(card(page)).toHaveCount(0)
  await page.getByText('有待读取的挂账记录，点击前往读取').click()
  // Deleting an advance releases its entries. The two behind the merged one are waiting again
  // beside the 20 that was never read, which makes three.
  await expect(card(page)).toHaveCount(3)
})

test('advances from before the books are deleted with others, but never merged', async ({ page, request }) => {
  const person = await bookkeeper(request, 100)
  const { companyId } = person
  // An opening advance in the other direction, made directly and not from an entry. The 100 of
  // `bookkeeper` is still unread and becomes the second card.
  await person.ask('/api/ysyfyj/create-init', { companyId, balanceIncPay: -1, initYsyfyj: 1, ysyfyjJe: 80, ywjyRq: today() })
  await signIn(page, person)
  await page.goto('/ysyfyj/index')
  await readIn(page)
  // Lifts the limit to balances above 0, so that both advances are on the list for the steps
  // below.
  await page.getByLabel('不再限于余额：余额大于0').click()
  const opening = card(page, '[初始]（预支）')
  await expect(card(page)).toHaveCount(2)

  // A touch that starts and does not end stands for a finger held on the card, which a click could
  // not imitate. It must select this one card without bringing up the selection bar.
  await opening.dispatchEvent('touchstart')
  await expect(page.getByText('已选1条')).toBeVisible()
  await expect(page.locator('.select-bar')).toHaveCount(0)
  await page.getByRole('button', { name: '关闭' }).click()

  await chooseIn(page, '更多操作', '合并')
  // Of the two cards only one is taken, because opening advances cannot be merged. The tap on the
  // opening card that follows must not add it either, which is why the merge still complains about
  // fewer than two.
  await page.getByLabel('全选').click()
  await expect(page.getByText('已选1条')).toBeVisible()
  await opening.click()
  await page.getByText('合并', { exact: true }).click()
  await expect(dialog(page)).toContainText('请至少勾选两条记录进行合并')
  await confirm(page)
  await page.getByRole('button', { name: '关闭' }).click()

  await chooseIn(page, '更多操作', '批量删除')
  // For deletion the same button takes both cards, so two records go.
  await page.getByLabel('全选').click()
  await page.getByText('批量删除', { exact: true }).click()
  await confirm(page)
  await expect(dialog(page)).toContainText('成功删除了2条数据')
  await confirm(page)
  await expect(card(page)).toHaveCount(0)
})

test('where members may change only their own advances, those of others are looked at', async ({ page, request }) => {
  const admin = await bookkeeper(request, 100)
  await signIn(page, admin)
  await page.goto('/ysyfyj/index')
  await readIn(page)
  await expect(card(page)).toContainText('核销')
  await page.goto('/setting/systemSetting/index')
  await page.getByText('预收预付配置').click()
  // With this setting a member may change only what was added by themselves or by their group. The
  // advance was read in by the admin, so the member signing in next falls outside.
  await page.getByText('仅允许修改自己（或同组成员）添加的记录').click()
  await page.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('保存成功')).toBeVisible()

  await signIn(page, await newMember(request, admin, [6011, 6013]))
  await page.goto('/ysyfyj/index')
  await expect(card(page)).toContainText('查看')
  await card(page).click()
  // Waiting for the amount first makes sure the sheet has its content. The check for a missing
  // button would also pass on a sheet that is still empty.
  await expect(sheet(page)).toContainText('预收金额100.00元')
  await expect(sheet(page).getByText('修改')).toHaveCount(0)
})

test('an advance from before the books is made once, although the answer got lost', async ({ page, request }) => {
  const person = await newPerson(request)
  await person.ask('/api/partner/create', { companyId: person.companyId, partnerName: '顺达物流' })
  await signIn(page, person)
  await page.goto('/ysyfyj/index')
  // The request is really carried out by the server and only its answer is thrown away, so the
  // record exists although the page sees a failure. `times: 1` lets the second attempt through
  // untouched.
  await page.route('**/create-init', async (route) => (await route.fetch(), route.abort()), { times: 1 })
  await page.getByText('这里添加初始预收').click()
  await expect(dialog(page)).toContainText('确实要创建一笔初始 预收 吗？')
  await confirm(page)
  await expect(dialog(page)).toContainText('没有收到服务器的答复')
  await confirm(page)

  // The repeated request must end at the record of the first one. One card at the end, and not
  // two, shows this.
  await page.getByText('这里添加初始预收').click()
  await confirm(page)
  await expect(page.getByText('创建成功，即将自动进入修改...')).toBeVisible()
  await page.getByPlaceholder('请输入金额').fill('500')
  await field(page, '对方单位').click()
  await page.locator('.tree-row:visible', { hasText: '顺达物流' }).click()
  await page.locator('footer').getByRole('button', { name: '保存', exact: true }).click()
  await expect(page.getByText('保存成功')).toBeVisible()

  await page.getByLabel('不再限于余额：余额大于0').click()
  await expect(card(page)).toHaveCount(1)
  await expect(card(page)).toContainText('[初始]')
  await expect(card(page)).toContainText('预收余额：500.00元')
})

test('what an advance is written off against is looked for by its own partner, not by that of the one before', async ({
  page,
  request,
}) => {
  const person = await newPerson(request)
  const { ask, companyId } = person
  const { dmPartnerId } = await ask<{ dmPartnerId: number }>('/api/partner/create', { companyId, partnerName: '顺达物流' })
  // Two advances alike but for the partner; 0 stands for none. They differ by summary, which the
  // loop below uses to open them.
  for (const [ysyfyjZy, partner] of Object.entries({ 押金: 0, 定金: dmPartnerId }))
    await ask('/api/ysyfyj/create-init', { companyId, balanceIncPay: 1, ysyfyjJe: 80, ywjyRq: today(), ysyfyjZy, dmPartnerId: partner })
  await signIn(page, person)
  await page.goto('/ysyfyj/index')
  // The order is the point: first the advance with a partner, then the one without. A name kept
  // from the first round would show up in the second, where the field has to be empty.
  for (const [summary, partner] of Object.entries({ 定金: '顺达物流', 押金: '' })) {
    await card(page, summary).getByText('核销', { exact: true }).click()
    await chooseIn(page, '核销方式', '通过日记账核销')
    // This person has no journal entries, so the empty notice tells that the search has finished
    // and the partner field can be read.
    await expect(page.getByText('暂无数据')).toBeVisible()
    await expect(page.getByLabel('对方单位', { exact: true })).toHaveValue(partner)
    // Back twice, from the choice to the write-off and from there to the list. Staying inside the
    // app matters: a fresh `goto` would reload the page and clear any state that could carry a
    // partner over.
    await page.getByLabel('返回').click()
    await expect(page.getByText('预收预付核销')).toBeVisible()
    await page.getByLabel('返回').click()
  }
})
