/*
 * Sends expense claims and applications through a chain of approvers, with one browser page that
 * changes hands by `signIn`. The filer builds the chain with `addApprover` and passes it on with
 * `handOn`; the approver then picks it up from the menu through `toDecide` and answers with
 * `decide`. A step can be decided only after it was handed on, so the calls follow that order.
 * Where two things must happen at once, the filer acts over the API while the approver's dialog
 * stays open.
 */
import { expect, test, type APIRequestContext, type Page } from '@playwright/test'
import { newMember, newPerson, signIn, type Person } from './people'
import { card, dialog, sheet, today } from './screen'

/**
 * Some decisions ask back in a second dialog while the first is still open. The last one lies on
 * top, so that is the one to confirm.
 */
const confirm = (page: Page) => dialog(page).last().getByRole('button', { name: '确认' }).click()

/** Somebody who files claims, and two who approve. */
async function company(request: APIRequestContext) {
  const filer = await newPerson(request)
  // Created one after the other within the filer's company. The names are what the tests choose by
  // in the list of approvers.
  const [b, c] = [
    await newMember(request, filer, [502100], { userName: '周景行' }),
    await newMember(request, filer, [502100], { userName: '沈知夏' }),
  ]
  return { filer, b, c }
}

async function claimOf({ ask, companyId }: Person, feeJe = 100, baoxiaoId?: number) {
  const first = async (path: string) => Object.values(await ask<Record<string, { dmId: number }>>(path, { companyId }))[0].dmId
  const feeList = JSON.stringify([{ feeTypeDmId: await first('/api/baoxiao/get-bx-fee-types'), feeJe }])
  const claim = { companyId, baoxiaoTypeDmId: await first('/api/baoxiao/get-bx-types'), baoxiaoRq: today(), feeList }
  // With an id the claim of that id is overwritten, without one a new claim is made. This lets a
  // test change the content behind a chain that already exists.
  return baoxiaoId ? ask<number>('/api/baoxiao/update', { ...claim, baoxiaoId }) : ask<number>('/api/baoxiao/create', claim)
}

/**
 * Opens a record as the given person, signing in again each time. The defaults fit expense claims;
 * an application passes its own screen and the name of its id.
 */
async function open(page: Page, person: Person, id: number, screen = '/baoxiao/sp', key = 'baoxiaoId') {
  await signIn(page, person)
  await page.goto(`${screen}?companyId=${person.companyId}&${key}=${id}`)
}

const chain = (page: Page) => page.locator('.approval-chain')

async function addApprover(page: Page, name: string) {
  await page.getByRole('button', { name: '添加审批人' }).click()
  await page.getByRole('option', { name }).click()
  await expect(page.getByText('添加成功')).toBeVisible()
  // Waits until the chain shows the name, so that the next step does not start on a chain that
  // lacks this approver.
  await expect(chain(page)).toContainText(name)
}

async function handOn(page: Page) {
  await page.getByRole('button', { name: '报送审批' }).click()
  await expect(dialog(page)).toContainText('确实要报送审批吗？')
  await confirm(page)
  await expect(page.getByText('提交审批成功')).toBeVisible()
}

/** As the approver finds it in the menu. */
async function toDecide(page: Page, person: Person) {
  await signIn(page, person)
  await page.goto('/shenpi/index')
  // No record is named, so this works only while exactly one waits for this person.
  await page.getByRole('button', { name: '查看并审批' }).click()
  await page.getByRole('button', { name: '我来审批' }).click()
}

/**
 * `exact` is needed because 同意 is also contained in 不同意, and a loose match would find both
 * buttons.
 */
const decide = (page: Page, decision: string) => dialog(page).getByRole('button', { name: decision, exact: true }).click()

test('a claim goes from one approver to the next, and to the cashier when the last one agrees', async ({ page, request }) => {
  const { filer, b, c } = await company(request)
  await claimOf(filer)
  // Signs the filer in again, as an approver had the page before. It checks the standing on the
  // card first and then takes the entry of the sheet that belongs to that standing.
  async function openFromList(standing: string, way: string) {
    await signIn(page, filer)
    await page.goto('/baoxiao/index')
    await expect(card(page)).toContainText(standing)
    await card(page).click()
    await sheet(page).getByText(way).click()
  }
  await openFromList('无', '提交审批')
  await addApprover(page, '周景行')
  await page.getByRole('button', { name: '继续添加审批人' }).click()
  // Whoever is in the chain already is not offered again, so one name is left and the next line
  // can click the option without naming it.
  await expect(page.getByRole('option')).toHaveText(['沈知夏'])
  await page.getByRole('option').click()
  await expect(chain(page)).toContainText('沈知夏')
  // With the mark on the second step the chain completes by itself once 沈知夏 agrees. No further
  // handing on by the filer is needed then.
  await page.getByText('标记为最后一步').click()
  await expect(dialog(page)).toContainText('流程自动审批完成')
  await confirm(page)
  await handOn(page)
  await expect(card(page)).toContainText('报送给【周景行】审批')

  await toDecide(page, b)
  await decide(page, '同意')
  await expect(page.getByText('同意审批')).toBeVisible()
  await expect(page.getByText('暂无数据')).toBeVisible()
  await page.getByText('已批事项').click()
  await expect(card(page)).toContainText('报销了100.00元')
  await expect(card(page)).toContainText('审批结果：同意')

  // Agreement of a step that is not the last returns the claim to the filer, who has to hand it on
  // before the next approver can see it.
  await openFromList('由【周景行】审批同意', '继续报送或完成')
  await handOn(page)
  await toDecide(page, c)
  await decide(page, '同意')
  await expect(page.getByText('同意审批')).toBeVisible()

  await openFromList('已交出纳待付款', '查看')
  await expect(chain(page)).toContainText('审批完成')
  // A finished chain offers no more actions. The text above is awaited first, since a count of 0
  // would also hold before the chain has loaded.
  await expect(page.getByRole('button', { name: /报送|取消|撤回/ })).toHaveCount(0)
})

test('a returned claim is changed and sent again; what was decided on the old content does not count', async ({ page, request }) => {
  const { filer, b } = await company(request)
  const baoxiaoId = await claimOf(filer)
  await open(page, filer, baoxiaoId)
  await addApprover(page, '周景行')
  await handOn(page)

  await toDecide(page, b)
  await decide(page, '退回')
  // A return without a reason is refused and the dialog stays open, so the reason can be filled in
  // and the same button pressed again.
  await expect(dialog(page)).toContainText('退回时，审批意见必须填写！')
  await dialog(page).getByPlaceholder('可不填写').fill('请补上发票')
  await decide(page, '退回')
  await expect(dialog(page).last()).toContainText('是否确认回退')
  await confirm(page)
  await expect(page.getByText('已退回审批')).toBeVisible()

  // Changes the same claim from 100 to 80 instead of filing a new one. The chain and the reason
  // for the return stay attached to it.
  await claimOf(filer, 80, baoxiaoId)
  await open(page, filer, baoxiaoId)
  await expect(chain(page)).toContainText('退回（请补上发票）')
  await handOn(page)

  await signIn(page, b)
  await page.goto('/shenpi/index')
  await expect(card(page)).toContainText('报销了80.00元')
  await expect(card(page)).toContainText('请补上发票')
  await page.getByRole('button', { name: '查看并审批' }).click()
  // The decision dialog is now open on the claim of 80 and stays open while the filer acts below.
  await page.getByRole('button', { name: '我来审批' }).click()

  const { companyId, ask } = filer
  // Fetches the id and check code of the approval as they stand now; both are needed to take it
  // back. The code is read as `shenpiCheckcode` but sent as `shenpiIdCheckCode`.
  const { baoxiao } = await ask<{ baoxiao: Record<'shenpiId' | 'shenpiCheckcode', string> }>('/api/baoxiao/get-all-by-id', {
    companyId,
    baoxiaoId,
  })
  const one = { companyId, shenpiId: baoxiao.shenpiId, shenpiIdCheckCode: baoxiao.shenpiCheckcode }
  await ask('/api/shenpi/back-rollback-step', { ...one, backOrRollback: 'rollback' })
  // The content changes from 80 to 8000 behind the open dialog. The agreement given there was for
  // 80, so the server must turn it down.
  await claimOf(filer, 8000, baoxiaoId)
  await decide(page, '同意')
  await expect(dialog(page).last()).toContainText('审批状态已变化，请重新打开后再试。')
})

test('a chain is changed, kept as a template and chosen again; its claim is taken back and cancelled', async ({ page, request }) => {
  const { filer } = await company(request)
  const baoxiaoId = await claimOf(filer)
  await open(page, filer, baoxiaoId)
  await addApprover(page, '沈知夏')
  await page.getByLabel('更换审批人').click()
  await page.getByRole('option', { name: '周景行' }).click()
  await expect(chain(page)).toContainText('周景行')
  // Kept as a locator and used again after the template is chosen, where it finds the checkbox of
  // the new step.
  const last = page.getByRole('checkbox', { name: '标记为最后一步' })
  await last.click()
  await confirm(page)
  await page.getByRole('button', { name: '存为模板' }).click()
  // Confirmed without a title on purpose: the dialog must ask for one and stay open.
  await confirm(page)
  await expect(dialog(page)).toContainText('请输入标题')
  await dialog(page).getByPlaceholder('请输入模板名称').fill('主管')
  await confirm(page)
  await expect(page.getByText('模板保存成功')).toBeVisible()

  // The chain is emptied first, so that the approver and the mark seen afterwards can only come
  // from the template.
  await page.getByLabel('删除审批人').click()
  await expect(dialog(page)).toContainText('确定要删除周景行这一步审核吗？')
  await confirm(page)
  await page.getByRole('button', { name: '选择审批模板' }).click()
  await expect(sheet(page)).toContainText('（1）周景行')
  await sheet(page).getByRole('button', { name: '选取' }).click()
  await expect(page.getByText('选取成功')).toBeVisible()
  // The template keeps the mark for the last step along with the name.
  await expect(last).toBeChecked()
  await handOn(page)

  await open(page, filer, baoxiaoId)
  await expect(chain(page)).toContainText('处理中...')
  await page.getByRole('button', { name: '撤回' }).click()
  await confirm(page)
  await expect(page.getByText('已撤回审批')).toBeVisible()

  // Taking back ends this round but not the approval: the chain can be worked on again, and the
  // template is still there to be deleted.
  await open(page, filer, baoxiaoId)
  await page.getByRole('button', { name: '查看模板' }).click()
  await sheet(page).getByRole('button', { name: '删除' }).click()
  await confirm(page)
  await expect(page.getByText('删除成功')).toBeVisible()
  await sheet(page).getByRole('button', { name: '关闭' }).click()
  // Unlike taking back, this is final. The record is opened anew to see that the end was stored
  // and is not just shown on the old page.
  await page.getByRole('button', { name: '取消并终止' }).click()
  await expect(dialog(page)).toContainText('取消审批后不能恢复！')
  await confirm(page)
  await expect(page.getByText('已终止审批')).toBeVisible()
  await open(page, filer, baoxiaoId)
  await expect(chain(page)).toContainText('取消并中止了审批')
})

test('an application passes from approver to approver; who has agreed can take that back', async ({ page, request }) => {
  const { filer, b, c } = await company(request)
  const { companyId, ask } = filer
  const inMenu = { companyId, applyMenu: 'M' }
  await ask('/api/apply/create', { ...inMenu, applyRq: today(), applyJe: 1234.5 })
  // The id is looked up through the list, under the same menu the application was created in. It
  // is the only one of this new company, so `data[0]` is the right row.
  const { data } = await ask<{ data: { applyId: number }[] }>('/api/apply/query', { ...inMenu, startLimit: 0, countLimit: 10 })
  const openIt = () => open(page, filer, data[0].applyId, '/apply/sp', 'applyId')
  await openIt()
  await addApprover(page, '周景行')
  await page.getByRole('button', { name: '继续添加审批人' }).click()
  await page.getByRole('option').click()
  await expect(chain(page)).toContainText('沈知夏')
  await page.getByText('标记为最后一步').click()
  await confirm(page)
  await handOn(page)

  await toDecide(page, b)
  await decide(page, '同意')
  // A decision can be taken back from the list of decided items, as the next approver has not been
  // given the application yet. It then waits for 周景行 once more, and `toDecide` finds it as before.
  await page.getByText('已批事项').click()
  await page.getByRole('button', { name: '查看' }).click()
  await page.getByRole('button', { name: '撤回' }).click()
  await confirm(page)
  await expect(page.getByText('已撤回审批')).toBeVisible()
  await toDecide(page, b)
  await decide(page, '同意')
  await expect(page.getByText('同意审批')).toBeVisible()

  await toDecide(page, c)
  await dialog(page).getByPlaceholder('可不填写').fill('预算已用完')
  await decide(page, '不同意')
  await confirm(page)
  await expect(page.getByText('不同意审批')).toBeVisible()
  await openIt()
  await expect(chain(page)).toContainText('不同意（预算已用完）')
  // A refusal ends the chain for good, so no button is left in it. The reason is awaited first to
  // be sure that the chain has loaded.
  await expect(chain(page).getByRole('button')).toHaveCount(0)
})

test('whoever takes the right to approve away is told what waits for it, and the claim says why it came back', async ({
  page,
  request,
}) => {
  const { filer } = await company(request)
  await open(page, filer, await claimOf(filer))
  await addApprover(page, '周景行')
  await handOn(page)

  // The filer is still signed in and also manages the members, so no change of person is needed
  // here.
  await page.goto('/userManage/index')
  await card(page, '周景行').click()
  await sheet(page).getByText('修改').click()
  await page.getByText('角色', { exact: true }).click()
  await page.getByText('普通员工', { exact: true }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByRole('button', { name: '保存' }).last().click()
  // Saving the weaker role is held up by this question, because one claim waits for the person.
  // Only the confirmation stores the role and sends the claim back.
  await expect(dialog(page)).toContainText('有1张单据正等【周景行】审批，会退回给提交人。')
  await confirm(page)
  await expect(page.getByText('保存成功', { exact: true })).toBeVisible()
  await expect(page.locator('.van-dialog:visible')).toHaveCount(0)

  await page.goto('/baoxiao/index')
  // The filer did not change the claim, so the card itself has to say why it returned.
  await expect(card(page)).toContainText('已退回：周景行没有审批权限')
})

test('an approver who looks at what has waited for months goes on with it after a decision', async ({ page, request }) => {
  const { filer, b } = await company(request)
  // Two claims in a fixed order, 100 and then 200. Each one is handed on before the next is made.
  for (const feeJe of [100, 200]) {
    await open(page, filer, await claimOf(filer, feeJe))
    await addApprover(page, '周景行')
    await handOn(page)
  }
  await signIn(page, b)
  // Moves only the browser's clock, by 100 days in milliseconds (86400e3 is one day). It has to
  // happen before the page is opened, so that the list counts both claims as older than the span
  // it shows at first.
  await page.clock.install({ time: Date.now() + 100 * 86400e3 })
  await page.goto('/shenpi/index')
  await page.getByText('更早未审批：2笔').click()
  await page.getByRole('button', { name: '查看并审批' }).first().click()
  await page.getByRole('button', { name: '我来审批' }).click()
  await decide(page, '同意')
  // The first card was the claim of 200. After the decision the screen must stay with the older
  // items and show the one that is left, not fall back to the recent ones, where there is nothing.
  await expect(card(page, '报销了100.00元')).toBeVisible()
  await expect(card(page)).toHaveCount(1)
})
