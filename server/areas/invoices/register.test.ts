/*
 * Tests the register of invoices: what is kept of a saved form, which invoices can be deducted or
 * have their duty paid, which fields are refused, and how the list is filtered. Each test makes a
 * company of its own through `invoiceCompany`, so the lists hold only what that test added.
 * Invoices are variations of `bought`, and a change of the tax state goes through `declare`, which
 * sends the whole row back.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { InvoiceRecord } from '@/api/invoices'
import type { PagedResult } from '@/api/kit'
import { startTestServer, type TestServer } from '../../testing'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/**
 * A valid incoming invoice of type 1, which can be deducted. Its amounts fit together, 100.00 +
 * 13.00 = 113.00, and a test replaces only the fields it is about.
 */
const bought = {
  isOutput: 0,
  invoiceType: 1,
  invoiceDate: '2026-03-15',
  invoiceRate: 0.13,
  invoiceAmounts: '100.00',
  invoiceRateAmounts: '13.00',
  invoiceTotal: '113.00',
  isDeducted: 0,
  isDutyPaid: '',
}

/** A company and short ways to its invoices. */
async function invoiceCompany() {
  const member = await server.newCompany()
  const { ok } = member
  const read = (invoiceId: number) => ok<InvoiceRecord>('/api/invoice/get-by-id', { invoiceId })
  return {
    ...member,
    read,
    add: async (fields: object = {}) => (await ok('/api/invoice/create', { ...bought, ...fields })).invoiceId,
    /** As the register does it: the whole row, with what is to change. */
    async declare(invoiceId: number, changes: object) {
      // The row is read anew and so brings its valid `idCheckCode`, unless `changes` replaces
      // that. The answer is status and message, `200 ` on success.
      const { status, msg } = await member.post('/api/invoice/update', { ...(await read(invoiceId)), ...changes })
      return `${status} ${msg}`
    },
    listed: async (filter: object = {}) =>
      (await ok<PagedResult<InvoiceRecord>>('/api/invoice/query', filter)).data.map(({ invoiceId }) => invoiceId),
  }
}

it('keeps what the form sends, and its tax state until the invoice can no longer have it', async () => {
  const { ok, companyId, read, add, declare } = await invoiceCompany()
  const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '宏远印刷' })
  const invoicePics = JSON.stringify({ pics: [{ code: 'a1', name: 'a1b2.pdf', remark: '' }] })
  // The negative total is kept as it is sent. Names that are not sent are saved as empty texts.
  const invoiceId = await add({ dmPartnerId, sellerName: '宏远印刷（江南）', invoicePics, picsJson: invoicePics, invoiceTotal: '-113' })
  expect(await read(invoiceId)).toMatchObject({
    isOutput: false,
    dmPartnerId,
    invoiceRate: 0.13,
    invoiceAmounts: 100,
    invoiceTotal: -113,
    invoicePics,
    sellerName: '宏远印刷（江南）',
    buyerName: '',
    isDeducted: false,
    isDutyPaid: false,
    deductDate: '',
  })

  // A change of the tax state changes nothing else: the total of 5 sent along is dropped and -113
  // stays. The day is kept as the first of its month, so 2026-04-15 becomes 2026-04-01.
  expect(await declare(invoiceId, { isDeducted: true, deductDate: '2026-04-15', invoiceTotal: 5 })).toBe('200 ')
  const deducted = { isDeducted: true, deductDate: '2026-04-01' }
  expect(await read(invoiceId)).toMatchObject({ ...deducted, invoiceTotal: -113 })
  // An empty `isDeducted` leaves the deduction alone. Empty files and an empty partner do clear
  // what was there, the partner to 0, while `sellerName`, which isn't sent at all, stays.
  await ok('/api/invoice/update', { ...bought, invoiceId, invoiceTotal: '226', invoicePics: '', dmPartnerId: '', isDeducted: '' })
  expect(await read(invoiceId)).toMatchObject({
    ...deducted,
    invoiceTotal: 226,
    invoicePics: '',
    dmPartnerId: 0,
    sellerName: '宏远印刷（江南）',
  })
  const other = await server.newMember(companyId)
  // The time sent is from before the latest change, which somebody else made, so neither an update
  // nor a removal may go over it.
  const stale = { ...bought, invoiceId, lastupdateTime: '2026-01-01 08:00:00' }
  for (const action of ['update', 'remove'])
    expect(await other.refused(`/api/invoice/${action}`, stale)).toBe('409 该记录已有新的修改，请刷新后再试')
  // Type 2 can't be deducted, so this change of type takes away both the deduction and its month.
  await ok('/api/invoice/update', { ...bought, invoiceId, invoiceType: 2 })
  expect(await read(invoiceId)).toMatchObject({ isDeducted: false, deductDate: '' })
})

it('deducts only special invoices that came in, and pays the duty only of those that went out', async () => {
  const { add, declare, read } = await invoiceCompany()
  // `special` came in with type 1, `ordinary` came in with type 2, and `sold` went out. So only
  // the first can be deducted and only the last can have its duty paid.
  const [special, ordinary, sold] = [await add(), await add({ invoiceType: 2 }), await add({ isOutput: 1, invoiceType: 10 })]
  const deducted = { isDeducted: true, deductDate: '2026-03-01' }
  const onlySpecial = '400 只有进项的增值税专用发票可以抵扣'
  expect(await declare(ordinary, deducted)).toBe(onlySpecial)
  expect(await declare(sold, deducted)).toBe(onlySpecial)
  expect(await declare(special, { isDutyPaid: true })).toBe('400 只有销项发票可以缴纳')
  // Without a `deductDate` there is no month to deduct in, so the invoice is refused even though
  // its type and direction fit.
  expect(await declare(special, { isDeducted: true })).toBe('400 请选择抵扣月')
  expect(await declare(sold, { isDutyPaid: true })).toBe('200 ')
  expect(await read(sold)).toMatchObject({ isDutyPaid: true })
  // Taking the payment back with a valid row is not what fails here: the replaced check code is.
  expect(await declare(sold, { isDutyPaid: false, idCheckCode: 'guessed' })).toMatch(/^400 校验码/)
})

// Each case spoils one field of the valid `bought`, so the message has to be about that field. The
// amount 1.005, for one, has three decimals where two are allowed.
it.each([
  [{ invoiceDate: '' }, '发票日期不正确'],
  [{ invoiceType: 3 }, '发票类型不正确'],
  [{ invoiceTotal: '' }, '含税总金额不能为空'],
  [{ invoiceAmounts: '1.005' }, '发票金额最多2位小数'],
  [{ invoiceRate: '-0.13' }, '发票税率不正确'],
  [{ qrCode: '<b>' }, '二维码内容有不合规的字符'],
  [{ sellerName: '甲 "乙"' }, '卖方名称有不合规的字符'],
])('refuses an invoice with %j', async (fields, why) => {
  const { refused } = await invoiceCompany()
  expect(await refused('/api/invoice/create', { ...bought, ...fields })).toBe(`400 ${why}`)
})

it('lists the newest first, by each condition', async () => {
  const { ok, add, listed } = await invoiceCompany()
  const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '宏远印刷' })
  const old = await add({ invoiceDate: '2026-01-05', invoiceNumber: '25010001', dmPartnerId, invoiceTotal: '1000', remark: '样册' })
  const sold = await add({ isOutput: 1, invoiceType: 2, invoiceNumber: 'NO25330001', buyerName: '青禾幼儿园' })
  const red = await add({ invoiceTotal: '-20.5' })
  // `red` and `sold` have the same date, 2026-03-15, and the one added later stands first. `old`
  // is from January and comes last.
  const all = [red, sold, old]
  expect(await listed()).toEqual(all)
  // Conditions that are sent empty filter nothing, not even a total or a direction.
  expect(await listed({ isOutput: '', invoiceType: '', invoiceTotal: '', dmPartnerId: '', remark: '' })).toEqual(all)
  // The total is a lower bound that doesn't include itself: 0 leaves out only the -20.5, and 1000
  // doesn't find the invoice of 1000. Part of a text is enough, the number is matched without
  // regard to case, and `balanceZy` finds the remark. A full number is found outside the dates
  // too: the invoice of 2026-03-15 appears although the dates begin on 2026-04-01.
  const conditions: [object, number[]][] = [
    [{ isOutput: 1 }, [sold]],
    [{ isOutput: 0 }, [red, old]],
    [{ invoiceType: 2 }, [sold]],
    [{ invoiceTotal: 0 }, [sold, old]],
    [{ invoiceTotal: 1000 }, []],
    [{ dmPartnerId }, [old]],
    [{ invoiceDateEnd: '2026-02-28' }, [old]],
    [{ invoiceDateBegin: '2026-03-15', invoiceDateEnd: '2026-03-15' }, [red, sold]],
    [{ balanceZy: '样' }, [old]],
    [{ invoiceNumber: 'no2533', buyerName: '幼儿' }, [sold]],
    [{ invoiceNumber: 'NO25330001', invoiceDateBegin: '2026-04-01' }, [sold]],
    [{ toDeduct: 1 }, [red, old]],
    [{ startLimit: 1, countLimit: 1 }, [sold]],
  ]
  // The filter stands on both sides so that a failure shows which condition it belongs to.
  for (const [filter, found] of conditions) expect([filter, await listed(filter)]).toEqual([filter, found])
  // Counts and sums what lies before the first day of the list, which here is `old` alone with its
  // 1000.
  expect(await ok('/api/invoice/query-older', { invoiceDateBegin: '2026-03-01' })).toEqual([{ count: 1, ye: 1000 }])
  // The list has it already.
  expect(await ok('/api/invoice/query-older', { invoiceDateBegin: '2026-03-01', invoiceNumber: '25010001' })).toEqual([])
})
