/*
 * Runs the reconciliation endpoints against one test server and checks what they answer and what
 * they leave behind. Each test gets a new company with one account, held in admin and accountId,
 * which the helpers read at the moment they are called. A test books entries, reconciles them up
 * to a day, and reads back the history and which check covers which entry. Undoing, locked
 * entries, requests that race each other, refused saves and access are tried this way.
 */
import { sql } from 'drizzle-orm'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { NeedCheckBankList } from '@/api/dashboard'
import type { JournalRecord } from '@/api/journal'
import type { AccountCheckBank, CheckBankAccount, CheckBankEntries } from '@/api/reconciliation'
import { fixedSubjects } from '../books/masterData/subjects'
import { startTestServer, type TestMember, type TestServer } from '../testing'

let server: TestServer
let admin: TestMember
let accountId: number
beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  admin = await server.newCompany()
  // Comes after the new admin, because newAccount works through admin; the other way round the
  // account would belong to the company of the test before.
  accountId = await newAccount()
})
afterAll(() => server.stop())

type Fields = Record<string, unknown>

const newAccount = async () =>
  (await admin.ok('/api/account/create', { accountType: 'BANK', accountName: '基本户', dmMoneyRateId: 1 })).accountId

/**
 * The sign of je picks direction and subject: -0.2 is sent as balanceJe 0.2 with balanceIncPay -1
 * and the purchase subject. What is in fields comes last and so wins over these defaults.
 */
const book = async (balanceRq: string, je: number, fields = {}) =>
  (
    await admin.ok('/api/accountBalance/create', {
      accountId,
      balanceRq,
      balanceJe: Math.abs(je),
      balanceIncPay: Math.sign(je),
      dmBalanceKmId: je > 0 ? fixedSubjects.sales : fixedSubjects.purchase,
      ...fields,
    })
  ).balanceId

const saving = (day: string, fields = {}) => ({ accountId, checkBankBalanceRq: day, checkBankYe: '100', ...fields })
const save = (day: string, fields = {}) => admin.ok('/api/account-check-bank/save', saving(day, fields))
const cancel = (fields = {}) => admin.ok('/api/account-check-bank/cancel-last', { accountId, ...fields })

/**
 * The newest check comes first, which is why the tests below take the latest one from index 0.
 */
const history = async () => (await admin.ok<{ data: AccountCheckBank[] }>('/api/account-check-bank/list-by-account', { accountId })).data
const info = async () =>
  (await admin.ok<{ account: CheckBankAccount }>('/api/account-check-bank/get-account-check-bank-info', { accountId })).account
const entries = (beginBalanceRq = '') =>
  admin.ok<CheckBankEntries>('/api/accountBalance/query-from-check-bank', { accountId, beginBalanceRq })
/**
 * One id for each entry, in order of day; 0 stands for an entry that is still open.
 */
const covered = async () => (await entries()).data.map(({ checkBankId }) => checkBankId)

it('covers what is open up to a day, and gives it free again', async () => {
  await book('2026-03-01', 100.1)
  await book('2026-03-05', -0.2)
  await book('2026-03-09', 50)
  expect(await info()).toMatchObject({ lastCheckBankId: 0, lastCheckBankBalanceRq: '', accountYe: 149.9, moneyJldw: '元' })

  await save('2026-03-06', {
    checkBankYe: '-99.9',
    checkBankRemark: '三月上旬',
    checkBankPics: '{"pics":[{"code":"a","name":"a.png","remark":"单"}]}',
  })
  // Dated inside the stretch that is already reconciled, but booked afterwards, so the first check
  // must not take it in. It stays open until the second save.
  const late = await book('2026-03-02', 7)
  await save('2026-03-09')
  const [second, first] = await history()
  // By day the entries are 100.1, the late 7, -0.2 and 50. The first check holds the two that
  // existed when it was saved, the second takes the late one and the 50.
  expect(await covered()).toEqual([first, second, first, second].map(({ checkBankId }) => checkBankId))
  expect(first).toMatchObject({
    checkBankBalanceRq: '2026-03-06',
    checkBankYe: '-99.90',
    checkBankRemark: '三月上旬',
    checkBankPics: '{"pics":[{"code":"a","name":"a.png","remark":"单"}]}',
    balanceRq: '2026-03-05',
    lastupdateUserid: admin.userId,
  })

  await cancel()
  // Undoing the second check frees just its own two entries; those of the first stay covered.
  expect(await covered()).toEqual([first.checkBankId, 0, first.checkBankId, 0])
  expect(await info()).toMatchObject({
    lastCheckBankId: first.checkBankId,
    lastCheckBankBalanceRq: '2026-03-06',
    lastCheckBankTime: first.checkBankTime,
  })
  // From 5 March on there are two entries. The open one of 2 March lies before that day and is
  // told apart as late, yet it counts in the running balance: 100.1 + 7 - 0.2 = 106.9, then 156.9
  // with the 50.
  const since = await entries('2026-03-05')
  expect([since.late.map(({ balanceId }) => balanceId), since.data.map(({ balanceYe }) => balanceYe)]).toEqual([[late], [106.9, 156.9]])

  await cancel()
  expect(await history()).toEqual([])
  expect(await covered()).toEqual([0, 0, 0, 0])
})

it('lists the newest of very many entries, with what was on the account then', async () => {
  await book('2026-03-01', 1000)
  // Two months with two cents a day, and more than anybody reads on the last one.
  await server.db.execute(sql`
    insert into account_balance (company_id, account_id, balance_inc_pay, balance_je, balance_rq, report_year_month, create_user_id, lastupdate_user_id)
    select company_id, account_id, 1, 0.02, day, to_char(day, 'YYYY-MM'), 1, 1
    from account, lateral (
      select '2026-03-02'::date + i as day from generate_series(0, 59) i union all select '2026-04-30' from generate_series(1, 2999)
    ) as days where account_id = ${accountId}`)
  // The rows above went straight into the table, so the monthly totals are brought in line by
  // hand. The conflict clause is for a month that has a row already, such as March with its 1000.
  await server.db.execute(sql`
    insert into account_month (account_id, month, incomes, expenses, entries)
    select account_id, date_trunc('month', balance_rq::timestamp)::date, sum(balance_je), 0, count(*)
    from account_balance where account_id = ${accountId} group by 1, 2
    on conflict (account_id, month) do update set incomes = excluded.incomes, entries = excluded.entries`)
  const { data, late, hasMore } = await entries()
  // On 30 April there are 3000 entries, one from the daily series and 2999 besides. The list stops
  // at these, and hasMore tells of the older ones.
  expect([data.length, late, hasMore]).toEqual([3000, [], true])
  // Before 30 April 59 days brought 1.18, so the first entry shown leaves 1001.20 on the account;
  // after all 3059 small entries it is 1000 + 61.18.
  expect([data[0], data.at(-1)].map((entry) => [entry!.balanceRq, entry!.balanceYe])).toEqual([
    ['2026-04-30', 1001.2],
    ['2026-04-30', 1061.18],
  ])
  const bookYe = (checkBankBalanceRq: string) => admin.ok('/api/account-check-bank/get-book-ye', { accountId, checkBankBalanceRq })
  // Up to 2 April there are 32 days of two cents, which makes 1000.64. A day before the first
  // entry gives 0.
  expect([await bookYe('2026-02-28'), await bookYe('2026-04-02')]).toEqual([{ bookYe: 0 }, { bookYe: 1000.64 }])

  await save('2026-04-30')
  await book('2026-03-02', 5)
  const since = await entries('2026-05-01')
  // The late 5 comes after the two cents of the same day: 1000 + 0.02 + 5 = 1005.02. Nothing is
  // dated from 1 May on, so data is empty.
  expect([since.data, since.late.map(({ balanceYe }) => balanceYe), since.hasMore]).toEqual([[], [1005.02], false])
})

it('tells which accounts wait', async () => {
  const waiting = () => admin.ok<NeedCheckBankList>('/api/account-check-bank/list-need-check-bank')
  await book('2026-03-01', 100)
  expect(await waiting()).toMatchObject({
    needCheckBankList: [{ accountId, lastCheckBankBalanceRq: '' }],
    isAllAccountNeverCheckBank: true,
  })
  await save('2026-03-01')
  expect(await waiting()).toEqual({ needCheckBankList: [], isAllAccountNeverCheckBank: false })
  // One open entry after the last check is enough to make the account wait again, now with the day
  // of that check.
  await book('2026-03-02', 100)
  expect(await waiting()).toMatchObject({ needCheckBankList: [{ accountId, lastCheckBankBalanceRq: '2026-03-01' }] })
})

it('keeps date, amount, direction, account and currency of a reconciled entry, whoever asks', async () => {
  const balanceId = await book('2026-03-01', 100)
  await save('2026-03-01')
  const other = await newAccount()
  // The entry as it is stored. Each change below departs from it in one respect, so a refusal can
  // be put down to that one.
  const same = { balanceId, accountId, balanceRq: '2026-03-01', balanceJe: '100.00', balanceIncPay: 1, dmBalanceKmId: fixedSubjects.sales }
  const clerk = await server.newMember(admin.companyId, ['3011', '9901'])
  const changes: [path: string, fields: Fields][] = [
    ['update', { ...same, balanceRq: '2026-03-02' }],
    ['update', { ...same, balanceJe: '100.01' }],
    ['update', { ...same, balanceIncPay: -1, dmBalanceKmId: fixedSubjects.purchase }],
    ['update-only-account', { balanceId, newAccountId: other }],
    ['remove', { balanceId }],
  ]
  for (const member of [admin, clerk]) {
    for (const [path, fields] of changes) {
      const { status, msg } = await member.post(`/api/accountBalance/${path}`, fields)
      // Path and fields stand on both sides only so that a failure shows which of the changes went
      // wrong.
      expect([path, fields, status, msg]).toEqual([path, fields, 400, expect.stringContaining('该记录已对账')])
    }
  }
  // The locked fields may be sent along as long as they say the same; 100.00 counts as the stored
  // 100. Only the text is new here, and it goes through.
  await admin.ok('/api/accountBalance/update', { ...same, balanceZy: '补摘要' })
  const { accountBalance } = await admin.ok<JournalRecord>('/api/accountBalance/get-by-id', { balanceId })
  expect(accountBalance).toMatchObject({ balanceZy: '补摘要', balanceRq: '2026-03-01', balanceJe: 100, accountId })

  const { dmMoneyRateId } = await admin.ok('/api/money-rate/create', { moneyJldw: '美元', lastMoneyRate: 7 })
  const revalue = async () => (await admin.post('/api/account/update', { accountId, dmMoneyRateId })).msg
  // Sending the currency that the account has already is no change of currency, so the new name is
  // accepted although entries are reconciled.
  await admin.ok('/api/account/update', { accountId, dmMoneyRateId: 1, accountName: '一般户' })
  expect(await revalue()).toBe('该账户已有对过账的记录，不能更换货币单位')

  await cancel()
  // With the check gone the entry is open again, so both the currency and the entry itself can be
  // changed.
  expect(await revalue()).toBe('')
  await admin.ok('/api/accountBalance/remove', { balanceId })
})

it('gives one result when two people work on an account at once', async () => {
  await book('2026-03-01', 100)
  const colleague = await server.newMember(admin.companyId, ['3013'])
  const atOnce = async (path: string, fields: Fields) => {
    const answers = await Promise.all([admin, colleague].map((member) => member.post(`/api/account-check-bank/${path}`, fields)))
    // Sorted, because either of the two may come first; the success stands before the refusal
    // whoever wins.
    return answers.map(({ status, msg }) => [status, msg]).sort()
  }
  const changed = expect.stringContaining('该账户的对账记录刚刚有变动')

  // Both say that they saw no check yet, by 0. The one that comes second finds the check of the
  // first and is refused, so there is one check and not two.
  expect(await atOnce('save', saving('2026-03-01', { lastCheckBankId: 0 }))).toEqual([
    [200, ''],
    [400, changed],
  ])
  const [{ checkBankId }] = await history()
  await save('2026-03-02', { lastCheckBankId: checkBankId })
  const [latest] = await history()
  // Both name the check they want undone. Without the id the second request would take whatever is
  // latest by then, and undo the older check as well.
  expect(await atOnce('cancel-last', { accountId, checkBankId: latest.checkBankId })).toEqual([
    [200, ''],
    [400, changed],
  ])
  expect((await history()).map((check) => check.checkBankId)).toEqual([checkBankId])
  expect(await covered()).toEqual([checkBankId])
})

it('either reconciles an entry or lets it be changed', async () => {
  const balanceId = await book('2026-03-01', 100)
  const change = { balanceId, accountId, balanceRq: '2026-04-01', balanceJe: '100', balanceIncPay: 1, dmBalanceKmId: fixedSubjects.sales }
  const answers = await Promise.all([
    admin.post('/api/accountBalance/update', change),
    admin.post('/api/account-check-bank/save', saving('2026-03-01', { bookYe: '100' })),
  ])
  // If the update wins, the entry has left for April, the books show 0 on 1 March instead of 100,
  // and the save is refused. If the save wins, the entry is reconciled and the update is refused.
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 400])
  const [{ balanceRq, checkBankId }] = (await entries()).data
  expect(Boolean(checkBankId)).toBe(balanceRq === '2026-03-01')
})

it('saves nothing when the books are no longer what the user saw', async () => {
  await book('2026-02-27', 1000)
  const balanceId = await book('2026-03-01', 0.1)
  await book('2026-03-02', 0.2)
  // The books up to 1 March go from 1000.1 to 1000.3, while the user still has the old figure
  // before him.
  await admin.ok('/api/accountBalance/update', {
    balanceId,
    accountId,
    balanceRq: '2026-03-01',
    balanceJe: '0.3',
    balanceIncPay: 1,
    dmBalanceKmId: fixedSubjects.sales,
  })
  expect(await admin.post('/api/account-check-bank/save', saving('2026-03-01', { bookYe: '1000.1' }))).toMatchObject({
    status: 400,
    msg: '该账户的账面余额刚刚有变动，请核对后再提交',
  })
  // A refused save leaves neither a check nor a covered entry behind.
  expect([await history(), await covered()]).toEqual([[], [0, 0, 0]])
  await save('2026-03-01', { bookYe: '1000.3' })
  expect((await covered()).map(Boolean)).toEqual([true, true, false])
})

it('reconciles an account without entries, and undoes nothing where there is nothing', async () => {
  expect(await admin.post('/api/account-check-bank/cancel-last', { accountId })).toMatchObject({
    status: 400,
    msg: '该账户没有可以撤销的对账记录',
  })
  await save('2026-03-01', { checkBankYe: '0', bookYe: '0', lastCheckBankId: 0 })
  // No entry is covered, so there is no last covered day and balanceRq is empty.
  expect(await history()).toMatchObject([{ checkBankYe: '0.00', balanceRq: '' }])
})

it('changes remark and pictures of a past reconciliation, nothing else', async () => {
  await save('2026-03-01', { checkBankRemark: '旧' })
  await save('2026-03-02')
  const [, before] = await history()
  const { checkBankId } = before
  await admin.ok('/api/account-check-bank/update', {
    accountId,
    checkBankId,
    checkBankRemark: '新',
    checkBankPics: '',
    checkBankYe: '7',
    checkBankBalanceRq: '2020-01-01',
  })
  // Balance and day were sent too, but have no effect. Index 1 is the older of the two checks, so
  // one that isn't the latest can still get new notes.
  expect((await history())[1]).toEqual({ ...before, checkBankRemark: '新', lastupdateTime: expect.any(String) })
  await cancel()
  await cancel()
  expect(await admin.post('/api/account-check-bank/update', { accountId, checkBankId })).toMatchObject({
    status: 400,
    msg: '该对账记录已被撤销，请刷新后再试',
  })
})

it('is open to those who may reconcile, on accounts of their company that they manage', async () => {
  await book('2026-03-01', 100)
  const calls: [path: string, fields: Fields][] = [
    ['/api/account-check-bank/save', saving('2026-03-01')],
    ['/api/account-check-bank/cancel-last', { accountId }],
    ['/api/account-check-bank/update', { accountId, checkBankId: 1 }],
  ]
  const stranger = await server.newCompany()
  const clerk = await server.newMember(admin.companyId, ['3011'])
  const cashier = await server.newMember(admin.companyId, ['3013'])
  // From here on the right to reconcile isn't enough; the member must also manage the account. The
  // cashier has the right but not the account.
  await admin.configure('companyConfig_code_accountBalance_jsons', { right_by_account: '1' })
  for (const [path, fields] of calls) {
    const answers = await Promise.all([stranger, clerk, cashier].map((member) => member.post(path, fields)))
    // The stranger may reconcile in his own company, but there the account doesn't exist: 400. The
    // clerk lacks the right and the cashier the account: 403 for both.
    expect([path, answers.map(({ status }) => status)]).toEqual([path, [400, 403, 403]])
  }
  expect((await stranger.post('/api/accountBalance/query-from-check-bank', { accountId })).data.data).toEqual([])
  expect(await history()).toEqual([])
})
