import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Along, AlongType, Said } from '@/api/journal'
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

type End = [AlongType, number]
type Names = Partial<Record<Said, number>>

type Company = Awaited<ReturnType<typeof paymentCompany>> & Pick<Awaited<ReturnType<typeof orderCompany>>, 'orderOf' | 'line'>

/** Links two records that say the same. The entry, or other money, comes first. */
const linked: Record<LinkKind, ((company: Company, names: Names) => Promise<[End, End]>) | undefined> = {
  async 'BALANCE YSYFYJ'({ advanceBy, entriesOf }, names) {
    const ysyfyjId = await advanceBy(names)
    const [{ balanceId }] = await entriesOf(ysyfyjId)
    return [
      ['BALANCE', balanceId],
      ['YSYFYJ', ysyfyjId],
    ]
  },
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
  async 'BALANCE STUFF_ORDER'({ ok, book, orderOf, line }, { dmSalermanId, ...names }) {
    const stuffOrderId = await orderOf([line()], { ...names, dmSalesmanId: dmSalermanId })
    const balanceId = await book({ ...names, dmSalermanId })
    await ok('/api/stuff/cancel-stuff-order-by-balance', { stuffOrderId, balanceId, isForce: 0 })
    return [
      ['BALANCE', balanceId],
      ['STUFF_ORDER', stuffOrderId],
    ]
  },
  async 'BALANCE SHOULDINCPAY'({ ok, book, earned, owe, choice }, names) {
    const [shouldIncPayId, balanceId] = [await owe(names), await book({ ...earned, ...names })]
    await ok('/api/should-inc-pay/cancel-by-selected-yw', choice(shouldIncPayId, balanceId))
    return [
      ['BALANCE', balanceId],
      ['SHOULDINCPAY', shouldIncPayId],
    ]
  },
  async 'BALANCE YSYFYJ_CANCEL'({ ok, book, advanceBy, byEntry }, names) {
    const [ysyfyjId, balanceId] = [await advanceBy(names), await book(names)]
    await ok('/api/ysyfyj-cancel/cancel-by-selected-yw', byEntry(ysyfyjId, balanceId))
    return [
      ['BALANCE', balanceId],
      ['YSYFYJ', ysyfyjId],
    ]
  },
  'BALANCE SALARY': undefined,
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
  async merged({ ok, owe }, names) {
    const parts = [await owe(names), await owe(names)]
    const { shouldIncPayId } = await ok('/api/should-inc-pay/merge', { shouldIncPay: 1, shouldIncPayIds: parts.join() })
    return [
      ['SHOULDINCPAY', parts[0]],
      ['SHOULDINCPAY', shouldIncPayId],
    ]
  },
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

it.each(Object.entries(linked).filter(([, link]) => link))(
  '%s: neither end is corrected without a word of the other',
  async (kind, link) => {
    const company = await (kind === 'BALANCE STUFF_ORDER' ? orderCompany : paymentCompany)(server)
    const { admin, ok, spent, earned, entry } = company
    const names = async (name: string) => ({
      dmPartnerId: (await ok('/api/partner/create', { partnerName: name })).dmPartnerId,
      employeeId: (await ok('/api/employee/create', { employeeName: name })).employeeId,
      dmProjectId: (await ok('/api/project/create', { projectName: name })).dmProjectId,
      dmDeptId: (await ok('/api/dept/create', { deptName: name })).dmDeptId,
    })
    const [before, after] = [await names('甲'), await names('乙')]
    const [money, record] = await link!(company as Company, { ...before, dmSalermanId: before.employeeId })
    const changes: Record<Said, number | string> = {
      ...after,
      dmBalanceKmId: 5100004,
      dmSalermanId: after.employeeId,
      rq: '2026-04-01',
      zy: '新摘要',
    }
    for (const [by, [ywType, ywId], other] of [['money', money, record] as const, ['record', record, money] as const]) {
      // Nobody changes an application that is with the cashier.
      if (ywType === 'APPLY_M') continue
      for (const name of Object.keys(changes) as Said[]) {
        if (!kinds[ywType].says[name] || !kinds[other[0]].says[name] || apart[`${kind as LinkKind} by ${by}`]?.includes(name)) continue
        const found = await ok<Along[]>('/api/accountBalance/list-along', { ywType, ywId, [name]: changes[name] })
        const told = found.find(({ key }) => key === other.join(''))
        const isKept = by === 'money' && kind !== 'merged' && keepNames.includes(other[0]) && ['dmPartnerId', 'employeeId'].includes(name)
        if (told)
          expect([name, isKept ? told.keeps : [...told.takes, ...told.keeps, ...told.follows]]).toEqual([
            name,
            expect.arrayContaining([name]),
          ])
        else expect([by, name]).toEqual(['money', expect.stringMatching(/^(rq|zy)$/)])
      }
    }
    if (money[0] !== 'BALANCE') return
    // Amount, day and summary go along by themselves.
    const { balanceIncPay } = (await entry(money[1])).accountBalance
    const corrected = {
      ...(balanceIncPay === 1 ? earned : spent),
      ysyfBj: 1,
      balanceId: money[1],
      balanceJe: '80',
      balanceRq: changes.rq,
      balanceZy: changes.zy,
    }
    await ok('/api/accountBalance/update', corrected)
    const member = { tx: server.db, company: { companyId: admin.companyId } } as unknown as Member
    expect(await linksOf(member, 'BALANCE', [money[1]])).toMatchObject([{ ywType: record[0], je: 80 }])
    const [{ says }] = await read(member, record[0], [record[1]])
    for (const name of ['rq', 'zy'] as const)
      if (says[name] !== undefined && !apart[`${kind as LinkKind} by money`]?.includes(name)) expect(says[name]).toBe(changes[name])
  },
)

it('has an answer for each kind of link', () => {
  const answered = (table: object) => Object.fromEntries(Object.entries(table).map(([kind, answer]) => [kind, Boolean(answer)]))
  expect(answered(linked)).toEqual(answered(links))
})
