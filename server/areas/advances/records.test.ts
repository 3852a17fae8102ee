/*
 * Tests the life of an advance as a record: opening advances from before the books, updates,
 * deductions, the filters of the list, and who may see or change what. The server is shared, while
 * each test gets a company of its own, so that codes and lists hold just what the test made. Most
 * checks change something through one endpoint and then read the advance back, to see which of the
 * sent fields took effect.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../../testing'
import { advanceCompany, type AdvanceCompany } from '../../testing/advanceCompany'
import { today } from '../../time'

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

/** As the list sends it: every field is there, most of them empty. */
const opening = {
  ysyfyjId: 0,
  balanceIncPay: '-1',
  initYsyfyj: 1,
  ysyfyjJe: 0,
  ywjyRq: '2026-03-01',
  subendBj: 0,
  ...Object.fromEntries(
    ['employeeName', 'ysyfyjZy', 'subendQtsm', 'ysyfyjTypeId', 'dmPartnerId', 'employeeId', 'subendJeMdlt', 'ysyfyjPics', 'checkcode'].map(
      (key) => [key, ''],
    ),
  ),
}
/**
 * The remark inside is what the search for 收据 finds further down.
 */
const pics = '{"pics":[{"code":"a","name":"a.jpg","remark":"收据"}]}'

describe('an advance', () => {
  it('from before the books is made empty, then filled in', async () => {
    const { ok, refused, inDollars, advance } = company
    const made = await ok(path('create-init'), { ...opening, requestKey: 'one' })
    // The same requestKey again returns the advance already made instead of creating a second one.
    expect(await ok(path('create-init'), { ...opening, requestKey: 'one' })).toEqual(made)
    expect(made).toMatchObject({ ysyfyjCode: '1', balanceIncPay: -1, initYsyfyj: 1, ysyfyjJe: 0, dmMoneyRateId: 1, dmPartnerId: 0 })

    const { ysyfyjId } = made
    const [{ dmId: ysyfyjTypeId }] = Object.values(await ok<Record<string, { dmId: number }>>(path('ysyfyj-dm-types-get')))
    const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '文具厂' })
    const filled = {
      ysyfyjId,
      balanceIncPay: 1,
      ywjyRq: '2026-02-28',
      ysyfyjTypeId,
      dmPartnerId,
      ysyfyjZy: '订金',
      ysyfyjPics: pics,
    }
    // The deduction is made while the amount is still 0; once the update sets 500, the balance
    // comes out as 499.5.
    await ok(path('update-sub-end'), { ysyfyjId, mdlt: '0.5', qtsm: '零头' })
    await ok(path('update'), { ...filled, ysyfyjJe: '500', ...inDollars, ysyfyjCode: '12' })
    // The update sent balanceIncPay 1, yet the advance stays on side -1: the direction is fixed
    // when it is created.
    const kept = { balanceIncPay: -1, ysyfyjJe: 500, ysyfyjYe: 499.5, notdbMoneyJldw: '美元', ysyfyjCode: '12', initYsyfyj: 1 }
    expect(await advance(ysyfyjId)).toMatchObject({ ...kept, ysyfyjTypeId, partnerName: '文具厂', ysyfyjPics: pics, subendRq: today() })
    // Type, partner and text are left out here and come back empty, while the missing amount,
    // currency and code keep their values. The zero deduction sent along changes nothing either:
    // the balance stays at 499.5.
    await ok(path('update'), { ysyfyjId, ywjyRq: '2026-02-28', ysyfyjPics: '{"pics":[]}', subendJeMdlt: 0, subendQtsm: '' })
    expect(await advance(ysyfyjId)).toMatchObject({ ...kept, ysyfyjTypeId: 0, dmPartnerId: 0, ysyfyjPics: '', ysyfyjZy: '' })
    const returned = { ysyfyjId, ywType: 'OTHER', ywId: 0, ywTitle: '退回', cancelRq: '2026-03-15', cancelJe: '10', ...inDollars }
    await ok('/api/ysyfyj-cancel/cancel-other-create-or-update', returned)
    // Sets the advance to 100 yuan. The 10 dollars returned count as 71.50, and the deduction of
    // 0.5 still holds: 100 - 0.5 - 71.5 = 28.
    await ok(path('update'), { ysyfyjId, ywjyRq: '2026-02-28', dmMoneyRateId: 0, ysyfyjJe: 100 })
    expect(await advance(ysyfyjId)).toMatchObject({ ysyfyjJe: 100, ysyfyjYe: 28, notdbMoneyJldw: '元' })

    // The next code is one above the highest on the same side: 12 gives 13 for -1, and the side
    // without advances starts at 1.
    expect(await ok(path('get-max-code'), { incPay: -1 })).toBe('13')
    expect(await ok(path('get-max-code'), { incPay: 1 })).toBe('1')
    expect(await refused(path('update'), { ...filled, ysyfyjTypeId: 99 })).toBe('400 所选的类别不存在，请重新选择')
  })

  it('of entries keeps their amount and currency, less what is deducted', async () => {
    const { ok, inDollars, advanceBy, advance } = company
    const ysyfyjId = await advanceBy()
    // The date is taken over, but the 7 dollars are not: amount and currency of an advance made of
    // entries come from those entries.
    await ok(path('update'), { ysyfyjId, ywjyRq: '2026-03-11', ysyfyjJe: '7', ...inDollars })
    expect(await advance(ysyfyjId)).toMatchObject({ ywjyRq: '2026-03-11', ysyfyjJe: 100, ysyfyjYe: 100, notdbMoneyJldw: '元' })
    // Empty deductions count as 0, so 100 - 0.75 leaves 99.25.
    await ok(path('update-sub-end'), { ysyfyjId, mdlt: '0.75', ksxf: '', qtfy: '', qtsm: '抹零' })
    expect(await ok(path('refresh-ye'), { ysyfyjId })).toMatchObject({
      ysyfyjJe: 100,
      ysyfyjYe: 99.25,
      subendQtsm: '抹零',
      subendJeKsxf: 0,
    })
  })
})

it('finds advances by what is asked of them', async () => {
  const { ok, cash, dollars, advanceBy, advances } = company
  const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '文具厂' })
  // The three advances differ in date, amount, account, partner and text, so that each filter
  // below can pick out its own.
  const small = await advanceBy({ balanceRq: '2026-01-05', balanceJe: '900', dmPartnerId })
  const large = await advanceBy({ balanceRq: '2026-02-05', balanceJe: '1000.01', accountId: dollars, balanceZy: 'Deposit 50%' })
  const { ysyfyjId: empty } = await ok(path('create-init'), opening)
  await ok(path('update'), { ysyfyjId: empty, ywjyRq: '2026-03-01', ysyfyjPics: pics })
  // Expected ids stand in the order of the list, newest first. A type of -1 finds those with a
  // balance and -2 those without; 1000 finds 1000.01 but not 900. With ywjyRqOrCreateRq the dates
  // are compared with the day of creation, so today finds all three. A percent sign is searched
  // for literally and finds only the text that contains one.
  const cases: [filter: object, found: number[]][] = [
    [{}, [empty, large, small]],
    [{ beginYwjyRq: '2026-02-01', endYwjyRq: '' }, [empty, large]],
    [{ beginRq: '2026-01-01', endRq: '2026-02-05' }, [large, small]],
    [{ endBalanceRq: '2026-01-31', queryYsyfyjYeType: 1 }, [small]],
    [{ beginYwjyRq: today(), ywjyRqOrCreateRq: '1' }, [empty, large, small]],
    [{ queryYsyfyjYeType: 0 }, [empty, large, small]],
    [{ queryYsyfyjYeType: '-1' }, [large, small]],
    [{ queryYsyfyjYeType: '-2' }, [empty]],
    [{ queryYsyfyjYeType: '1000' }, [large]],
    [{ balanceIncPay: -1 }, [empty]],
    [{ balanceIncPay: '', dmPartnerId: 0, employeeId: '' }, [empty, large, small]],
    [{ dmPartnerId }, [small]],
    [{ accountId: cash }, [small]],
    [{ ysyfyjZy: 'deposit 50%' }, [large]],
    [{ ysyfyjZy: '收据' }, [empty]],
    [{ ysyfyjZy: '%' }, [large]],
  ]
  // The filter is compared along with the result, so that a failure shows which case it was.
  for (const [filter, found] of cases) expect([filter, (await advances(filter)).map(({ ysyfyjId }) => ysyfyjId)]).toEqual([filter, found])
})

it('lets members see and change advances by their rights and their group', async () => {
  const { admin, refused, advanceBy, advances } = company
  const ysyfyjId = await advanceBy()
  // The clerk may change advances but not read entries into them; the visitor has no rights at
  // all.
  const clerk = await server.newMember(admin.companyId, ['6013'])
  const visitor = await server.newMember(admin.companyId)
  const change = { ysyfyjId, ywjyRq: '2026-03-11' }
  expect(await visitor.refused(path('update'), change)).toBe('403 您没有这项操作的权限')
  expect(await visitor.refused(path('query'))).toBe('403 您没有这项操作的权限')
  expect(await clerk.refused(path('ysyfyj-balance-count'))).toBe('403 您没有这项操作的权限')
  expect(await clerk.refused(path('update'), change)).toBe('200 ')
  // From here on the clerk still sees the advance of another member but can't change it.
  await admin.configure('ccc_ysyfyj_jsons', { edit_self: 1 })
  expect(await clerk.refused(path('update'), change)).toBe('403 只能修改自己或同组成员添加的记录')
  expect(await advances({}, clerk)).toHaveLength(1)
  // Now the clerk doesn't see it either, and the list is empty.
  await admin.configure('ccc_ysyfyj_jsons', { query_self: 1 })
  expect(await advances({}, clerk)).toEqual([])
  // Asking for the id directly must not get round the list: all four endpoints give the same
  // answer, which doesn't tell whether the advance exists.
  for (const name of ['get-by-id', 'refresh-ye', 'ysyfyj-balance-list', 'update'])
    expect([name, await clerk.refused(path(name), change)]).toEqual([name, '400 该预收预付记录不存在，或者您不能查看'])
  // Neither setting holds back the member who made the advance.
  expect(await refused(path('update'), change)).toBe('200 ')
})
