/*
 * Exercises the journal list in a browser: looking at entries, narrowing them by conditions,
 * changing and removing them singly or together, and the same data in the journal tab and the
 * report. bookkeeper stores the entries over the API and signs in, then the test opens a page and
 * works on it with the shared helpers. Entries are created in turn and the last comes out on top,
 * so the positions, row numbers and balances expected follow from the order of the arguments.
 */
import { expect, test, type Page } from '@playwright/test'
import { newPerson, signIn, type Person } from './people'
import { card, chooseIn, confirm, dialog, save, sheet, today, total } from './screen'

const subjects = { sales: 5100003, office: 5500004 }

type Fields = Record<string, string | number>

/** The person's company has these entries on its one account, the last one on top of the list. Gives their ids. */
async function bookkeeper(page: Page, person: Person, ...entries: Fields[]) {
  const { companyId, ask } = person
  const [{ accountId }] = Object.values(await ask<Record<string, { accountId: number }>>('/app/dm/getAccountsByCompanyId', { companyId }))
  const ids: number[] = []
  // Created one after another, not in parallel: the order decides which entry is on top and which
  // id goes with which argument.
  for (const entry of entries) {
    const dmBalanceKmId = entry.balanceIncPay === 1 ? subjects.sales : subjects.office
    // The entry is spread last, so it can replace a default, as the test of last year's rent does
    // with balanceRq.
    const { balanceId } = await ask<{ balanceId: number }>('/api/accountBalance/create', {
      companyId,
      accountId,
      balanceRq: today(),
      dmBalanceKmId,
      ...entry,
    })
    ids.push(balanceId)
  }
  await signIn(page, person)
  return ids
}

const income = (balanceJe: number, balanceZy: string) => ({ balanceIncPay: 1, balanceJe, balanceZy })
const expense = (balanceJe: number, balanceZy: string) => ({ balanceIncPay: -1, balanceJe, balanceZy })

/**
 * Bound to the sheet, because the page has a 查询 control of its own that opens it.
 */
const search = (page: Page) => sheet(page).getByRole('button', { name: '查询', exact: true }).click()

test('an entry is looked at, opened for a change and removed', async ({ page, request }) => {
  await bookkeeper(page, await newPerson(request), income(1000, '期初'), expense(300, '办公用品'))
  await page.goto('/accountBalance/index')
  // A locator is looked up anew at each use, so after the expense is removed top stands for the
  // income. The balance on the card is 1000 − 300 = 700.
  const top = card(page).first()
  await expect(top).toContainText('支出金额：300.00元')
  await expect(top).toContainText('账户余额：700.00')
  await expect(top.locator('.expense')).toHaveText('300.00元')
  await expect(total(page, '收入合计')).toHaveText('1,000.00元')

  await top.click()
  await expect(sheet(page)).toContainText('收支详情(2)')
  await expect(sheet(page)).toContainText('办公用品')
  await sheet(page).getByText('修改', { exact: true }).click()
  await expect(page).toHaveURL(/\/accountBalance\/rjzEdit\?type=editor&accountId=\d+&balanceId=\d+/)
  await page.goBack()

  await top.click()
  await sheet(page).getByText('删除').click()
  await expect(dialog(page)).toContainText('确定要删除当前记录？')
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('删除成功')).toBeVisible()
  await expect(card(page)).toHaveCount(1)
  await expect(total(page, '支出合计')).toHaveText('0.00元')

  // The answer gets lost.
  await page.route('**/api/accountBalance/remove', async (route) => {
    // The fetch lets the server carry out the removal, and the abort keeps the answer from the
    // page. So a failure is reported, yet the list has to be up to date, with no card left.
    await route.fetch()
    await route.abort()
  })
  await top.click()
  await sheet(page).getByText('删除').click()
  await confirm(page)
  await expect(dialog(page)).toContainText('删除失败')
  await expect(card(page)).toHaveCount(0)
  await confirm(page)

  await page.getByLabel('新增').click()
  await expect(page).toHaveURL(/\/accountBalance\/rjzEdit\?type=create/)
})

test('conditions stay until they are reset, and closing the sheet changes none', async ({ page, request }) => {
  await bookkeeper(page, await newPerson(request), income(1000, '货款'), expense(300, '打印纸'), expense(20, '墨盒'))
  await page.goto('/accountBalance/index?type=-1')
  await expect(card(page)).toHaveCount(2)

  const openQuery = () => page.getByLabel('查询', { exact: true }).click()
  await openQuery()
  // Text typed but not searched for is dropped on closing, so the list keeps its two expenses and
  // the reopened field is empty.
  await sheet(page).getByPlaceholder('请输入摘要或关键字').fill('墨盒')
  await sheet(page).getByRole('button', { name: '关闭' }).click()
  await expect(card(page)).toHaveCount(2)
  await openQuery()
  await expect(sheet(page).getByPlaceholder('请输入摘要或关键字')).toHaveValue('')
  await sheet(page).getByPlaceholder('最低金额').fill('100')
  await search(page)
  await expect(card(page)).toHaveCount(1)
  await expect(card(page)).toContainText('打印纸')
  await expect(page.getByLabel('不再限于交易金额区间：100 起')).toBeVisible()

  await openQuery()
  await expect(sheet(page).getByPlaceholder('最低金额')).toHaveValue('100')
  // Reset works at once, without 查询, and also lifts the limit to expenses that came with the
  // address: the three entries return, income included. The sheet stays open meanwhile.
  await sheet(page).getByRole('button', { name: '重置' }).click()
  await expect(card(page)).toHaveCount(3)
  await expect(sheet(page).getByPlaceholder('最低金额')).toHaveValue('')
})

test('months of account take the place of the days that the app has proposed', async ({ page, request }) => {
  const lastYear = Number(today().slice(0, 4)) - 1
  await bookkeeper(
    page,
    await newPerson(request),
    { ...expense(80, '去年的房租'), balanceRq: `${lastYear}-02-03` },
    expense(300, '办公用品'),
  )
  await page.goto('/accountBalance/index')
  await expect(card(page)).toHaveCount(1)
  await page.getByLabel('查询', { exact: true }).click()
  // Were the proposed days kept beside the chosen months, no entry could meet both and the list
  // would be empty.
  await sheet(page).locator('.condition', { hasText: '账期' }).getByText('上年').click()
  await search(page)
  await expect(card(page)).toHaveCount(1)
  await expect(card(page)).toContainText('去年的房租')
})

test('what narrows the list is said above it, and let go of by a tap', async ({ page, request }) => {
  await bookkeeper(page, await newPerson(request), income(1000, '货款'), expense(300, '打印纸'))
  await page.goto('/accountBalance/index?type=-1')
  await expect(card(page)).toHaveText([/打印纸/])
  await page.getByRole('button', { name: '收支方向：支出' }).click()
  await expect(card(page)).toHaveCount(2)
  await expect(page.getByRole('button', { name: '收支方向' })).toHaveCount(0)
})

test('back from an entry, the list stands where it was left, with what has changed', async ({ page, request }) => {
  const person = await newPerson(request)
  // Numbered from 1 to 24 with the newest on top, so the 20 cards loaded below run from 第24笔 down
  // to 第5笔, and 第8笔 is the seventeenth.
  const entries = Array.from({ length: 24 }, (_, at) => expense(at + 1, `第${at + 1}笔`))
  await bookkeeper(page, person, ...entries)
  await page.goto('/accountBalance/index')
  await page.getByText('加载更多').click()
  await expect(card(page)).toHaveCount(20)
  const eighth = card(page).filter({ hasText: '第8笔' })
  await eighth.click()
  // Makes sure that the list is well scrolled, as a position kept at the top would prove nothing.
  expect(await page.evaluate(() => scrollY)).toBeGreaterThan(500)
  const place = () => eighth.evaluate((row) => Math.round(row.getBoundingClientRect().top))
  const before = await place()
  await sheet(page).getByText('修改', { exact: true }).click()
  await expect(page).toHaveURL(/rjzEdit/)
  // 第7笔 stands right below 第8笔, so its removal must not shift the card that is measured. 第4笔 moves
  // up from the next page and the count stays 20.
  const [balance] = (
    await person.ask<{ data: { balanceId: number; accountId: number }[] }>('/api/accountBalance/query', {
      companyId: person.companyId,
      balanceZy: '第7笔',
    })
  ).data
  await person.ask('/api/accountBalance/remove', { companyId: person.companyId, ...balance })
  await page.goBack()
  await expect(card(page).filter({ hasText: '第7笔' })).toHaveCount(0)
  await expect(card(page)).toHaveCount(20)
  expect(await place()).toBe(before)

  await page.getByLabel('新增').click()
  await page.getByPlaceholder('请输入摘要').fill('快递费18元')
  // The first save fills in the form from the summary, the second stores it. The list then has to
  // bring the new entry into view instead of staying where it was left.
  await save(page)
  await expect(page.getByText('已按摘要填写')).toBeVisible()
  await save(page)
  await expect(card(page, '快递费18元')).toBeInViewport()
})

test('a hasty tap and a lost answer change nothing of what was asked for', async ({ page, request }) => {
  const person = await newPerson(request)
  const { companyId, ask } = person
  await bookkeeper(page, person, income(1000, '货款'), expense(300, '打印纸'))
  await ask('/api/company/set-company-config', {
    companyId,
    configCode: 'companyConfig_code_accountBalance_jsons',
    configName: '日记账配置jsons',
    configValue: JSON.stringify({ list_def_order: 'desc', valid_multi_detail: '1' }),
  })
  let answer = () => {}
  // Holds back the settings until answer() is called. The tap on 新增 comes before them and must
  // still lead to the menu that valid_multi_detail brings.
  const late = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/get-config', (route) => late.then(() => route.continue()))
  await page.goto('/accountBalance/index')
  await page.getByLabel('新增').click()
  answer()
  await expect(page.getByText('记一笔(含明细)')).toBeVisible()

  // Routes added later are tried first, so this one takes over from the held one and delays the
  // settings by half a second after the reload.
  await page.route('**/get-config', (route) => setTimeout(() => route.continue(), 500))
  await page.reload()
  await page.getByLabel('查询', { exact: true }).click()
  await expect(sheet(page)).toContainText(today())
  await sheet(page).getByLabel('收支方向').click()
  await page.locator('.van-picker').getByText('收入').click()
  await page.locator('.van-picker').getByText('确认').click()
  // One query fails and the next passes, so 重新加载 has to repeat the search with the chosen
  // direction, which leaves the income alone.
  await page.route('**/accountBalance/query', (route) => route.abort(), { times: 1 })
  await search(page)
  await page.getByText('重新加载').click()
  await expect(card(page)).toHaveText([/收入金额：1,000.00元/])

  await card(page).click()
  await sheet(page).getByText('修改', { exact: true }).click()
  await expect(page).toHaveURL(/rjzEdit/)
  await page.goBack()
  await expect(page.getByRole('button', { name: '收支方向：收入' })).toBeVisible()
})

test('ticked entries are changed and removed together', async ({ page, request }) => {
  const person = await newPerson(request)
  await person.ask('/api/partner/create', { companyId: person.companyId, partnerName: '云杉文具厂' })
  const [oldest] = await bookkeeper(page, person, income(1000, '货款'), expense(300, '打印纸'), expense(20, '墨盒'))
  await page.goto('/accountBalance/index')
  await chooseIn(page, '更多操作', '批量操作')
  await page.getByText('批量修改交易科目').click()
  const run = (name: string) => page.locator('.select-bar').getByText(name).click()

  await run('批量修改交易科目')
  await expect(dialog(page)).toContainText('请至少勾选一条记录')
  await confirm(page)
  // With all three ticked the directions are mixed: rows 1 and 2 are expenses and row 3 is the
  // income, hence the message about row 3.
  await page.getByLabel('全选').click()
  await run('批量修改交易科目')
  await expect(dialog(page)).toContainText('第 3 行收支方向不一致')
  await confirm(page)

  // Unticks the income. The ticks outlast the change to another bulk action, so the two expenses
  // are what it works on.
  await card(page).nth(2).click()
  await page.getByLabel('批量操作').click()
  await page.getByText('批量修改对方单位').click()
  await run('批量修改对方单位')
  await dialog(page).getByPlaceholder('点击选择').click()
  await page.getByRole('option', { name: '云杉文具厂' }).click()
  await confirm(page)
  await expect(dialog(page)).toContainText('确实要将选中的 2 条记录的对方单位，全部修改为: 云杉文具厂 吗?')
  await confirm(page)
  await expect(dialog(page)).toContainText('请再确认一次!!!')
  await confirm(page)
  await expect(dialog(page)).toContainText('修改完成')
  await expect(dialog(page).locator('li')).toHaveText([/^1、第[12]条记录对方单位修改成功$/, /^2、第[12]条记录对方单位修改成功$/])
  await expect(dialog(page)).toContainText('(共2行)')
  await confirm(page)
  await expect(card(page).filter({ hasText: '云杉文具厂' })).toHaveCount(2)

  // Somebody else is quicker with one of them.
  await person.ask('/api/accountBalance/remove', { companyId: person.companyId, balanceId: oldest })
  await chooseIn(page, '更多操作', '批量操作')
  await page.getByText('批量删除').click()
  await page.getByLabel('全选').click()
  await run('批量删除')
  await expect(dialog(page)).toContainText('您选择了 3 行记录进行批量删除')
  await expect(dialog(page).getByRole('button', { name: '确认' })).toHaveCSS('color', 'rgb(200, 57, 56)')
  await confirm(page)
  await expect(dialog(page)).toContainText('请再确认一次!!!')
  await confirm(page)
  // The page still listed the entry that was removed over the API, so it was ticked as row 3 with
  // the others. Its removal fails while the other two go through, and the result names just the
  // failure.
  await expect(dialog(page)).toContainText('批量删除完成(共3行)')
  await expect(dialog(page).locator('li')).toHaveText([/^1、第3条记录.+/])
  await confirm(page)
  await expect(page.getByText('暂无数据')).toBeVisible()
})

test('the journal tab shows entries and changes none', async ({ page, request }) => {
  await bookkeeper(page, await newPerson(request), income(1000, '货款'), expense(300, '打印纸'))
  await page.goto('/dashboard/tabs')
  await page.getByText('看日记账').click()
  await expect(card(page)).toHaveText([/支出金额：300.00元/, /收入金额：1,000.00元/])
  await expect(total(page, '支出合计')).toHaveText('300.00元')

  await page.getByLabel('查询', { exact: true }).click()
  await sheet(page).getByLabel('收支方向').click()
  await page.locator('.van-picker').getByText('收入').click()
  await page.locator('.van-picker').getByText('确认').click()
  await search(page)
  await expect(card(page)).toHaveText([/收入金额：1,000.00元/])
  await expect(card(page).locator('.income')).toBeVisible()

  await card(page).click()
  await expect(sheet(page)).toContainText('收支详情(1)')
  await expect(sheet(page)).toContainText('货款')
  // The anchors make the pattern match a whole text, so the check is for controls named 删除 or 修改
  // and not for words within the details.
  await expect(sheet(page).getByText(/^(删除|修改)$/)).toHaveCount(0)
})

test('the reports ask the whole journal', async ({ page, request }) => {
  await bookkeeper(page, await newPerson(request), income(1000, '货款'), expense(300, '打印纸'))
  await page.goto('/reportBalance/accountBalance')
  await expect(card(page)).toHaveCount(2)

  await page.getByLabel('查询', { exact: true }).click()
  const keyword = sheet(page).getByPlaceholder('请输入摘要或票据关键字')
  await keyword.fill('打印--')
  await search(page)
  // A refused keyword leaves the sheet open, so the same field can be filled again without opening
  // it anew.
  await expect(sheet(page)).toContainText('输入的内容有不合规的字符。')
  await keyword.fill('打印')
  await search(page)
  await expect(card(page)).toHaveText([/支出金额：300.00元.*摘要：打印纸/])

  // Refreshing also lets go of the keyword, which is why both entries are back.
  await chooseIn(page, '更多操作', '刷新')
  await expect(card(page)).toHaveCount(2)
})
