/*
 * Works through the lists of receivables and payables: looking at records, deleting, merging and
 * taking apart, and the conditions that limit what is listed. Records are created through the API
 * before the browser signs in, and each gets a summary made from its amount, by which a test finds
 * its card again. What both sides have in common runs as one test per side, with the wording taken
 * from a table.
 */
import { expect, test, type Page } from '@playwright/test'
import { newMember, newPerson, signIn, type Person } from './people'
import { card, chooseIn, confirm, dialog, field, save, sheet, today, total } from './screen'

/** How receivables (1) and payables (-1) are called, and where they are listed. */
const sides = {
  '1': { list: '/shouldIncPay/inc/index', should: '应收', paid: '已收', dmBalanceKmId: 5100003 },
  '-1': { list: '/shouldIncPay/pay/index', should: '应付', paid: '已付', dmBalanceKmId: 5500004 },
} as const

/**
 * The keys are strings, so the side goes to the server as '1' or '-1' and not as a number.
 */
type Side = keyof typeof sides

/** The person's company owes or is owed these amounts, the last one on top of the list. Gives the ids. */
async function bookkeeper(page: Page, person: Person, shouldIncPay: Side, ...amounts: number[]) {
  const { companyId, ask } = person
  const { dmBalanceKmId } = sides[shouldIncPay]
  const ids: number[] = []
  // Created one after another and not in parallel, because the order on the list and the order of
  // the ids both follow the order of the amounts. An amount of 20 gives the summary 第20号.
  for (const shouldJe of amounts) {
    const fields = { shouldIncPay, shouldJe, dmBalanceKmId, ywjyRq: today(), shouldRq: today(), shouldZy: `第${shouldJe}号` }
    ids.push((await ask<{ shouldIncPayId: number }>('/api/should-inc-pay/create', { companyId, ...fields })).shouldIncPayId)
  }
  await signIn(page, person)
  return ids
}

for (const side of ['1', '-1'] as const) {
  const { list, should, paid } = sides[side]

  test(`${should}账: looked at, removed, merged and taken apart`, async ({ page, request }) => {
    await bookkeeper(page, await newPerson(request), side, 100, 50.5, 20)
    await page.goto(list)
    await expect(card(page)).toHaveCount(3)
    // 100 + 50.5 + 20 = 170.50. Once the 20 is deleted, the two that remain add up to the 150.50
    // of the merged record.
    await expect(total(page, `${should}金额`)).toHaveText('170.50元')

    await card(page, '第20号').click()
    await expect(sheet(page)).toContainText(`${should}账详情(`)
    await expect(sheet(page)).toContainText(`${paid}金额0.00元`)
    await sheet(page).getByText('删除', { exact: true }).click()
    await expect(dialog(page)).toContainText('确定要删除当前记录？')
    await confirm(page)
    await expect(page.getByText('删除成功')).toBeVisible()
    await expect(card(page)).toHaveCount(2)

    await chooseIn(page, '更多操作', '合并')
    await card(page).first().click()
    await page.getByText('合并', { exact: true }).click()
    await expect(dialog(page)).toContainText('请至少勾选两条记录进行合并')
    await confirm(page)
    // The refusal leaves the first card ticked, so one more click makes the two that a merge
    // needs.
    await card(page).last().click()
    await page.getByText('合并', { exact: true }).click()
    await expect(dialog(page)).toContainText('您选择了2行记录进行批合并，是否继续？')
    await confirm(page)
    await expect(page.getByText('合并成功')).toBeVisible()
    await expect(card(page)).toHaveCount(1)
    await expect(card(page)).toContainText('（合）')
    await expect(card(page)).toContainText(`${should}金额：150.50元`)

    await card(page).click()
    // A merged record can't be deleted from here; it has to be taken apart first, which brings
    // both originals back.
    await expect(sheet(page).getByText('删除', { exact: true })).toBeHidden()
    await sheet(page).getByText('取消合并').click()
    await expect(dialog(page)).toContainText('确定要取消合并吗？')
    await confirm(page)
    await expect(page.getByText('操作成功')).toBeVisible()
    await expect(card(page)).toHaveCount(2)
  })
}

test('several payables are deleted at once', async ({ page, request }) => {
  await bookkeeper(page, await newPerson(request), '-1', 10, 20, 30)
  await page.goto(sides['-1'].list)
  await chooseIn(page, '更多操作', '批量删除')
  for (const name of ['第10号', '第20号']) await card(page, name).click()
  await page.getByText('批量删除', { exact: true }).click()
  await expect(dialog(page)).toContainText('您选择了2行记录进行批量删除，是否继续？')
  await confirm(page)
  // The deletion must have finished before going back is tried, or the dialog tested below
  // wouldn't be the one with the result.
  await expect(dialog(page)).toContainText('删除完成')
  // Its result is left by its button only.
  await page.goBack()
  await expect(dialog(page)).toContainText('删除完成')
  await expect(dialog(page)).toContainText('成功删除了2条数据')
  await confirm(page)
  // 10 and 20 were ticked, so 30 is the one left over.
  await expect(card(page)).toHaveCount(1)
  await expect(card(page)).toContainText('第30号')
})

test('beside other records receivables are looked at', async ({ page, request }) => {
  await bookkeeper(page, await newPerson(request), '1', 100)
  await page.goto('/dashboard/tabs')
  await page.getByRole('tab', { name: '看应收账' }).click()
  await card(page).click()
  await expect(sheet(page)).toContainText('应收详情(')
  await expect(sheet(page).getByText('修改')).toBeHidden()
  await sheet(page).getByRole('button', { name: '关闭' }).click()
  await card(page).getByText('查看').click()
  await expect(page.getByText('应收账核销')).toBeVisible()
  await expect(page.getByText('核销明细')).toBeVisible()
  // Reached by 查看 from this tab, the settlement screen shows the details but offers no entry form.
  await expect(page.getByText('录入收款信息')).toBeHidden()
})

test('who keeps receivables without settling them notes what came in', async ({ page, request }) => {
  const admin = await newPerson(request)
  await bookkeeper(page, admin, '1', 100)
  // The admin had to own the record first. From here on the page belongs to the member, whose
  // rights decide what the same card and screen offer.
  await signIn(page, await newMember(request, admin, [4011]))
  await page.goto(sides['1'].list)
  await card(page).getByText('查看').click()
  await field(page, '收款金额').locator('input').fill('60')
  await field(page, '收款日期').getByText('今天').click()
  await field(page, '收款账户').click()
  await page.locator('.tree-row:visible', { hasText: '现金' }).click()
  await save(page)
  // The receipt counts as settled although this member is given no choice of how to settle.
  await expect(page.getByText('核销金额合计：60.00元')).toBeVisible()
  await expect(page.getByText('选择核销方式')).toBeHidden()
})

test('a condition that was let go of stays so after a record was opened, until it is reset', async ({ page, request }) => {
  const person = await newPerson(request)
  const [settled] = await bookkeeper(page, person, '1', 10, 20)
  const all = { companyId: person.companyId, shouldIncPayId: settled, mdlt: 10, ksxf: 0, qtfy: 0, qtsm: '' }
  // Settles the first record in full, 10 of 10, so the preset condition of a balance above zero
  // hides it and only the 20 is listed.
  await person.ask('/api/should-inc-pay/update-sub-end', all)
  await page.goto(sides['1'].list)
  await expect(card(page)).toHaveCount(1)
  await page.getByLabel('不再限于余额类型：余额大于0').click()
  await expect(card(page)).toHaveCount(2)
  await card(page, '第10号').getByText('核销').click()
  await expect(page.getByText('应收账核销')).toBeVisible()
  await page.goBack()
  await expect(card(page)).toHaveCount(2)
  // The condition isn't put back by returning from a record: both cards are still there and no
  // label offers to lift it.
  await expect(page.getByLabel(/不再限于/)).toBeHidden()

  await page.getByLabel('查询', { exact: true }).click()
  await sheet(page).getByText('重置').click()
  // Resetting empties the list at once but doesn't ask again. The query after it runs with the
  // preset condition, so the settled record is hidden once more.
  await expect(page.getByText('暂无数据')).toBeVisible()
  await sheet(page).getByRole('button', { name: '查询', exact: true }).click()
  await expect(card(page)).toHaveCount(1)
})
