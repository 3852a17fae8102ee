/*
 * Plays short stories such as "A asks B, A yes" on a test server and compares where they lead with
 * a compact string. `play` files a new record for each story, looks up each word in `events`, and
 * runs it as the person named by the letter. Server and company are shared by all tests, so
 * changes to members and settings outlast a story unless a test undoes them.
 */
import { eq } from 'drizzle-orm'
import { afterAll, afterEach, beforeAll, describe, expect, it } from 'vitest'
import type { ApprovedType } from '@/api/approvals'
import { shenpi, shenpiStep } from '../../db/approvals'
import type { Member } from '../../http/access'
import { startTestServer, type TestServer } from '../../testing'
import { approvalCompany, type ApprovalCompany } from '../../testing/approvalCompany'
import { join, leave } from '../people/members'
import { handOver, takeFromCashier } from './cashier'
import { addApprover, beginWith, markLast, removeApprover, replaceApprover } from './chain'
import { cancel, finish, giveBack, recordChanged, sayNo, sayYes, withdraw } from './events'
import { approvalOf, type Approval } from './held'

let server: TestServer
let company: ApprovalCompany

beforeAll(async () => {
  server = await startTestServer()
  company = await approvalCompany(server)
})
afterAll(() => server.stop())

type Letter = keyof ApprovalCompany['people']
/**
 * Gives undefined for a user who is none of the letters, and for no user.
 */
const letterOf = (userId?: number | null) => Object.entries(company.people).find(([, person]) => person.userId === userId)?.[0]

type Event = (member: Member, approval: Approval, whom: number, record: { ywType: ApprovedType; ywId: number }) => Promise<unknown>

/**
 * `at` counts from the end for a negative index: -1 is the last step.
 */
const stepOf = ({ steps }: Approval, index = 0) => steps.at(index)!.stepId

/**
 * The verbs of the stories. Tests further down add their own, `waits` and `becomes`, before they
 * play a story with them.
 */
const events: Record<string, Event> = {
  // Before the first approver there is no approval, whatever the type says; 0 tells `addApprover`
  // so.
  asks: (member, approval, whom, record) => addApprover(member, record, approval?.shenpiId ?? 0, whom),
  // C comes second and carries the mark that completes the approval.
  begins: (member, _, whom, record) => beginWith(member, record, [whom, company.C.userId], true),
  marks: (member, { shenpiId }) => markLast(member, shenpiId, true),
  unmarks: (member, { shenpiId }) => markLast(member, shenpiId, false),
  yes: (member, { shenpiId }) => sayYes(member, shenpiId),
  no: (member, { shenpiId }) => sayNo(member, shenpiId, '不行'),
  back: (member, { shenpiId }) => giveBack(member, shenpiId, '重填'),
  undo: (member, { shenpiId }) => withdraw(member, shenpiId),
  finish: (member, { shenpiId }) => finish(member, shenpiId),
  cancel: (member, { shenpiId }) => cancel(member, shenpiId),
  replaces: (member, approval, whom) => replaceApprover(member, stepOf(approval), whom),
  drops: (member, approval) => removeApprover(member, stepOf(approval, -1)),
  edits: (member, _, __, record) => recordChanged(member, record),
  hands: (member, _, __, record) => handOver(member, record),
  fetches: (member, _, __, record) => takeFromCashier(member, record, false),
  returns: (member, _, __, record) => takeFromCashier(member, record, true),
  quits: ({ tx, company, userId }) => leave(tx, company.companyId, userId, 'left'),
}

/** Plays "A asks B, A yes" and tells where that leads: state, holder, steps, last decision. The reason if the last event is refused. */
async function play(ywType: ApprovedType, story: string) {
  // A new record per story keeps the stories independent of each other's approvals.
  const ywId = await company.file(ywType)
  const record = { ywType, ywId }
  const parts = story.split(', ')
  for (const [index, part] of parts.entries()) {
    // Z is the company's admin, who is looked up outside `people`; `whom` is missing for verbs
    // that need nobody.
    const [who, event, whom] = part.split(' ') as [Letter | 'Z', string, Letter]
    const member = await server.memberOf(who === 'Z' ? company.admin : company.people[who])
    try {
      // Each part has its own transaction, like a request of its own. A refused part is rolled
      // back, and the next one sees what the earlier ones committed.
      await server.db.transaction(async (tx) => {
        const inside = { ...member, tx }
        const approval = (await approvalOf(inside, ywType, ywId)) as Approval
        await events[event](inside, approval, company.people[whom]?.userId, record)
      })
    } catch (error) {
      // Only the last part may be refused, and only with a `msg`. A refusal earlier in the story
      // or an unexpected error fails the test instead of passing for a result.
      if (index < parts.length - 1 || !('msg' in (error as object))) throw error
      return (error as { msg: string }).msg
    }
  }
  const found = await approvalOf(await server.memberOf(company.admin), ywType, ywId)
  if (!found) return 'none'
  const { spStatus, holder, isOpen, steps, preOperStatus, preOperUserid } = found
  // The letter of the holder; without one, A as the submitter while the approval is open, and a
  // dash once it is closed.
  const hand = holder ? letterOf(holder.operUserid) : isOpen ? 'A' : '-'
  // "0 A [4,-1] B4" reads: status 0, in A's hands, first step agreed, second undecided, last
  // decision a 4 by B. Without a decision only -1 stands at the end.
  return `${spStatus} ${hand} [${steps.map(({ operStatus }) => operStatus).join()}] ${letterOf(preOperUserid) ?? ''}${preOperStatus}`
}

const late = '审批状态已变化，请重新打开后再试。'
const two = 'A asks B, A asks C'

/** What becomes of a claim, and of an application where that is something else. */
const stories: [story: string, claim: string, application?: string][] = [
  ['A asks B', '-1 A [-1] -1'],
  ['A begins B', '-1 A [-1,-1] -1'],
  [`${two}, A yes`, '1 B [-1,-1] -1'],
  [`${two}, A yes, B yes`, '0 A [4,-1] B4', '1 C [4,-1] B4'],
  [`${two}, A yes, B yes, A asks D`, '0 A [4,-1,-1] B4', late],
  ['A asks B, A yes, B yes', '0 A [4] B4'],
  ['A asks B, A yes, B yes, A yes', '所有审批人都已同意，请点击审批完成'],
  ['A asks B, A yes, B yes, A finish', '4 - [4] B4'],
  ['A asks B, A finish', '还有审批人没有同意'],
  ['A asks B, A marks, A yes, B yes', '4 - [4] B4'],
  ['A asks B, A marks, A unmarks, A yes, B yes', '0 A [4] B4'],
  // Only the mark of the last step counts.
  ['A asks B, A marks, A asks C, A yes, B yes', '0 A [4,-1] B4', '1 C [4,-1] B4'],
  [`${two}, A yes, B back`, '0 A [-1,-1] B2'],
  ['A asks B, A yes, B back, A yes', '1 B [-1] B2'],
  ['A asks B, A yes, B no', '8 - [8] B8'],
  ['A asks B, A yes, B no, A yes', late],
  ['A asks B, A cancel', '9 - [-1] -1'],
  ['A asks B, A cancel, A asks C', late],
  ['A asks B, A yes, A cancel', late],
  // Nobody acts for another one.
  ['A asks B, B yes', late],
  [`${two}, A yes, C yes`, late],
  ['A asks B, A yes, A yes', late],
  // What was done last can be taken back by who has done it.
  ['A asks B, A yes, A undo', '-1 A [-1] -1'],
  ['A asks B, A yes, B back, A yes, A undo', '0 A [-1] B2'],
  ['A asks B, A undo', late],
  [`${two}, A yes, B yes, B undo`, '1 B [-1,-1] -1'],
  ['A asks B, A yes, B back, B undo', '1 B [-1] -1'],
  ['A asks B, A yes, B no, B undo', '1 B [-1] -1'],
  ['A asks B, A yes, B back, A yes, B undo', '1 B [-1] B2'],
  ['A asks B, A yes, B back, A yes, B yes, B undo', '1 B [-1] B2'],
  ['A asks B, A yes, B back, A replaces C, B undo', late],
  ['A asks B, A marks, A yes, B yes, B undo', late],
  // Nobody has agreed to what a record says after a change.
  [`${two}, A yes, B back, A edits`, '0 A [-1,-1] B2'],
  ['A asks B, A yes, B back, A edits, B undo', late],
  // Whom the submitter may still exchange or drop.
  ['A asks B, A replaces C, A yes', '1 C [-1] -1'],
  ['A asks B, A yes, B yes, A replaces C', '该审批人已审批，不能修改', '0 A [-1] B4'],
  ['A asks B, A yes, B yes, A drops', '该审批人已审批，不能删除'],
  [`${two}, A drops`, '-1 A [-1] -1'],
  ['A asks B, A drops', 'none'],
  // From the cashier back to the submitter.
  ['A asks B, A marks, A yes, B yes, A fetches', '0 A [4] B4'],
  ['A asks B, A marks, A yes, B yes, K returns', '0 A [4] K2'],
  ['A asks B, A marks, A yes, B yes, K returns, K undo', late],
  ['A hands, A fetches, A asks B', '-1 A [-1] -1'],
  ['A hands, A asks B', late],
  // Who may approve.
  ['A asks A', '小红是提交人，不能审批自己提交的单据'],
  ['A begins A', '小红是提交人，不能审批自己提交的单据'],
  ['A asks K', '小红没有审批权限'],
  ['A asks B, A asks B', '小红已是审批人'],
]

// An application is expected to end like a claim unless the story has a third entry. They differ
// where an application goes straight on to the next approver, or lets a decided one be replaced.
describe.each(['BAOXIAO', 'APPLY_M'] as const)('an approval of %s', (ywType) => {
  it.each(stories)('%s', async (story, claim, application = claim) => {
    expect(await play(ywType, story)).toBe(ywType === 'BAOXIAO' ? claim : application)
  })
})

it('lets an approver take a decision back for as many days as the company says', async () => {
  const { admin } = company
  const story = 'A asks B, A yes, B yes, B undo'
  // With 0 days the limit is the present moment, and no decision is later than that.
  await admin.configure('ccc_shenpi_jsons', { date_allow_rollback: 0 })
  expect(await play('BAOXIAO', story)).toBe(late)
  // As a string on purpose of the comparison: `wayBack` turns the setting into a number, so '2'
  // gives two days.
  await admin.configure('ccc_shenpi_jsons', { date_allow_rollback: '2' })
  expect(await play('BAOXIAO', story)).toBe('1 B [-1] -1')
  // Puts the decision 49 hours back, one hour beyond the 48 that two days allow.
  events.waits = (member, { shenpiId }) =>
    member.tx
      .update(shenpi)
      .set({ preOperTime: new Date(Date.now() - 49 * 3_600_000) })
      .where(eq(shenpi.shenpiId, shenpiId))
  expect(await play('BAOXIAO', story.replace('B undo', 'B waits, B undo'))).toBe(late)
})

it('is decided by nobody on his own account, even if two accounts became one', async () => {
  // Gives all steps of the approval to one user, as if the accounts had been joined.
  events.becomes = ({ tx }, { shenpiId }, operUserid) => tx.update(shenpiStep).set({ operUserid }).where(eq(shenpiStep.shenpiId, shenpiId))
  // A now holds the step but is also the submitter, so `decide` refuses him.
  expect(await play('BAOXIAO', 'A asks B, A yes, B becomes A, A yes')).toBe(late)
  // Taking it back still works: `withdraw` stops early only for a holder who is not the submitter.
  // No decision stands, hence the status -1.
  expect(await play('BAOXIAO', 'A asks B, A yes, B becomes A, A undo')).toBe('-1 A [-1] -1')
})

describe('what somebody has filed who left', () => {
  // The company is shared, so A has to be a member again before the next story.
  afterEach(() => join(server.db, company.A.companyId, company.A.userId))

  // Once A has left, the admin acts for him, both on approvals already begun and on new ones.
  // While A is still there, the last story refuses the admin.
  it.each([
    ['A asks B, A yes, B yes, A quits, Z finish', '4 - [4] B4'],
    ['A asks B, A quits, Z cancel', '9 - [-1] -1'],
    ['A asks B, A yes, A quits, Z undo', '-1 A [-1] -1'],
    ['A quits, Z asks B, Z yes, B yes, Z finish', '4 - [4] B4'],
    ['A quits, Z asks A', '小红已不是公司成员'],
    // He still looks after it himself.
    ['A asks B, Z cancel', late],
  ])('%s', async (story, result) => {
    expect(await play('BAOXIAO', story)).toBe(result)
  })
})

it('waits for nobody who has left the company', async () => {
  // A claim comes back to A after B's yes, so it is A's own attempt to hand it to D that is
  // refused.
  expect(await play('BAOXIAO', 'A asks B, A asks D, A yes, B yes, D quits, A yes')).toBe('小红已不是公司成员')
  // An application would go on to C by itself; as C has left, it stops with the submitter instead
  // of failing B's yes.
  expect(await play('APPLY_M', 'A asks B, A asks C, A yes, C quits, B yes')).toBe('0 A [4,-1] B4')
  // B leaves while holding the approval, and it returns to A as if B had not been asked. Nobody
  // who quits in this test joins again, so stories that need B, C or D have to run before it.
  expect(await play('BAOXIAO', 'A asks B, A yes, B quits')).toBe('-1 A [-1] -1')
})
