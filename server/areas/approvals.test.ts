/*
 * Runs the approval endpoints against a real test server, from filing an expense claim to the last
 * decision. The helpers read a claim, build a chain of approvers and hand it in; the tests then
 * act as different members and compare what each of them sees. One server and one company serve
 * all tests, so each test files claims of its own. Several tests send competing requests at once
 * and expect exactly one to win.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { ShenpiDetail, ShenpiPendingItem, ShenpiTemplate } from '@/api/approvals'
import type { CompanyUser } from '@/api/companies'
import type { PagedResult } from '@/api/kit'
import { startTestServer, type TestMember, type TestServer } from '../testing'
import { approvalCompany, type ApprovalCompany } from '../testing/approvalCompany'

/**
 * Set once in beforeAll. Waiting lists and templates left by one test are still there for the
 * next, so a new test should look for its own ids.
 */
let server: TestServer
let company: ApprovalCompany

// The company is created through the running server, so the order matters.
beforeAll(async () => {
  server = await startTestServer()
  company = await approvalCompany(server)
})
afterAll(() => server.stop())

const path = (name: string) => `/api/shenpi/${name}`
/**
 * refused gives back status and message as one text, and '200 ' with an empty message when the
 * request succeeds. This is the answer for anyone who acts on a state that has moved on.
 */
const late = '400 审批状态已变化，请重新打开后再试。'

/** What the claim's screens send to have it approved. */
async function submitted(baoxiaoId: number) {
  // Read afresh on each call, because the approval's id and check code on the claim change once a
  // chain is begun or the claim comes back.
  const { checkcode, baoxiaoUserid, baoxiaoUserCheckcode, shenpiId, shenpiCheckcode } = await company.one(baoxiaoId)
  const user = { ywUserId: baoxiaoUserid, ywUserIdCheckCode: baoxiaoUserCheckcode }
  return { ywType: 'BAOXIAO', ywId: baoxiaoId, ywIdCheckCode: checkcode, ...user, shenpiId, shenpiCheckcode }
}

/**
 * Adds the approvers in the given order and hands the claim in as A. Without approvers it hands in
 * the chain that is already there, which the tests use after a claim was given back. The result
 * names the approval for later calls.
 */
async function submit(baoxiaoId: number, ...approvers: TestMember[]) {
  const { A } = company
  // One after the other, not in parallel: the second add-step must carry the approval id that the
  // first one created, otherwise it would try to open another approval.
  for (const { userId } of approvers) await A.ok(path('add-step'), { ...(await submitted(baoxiaoId)), operUserId: userId })
  const { shenpiId, shenpiCheckcode } = await company.one(baoxiaoId)
  const named = { shenpiId, shenpiIdCheckCode: shenpiCheckcode }
  // The submitter's own 'yes' is what sends the claim to the first approver.
  await A.ok(path('submit-next-step'), { ...named, spStatus: 'yes' })
  return named
}

// Follows one claim through both outcomes: B gives it back, A corrects it, B agrees and A finishes
// it.
it('brings a claim to its approver, and his decision to the claim', async () => {
  const { A, B, C, K, fileClaim, one } = company
  const baoxiaoId = await fileClaim()
  const named = await submit(baoxiaoId, B)
  const [waiting] = (await B.ok<{ commonsData: PagedResult<ShenpiPendingItem> }>(path('list-will'))).commonsData.data
  expect(waiting).toMatchObject({
    ywType: 'BAOXIAO',
    ywId: baoxiaoId,
    ywTitle: '小红的差旅费报销了100.00元',
    ywUserid: A.userId,
    jsonBackOperSm: null,
  })
  // begRq is the border of the visible list. With 2126 the claim lies before it and is counted,
  // with 2026 nothing is older and the list is empty, and C has nothing waiting whatever the date.
  const older = (member: TestMember, begRq: string) => member.ok(path('list-will-older'), { begRq })
  expect([await older(B, '2126-01-01'), await older(B, '2026-01-01'), await older(C, '2126-01-01')]).toEqual([
    [{ count: 1, ye: 0 }],
    [],
    [],
  ])
  // While B is asked, the claim is locked for editing, and -1 shows that no decision has been made
  // yet.
  expect(await one(baoxiaoId, B)).toMatchObject({ spStatus: 1, curOperUserid: B.userId, preOperStatus: -1, is_allow_edit: 0 })
  // C belongs to the same company but has no part in this approval, so both ways to the claim are
  // closed to him.
  expect([await C.refused('/api/baoxiao/get-all-by-id', { baoxiaoId }), await C.refused(path('get-all-by-id'), named)]).toEqual(
    Array(2).fill('403 您没有这项操作的权限'),
  )

  // Giving back needs a reason. The refusal changes nothing, so the same request with spSm
  // succeeds right after.
  expect(await B.refused(path('back-rollback-step'), { ...named, backOrRollback: 'back' })).toBe('400 退回时，审批意见必须填写！')
  await B.ok(path('back-rollback-step'), { ...named, backOrRollback: 'back', spSm: '缺发票' })
  // Once given back, the claim waits for nobody, can be edited again and carries B's reason.
  expect(await one(baoxiaoId)).toMatchObject({ spStatus: 0, curOperStepid: 0, preOperStatus: 2, preOperSm: '缺发票', is_allow_edit: 1 })
  expect((await B.ok<PagedResult<ShenpiPendingItem>>(path('list-finished'))).data).toMatchObject([{ ywId: baoxiaoId, preOperStatus: 2 }])

  // The changed claim comes back under another id, so that nobody agrees to what he has not read.
  await A.ok('/api/baoxiao/update', { ...company.claim, baoxiaoId, feeList: JSON.stringify([{ ...company.fee, feeJe: '1234.5' }]) })
  // named still holds the id from before the change, so agreeing with it is refused.
  expect(await A.refused(path('submit-next-step'), { ...named, spStatus: 'yes' })).toBe(late)
  // No approvers are passed: B is still in the chain from the first round and is asked again.
  const again = await submit(baoxiaoId)
  // The title is built from the new amount, 1234.5 becoming 1,234.50, and B finds his earlier
  // objection beside it.
  expect((await B.ok<PagedResult<ShenpiPendingItem>>(path('list-will-commons'))).data).toMatchObject([
    { ywTitle: '小红的差旅费报销了1,234.50元', jsonBackOperSm: { sm: '缺发票' } },
  ])
  await B.ok(path('submit-next-step'), { ...again, spStatus: 'yes' })
  // With nobody left in the chain, A may add another approver or finish. B's yes alone does not
  // close the approval.
  expect(await A.ok<ShenpiDetail>(path('get-all-by-id'), again)).toMatchObject({ allowRollback: false, allowAddNextStep: true })
  await A.ok(path('finish-or-rerun'), again)
  expect(await one(baoxiaoId, K)).toMatchObject({ spStatus: 4, baoxiaoSpStatus: 4, baoxiaoSpTime: expect.stringMatching(/^20/) })
})

it('lets an approver read what he has decided, although somebody else is asked now', async () => {
  const { A, B, C, fileClaim } = company
  const baoxiaoId = await fileClaim()
  // B is asked first and C stands behind him, so the chain still has somebody after B's step is
  // removed.
  const named = await submit(baoxiaoId, B, C)
  await B.ok(path('back-rollback-step'), { ...named, backOrRollback: 'back', spSm: '请主管先看' })
  // The first step is B's. Taking it out leaves his past decision as his only tie to the claim.
  const [{ stepId, checkcode }] = (await A.ok<ShenpiDetail>(path('get-all-by-id'), named)).stepList
  await A.ok(path('remove-step'), { stepId, stepIdCheckCode: checkcode })
  await B.ok('/api/baoxiao/get-all-by-id', { baoxiaoId })
  await B.ok(path('get-all-by-id'), named)
})

// Which request wins depends on timing, so the race is run four times.
it('counts one of several answers that come at once', async () => {
  const { A, B, C, fileClaim, one } = company
  for (let round = 0; round < 4; round++) {
    const baoxiaoId = await fileClaim()
    // All three requests are built from one reading of the claim, from before any approval exists.
    // Reading again in between would let the later ones succeed.
    const first = { ...(await submitted(baoxiaoId)), operUserId: B.userId }
    const opened = await Promise.all(
      [first, { ...first, operUserId: C.userId }, first].map((fields) => A.refused(path('add-step'), fields)),
    )
    // The winner is unknown, so the answers are sorted; '200 ' comes before the texts starting
    // with 400.
    expect(opened.sort()).toEqual(['200 ', late, late])

    const named = await submit(baoxiaoId)
    // Either B or C may have won the first race, and only the one now asked can answer.
    const holder = (await one(baoxiaoId)).curOperUserid === B.userId ? B : C
    // Yes, no, withdrawal and giving back compete for the same step. The two negative answers
    // carry a reason, so a refusal can come only from lateness.
    const answers = await Promise.all([
      holder.refused(path('submit-next-step'), { ...named, spStatus: 'yes' }),
      holder.refused(path('submit-next-step'), { ...named, spStatus: 'no', spSm: '不行' }),
      A.refused(path('back-rollback-step'), { ...named, backOrRollback: 'rollback' }),
      holder.refused(path('back-rollback-step'), { ...named, backOrRollback: 'back', spSm: '重填' }),
    ])
    expect(answers.sort()).toEqual(['200 ', late, late, late])
  }
})

it('waits for nobody from whom the right was taken: he decides nothing more, and the submitter asks somebody else', async () => {
  const { admin, A, C, fileClaim, one } = company
  const roleOf = async ({ userId }: TestMember) => (await admin.ok<CompanyUser[]>('/api/user/list')).find((user) => user.userId === userId)!
  // Two ways to lose the right: the role loses it, or the member loses the role. Both must release
  // whatever waits for him.
  const ways: ((approver: TestMember) => Promise<string>)[] = [
    async (approver) =>
      admin.refused('/api/role/change-role-right-status', { roleId: (await roleOf(approver)).roleId, rightId: 502100, status: 0 }),
    ({ userId }) => admin.refused('/api/user/change-company-user-role', { userId, roleId: 0 }),
  ]
  for (const takeRight of ways) {
    // A new approver for each way, because the previous one no longer has the right.
    const approver = await server.newMember(admin.companyId, ['502100'])
    // One claim is left waiting and the other is approved before the right goes, so both an open
    // and a past decision are tested.
    const [claim, agreed] = [await fileClaim(), await fileClaim()]
    const [named, decided] = [await submit(claim, approver), await submit(agreed, approver)]
    await approver.ok(path('submit-next-step'), { ...decided, spStatus: 'yes' })
    expect((await roleOf(approver)).waiting).toBe(1)
    expect(await takeRight(approver)).toBe('200 ')

    expect((await roleOf(approver)).waiting).toBe(0)
    expect(await approver.ok(path('list-will'))).toMatchObject({ commonsData: { data: [] } })
    expect(await approver.refused(path('submit-next-step'), { ...named, spStatus: 'yes' })).toBe(late)
    // Without the right he cannot take back his earlier yes either.
    expect(await approver.refused(path('back-rollback-step'), { ...decided, backOrRollback: 'rollback' })).toBe(late)
    expect(await one(claim)).toMatchObject({ curOperStepid: 0, is_allow_edit: 1, releasedSm: '小红没有审批权限' })
    // Handing in again with the same approver fails and says why; A first has to replace him in
    // the step.
    expect(await A.refused(path('submit-next-step'), { ...named, spStatus: 'yes' })).toBe('400 小红没有审批权限')
    const [{ stepId, checkcode, objection }] = (await A.ok<ShenpiDetail>(path('get-all-by-id'), named)).stepList
    expect(objection).toBe('小红没有审批权限')
    await A.ok(path('edit-step'), { stepId, stepIdCheckCode: checkcode, operUserId: C.userId })
    await submit(claim)
    expect(await one(claim)).toMatchObject({ releasedSm: '' })
    // Here the old named still works, as a release keeps the approval's id, unlike a claim that
    // was given back.
    await C.ok(path('submit-next-step'), { ...named, spStatus: 'yes' })
  }

  // At the same moment one of both comes first.
  for (let round = 0; round < 4; round++) {
    const approver = await server.newMember(admin.companyId, ['502100'])
    const claim = await fileClaim()
    const named = await submit(claim, approver)
    // Only the approver's answer is kept. The way of taking the right alternates with the round,
    // so each is raced twice.
    const [answer] = await Promise.all([
      approver.refused(path('submit-next-step'), { ...named, spStatus: 'yes' }),
      ways[round % 2](approver),
    ])
    expect([late, '200 ']).toContain(answer)
    // No step is open in either case. If the answer came too late there is no decision (-1),
    // otherwise it counts as 4.
    expect(await one(claim)).toMatchObject({ curOperStepid: 0, preOperStatus: answer === late ? -1 : 4 })
  }
})

it('keeps chains as templates', async () => {
  const { A, B, C, D, K, fileClaim, one } = company
  const named = await submit(await fileClaim(), B, C)
  const tplId = await A.ok<number>(path('sp-tpl-save'), { ...named, title: '两级' })
  // Saving with a tplId overwrites that template and returns the same id, so the list below has
  // one entry with the new title.
  expect(await A.ok<number>(path('sp-tpl-save'), { ...named, title: '两级审批', tplId })).toBe(tplId)
  // D has no access to this approval and so cannot copy its chain.
  expect(await D.refused(path('sp-tpl-save'), { ...named, title: '别人的' })).toBe('403 您没有这项操作的权限')
  expect(await K.ok<ShenpiTemplate[]>(path('sp-tpl-list'), { ywType: 'BAOXIAO' })).toEqual([
    { tplId, title: '两级审批', ywType: 'BAOXIAO', nodbListUserid: [B.userId, C.userId], hasLast: 0 },
  ])
  expect(await K.ok(path('sp-tpl-list'), { ywType: 'APPLY_M' })).toEqual([])

  const baoxiaoId = await fileClaim()
  const chosen = { ...(await submitted(baoxiaoId)), tplId }
  await A.ok(path('sp-tpl-select'), chosen)
  // chosen still describes the claim without an approval, so selecting a second time is late and
  // does not add the approvers twice.
  expect(await A.refused(path('sp-tpl-select'), chosen)).toBe(late)
  const { record, stepList } = await A.ok<ShenpiDetail>(path('get-all-by-id'), { shenpiId: (await one(baoxiaoId)).shenpiId })
  // The chain is copied in order. Before it is handed in, the title is just the claim's own; the
  // sentence with name and amount appears on submission.
  expect([record.ywTitle, stepList.map(({ operUserid }) => operUserid)]).toEqual(['差旅费', [B.userId, C.userId]])
  // K removes a template that A saved, so templates belong to the company and not to their author.
  await K.ok(path('sp-tpl-remove'), { tplId })
  expect(await K.ok(path('sp-tpl-list'), { ywType: 'BAOXIAO' })).toEqual([])
})
