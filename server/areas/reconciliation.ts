/*
 * Serves the reconciliation of accounts with the bank: which accounts there are, what is on them,
 * and the checks that were saved. The reading endpoints answer directly. The three that change
 * something first go through beginChange, and only then read what they compare with, so that their
 * decision holds until they write. A check can be added at the end, taken away from the end, or
 * given other notes; each endpoint asks for the same right.
 */
import { and, desc, eq, sql } from 'drizzle-orm'
import type { AccountCheckBank, CheckBankAccount } from '@/api/reconciliation'
import { right } from '@/utils/rightNames'
import { balanceOn } from '../books/ledger/accountBalances'
import { needAccountRight } from '../books/masterData/accountManagers'
import { accountsWithChecks, latestCheck } from '../books/reconciliation/checkBank'
import { entriesToCheck } from '../books/reconciliation/entries'
import type { Member } from '../http/access'
import { takeBooksTurn } from '../books/records/turn'
import { needUnchanged } from '../books/records/unchanged'
import { lastCovered } from '../books/ledger/reconciled'
import { accountCheckBank } from '../db/reconciliation'
import { shownTime } from '../db/columns'
import { account } from '../db/masterData'
import { post } from '../http/endpoint'
import { amount, day, id, optionalAmount, optionalDay, optionalId, pictures, safeText } from '../http/fields'
import { refuse } from '../http/refusal'

const rights = [right.reconcile] as const
const accountId = id('账户')
/**
 * Shared by saving and updating, the only fields of a check that can be changed later. Without
 * pictures an empty string is stored, not null.
 */
const notes = { checkBankRemark: safeText('对账说明'), checkBankPics: pictures.transform((pics) => pics ?? '') }

const unknown = () => refuse('该账户不存在，请刷新后再试')

/**
 * An account of another company gets the same answer as one that doesn't exist, so the answer
 * doesn't give away that it is there.
 */
async function needOwn({ tx, company }: Member, accountId: number) {
  const [mine] = await tx
    .select({ accountId: account.accountId })
    .from(account)
    .where(and(eq(account.accountId, accountId), eq(account.companyId, company.companyId)))
  if (!mine) unknown()
}

/** One at a time works on the company's reconciliations, and nobody books meanwhile. */
async function beginChange(member: Member, accountId: number) {
  // The turn comes first, because what is read before it could be changed by whoever has the turn.
  // Ownership goes before the right to the account, so a stranger is told that the account doesn't
  // exist and not that he may not use it.
  await takeBooksTurn(member)
  await needOwn(member, accountId)
  await needAccountRight(member.tx, member.company, member.userId, accountId)
}

export const checkBank = [
  post('/api/account-check-bank/list', { rights }, async (member): Promise<{ accounts: CheckBankAccount[] }> => ({
    accounts: await accountsWithChecks(member),
  })),

  post(
    '/api/account-check-bank/get-account-check-bank-info',
    { rights, body: { accountId } },
    async (member): Promise<{ account: CheckBankAccount }> => {
      const [account] = await accountsWithChecks(member, member.body.accountId)
      return { account: account ?? unknown() }
    },
  ),

  post(
    '/api/account-check-bank/list-by-account',
    { rights, body: { accountId } },
    async ({ tx, company, body }): Promise<{ data: AccountCheckBank[]; finished: boolean }> => {
      // Filtered by company right in the query, so a foreign account gives an empty list and no
      // refusal. A check that covers no entry gets an empty balanceRq.
      const data = await tx
        .select({
          checkBankId: accountCheckBank.checkBankId,
          accountId: accountCheckBank.accountId,
          checkBankTime: shownTime(accountCheckBank.createTime),
          checkBankBalanceRq: accountCheckBank.checkBankBalanceRq,
          checkBankYe: accountCheckBank.checkBankYe,
          checkBankRemark: accountCheckBank.checkBankRemark,
          checkBankPics: accountCheckBank.checkBankPics,
          balanceRq: sql<string>`coalesce(${lastCovered}::text, '')`,
          lastupdateUserid: accountCheckBank.lastupdateUserId,
          lastupdateTime: shownTime(accountCheckBank.lastupdateTime),
        })
        .from(accountCheckBank)
        .where(and(eq(accountCheckBank.companyId, company.companyId), eq(accountCheckBank.accountId, body.accountId)))
        .orderBy(desc(accountCheckBank.checkBankId))
      return { data, finished: false }
    },
  ),

  post('/api/accountBalance/query-from-check-bank', { rights, body: { accountId, beginBalanceRq: optionalDay('开始日期') } }, (member) =>
    entriesToCheck(member, member.body.accountId, member.body.beginBalanceRq),
  ),

  post(
    '/api/account-check-bank/get-book-ye',
    { rights, body: { accountId, checkBankBalanceRq: day('对账日期') } },
    async (member): Promise<{ bookYe: number }> => {
      const { accountId, checkBankBalanceRq } = member.body
      // balanceOn is given only the account and no company, so ownership has to be settled before
      // it is asked.
      await needOwn(member, accountId)
      return { bookYe: (await balanceOn(member.tx, accountId, checkBankBalanceRq)).toNumber() }
    },
  ),

  post(
    '/api/account-check-bank/save',
    {
      rights,
      body: {
        accountId,
        checkBankBalanceRq: day('对账日期'),
        checkBankYe: amount('余额'),
        ...notes,
        lastCheckBankId: optionalId('上次对账').optional(),
        bookYe: optionalAmount('账面余额'),
      },
    },
    async (member) => {
      const { tx, userId, company } = member
      // What is taken out here is only for comparing; the rest of the body goes into the row as it
      // is.
      const { lastCheckBankId, bookYe, ...check } = member.body
      await beginChange(member, check.accountId)
      // A caller who leaves the id out isn't checked. 0 says that he saw no check: it passes while
      // there is none, and is refused as soon as somebody has saved one.
      if (lastCheckBankId !== undefined && lastCheckBankId !== ((await latestCheck(tx, check.accountId))?.checkBankId ?? 0)) {
        refuse('该账户的对账记录刚刚有变动，请核对后再提交')
      }
      // Compared as numbers and not as text, so 1000.3 and 1000.30 are the same. The day is that
      // of the check; entries dated later don't matter.
      if (bookYe !== undefined && !(await balanceOn(tx, check.accountId, check.checkBankBalanceRq)).eq(bookYe)) {
        refuse('该账户的账面余额刚刚有变动，请核对后再提交')
      }
      await tx.insert(accountCheckBank).values({ ...check, companyId: company.companyId, createUserId: userId, lastupdateUserId: userId })
    },
  ),

  post('/api/account-check-bank/cancel-last', { rights, body: { accountId, checkBankId: optionalId('对账记录') } }, async (member) => {
    const { accountId, checkBankId } = member.body
    await beginChange(member, accountId)
    const latest = (await latestCheck(member.tx, accountId)) ?? refuse('该账户没有可以撤销的对账记录')
    // Two people want to undo check 8. After the first has done it check 7 is the latest, and the
    // second is refused instead of undoing 7. Without an id the latest one goes.
    if (checkBankId && checkBankId !== latest.checkBankId) refuse('该账户的对账记录刚刚有变动，请刷新后再试')
    await member.tx.delete(accountCheckBank).where(eq(accountCheckBank.checkBankId, latest.checkBankId))
  }),

  post('/api/account-check-bank/update', { rights, body: { accountId, checkBankId: id('对账记录'), ...notes } }, async (member) => {
    const { accountId, checkBankId, ...changes } = member.body
    await beginChange(member, accountId)
    // The rights were checked for accountId, so the check must belong to that account; by its own
    // id alone one could reach the checks of other accounts.
    const wanted = and(eq(accountCheckBank.checkBankId, checkBankId), eq(accountCheckBank.accountId, accountId))
    const [before] = await member.tx.select().from(accountCheckBank).where(wanted)
    needUnchanged(member, before ?? refuse('该对账记录已被撤销，请刷新后再试'))
    await member.tx
      .update(accountCheckBank)
      .set({ ...changes, lastupdateUserId: member.userId, lastupdateTime: new Date() })
      .where(wanted)
  }),
]
