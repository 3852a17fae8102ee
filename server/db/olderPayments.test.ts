/*
 * Checks the migration steps that correct payments stored by earlier versions. The tests book
 * claims, loans and transfers through the API, overwrite some columns with the figures that older
 * books held, run the SQL of a step once more, and read the result through the API. Where it
 * matters, the recorded time of the steps is moved to now, which parts older payments from later
 * ones. The tests share a server and a company but make their own claims.
 */
import { eq, sql } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../testing'
import { paymentCompany, type PaymentCompany } from '../testing/paymentCompany'
import { wrongSums } from '../testing/sums'
import { ysyfyjCancel } from './advances'
import { baoxiao } from './claims'
import { balanceLink } from './journal'
import { steps } from './migrate'

let server: TestServer
let company: PaymentCompany

beforeAll(async () => {
  server = await startTestServer()
  company = await paymentCompany(server)
})
afterAll(() => server.stop())

/** All that is there was stored before the books were updated to versions that know what each payment comes to. */
const updateNow = () => server.db.execute(sql`update schema_migration set applied_time = now()`)

/**
 * The test server has already taken the steps, so statements that add columns would fail here and
 * are passed over. Only the SQL runs again, not the code that may follow a step in migrate.ts.
 */
async function mend(step = 'older-payments') {
  const { text } = steps.find(({ name }) => name.endsWith(`_${step}.sql`))!
  for (const statement of text.split('--> statement-breakpoint'))
    if (!statement.includes('ADD COLUMN')) await server.db.execute(sql.raw(statement))
}

/**
 * Writes past the API, so that no sums are worked out anew and the row keeps exactly these
 * figures.
 */
const store = (baoxiaoId: number, stored: Partial<typeof baoxiao.$inferInsert>) =>
  server.db.update(baoxiao).set(stored).where(eq(baoxiao.baoxiaoId, baoxiaoId))

it('leaves a claim paid that borrowed dollars had covered, with what was paid out', async () => {
  const { ok, claimToPay, claim, lend, byLoan, payment, dollars, inDollars, admin } = company
  const [covered, paid, partly, open, since] = await Promise.all([1, 2, 3, 4, 5].map(() => claimToPay()))
  // The direct writes come last, because they replace what the two calls have stored for the
  // loan's share.
  const cover = async (baoxiaoId: number, lent: string, share: string, cnShifuJe = '0') => {
    await ok('/api/baoxiao/cnfk-selected-from-ysyfyj', byLoan(baoxiaoId, await lend(lent, { accountId: dollars })))
    await ok('/api/baoxiao/cnfk-record-save', { baoxiaoId, ...payment({ cnShifuJe, cnYujieJe: share }) })
    await store(baoxiaoId, { linkedYujieJe: share, cnYujieJe: share })
    await server.db.update(ysyfyjCancel).set({ claimJe: share }).where(eq(ysyfyjCancel.ywId, baoxiaoId))
  }
  await cover(covered, '100', '511.86')
  await cover(paid, '50', '332.5', '192.85')
  await cover(partly, '10', '66.5')
  // Puts the first three loans clearly before the change of the rate below. The fourth is covered
  // after that change, the fifth only after the update.
  for (const table of ['baoxiao', 'ysyfyj_cancel'])
    await server.db.execute(sql.raw(`update ${table} set lastupdate_time = now() - interval '10 minutes'`))
  await ok('/api/money-rate/update', { ...inDollars, moneyJldw: '美元', lastMoneyRate: 7.15 })
  await cover(open, '70', '500.5')
  await updateNow()
  await cover(since, '100', '511.86')
  await mend()
  await mend('paid-in-part')
  const shown = async (id: number) => {
    const { cnYujieJe, cnShifuUserid } = await claim(id)
    return [cnYujieJe, cnShifuUserid]
  }
  // The claim is 550.35. At 7.15 that is 76.97 dollars, which at 6.65 were 511.86, so the first is
  // fully covered. Fifty dollars rise from 332.5 to 357.5, and with 192.85 paid out they make
  // 550.35. The third and fourth fall short and stay unpaid; the last came after the update and
  // keeps its figure.
  expect(await Promise.all([covered, paid, partly, open, since].map(shown))).toEqual([
    [550.35, admin.userId],
    [357.5, admin.userId],
    [66.5, null],
    [500.5, null],
    [511.86, null],
  ])
})

it('leaves nothing lent by an income that was taken for borrowed money', async () => {
  const { ok, book, earned, claimToPay, claim, byMoney } = company
  const [linked, unlinked] = [await claimToPay(), await claimToPay()]
  const mistake = byMoney(linked, await book(earned), '预借')
  await ok('/api/baoxiao/cnfk-selected-from-balance', mistake)
  // One claim has the income linked to it with a negative sum, the other only a figure with no
  // link behind it. Both have to end up empty, the first once its link is taken off.
  await store(linked, { linkedYujieJe: '-100' })
  await store(unlinked, { cnYujieJe: '100' })
  await mend()
  await ok('/api/baoxiao/cnfk-remove-from-balance', mistake)
  expect([(await claim(linked)).cnYujieJe, (await claim(unlinked)).cnYujieJe]).toEqual([null, null])
})

it('leaves what was typed beside a loan on the claim', async () => {
  const { ok, lend, byLoan, claimToPay, claim, payment } = company
  const baoxiaoId = await claimToPay()
  const loan = byLoan(baoxiaoId, await lend('50'))
  await ok('/api/baoxiao/cnfk-selected-from-ysyfyj', loan)
  await ok('/api/baoxiao/cnfk-record-save', { baoxiaoId, ...payment({ cnYujieJe: '100' }) })
  // Puts the claim back to a state in which nobody had noted what was typed. Of the 100 on it the
  // loan makes up 50, so the step has to find 50 typed, and that remains when the loan is taken
  // off.
  await store(baoxiaoId, { typedYujieJe: '0', typedYujieTime: null })
  await mend('typed-loans')
  await ok('/api/baoxiao/cnfk-remove-from-ysyfyj', loan)
  expect((await claim(baoxiaoId)).cnYujieJe).toBe(50)
})

it('gives each claim its part of a transfer that pays several', async () => {
  const { ok, refused, book, spent, claimToPay, byMoney, entriesOfClaim } = company
  const shared = async () => {
    const balanceId = await book({ ...spent, balanceJe: '1200' })
    const claims = [await claimToPay(), await claimToPay()]
    for (const id of claims) {
      await ok('/api/baoxiao/cnfk-selected-from-balance', { ...byMoney(id, balanceId), isForce: 1 })
      await store(id, { linkedShifuJe: '1200' })
    }
    // Both links claim the whole transfer of 1200, although each claim comes to only 550.35.
    await server.db.update(balanceLink).set({ je: '1200', taken: '1200' }).where(eq(balanceLink.balanceId, balanceId))
    return { balanceId, claims }
  }
  const older = await shared()
  await updateNow()
  const since = await shared()
  await mend()
  const parts = ({ claims }: typeof older) =>
    Promise.all(claims.map(async (id) => (await entriesOfClaim(id)).balanceList.map(({ linkedJe }) => linkedJe)))
  expect([await parts(older), await parts(since)]).toEqual([
    [[550.35], [550.35]],
    [[1200], [1200]],
  ])
  // After the correction the two claims use 2 × 550.35 = 1100.70 of the transfer. It may therefore
  // become 1210 or 1200, but not 1100.
  for (const balanceJe of ['1210', '1200']) await ok('/api/accountBalance/update', { ...spent, balanceId: older.balanceId, balanceJe })
  expect(await refused('/api/accountBalance/update', { ...spent, balanceId: older.balanceId, balanceJe: '1100' })).toContain(
    '不能低于已核销',
  )
  expect(await wrongSums(server.db, company.admin.companyId)).toEqual([])
})

it('leaves paid what was paid in part, and says what is open', async () => {
  const { ok, spent, book, claimToPay, claim, payment, byMoney, applicationToPay, application, forApplication, admin } = company
  const [baoxiaoId, unpaid] = [await claimToPay(), await claimToPay()]
  await ok('/api/baoxiao/cnfk-record-save', { baoxiaoId, ...payment() })
  const balanceId = await book({ ...spent, balanceJe: '550.35' })
  await ok('/api/baoxiao/cnfk-selected-from-balance', byMoney(baoxiaoId, balanceId))
  // Lowering the transfer after the claim was marked as paid leaves 550.35 − 80 = 470.35 open. The
  // application has 6000 − 2000 = 4000 open. Both keep the user who paid, while the untouched
  // claim has none.
  await ok('/api/accountBalance/update', { ...spent, balanceId, balanceJe: '80' })
  const applyId = await applicationToPay({ applyJe: '6000' })
  await ok('/api/apply/cnfk-selected-from-balance', forApplication(applyId, await book({ ...spent, balanceJe: '2000' })))
  await mend('paid-in-part')
  const stateOf = ({ cnShifuUserid, openJe }: { cnShifuUserid: number | null; openJe: number }) => [cnShifuUserid, openJe]
  expect([await claim(baoxiaoId), await claim(unpaid), await application(applyId)].map(stateOf)).toEqual([
    [admin.userId, 470.35],
    [null, 550.35],
    [admin.userId, 4000],
  ])
})
