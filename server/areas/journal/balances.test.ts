/*
 * Checks through the HTTP interface that account balances and month sums agree with the entries
 * after bookings, changes, moves, transfers and removals. One server runs for the whole file, and
 * each test gets its own company from beforeEach, so amounts and codes start afresh. The tests
 * first go through single steps with known sums, then let many callers work at once and compare
 * what is stored with a recount. The last two cover saves sent twice and the numbering of entries.
 */
import { sql } from 'drizzle-orm'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { formEncode } from '@/api/formEncode'
import { rows } from '../../db/db'
import { startTestServer, type TestServer } from '../../testing'
import { journalCompany, type JournalCompany } from '../../testing/journalCompany'
import { random } from '../../testing/random'

let server: TestServer
/**
 * Set anew before each test, so take its members inside a test; at file level it is still
 * undefined.
 */
let company: JournalCompany
beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await journalCompany(server)
})
afterAll(() => server.stop())

/** Months whose sums are not those of their entries. */
const wrongMonths = () =>
  rows(
    server.db,
    sql`select * from account_month full join (
          select account_id, date_trunc('month', balance_rq::timestamp)::date as month, count(*) as counted,
            sum(case when balance_inc_pay = 1 then balance_je else 0 end) as came, sum(case when balance_inc_pay = -1 then balance_je else 0 end) as went
          from account_balance group by 1, 2
        ) as recount using (account_id, month)
        where (entries, incomes, expenses) is distinct from (coalesce(counted, 0), coalesce(came, 0), coalesce(went, 0))`,
  )

describe('balances', () => {
  it('follow entries of last year, changes, moves and removals', async () => {
    const { book, ok, cash, bank, earned, spent, checkBalances } = company
    await book({ ...earned, balanceJe: '1000.10', balanceRq: '2026-03-01' })
    const second = await book({ balanceJe: '0.30', balanceRq: '2026-03-31' })
    const late = await book({ balanceJe: '250.05', balanceRq: '2025-02-28' })
    // 1000.10 − 0.30 − 250.05 = 749.75.
    expect(await checkBalances()).toMatchObject({ [cash]: 749.75, [bank]: 0 })
    // The running balance goes by date, not by the order of booking. Nothing precedes this entry
    // in February 2025, so the 1000.10 of 2026 doesn't count in it.
    expect((await company.entry(late)).accountBalance.balanceYe).toBe(-250.05)

    // Changes amount and date at once, taking the entry from the end of the list to its start:
    // 1000.10 − 1.23 − 250.05 = 748.82.
    await ok('/api/accountBalance/update', { ...spent, balanceId: second, balanceJe: '1.23', balanceRq: '2024-12-31' })
    expect(await checkBalances()).toMatchObject({ [cash]: 748.82 })
    // Both accounts have to be adjusted: the first gets its 250.05 back and the second goes down
    // by it.
    await ok('/api/accountBalance/update-only-account', { balanceId: late, newAccountId: bank })
    expect(await checkBalances()).toMatchObject({ [cash]: 998.87, [bank]: -250.05 })
    await ok('/api/accountBalance/remove', { balanceId: late })
    // With the second entry moved to 2024, the one of 2026-03-01 is the latest. An account without
    // entries answers with an empty text for its last date.
    const [{ lastBalanceRq }, unused] = await ok<{ lastBalanceRq: string }[]>('/api/account/list-account-ye')
    expect(await checkBalances()).toMatchObject({ [cash]: 998.87, [bank]: 0 })
    expect([lastBalanceRq, unused.lastBalanceRq]).toEqual(['2026-03-01', ''])
  })

  it('stay above 0 where the company wants it, but for corrections', async () => {
    const { ok, admin, book, spent, earned, refused, cash, bank } = company
    const balanceId = await book({ ...earned, balanceJe: '100' })
    // At '0' the setting refuses spending beyond the balance. Of 100, 80 are spent, so 50 and a
    // transfer of 21 fail, while a transfer of 20 passes and leaves exactly 0.
    await admin.configure('companyConfig_code_accountBalance_jsons', { input_ye_default_negative: '0' })
    const tooMuch = '400 “现金”的余额不足：支出金额大于账户余额'
    const transfer = { fromAccountId: cash, toAccountId: bank, balanceRq: '2026-03-05' }
    await book({ ...spent, balanceJe: '80' })
    expect(await refused('/api/accountBalance/create', { ...spent, balanceJe: '50' })).toBe(tooMuch)
    expect(await refused('/api/accountBalance/create-account-to-account', { ...transfer, balanceJe: '21' })).toBe(tooMuch)
    await ok('/api/accountBalance/create-account-to-account', { ...transfer, balanceJe: '20' })
    // Correcting an earlier entry may still lead below 0: 10 − 80 − 20 = −90.
    await ok('/api/accountBalance/update', { ...earned, balanceId, balanceJe: '10' })
    // Income is accepted although the balance stays negative at −85; spending even 1 more is not.
    await book({ ...earned, balanceJe: '5' })
    expect(await refused('/api/accountBalance/create', { ...spent, balanceJe: '1' })).toBe(tooMuch)
    await admin.configure('companyConfig_code_accountBalance_jsons', { input_ye_default_negative: '1' })
    await book({ ...spent, balanceJe: '1' })
  })

  it('take a transfer at the rates of both accounts', async () => {
    const { ok, refused, cash, dollars, checkBalances, entries } = company
    const transfer = { fromAccountId: cash, toAccountId: dollars, balanceJe: '100.00', balanceRq: '2026-03-05', balanceZy: '换汇' }
    const made = await ok('/api/accountBalance/create-account-to-account', transfer)
    // The amount is in the currency of the paying account. At 7.15 to the dollar, 100 come to
    // 13.986, booked as 13.99.
    expect(await checkBalances()).toMatchObject({ [cash]: -100, [dollars]: 13.99 })
    expect(
      (await entries()).map(({ balanceId, balanceIncPay, balanceKmNameOnlyShow }) => [balanceId, balanceIncPay, balanceKmNameOnlyShow]),
    ).toEqual([
      [made.fromBalanceId, -1, '资金往来支出/账户转出'],
      [made.toBalanceId, 1, '资金往来收入/账户转入'],
    ])
    expect(await refused('/api/accountBalance/create-account-to-account', { ...transfer, toAccountId: cash })).toBe(
      '400 转出账户与转入账户不能相同！',
    )
    // The rounded dollars are converted back, 13.99 × 7.15 = 100.0285, so this type shows 100.03
    // and not 100.
    expect(await ok('/api/dashboard/list-account-type-ye')).toMatchObject({
      items: [{ type: 'BANK' }, { type: 'CASH', typeBalance: -100 }, { type: 'MEIYUAN', typeBalance: 100.03 }],
    })
  })

  it('are right whatever many callers do to the same entries', async () => {
    const { admin, cash, bank, dollars, spent, earned, book, checkBalances } = company
    const accounts = [cash, bank, dollars]
    const balanceIds = await Promise.all(accounts.map((accountId) => book({ accountId })))
    const answers = new Set<string>()
    async function work(seed: number) {
      // Each worker draws from its own seed, so its choices don't depend on the others; how their
      // requests interleave does vary.
      const below = random(seed)
      const one = <T>(list: readonly T[]) => list[below(list.length)]
      for (let step = 0; step < 20; step++) {
        // The pool of ids is shared, so workers pick the same entries, among them some that
        // another has already removed.
        const [balanceId, accountId, newAccountId] = [one(balanceIds), one(accounts), one(accounts)]
        // Amounts run from 0.00 to 999.99, dates over the 15th of January to September in 2024,
        // 2025 and 2026, so that entries fall into many different months.
        const changed = {
          ...one([spent, earned]),
          accountId,
          balanceJe: (below(100_000) / 100).toFixed(2),
          balanceRq: `202${4 + below(3)}-0${1 + below(9)}-15`,
        }
        const [path, fields] = one([
          ['accountBalance/create', changed],
          ['accountBalance/update', { ...changed, balanceId }],
          ['accountBalance/update-only-account', { balanceId, newAccountId }],
          ['accountBalance/update-only-to-multiDetail', { balanceId }],
          ['accountBalance/create-account-to-account', { ...changed, fromAccountId: accountId, toAccountId: newAccountId }],
          ['accountBalance/remove', { balanceId }],
          ['account-check-bank/save', { accountId, checkBankBalanceRq: '2024-03-31', checkBankYe: '0' }],
          ['account-check-bank/cancel-last', { accountId }],
        ])
        // The status is recorded rather than asserted, since a 400 is a proper answer here, for
        // example for an entry that is gone.
        const { status, data } = await admin.post(`/api/${path}`, fields)
        answers.add(`${path} ${status}`)
        if (data?.balanceId) balanceIds.push(data.balanceId)
      }
    }
    await Promise.all([1, 2, 3, 4, 5, 6, 7, 8].map(work))
    await checkBalances()
    // The full join finds entries without a stored month as well as stored months whose entries
    // are gone; a month stored with zeros and no entries counts as right.
    expect(await wrongMonths()).toEqual([])
    // Eight is the number of paths in the list above. Each must have succeeded at least once, or
    // the sums would prove nothing about it; adding a path means raising this number.
    expect([...answers].filter((answer) => answer.endsWith('200'))).toHaveLength(8)
    // Contention must not show up as any other status, such as a 500.
    expect([...answers].filter((answer) => !/ (200|400)$/.test(answer))).toEqual([])
  })

  it('are right after fifty writers at once, some refused and some cut off', async () => {
    const { admin, ok, cash, bank, dollars, spent, earned, book, entries, checkBalances } = company
    const first = await Promise.all(Array.from({ length: 10 }, (_, turn) => book({ ...earned, balanceJe: `${turn + 1}.11` })))
    // The cut-off requests need a real connection; port 0 lets the system pick a free one.
    const address = await server.app.listen({ port: 0, host: '127.0.0.1' })
    const send = (path: string, fields: object, signal?: AbortSignal) =>
      fetch(address + path, {
        method: 'POST',
        headers: { ...admin.headers, 'Content-Type': 'application/x-www-form-urlencoded' },
        body: formEncode({ companyId: admin.companyId, ...fields }),
        signal,
      })
    const answered: number[] = []
    const create = async (fields: object) => {
      const answer = await send('/api/accountBalance/create', { ...spent, ...fields })
      const { data } = (await answer.json()) as { data?: { balanceId: number } }
      if (data) answered.push(data.balanceId)
      return answer.status
    }
    // The same turn gives the same fields and the same key, so sending it again counts as the same
    // save. The .07 makes these amounts recognisable in the list.
    const cutOff = (turn: number) => ({ ...spent, accountId: bank, balanceJe: `${turn}.07`, requestKey: `cut off ${turn}` })

    const statuses = await Promise.all(
      Array.from({ length: 50 }, async (_, turn) => {
        // The account changes with a cycle of 3 and the kind of request with one of 5, so over 50
        // turns each kind meets each account.
        const account = [cash, bank, dollars][turn % 3]
        if (turn % 5 === 0) return create({ accountId: account, balanceJe: '10.01', dmProjectId: 1 })
        if (turn % 5 === 1)
          return (
            await send('/api/accountBalance/create-account-to-account', {
              fromAccountId: account,
              toAccountId: account === cash ? bank : cash,
              balanceJe: '3.33',
              balanceRq: '2026-03-07',
            })
          ).status
        // For these turns, turn % 10 is 2 or 7, so ten moves compete for just two entries.
        if (turn % 5 === 2)
          return (await send('/api/accountBalance/update-only-account', { balanceId: first[turn % 10], newAccountId: account })).status
        // The time allowed is the turn in milliseconds, from 3 to 48, so a request may end before
        // or after the server has stored the entry. Its status is therefore left out of the checks
        // below.
        if (turn % 5 === 3)
          return send('/api/accountBalance/create', cutOff(turn), AbortSignal.timeout(turn)).then(
            ({ status }) => status,
            () => 0,
          )
        return create({ accountId: account, balanceJe: `${turn}.99`, balanceRq: `2026-0${1 + (turn % 4)}-15` })
      }),
    )
    expect(statuses.filter((_, turn) => turn % 5 === 0)).toEqual(Array(10).fill(400))
    expect(statuses.filter((_, turn) => [1, 2, 4].includes(turn % 5))).toEqual(Array(30).fill(200))

    // Whoever got no answer sends the same again, and has one entry.
    const again = await Promise.all([3, 8, 13].map((turn) => ok('/api/accountBalance/create', cutOff(turn))))
    await checkBalances()
    const all = await entries()
    const stored = all.map(({ balanceId }) => balanceId)
    // Not an exact match, because transfers and other cut-off requests leave entries too.
    expect(stored).toEqual(expect.arrayContaining([...first, ...answered, ...again.map(({ balanceId }) => balanceId)]))
    // These come from the ten turns where turn % 5 is 4; the refused creations answer without
    // data.
    expect(answered).toHaveLength(10)
    // One entry each, whether the first attempt was stored or not.
    for (const turn of [3, 8, 13]) expect(all.filter(({ balanceJe }) => balanceJe === turn + 0.07)).toHaveLength(1)
    expect(new Set(all.map(({ balanceCode }) => balanceCode)).size).toBe(all.length)
  })
})

it('makes one entry of a save that is sent twice, and refuses another one under its key', async () => {
  const { ok, refused, spent, entries } = company
  const save = { ...spent, requestKey: 'one' }
  // Sent together, so the second can't count on the first being finished, and still both get the
  // same answer.
  const [one, other] = await Promise.all([ok('/api/accountBalance/create', save), ok('/api/accountBalance/create', save)])
  expect(other).toEqual(one)
  // The same key with another amount is no repetition, so it is refused instead of being answered
  // with the first entry.
  expect(await refused('/api/accountBalance/create', { ...save, balanceJe: '101' })).toBe('400 这条记录已经保存过，请返回列表核对。')
  expect(await entries()).toHaveLength(1)
})

it('numbers entries from the highest whole number on', async () => {
  const { ok, book, entry, spent } = company
  const codeOf = async (balanceId: number) => (await entry(balanceId)).accountBalance.balanceCode
  const first = await book()
  expect(await codeOf(first)).toBe('1')
  await ok('/api/accountBalance/update', { ...spent, balanceId: first, balanceCode: '0099' })
  await book({ balanceCode: 'A-500' })
  // '0099' counts as 99 and 'A-500' not at all, which makes 100 the next.
  expect(await ok('/api/accountBalance/get-max-code')).toBe('100')
  const made = await Promise.all(Array.from({ length: 8 }, () => book()))
  // Eight at once must get eight different codes, in whatever order. Sorting as text is enough
  // because all have three digits.
  expect((await Promise.all(made.map(codeOf))).sort()).toEqual(['100', '101', '102', '103', '104', '105', '106', '107'])

  // Fifteen nines lead to codes of sixteen digits, beyond a 32-bit integer, so the numbering must
  // not pass through one.
  await book({ balanceCode: '999999999999999' })
  expect([await codeOf(await book()), await codeOf(await book())]).toEqual(['1000000000000000', '1000000000000001'])
})
