/*
 * Makes, for each kind of link that has a maker in `linked`, two records about the same money
 * through the server's API, and checks that neither is corrected in silence. The maker answers the
 * money end first and the record end second. The test then asks `list-along` about one field at a
 * time from either end, with `apart` naming the exceptions. Where the money is a journal entry,
 * that entry is corrected to 80 before `amounts` corrects an amount to 60 and gives two values
 * that must match. One server serves all cases, and the last test holds both tables against
 * `links`.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Along, AlongType, Correction, Said } from '@/api/journal'
import { total } from '@/utils/decimals'
import type { Member } from '../../http/access'
import { startTestServer, type TestServer } from '../../testing'
import { orderCompany } from '../../testing/orderCompany'
import { paymentCompany } from '../../testing/paymentCompany'
import { kinds, links, linksOf, read, type LinkKind } from './linked'

/**
 * What two linked records both say is corrected in both, or the other one is named. A new kind of link, or a new field that both ends
 * have, needs an answer here.
 */

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/**
 * The type and the id of a record. Joined without a separator they make the key by which
 * `list-along` names it, so ['YSYFYJ', 12] is looked for as 'YSYFYJ12'.
 */
type End = [AlongType, number]
type Names = Partial<Record<Said, number>>

/**
 * The four order helpers can be relied on in the 'BALANCE STUFF_ORDER' functions alone: the test
 * calls `orderCompany` for that kind and `paymentCompany` for the others, then casts both to this
 * type.
 */
type Company = Awaited<ReturnType<typeof paymentCompany>> &
  Pick<Awaited<ReturnType<typeof orderCompany>>, 'orderOf' | 'line' | 'order' | 'orderView'>

/** Links two records that say the same. The entry, or other money, comes first. */
const linked: Record<LinkKind, ((company: Company, names: Names) => Promise<[End, End]>) | undefined> = {
  // The entry isn't booked apart here: it comes with the advance, so its id is read back from the
  // advance's entries.
  async 'BALANCE YSYFYJ'({ advanceBy, entriesOf }, names) {
    const ysyfyjId = await advanceBy(names)
    const [{ balanceId }] = await entriesOf(ysyfyjId)
    return [
      ['BALANCE', balanceId],
      ['YSYFYJ', ysyfyjId],
    ]
  },
  // The cashier's record is saved before the entry is chosen. It carries `cnShifuRq`, the column
  // that `kinds` compares as the `rq` of a claim.
  async 'BALANCE BAOXIAO'({ ok, book, claimToPay, payment, byMoney }, names) {
    const [baoxiaoId, balanceId] = [await claimToPay(names), await book(names)]
    await ok('/api/baoxiao/cnfk-record-save', { baoxiaoId, ...payment({ ...names, cnShifuRq: '2026-03-10' }) })
    await ok('/api/baoxiao/cnfk-selected-from-balance', byMoney(baoxiaoId, balanceId))
    return [
      ['BALANCE', balanceId],
      ['BAOXIAO', baoxiaoId],
    ]
  },
  async 'BALANCE APPLY_M'({ ok, book, applicationToPay, forApplication }, names) {
    const [applyId, balanceId] = [await applicationToPay(names), await book(names)]
    await ok('/api/apply/cnfk-selected-from-balance', forApplication(applyId, balanceId))
    return [
      ['BALANCE', balanceId],
      ['APPLY_M', applyId],
    ]
  },
  // An order calls the salesperson `dmSalesmanId` and an entry `dmSalermanId`. The name is taken
  // out of the rest so that each record gets the person under its own spelling, as `kinds` maps
  // it.
  async 'BALANCE STUFF_ORDER'({ ok, book, orderOf, line }, { dmSalermanId, ...names }) {
    const stuffOrderId = await orderOf([line()], { ...names, dmSalesmanId: dmSalermanId })
    const balanceId = await book({ ...names, dmSalermanId })
    await ok('/api/stuff/cancel-stuff-order-by-balance', { stuffOrderId, balanceId, isForce: 0 })
    return [
      ['BALANCE', balanceId],
      ['STUFF_ORDER', stuffOrderId],
    ]
  },
  // `names` is spread after `earned`, so that the names under test win over those `earned` may
  // have.
  async 'BALANCE SHOULDINCPAY'({ ok, book, earned, owe, choice }, names) {
    const [shouldIncPayId, balanceId] = [await owe(names), await book({ ...earned, ...names })]
    await ok('/api/should-inc-pay/cancel-by-selected-yw', choice(shouldIncPayId, balanceId))
    return [
      ['BALANCE', balanceId],
      ['SHOULDINCPAY', shouldIncPayId],
    ]
  },
  // The second end is the advance, not the write-off that ties it to the entry: `links` resolves a
  // 'YSYFYJ_CANCEL' row to its advance in the same way.
  async 'BALANCE YSYFYJ_CANCEL'({ ok, book, advanceBy, byEntry }, names) {
    const [ysyfyjId, balanceId] = [await advanceBy(names), await book(names)]
    await ok('/api/ysyfyj-cancel/cancel-by-selected-yw', byEntry(ysyfyjId, balanceId))
    return [
      ['BALANCE', balanceId],
      ['YSYFYJ', ysyfyjId],
    ]
  },
  'BALANCE SALARY': undefined,
  // The second half of this kind is the type stored in the settlement row, so the other end is a
  // SHOULDINCPAY record although the name says YSYFYJ twice.
  async 'YSYFYJ YSYFYJ'({ ok, advanceBy, owe, byAdvance }, names) {
    const [shouldIncPayId, ysyfyjId] = [await owe(names), await advanceBy(names)]
    await ok('/api/should-inc-pay/cancel-by-selected-yw', byAdvance(shouldIncPayId, ysyfyjId))
    return [
      ['YSYFYJ', ysyfyjId],
      ['SHOULDINCPAY', shouldIncPayId],
    ]
  },
  async 'YSYFYJ BAOXIAO'({ ok, lend, claimToPay, byLoan }, names) {
    const [baoxiaoId, ysyfyjId] = [await claimToPay(names), await lend('100', names)]
    await ok('/api/baoxiao/cnfk-selected-from-ysyfyj', byLoan(baoxiaoId, ysyfyjId))
    return [
      ['YSYFYJ', ysyfyjId],
      ['BAOXIAO', baoxiaoId],
    ]
  },
  'YSYFYJ ASSETS': undefined,
  // The first part stands in the place of the money and the merged record in that of the record,
  // the same direction in which `links` reads `parent_id`.
  async merged({ ok, owe }, names) {
    const parts = [await owe(names), await owe(names)]
    const { shouldIncPayId } = await ok('/api/should-inc-pay/merge', { shouldIncPay: 1, shouldIncPayIds: parts.join() })
    return [
      ['SHOULDINCPAY', parts[0]],
      ['SHOULDINCPAY', shouldIncPayId],
    ]
  },
}

/** Corrects to 60 how much it was, where the other end than the entry says so, and answers what each of them says then. */
const amounts: {
  /**
   * The key is required even where the answer is `undefined`, so a new kind of link doesn't
   * compile until it is entered here.
   */
  [Kind in LinkKind]: ((company: Company, ids: { money: number; record: number }) => Promise<[unknown, unknown]>) | undefined
} = {
  async 'BALANCE YSYFYJ'({ ok, advance, entry }, { money, record }) {
    await ok('/api/ysyfyj/update', { ysyfyjId: record, ywjyRq: '2026-03-10', ysyfyjJe: '60' })
    return [(await advance(record)).ysyfyjJe, (await entry(money)).accountBalance.balanceJe]
  },
  /** Beside what the cashier types, his form says this. */
  async 'BALANCE BAOXIAO'({ ok, payment, claim, entry }, { money, record }) {
    await ok('/api/baoxiao/cnfk-record-save', { baoxiaoId: record, ...payment({ cnShifuJe: '60' }) })
    return [(await claim(record)).linkedShifuJe, (await entry(money)).accountBalance.balanceJe]
  },
  // The correction must be refused, so both sides should still tell the 80 that the entry was
  // given just before.
  async 'BALANCE APPLY_M'({ refused, application, entry }, { money, record }) {
    expect(await refused('/api/apply/update', { applyId: record, applyRq: '2026-03-01', applyJe: '60' })).toContain('400 ')
    return [(await application(record)).cnShifuJe, (await entry(money)).accountBalance.balanceJe]
  },
  async 'BALANCE STUFF_ORDER'({ refused, order, orderView, line, entry }, { money, record }) {
    const change = { ...order([line()], { stuffOrderTotalJe: '60' }), stuffOrderId: record }
    expect(await refused('/api/stuff/update-stuff-order', change)).toContain('400 ')
    return [(await orderView(record)).balanceTotalJe, (await entry(money)).accountBalance.balanceJe]
  },
  /** An entry that was there before can pay something else besides. */
  'BALANCE SHOULDINCPAY': (company, { record }) => settleLess(company, record),
  'BALANCE YSYFYJ_CANCEL': (company, { record }) => writeOffLess(company, record),
  'BALANCE SALARY': undefined,
  // The pair that `settleLess` answers is about the receivable and is dropped. Here the advance is
  // looked at: 100 less the 60 now settled leaves 40.
  async 'YSYFYJ YSYFYJ'(company, { money, record }) {
    await settleLess(company, record)
    return [(await company.advance(money)).ysyfyjYe, 40]
  },
  // The advance is the money in this kind, so `money` is passed, whereas 'BALANCE YSYFYJ_CANCEL'
  // passes `record`. The claim must then tell the 60 that was written off.
  async 'YSYFYJ BAOXIAO'(company, { money, record }) {
    await writeOffLess(company, money)
    return [(await company.claim(record)).cnYujieJe, 60]
  },
  'YSYFYJ ASSETS': undefined,
  // Corrects one part and expects the merged record to equal the sum of its parts: with 60 and 100
  // both values are 160.
  async merged({ ok, receivable, debt }, { money, record }) {
    await ok('/api/should-inc-pay/update', { ...receivable, shouldIncPayId: money, shouldJe: '60' })
    const { shouldJe, childList } = await debt(record)
    return [shouldJe, total(childList.map((part) => part.shouldJe)).toNumber()]
  },
}

/** Of 100, the rest is open. */
async function settleLess({ ok, settlements, named, debt }: Company, shouldIncPayId: number): Promise<[unknown, unknown]> {
  // Takes the first settlement and sends its id and day back as they were, so that the amount is
  // what changes. For an entry of 80 the settlement drops to 60 and the receivable of 100 keeps 40
  // open.
  const [{ cancelId, cancelRq }] = await settlements(shouldIncPayId)
  await ok('/api/should-inc-pay/cancel-update', { ...named(shouldIncPayId), cancelId, cancelRq, cancelJe: '60' })
  return [(await debt(shouldIncPayId)).shouldYe, 40]
}

/**
 * The counterpart of `settleLess` for an advance: its first write-off becomes 60, and 40 of the
 * 100 must be left.
 */
async function writeOffLess({ ok, writeOffs, advance }: Company, ysyfyjId: number): Promise<[unknown, unknown]> {
  const [{ cancelId, cancelRq }] = await writeOffs(ysyfyjId)
  await ok('/api/ysyfyj-cancel/cancel-other-create-or-update', { ysyfyjId, cancelId, cancelRq, cancelJe: '60' })
  return [(await advance(ysyfyjId)).ysyfyjYe, 40]
}

/** Names alike, but doesn't tell the same: a refund has a day of its own, and the parts of a merged record have projects of their own. */
const apart: Partial<Record<`${LinkKind} by ${'money' | 'record'}`, readonly Said[]>> = {
  'BALANCE YSYFYJ_CANCEL by money': ['rq', 'zy'],
  'BALANCE YSYFYJ_CANCEL by record': ['rq', 'zy'],
  'YSYFYJ BAOXIAO by money': ['rq'],
  'YSYFYJ BAOXIAO by record': ['rq'],
  'merged by money': ['employeeId', 'dmProjectId', 'dmDeptId', 'dmBalanceKmId', 'dmSalermanId'],
}

/** Who owes, orders or claims isn't known by who has paid. */
const keepNames: readonly AlongType[] = ['SHOULDINCPAY', 'STUFF_ORDER', 'BAOXIAO', 'APPLY_M']

// Kinds without a maker are filtered out here, which is what lets `link!` be asserted below. That
// such a gap is intended is checked by the last test.
it.each(Object.entries(linked).filter(([, link]) => link))(
  '%s: neither end is corrected without a word of the other',
  async (kind, link) => {
    const company = await (kind === 'BALANCE STUFF_ORDER' ? orderCompany : paymentCompany)(server)
    const { admin, ok, spent, earned, entry } = company
    // Makes a partner, an employee, a project and a department under one name. Two sets are
    // needed: the records are made with the first, and the second supplies ids that differ from
    // it.
    const names = async (name: string) => ({
      dmPartnerId: (await ok('/api/partner/create', { partnerName: name })).dmPartnerId,
      employeeId: (await ok('/api/employee/create', { employeeName: name })).employeeId,
      dmProjectId: (await ok('/api/project/create', { projectName: name })).dmProjectId,
      dmDeptId: (await ok('/api/dept/create', { deptName: name })).dmDeptId,
    })
    const [before, after] = [await names('甲'), await names('乙')]
    const [money, record] = await link!(company as Company, { ...before, dmSalermanId: before.employeeId })
    // Typed by `Said`, so a new field needs a value here before the test compiles.
    const changes: Record<Said, number | string> = {
      ...after,
      dmBalanceKmId: 5100004,
      dmSalermanId: after.employeeId,
      rq: '2026-04-01',
      zy: '新摘要',
    }
    // Runs twice, with the ends swapped: the first is the one to be corrected, the other the one
    // that must be named.
    for (const [by, [ywType, ywId], other] of [['money', money, record] as const, ['record', record, money] as const]) {
      // Nobody changes an application that is with the cashier.
      if (ywType === 'APPLY_M') continue
      for (const name of Object.keys(changes) as Said[]) {
        // A field counts when both ends have it and `apart` doesn't exempt it. For 'BALANCE
        // BAOXIAO', `zy` is passed over because `kinds` gives a claim no `zy`.
        if (!kinds[ywType].says[name] || !kinds[other[0]].says[name] || apart[`${kind as LinkKind} by ${by}`]?.includes(name)) continue
        const found = await ok<Along[]>('/api/accountBalance/list-along', { ywType, ywId, [name]: changes[name] })
        const told = found.find(({ key }) => key === other.join(''))
        // Correcting the money must leave the partner and employee of a debt, order, claim or
        // application as they are, so those have to stand in `keeps`. Elsewhere any of the three
        // lists will do.
        const isKept = by === 'money' && kind !== 'merged' && keepNames.includes(other[0]) && ['dmPartnerId', 'employeeId'].includes(name)
        // Silence is accepted for the day and summary alone, and just when the money is corrected.
        // The pairs carry the field's name so that a failure shows which one it was.
        if (told)
          expect([name, isKept ? told.keeps : [...told.takes, ...told.keeps, ...told.follows]]).toEqual([
            name,
            expect.arrayContaining([name]),
          ])
        else expect([by, name]).toEqual(['money', expect.stringMatching(/^(rq|zy)$/)])
      }
    }
    const agree = async () => {
      const [one, other] = await amounts[kind as LinkKind]!(company as Company, { money: money[1], record: record[1] })
      expect(one).toBe(other)
    }
    // What follows corrects a journal entry, so kinds whose money is an advance or a part of a
    // merged record end here.
    if (money[0] !== 'BALANCE') return agree()
    // Whoever gives an entry another amount, direction or currency reads before what it pays.
    const { balanceIncPay } = (await entry(money[1])).accountBalance
    // `as` keeps the direction the entry has and `turned` reverses it: for an entry with
    // `balanceIncPay` 1 they are `earned` and `spent`.
    const [as, turned] = balanceIncPay === 1 ? [earned, spent] : [spent, earned]
    for (const [path, change] of [
      ['update', { ...as, balanceJe: '80', ysyfBj: 1 }],
      ['update', { ...turned, ysyfBj: 1 }],
      ['update-only-account', { newAccountId: company.dollars }],
    ] as const) {
      // Each trial must either be refused with a message about the use or list exactly one use, as
      // the entry is linked to one record.
      const { data, msg } = await admin.post(`/api/accountBalance/${path}`, { ...change, balanceId: money[1], isTrial: 1 })
      if (msg) expect(msg).toContain('已用于')
      else expect((data as Correction).uses).toHaveLength(1)
    }
    // Amount, day and summary go along by themselves.
    const corrected = {
      ...(balanceIncPay === 1 ? earned : spent),
      ysyfBj: 1,
      balanceId: money[1],
      balanceJe: '80',
      balanceRq: changes.rq,
      balanceZy: changes.zy,
    }
    await ok('/api/accountBalance/update', corrected)
    // Holds just what `linksOf` and `read` take from a member, the database and the company id. If
    // either comes to need more, it has to be added here.
    const member = { tx: server.db, company: { companyId: admin.companyId } } as unknown as Member
    expect(await linksOf(member, 'BALANCE', [money[1]])).toMatchObject([{ ywType: record[0], je: 80 }])
    const [{ says }] = await read(member, record[0], [record[1]])
    // `undefined` means that the record doesn't tell this field, so there is nothing to compare; a
    // null would still be compared and fail.
    for (const name of ['rq', 'zy'] as const)
      if (says[name] !== undefined && !apart[`${kind as LinkKind} by money`]?.includes(name)) expect(says[name]).toBe(changes[name])
    // Comes last because it changes amounts again: the link has to be seen at 80 before.
    await agree()
  },
)

it('has an answer for each kind of link', () => {
  // `toEqual` treats a missing key like one that is `undefined`. Turned into true and false, a
  // forgotten kind differs from one that is left open on purpose.
  const answered = (table: object) => Object.fromEntries(Object.entries(table).map(([kind, answer]) => [kind, Boolean(answer)]))
  for (const table of [linked, amounts]) expect(answered(table)).toEqual(answered(links))
})
