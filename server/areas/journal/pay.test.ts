/*
 * Checks what members may learn of entries that pay wages, depending on their rights. One company
 * is set up once with a plain entry, three pay entries and a transfer, whose ids are kept in
 * variables that the tests share. Each test then creates members with chosen rights and compares
 * what they are given with those ids.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { ExternalBalance, OwnedBalance } from '@/api/journal'
import type { PagedResult } from '@/api/kit'
import { balanceLink } from '../../db/journal'
import { startTestServer, type TestServer } from '../../testing'
import { advanceCompany, type AdvanceCompany } from '../../testing/advanceCompany'

let server: TestServer
let company: AdvanceCompany
let sales: { dmDeptId: number }
let employeeId: number
let pens: number
/** By its subject, by that of a line, by a pay list. */
let pay: number[]
let transfers: number[]

/**
 * The summary names the employee, so that the tests can look for that name where it must not
 * appear.
 */
const wages = { dmBalanceKmId: 5400001, balanceZy: '工资: 小张', balanceJe: '8000' }

beforeAll(async () => {
  server = await startTestServer()
  company = await advanceCompany(server)
  const { admin, ok, book, cash, bank, entries } = company
  sales = { dmDeptId: (await ok('/api/dept/create', { deptName: '销售部' })).dmDeptId }
  employeeId = (await ok('/api/employee/create', { employeeName: '小张' })).employeeId
  pens = await book({ ...sales, balanceZy: '小张的笔' })
  // Rows are sent as an object keyed by position, not as an array. The department stands on the
  // line here and not on the entry that gets it.
  const lines = JSON.stringify({ 0: { ...wages, ...sales } })
  pay = [
    await book({ ...wages, ...sales, employeeId }),
    await book({ ...wages, isMultiDetail: 1, multiDetailJson: lines }),
    await book({ ...wages, ...sales, dmBalanceKmId: 5500004 }),
  ]
  // The third entry has another subject than the wages, so this link of type SALARY is what marks
  // it as pay. It is written straight to the database.
  const byList = { balanceId: pay[2], ywType: 'SALARY', ywId: 1, createUserId: admin.userId } as const
  await server.db.insert(balanceLink).values(byList)
  await ok('/api/accountBalance/create-account-to-account', {
    fromAccountId: cash,
    toAccountId: bank,
    balanceJe: '5',
    balanceRq: '2026-03-10',
  })
  // The ids of the transfer aren't taken from its answer: whatever the admin sees besides the
  // entries booked above counts as part of it.
  transfers = (await entries({}, admin)).map(({ balanceId }) => balanceId).filter((id) => ![pens, ...pay].includes(id))
})
afterAll(() => server.stop())

/**
 * Sorts by number, as the default order compares text and would put 10 before 9.
 */
const idsOf = (rows: { balanceId: number }[]) => rows.map(({ balanceId }) => balanceId).sort((a, b) => a - b)

it('is offered to nobody who reads neither the journal nor pay, nor opened or used by its number', async () => {
  const { admin, owe, payable, choice, ok } = company
  const debt = await owe({ ...payable, shouldJe: '8000' })
  const all = [pens, ...pay, ...transfers].sort((a, b) => a - b)
  // Without 3012 or 8551 a member gets the plain entry alone; either of the two brings pay and
  // transfers as well.
  for (const [rights, expected] of [
    [['4021', '6011'], [pens]],
    [['4021', '3012'], all],
    [['4021', '8551'], all],
  ] as const) {
    const member = await server.newMember(admin.companyId, [...rights])
    const offered = await member.ok<PagedResult<ExternalBalance>>('/api/accountBalance/query-from-external', {
      countLimit: 50,
      queryFrom: 'any',
    })
    expect(idsOf(offered.data)).toEqual(expected)
  }

  const seller = await server.newMember(admin.companyId, ['4021'])
  // The same words cover an entry that doesn't exist and one that is hidden, so the answer doesn't
  // give away which it is.
  const unknown = '400 该日记账记录不存在，或者您不能查看'
  for (const balanceId of [pay[0], pay[1], ...transfers]) {
    expect(await seller.refused('/api/accountBalance/get-by-id', { balanceId })).toBe(unknown)
    expect(await seller.refused('/api/should-inc-pay/cancel-by-selected-yw', choice(debt, balanceId))).toBe(unknown)
  }
  // The request that the seller was refused works here, so the refusal came from the seller's
  // rights and not from the choice. Once settled against the debt, the entry opens for the seller
  // too: '200 ' stands for no refusal.
  await ok('/api/should-inc-pay/cancel-by-selected-yw', choice(debt, pay[0]))
  expect(await seller.refused('/api/accountBalance/get-by-id', { balanceId: pay[0] })).toBe('200 ')
})

it('can be paid for a payable by who sees no other pay', async () => {
  const { admin, owe, payable, cash, settlements } = company
  const seller = await server.newMember(admin.companyId, ['4021'])
  const shouldIncPayId = await owe({ ...payable, dmBalanceKmId: wages.dmBalanceKmId }, seller)
  const money = { accountId: cash, balanceRq: '2026-03-10', balanceJe: '100' }
  await seller.ok('/api/should-inc-pay/cancel-balance-create', { shouldIncPayId, ...money })
  expect(await settlements(shouldIncPayId, seller)).toMatchObject([{ cancelJe: 100 }])
})

it('says on the page of its department what was paid and when, not to whom', async () => {
  const { admin } = company
  const list = async (rights: string[], fields: object = {}) => {
    const member = await server.newMember(admin.companyId, ['803302', ...rights])
    const dmDeptIdCheckCode = server.services.checkCodes.of('dept', sales.dmDeptId)
    // Oldest first, which the destructuring below needs to find the plain entry at the front.
    const asked = { dmDeptIdCheckCode, countLimit: 50, isOrderByDesc: 0, ...fields }
    return (await member.ok<PagedResult<OwnedBalance>>('/api/dept-manage/balance-query', asked)).data
  }
  const [own, ...paid] = await list([])
  expect(own.balanceZy).toBe('小张的笔')
  expect(idsOf(paid)).toEqual(pay)
  for (const entry of paid) {
    expect(entry).toMatchObject({ balanceKmNameOnlyShow: '工资', balanceRq: '2026-03-10', notdbItemJe: 8000 })
    // Searching the whole row as text catches the name in whichever field it might turn up.
    expect(JSON.stringify(entry)).not.toContain('小张')
    expect(entry).toMatchObject({ employeeId: 0, checkcode: '' })
  }
  // Filters must not give away what the rows hide: searching for the name or the employee finds no
  // pay, although the entries carry both. The amount is shown, so it may be searched: 8000 passes
  // a lower bound of 7000.
  expect(idsOf(await list([], { balanceZy: '小张' }))).toEqual([pens])
  expect(idsOf(await list([], { employeeId }))).toEqual([])
  expect(idsOf(await list([], { beginBalanceJe: '7000' }))).toEqual(pay)
  expect(idsOf(await list(['3012'], { balanceZy: '小张' }))).toEqual([pens, ...pay])
})
