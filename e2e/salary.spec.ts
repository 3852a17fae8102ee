/*
 * Takes payroll sheets through editing, booking, auditing and sending of pay statements. A new
 * company with a sheet for this month is prepared through the API, and the pages then open that
 * sheet by its id in the mode that the test needs. Now and then the sheet is read back through the
 * API, to compare what is stored with what is shown. Several steps open a message on top of a
 * form, so dialogs are told apart by their text or by being the last.
 */
import { expect, test, type APIRequestContext, type Page } from '@playwright/test'
import { newMember, newPerson, signIn } from './people'
import { card, chooseIn, confirm, dialog, field, sheet, tab, today, total } from './screen'

interface Sheet {
  salaryMainId: number
  /**
   * Counts the rows that are booked: 2 once both people are paid by one entry, 0 after that entry
   * is taken out.
   */
  balanceSl: number
  /**
   * Is 1 when the checker has approved.
   */
  checkStatus: number | null
}

/** Somebody who pays these people this month. A row holds what is earned and the bonus. */
async function payroll(request: APIRequestContext, rows: Record<string, [wage: string, bonus: string, mobile?: string]> = {}) {
  const person = await newPerson(request)
  // Adds the company to every form. A form may still replace it, being spread last.
  const ask = <T>(path: string, form: Record<string, string | number> = {}) => person.ask<T>(path, { companyId: person.companyId, ...form })
  const [{ tplId }] = await ask<{ tplId: number }[]>('/api/salary/template-list')

  async function sheetOf(yyyyMM: string, name: string) {
    // The new sheet is found through the query that follows: the highest id is taken, which relies
    // on ids growing and on nobody else adding a sheet to this company meanwhile.
    await ask('/api/salary/create', { tplId, copyLast: '0', yyyyMM, name, bzu: '' })
    const { data } = await ask<{ data: Sheet[] }>('/api/salary/query')
    const salaryMainId = Math.max(...data.map((made) => made.salaryMainId))
    for (const [employeeName, [c01, c02, smsMobile = '']] of Object.entries(rows)) {
      // Without deductions both result columns hold the plain sum, as the API is handed finished
      // values here: '1500' and '500' give '2000.00'. toFixed keeps the two decimals.
      const sum = (Number(c01) + Number(c02)).toFixed(2)
      const columns = { c01, c02, c03: sum, c06: sum }
      // The rows are created one after another, so they stand in the sheet in the order in which
      // the test names them.
      await ask('/api/salary/detail-create', { salaryMainId, employeeId: '0', deptName: '门店', employeeName, smsMobile, ...columns })
    }
    return salaryMainId
  }

  const salaryMainId = await sheetOf(today().slice(0, 7), '本月工资')
  // ask comes after the spread and thus replaces the person's own, so tests using it need not pass
  // the company.
  return {
    ...person,
    ask,
    sheetOf,
    salaryMainId,
    // Reads anew at each call, so it can be asked before and after a step.
    state: () => ask<Sheet>('/api/salary/get-by-id', { salaryMainId }),
  }
}

const open = (page: Page, salaryMainId: number, type: string, more = '') =>
  page.goto(`/salary/detail?salaryMainId=${salaryMainId}&type=${type}${more}`)

const type = (page: Page, label: string, text: string) => field(page, label).locator('input').fill(text)
/**
 * For buttons other than the 确认 that confirm presses. The name must match exactly, or 保存 would
 * also find 保存并再添.
 */
const inDialog = (page: Page, name: string) => dialog(page).getByRole('button', { name, exact: true }).click()

async function act(page: Page, name: string, action: string) {
  await card(page, name).click()
  await sheet(page).getByText(action, { exact: true }).click()
}

async function tickAll(page: Page) {
  await page.getByLabel('选择', { exact: true }).click()
  await page.getByText('全选', { exact: true }).click()
}

test('rows are filled in, formulas follow at once, and many change together', async ({ page, request }) => {
  const person = await payroll(request)
  await signIn(page, person)
  await open(page, person.salaryMainId, 'edit')
  await chooseIn(page, '更多操作', '添加一行')
  // Saved empty first, to see that a name is demanded.
  await inDialog(page, '保存')
  await expect(dialog(page)).toContainText('姓名不能为空')
  await type(page, '部门名称', '门店')
  await type(page, '姓名', '张三')
  await type(page, '基本工资', '4000.5')
  await type(page, '个人所得税', '100')
  // 4000.50 - 100 = 3900.50 stands in the form before anything is saved, so the page works out the
  // formula itself.
  await expect(field(page, '实发工资').locator('input')).toHaveValue('3900.50')
  await inDialog(page, '保存并再添')
  // The name is cleared while the other columns stay. That is why the second person, given only a
  // bonus, ends at 4000.50 - 100 + 99.50 = 4000.00.
  await expect(field(page, '姓名').locator('input')).toHaveValue('')
  await type(page, '姓名', '李四')
  await type(page, '奖金补贴', '99.5')
  await inDialog(page, '保存')
  await expect(card(page)).toHaveText([/1、张三.*3,900\.50/, /2、李四.*4,000\.00/])
  await expect(total(page, '实发工资')).toHaveText('7,900.50')

  await act(page, '张三', '修改本行')
  // Three decimals are refused and the form stays open, so the valid 10 can be typed into it. The
  // total then rises from 7900.50 to 7910.50.
  await type(page, '奖金补贴', '1.234')
  await confirm(page)
  await expect(dialog(page)).toContainText('输入的内容有不合规的字符。')
  await type(page, '奖金补贴', '10')
  await confirm(page)
  await expect(total(page, '实发工资')).toHaveText('7,910.50')

  await chooseIn(page, '更多操作', '批量修改列')
  await tickAll(page)
  await page.getByRole('button', { name: '批量修改列' }).click()
  await field(page, '修改列').click()
  await page.locator('.van-picker:visible').getByText('社保公积金').click()
  await page.locator('.van-picker:visible').getByText('确认').click()
  // The column is deducted: 3910.50 - 500 = 3410.50 and 4000.00 - 500 = 3500.00.
  await type(page, '改为', '500')
  await confirm(page)
  await dialog(page).filter({ hasText: '成功修改了2条数据' }).getByRole('button', { name: '确认' }).click()
  await expect(card(page)).toHaveText([/张三.*3,410\.50/, /李四.*3,500\.00/])

  // A colleague takes 100 off everybody's pay meanwhile.
  const [template] = await person.ask<{ tplId: number; checkcode: string }[]>('/api/salary/template-list')
  const { tplId, checkcode } = template
  // Each column of the template is a JSON text under a key that begins with config. Other keys
  // yield an empty array, which flatMap drops.
  const columns = Object.entries(template).flatMap(([key, text]) => (key.startsWith('config') ? [JSON.parse(String(text))] : []))
  // Extends the formula of the sixth column by text, so what it computed before stays and 100
  // comes off the end.
  columns[5].f += '-100'
  const named = { tplMc: '月工资表', tplBzu: '', yvDept: '11', yfgzColName: 'c03', sfgzColName: 'c06' }
  // The checkcode that was read with the template goes back with the change.
  await person.ask('/api/salary/template-update', { tplId, checkcode, ...named, colItems: JSON.stringify(columns) })
  await act(page, '李四', '修改本行')
  await type(page, '奖金补贴', '200')
  await confirm(page)
  // The form is still open beneath this message, so the text is needed to pick the right one of
  // two dialogs.
  const news = dialog(page).filter({ hasText: '工资模板已有新的修改' })
  await news.getByRole('button', { name: '确认' }).click()
  // Worked out again by the new formula with the typed bonus kept: 4000.50 + 200 - 100 - 500 - 100
  // = 3500.50. The first confirmation saved nothing, so a second one follows.
  await expect(field(page, '实发工资').locator('input')).toHaveValue('3500.50')
  await confirm(page)
  await expect(card(page, '李四')).toContainText('3,500.50')

  await act(page, '李四', '向上移')
  await expect(card(page)).toHaveText([/李四/, /张三/])
  await act(page, '张三', '删除本行')
  await confirm(page)
  await expect(card(page)).toHaveText([/李四/])
})

test('pay is booked by one entry, taken out of it, and put back', async ({ page, request }) => {
  const person = await payroll(request, { 张三: ['1000.50', '0'], 李四: ['1500', '500'] })
  await signIn(page, person)
  await open(page, person.salaryMainId, 'balance')
  await chooseIn(page, '更多操作', '批量记账')
  // Pressed with nothing selected, to get the refusal; the confirm below merely closes that
  // message.
  await page.getByRole('button', { name: '多条合并记账' }).click()
  await expect(dialog(page)).toContainText('请选择要合并记账的记录')
  await confirm(page)
  await tickAll(page)
  await page.getByRole('button', { name: '多条合并记账' }).click()
  // 1000.50 and 1500 + 500 make 3000.50, booked as one amount for both.
  await expect(field(page, '记账金额').locator('input')).toHaveValue('3000.50')
  await expect(field(page, '摘要').locator('textarea')).toHaveValue(`工资: 张三,李四共2位人员 ${today().slice(0, 7)}, 本月工资`)
  await dialog(page).getByText('今天').click()
  await field(page, '交易账户').click()
  await page.locator('.tree-row:visible', { hasText: '现金' }).click()
  await confirm(page)
  // Both rows name the same row of the journal, as they share one entry.
  await expect(card(page, /√ 第1行.*(张三|李四)/)).toHaveCount(2)
  expect((await person.state()).balanceSl).toBe(2)

  await tab(page, '日记账').click()
  await expect(total(page, '支出合计')).toHaveText('3,000.50')
  await page.locator('.my-list-item:visible').click()
  // The entry leaves the sheet but is not deleted: it is found again below, still at 3,000.50,
  // when it is moved back in.
  await sheet(page).getByText('移出本笔').click()
  await confirm(page)
  await expect(total(page, '支出合计')).toHaveText('0.00')
  expect((await person.state()).balanceSl).toBe(0)

  await tab(page, '工资明细').click()
  await chooseIn(page, '更多操作', '批量记账')
  // This time only 李四 is selected, whose pay of 2000 is less than the entry.
  await card(page, '李四').click()
  await page.getByRole('button', { name: '从日记账移入' }).click()
  await confirm(page)
  await expect(card(page)).toHaveText([/支出：3,000\.50元/])
  await card(page).getByText('移入').click()
  await expect(dialog(page)).toContainText('确定要移入吗？')
  await confirm(page)
  await expect(card(page, '√')).toHaveText([/2、√ 第1行.*李四/])

  await open(page, person.salaryMainId, 'edit')
  // 3000.50 - 2000 = 1000.50 is what the entry has too much.
  await expect(card(page, '李四')).toContainText('比工资合计多1,000.50元')
  await act(page, '李四', '修改本行')
  // 1500 + 1500.50 = 3000.50 now equals the entry, so the remark about the journal disappears from
  // the card.
  await type(page, '奖金补贴', '1500.5')
  await confirm(page)
  // The warning lies over the form, hence the last dialog.
  await expect(dialog(page).last()).toContainText('有1行工资已记账，日记账不会随之改变。')
  await dialog(page).last().getByRole('button', { name: '确认' }).click()
  await expect(card(page, '李四')).toContainText('3,000.50')
  await expect(card(page, '李四')).not.toContainText('日记账')
})

test('a checker sees what was changed since the last audit, and decides', async ({ page, request }) => {
  const person = await payroll(request, { 张三: ['4000', '0'], 李四: ['3000', '0'] })
  const { ask, companyId, salaryMainId } = person
  const checker = await newMember(request, person, [502100])
  const users = await ask<{ userId: number; userName: string }[]>('/app/dm/getUsersByCompanyId')
  // The id is looked up by user name, since the setting below names the checker by id. If no user
  // matched, the destructuring would throw.
  const { userId } = users.find(({ userName }) => userName === checker.userName)!
  // One checker is entered and the second place left empty, so a single approval completes the
  // audit.
  const configValue = JSON.stringify({ need_check: 1, check_user_1: userId, check_user_2: '' })
  await ask('/api/company/set-company-config', { configCode: 'ccc_salary_jsons', configName: '工资配置jsons', configValue })
  await ask('/api/salary/check-for-submit', { salaryMainId })
  // This first approval gives the later change something to be compared with; it has to come
  // before the sheet is revised.
  await checker.ask('/api/salary/check-for-next', { companyId, salaryMainId, status: '1', sm: '' })

  await signIn(page, person)
  await open(page, salaryMainId, 'revise')
  await act(page, '张三', '修改本行')
  await type(page, '基本工资', '4500')
  await confirm(page)
  await expect(card(page, '张三')).toContainText('4,500.00')
  // The revised sheet is submitted again, without which the checker would have nothing to open.
  await ask('/api/salary/check-for-submit', { salaryMainId })

  await signIn(page, checker)
  await page.goto('/shenpi/index')
  await page.getByRole('button', { name: '去审核' }).click()
  await confirm(page)
  await expect(card(page, '张三')).toBeVisible()
  // Leaving without a decision must keep the task in the list, so it is opened a second time.
  await page.goBack()
  await page.getByRole('button', { name: '去审核' }).click()
  await confirm(page)
  await card(page, '张三').getByText('4,500.00').first().click()
  // The figure that was changed tells its former value. The unchanged 3,000.00 opens no dialog
  // when clicked.
  await expect(dialog(page)).toContainText('修改前: 4,000.00')
  await confirm(page)
  await card(page, '李四').getByText('3,000.00', { exact: true }).first().click()
  await expect(dialog(page)).toHaveCount(0)

  await chooseIn(page, '更多操作', '审核')
  await page.getByText('审核不通过', { exact: true }).click()
  await confirm(page)
  // A rejection without a reason is turned down and the choice stays open, so approval can still
  // be picked.
  await dialog(page).filter({ hasText: '审核不通过需要填写原因说明' }).getByRole('button', { name: '确认' }).click()
  await page.getByText('审核通过', { exact: true }).click()
  await confirm(page)
  await expect(page.getByText('审批完成')).toBeVisible()
  await expect(page).toHaveURL(/\/shenpi\/index/)
  // Read as the owner through the API, so the decision has reached the stored sheet and not just
  // the checker's page.
  expect((await person.state()).checkStatus).toBe(1)
})

test('pay statements go to those who have a mobile, and months stand side by side', async ({ page, request }) => {
  const person = await payroll(request, { 张三: ['4000', '0', '13912345678'], 李四: ['3000', '0'] })
  // The earlier sheet gets the same people. person.salaryMainId still means the sheet of this
  // month, as the new id is only returned.
  await person.sheetOf('2026-01', '一月工资')
  await signIn(page, person)
  await open(page, person.salaryMainId, 'check', '&salaryCheck=salaryCheck')
  await chooseIn(page, '更多操作', '批量选择')
  await card(page, '李四').click()
  // Clicking somebody without a mobile selects nobody, hence the count of 0.
  await expect(page.getByText('已选0条')).toBeVisible()
  await page.getByLabel('选择', { exact: true }).click()
  await page.getByText('只选未发', { exact: true }).click()
  await page.getByRole('button', { name: '发送工资条短信' }).click()
  await expect(dialog(page)).toContainText(/张三.*4,?000\.00元.*2条/)
  await page.getByLabel('修改工资条说明').click()
  // The form for the note opens above the preview, which must show the new text once the note is
  // confirmed.
  await dialog(page).last().locator('textarea').fill('有疑问请找陈晓')
  await dialog(page).last().getByRole('button', { name: '确认' }).click()
  await expect(dialog(page).filter({ hasText: '短信示例' })).toContainText(/张三.*有疑问请找陈晓/)
  // The gateway takes a while.
  let reads = 0
  // The real answer is fetched and altered: the first two reads say 发送中, from the third on it
  // passes unchanged. The counter rises with each read, whatever the answer contains.
  await page.route('**/api/salary/sms-send-status-read', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace('已发送', reads++ < 2 ? '发送中' : '已发送') })
  })
  await inDialog(page, '发送')
  await expect(sheet(page)).toContainText(/张三.*发送中.*李四.*无手机号/)
  // The order in the pattern is turned round: once sent, 张三 stands below 李四, who still needs
  // attention.
  await expect(sheet(page)).toContainText(/李四.*无手机号.*张三.*已发送/)
  await sheet(page).getByRole('button', { name: '关闭' }).click()
  await expect(card(page, '张三')).toContainText(/发工资条时间\s*20/)
  await expect(page.getByText('已选1条')).toBeVisible()
  // The sheet has its own 关闭 button. Until it is gone, the next locator could match two buttons
  // and fail.
  await expect(sheet(page)).toHaveCount(0)
  await page.getByRole('button', { name: '关闭' }).click()

  await chooseIn(page, '更多操作', '月对比')
  await dialog(page).getByText('一月工资').click()
  await confirm(page)
  // Each row of this month is followed by that of the same person in January. The anchored
  // patterns show that the added rows bear no number.
  await expect(card(page)).toHaveText([/1、张三 \(/, /^张三 \(2026-01\)/, /2、李四 \(/, /^李四 \(2026-01\)/])
  await chooseIn(page, '更多操作', '批量选择')
  await tickAll(page)
  // Four cards are shown but two are selected: the rows of the other month are only there to
  // compare.
  await expect(page.getByText('已选2条')).toBeVisible()
})
