/*
 * Prints how long the bank check endpoints take on an account with many journal entries. It
 * asserts nothing: the entries are written straight through `bookHistory`, then the requests run
 * one after another, and `cancel` needs the check that `save` has made before it.
 */
import { it } from 'vitest'
import { bookHistory } from '../books/ledger/history'
import { fixedSubjects } from '../books/subjects'
import { startTestServer } from '../testing'
it('perf', async () => {
  const server = await startTestServer()
  const admin = await server.newCompany()
  const { accountId } = (await admin.post('/api/account/create', { accountType: 'BANK', accountName: '基本户', dmMoneyRateId: 1 })).data
  const N = Number(process.env.N)
  // Blocks of 1000, each in its own transaction, so N is rounded up: 2500 books 3000 entries.
  // Sixty entries share a day, which puts number 60 on 2024-01-02.
  for (let b = 0; b < N; b += 1000)
    await server.db.transaction((tx) => bookHistory(tx, admin.companyId, Array.from({ length: 1000 }, (_, i) => ({
      accountId, balanceId: 5000000 + b + i, balanceCode: String(b + i), balanceIncPay: 1 as const, balanceJe: '12.34', balanceZy: '门店当日收款一笔',
      balanceRq: new Date(Date.UTC(2024, 0, 1 + Math.floor((b + i) / 60))).toISOString().slice(0, 10), dmBalanceKmId: fixedSubjects.sales, createUserId: admin.userId, createTime: new Date(), })) as never))
  const t = async (name: string, path: string, fields: Record<string, unknown>) => {
    const s = performance.now(); const r = await admin.post(path, { accountId, ...fields }); console.log(name, Math.round(performance.now() - s), r.status, r.msg, JSON.stringify(r.data ?? '').length)
  }
  await t('query', '/api/accountBalance/query-from-check-bank', { beginBalanceRq: '' })
  await t('query from', '/api/accountBalance/query-from-check-bank', { beginBalanceRq: '2025-03-01' })
  // The balance is 12.34 per entry, so 1000 entries make 12340.
  await t('save', '/api/account-check-bank/save', { checkBankBalanceRq: '2026-12-01', checkBankYe: '1', bookYe: String(Math.round(N * 1234) / 100) })
  await t('list', '/api/account-check-bank/list-by-account', {})
  await t('cancel', '/api/account-check-bank/cancel-last', {})
  await server.stop()
}, 300000)
