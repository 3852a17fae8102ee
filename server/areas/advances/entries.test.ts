import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { Along, JournalRecord } from '@/api/journal'
import { startTestServer, type TestServer } from '../../testing'
import { advanceCompany, type AdvanceCompany } from '../../testing/advanceCompany'

let server: TestServer
let company: AdvanceCompany

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await advanceCompany(server)
})
afterAll(() => server.stop())

const path = (name: string) => `/api/ysyfyj/${name}`
const reading = path('ysyfyj-balance-read-create')

describe('entries marked as advances', () => {
  it('become advances that follow them', async () => {
    const { ok, refused, admin, book, earned, spent, dollars, read, advances, advance, entriesOf } = company
    const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '文具厂' })
    const marked = { ysyfBj: 1, dmPartnerId }
    const [received, paid] = [
      await book({ ...earned, ...marked, accountId: dollars, balanceJe: '30', balanceZy: '订金' }),
      await book({ ...spent, ...marked }),
    ]
    await book()
    expect(await ok(path('ysyfyj-balance-count'))).toBe(2)
    expect(await ok(path('ysyfyj-balance-read'))).toMatchObject([{ balanceId: paid }, { balanceId: received }])
    await ok(reading, read(received, paid))
    expect([await ok(path('ysyfyj-balance-count')), await refused(reading, read(paid))]).toEqual([
      0,
      expect.stringMatching(/^400 2026-03-10（编号：.*）已读取或不再挂账，请刷新后再试$/),
    ])

    const [second, first] = await advances()
    const common = { ysyfyjCode: '1', initYsyfyj: 0, ywjyRq: '2026-03-10', dmPartnerId, partnerName: '文具厂', createUserid: admin.userId }
    expect(first).toMatchObject({ ...common, balanceIncPay: 1, ysyfyjJe: 30, ysyfyjYe: 30, notdbMoneyJldw: '美元', ysyfyjZy: '订金' })
    expect(second).toMatchObject({ ...common, balanceIncPay: -1, ysyfyjJe: 100, ysyfyjYe: 100, notdbMoneyJldw: '元' })

    await ok('/api/accountBalance/update', { ...earned, ...marked, accountId: dollars, balanceId: received, balanceJe: '45.5' })
    expect(await advance(first.ysyfyjId)).toMatchObject({ ysyfyjJe: 45.5, ysyfyjYe: 45.5 })
    expect(await entriesOf(first.ysyfyjId)).toMatchObject([{ balanceId: received, ysyfyjId: first.ysyfyjId, ysyfyjCancelId: 0 }])
    expect(await refused('/api/accountBalance/remove', { balanceId: received })).toBe('400 该记录已用于预收1，请先取消关联。')
  })

  it('tell what is on the account only to those who may know it', async () => {
    const { admin, advanceBy, entriesOf } = company
    const ysyfyjId = await advanceBy()
    const [{ balanceYe }] = await entriesOf(ysyfyjId)
    expect(balanceYe).toBeGreaterThan(0)
    for (const [more, shown] of [
      [[], 0],
      [['3012'], balanceYe],
    ] as const) {
      const member = await server.newMember(admin.companyId, ['6011', ...more])
      expect(await member.ok(path('ysyfyj-balance-list'), { ysyfyjId })).toMatchObject([{ balanceJe: 100, balanceYe: shown }])
    }
  })

  it('are moved in and out, whatever their currency and direction', async () => {
    const { ok, refused, book, earned, spent, dollars, advanceBy, advance, moved } = company
    const [one, other] = [await advanceBy(), await advanceBy()]
    const [more, back] = [await book({ ...earned, accountId: dollars, balanceJe: '10' }), await book({ ...spent, balanceJe: '30.01' })]
    await ok(path('ysyfyj-balance-selected-save'), moved(one, more))
    await ok(path('ysyfyj-balance-selected-save'), moved(one, back))
    expect(await advance(one)).toMatchObject({ ysyfyjJe: 141.49, ysyfyjYe: 141.49 })
    expect(await refused(path('ysyfyj-balance-selected-save'), moved(other, more))).toBe('400 该记录已被关联，请先取消关联。')
    await ok(path('ysyfyj-balance-selected-remove'), moved(one, more))
    expect(await advance(one)).toMatchObject({ ysyfyjJe: 69.99, ysyfyjYe: 69.99 })
    await ok('/api/accountBalance/remove', { balanceId: more })

    const tooMuch = await book({ ...spent, balanceJe: '70' })
    expect(await refused(path('ysyfyj-balance-selected-save'), moved(one, tooMuch))).toBe('400 该预收预付没有这么多余额，请先移除核销记录')
  })

  it('make one advance each, however many read them at once', async () => {
    const { ok, admin, book, earned, spent, read, advances, entriesOf } = company
    const ids = await Promise.all([earned, spent, earned, spent, earned].map((fields) => book({ ...fields, ysyfBj: 1 })))
    const clerk = await server.newMember(admin.companyId, ['6011'])
    const answers = await Promise.all([
      admin.refused(reading, read(...ids.slice(0, 3))),
      clerk.refused(reading, read(...ids.slice(1, 4))),
      admin.refused(reading, read(...ids.slice(2))),
      clerk.refused(reading, read(ids[0], ids[4])),
    ])
    expect(answers).toContain('200 ')
    const left = (await ok<{ balanceId: number }[]>(path('ysyfyj-balance-read'))).map(({ balanceId }) => balanceId)
    if (left.length) await ok(reading, read(...left))
    const made = await advances()
    const entries = (await Promise.all(made.map(({ ysyfyjId }) => entriesOf(ysyfyjId)))).flat()
    expect(entries.map(({ balanceId }) => balanceId).sort((a, b) => a - b)).toEqual(ids.sort((a, b) => a - b))
    expect(made.map(({ balanceIncPay, ysyfyjCode }) => `${balanceIncPay} ${ysyfyjCode}`).sort()).toEqual([
      '-1 1',
      '-1 2',
      '1 1',
      '1 2',
      '1 3',
    ])
  })
})

const nothing = { advances: [], open: [], closed: 0, settled: [] }

it('entries take over another customer and subject of their record, if they named the same and the member may change them', async () => {
  const { admin, ok, book, earned, cash, receivable, owe, choice, advanceBy, entriesOf } = company
  const partner = async (partnerName: string) => (await ok('/api/partner/create', { partnerName })).dmPartnerId as number
  const [dmPartnerId, other, third] = [await partner('文具厂'), await partner('学校'), await partner('书店')]
  const parts = [await owe({ dmPartnerId }), await owe({ dmPartnerId })]
  const receive = (shouldIncPayId: number) =>
    ok('/api/should-inc-pay/cancel-balance-create', { shouldIncPayId, accountId: cash, balanceRq: '2026-03-20', balanceJe: '40' })
  await receive(parts[0])
  const { shouldIncPayId } = await ok('/api/should-inc-pay/merge', { shouldIncPay: 1, shouldIncPayIds: parts.join() })
  await receive(shouldIncPayId)
  await ok('/api/should-inc-pay/cancel-by-selected-yw', choice(shouldIncPayId, await book({ ...earned, dmPartnerId })))
  const ysyfyjId = await advanceBy({ dmPartnerId })
  const records = { SHOULDINCPAY: shouldIncPayId, YSYFYJ: ysyfyjId }

  const found = (ywType: keyof typeof records, named: object, member = admin) =>
    member.ok<Along>('/api/accountBalance/list-along', { ywType, ywId: records[ywType], ...named })
  const [first, second] = (await found('SHOULDINCPAY', { dmPartnerId: other })).open
  await ok('/api/accountBalance/update-item', { balanceId: second.balanceId, dmPartnerId: third })
  expect(await found('SHOULDINCPAY', { dmPartnerId: other })).toEqual({ ...nothing, open: [{ ...first, balanceJe: 40 }] })
  expect(await found('SHOULDINCPAY', { dmPartnerId, dmBalanceKmId: receivable.dmBalanceKmId })).toEqual(nothing)
  const [received] = (await found('YSYFYJ', { dmPartnerId: other })).open

  const named = { dmPartnerId: other, dmBalanceKmId: 5100004 }
  const changed = { ...receivable, ...named, shouldIncPayId, balanceIds: [first.balanceId, second.balanceId, received.balanceId].join() }
  const clerk = await server.newMember(admin.companyId, ['4011'])
  expect(await found('SHOULDINCPAY', named, clerk)).toEqual({ ...nothing, closed: 2 })
  await ok('/api/should-inc-pay/update', changed)
  const entry = async ({ balanceId }: typeof first) =>
    (await ok<JournalRecord>('/api/accountBalance/get-by-id', { balanceId })).accountBalance
  expect([await entry(first), await entry(second)]).toMatchObject([named, { ...named, dmPartnerId: third }])

  const advance = { ysyfyjId, ywjyRq: '2026-03-10', dmPartnerId: other }
  await ok('/api/ysyfyj/update', advance)
  expect(await entriesOf(ysyfyjId)).toMatchObject([{ dmPartnerId }])
  await ok('/api/ysyfyj/update', { ...advance, dmPartnerId })
  await ok('/api/ysyfyj/update', { ...advance, balanceIds: received.balanceId })
  expect(await entriesOf(ysyfyjId)).toMatchObject([{ dmPartnerId: other }])
})

it('an entry that is divided among projects keeps them when its receivable gets one', async () => {
  const { ok, cash, owe } = company
  const project = async (projectName: string) => (await ok('/api/project/create', { projectName })).dmProjectId as number
  const [dmProjectId, other] = [await project('装修'), await project('改造')]
  const shouldIncPayId = await owe()
  const shares = { 0: { dmProjectId, balanceProjectJe: 30 }, 1: { dmProjectId: other, balanceProjectJe: 10 } }
  const receipt = { shouldIncPayId, accountId: cash, balanceRq: '2026-03-20', balanceJe: '40' }
  await ok('/api/should-inc-pay/cancel-balance-create', { ...receipt, isMultiProject: 1, multiProjectJson: JSON.stringify(shares) })
  expect(await ok('/api/accountBalance/list-along', { ywType: 'SHOULDINCPAY', ywId: shouldIncPayId, dmProjectId })).toEqual(nothing)
})

it('an advance takes over another customer, project and department of its entry, with the others that it is made of', async () => {
  const { admin, ok, refused, book, cash, earned, owe, advanceBy, advance, byAdvance, moved, entriesOf } = company
  const partner = async (partnerName: string) => (await ok('/api/partner/create', { partnerName })).dmPartnerId as number
  const [dmPartnerId, other] = [await partner('文具厂'), await partner('学校')]
  const { dmProjectId } = await ok('/api/project/create', { projectName: '装修' })
  const ysyfyjId = await advanceBy({ dmPartnerId })
  const [{ balanceId }] = await entriesOf(ysyfyjId)
  const more = await book({ ...earned, dmPartnerId, balanceJe: '20' })
  await ok(path('ysyfyj-balance-selected-save'), moved(ysyfyjId, more))
  const shouldIncPayId = await owe({ dmPartnerId, shouldJe: '60' })
  await ok('/api/should-inc-pay/cancel-by-selected-yw', byAdvance(shouldIncPayId, ysyfyjId))

  const named = { dmPartnerId: other, dmProjectId }
  const found = (ids: number[], member = admin) =>
    member.ok<Along>('/api/accountBalance/list-along', { ywType: 'BALANCE', ywId: ids.join(), ...named })
  const whole = { ysyfyjId, title: '预收', code: '1', je: 120, moneyJldw: '元' }
  const sibling = { balanceId: more, accountId: cash, balanceRq: '2026-03-10', balanceJe: 20 }
  const settled = [{ title: '应收', code: '1', je: 60, moneyJldw: '元' }]
  expect(await found([balanceId])).toEqual({ advances: [whole], open: [sibling], closed: 0, settled })
  expect(await found([balanceId, more])).toEqual({ advances: [whole], open: [], closed: 0, settled })
  expect(await found([balanceId], await server.newMember(admin.companyId, ['3011']))).toEqual(nothing)

  const change = { ...earned, ...named, balanceId }
  await ok('/api/accountBalance/update', change)
  expect(await advance(ysyfyjId)).toMatchObject({ dmPartnerId, dmProjectId: 0 })
  expect(await found([balanceId])).toEqual(nothing)
  await ok('/api/accountBalance/update', { ...change, dmPartnerId, dmProjectId: '' })
  await ok('/api/accountBalance/update', { ...change, ysyfyjIds: ysyfyjId, balanceIds: more })
  expect([await advance(ysyfyjId), ...(await entriesOf(ysyfyjId))]).toMatchObject([named, named, named])

  // Several entries get one value at once.
  const item = { balanceId, dmPartnerId, ysyfyjIds: ysyfyjId }
  await ok('/api/accountBalance/update-item', item)
  expect((await advance(ysyfyjId)).dmPartnerId).toBe(dmPartnerId)
  const stranger = await server.newCompany()
  expect(await stranger.refused('/api/accountBalance/update-item', item)).toContain('400 ')
  expect(await refused('/api/accountBalance/update-item', { ...item, ysyfyjIds: 1 })).toContain('400 ')
})
