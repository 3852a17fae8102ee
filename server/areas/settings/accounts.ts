/*
 * Maintains the accounts that money is booked on, and who manages them. Most endpoints come from
 * the shared builder, which calls guard before a change or removal and changed after a change.
 * Guard checks rights and revalues for a new currency while the account's row is still the old
 * one; changed then recounts from the stored values. Replacing the managers is an endpoint of its
 * own, as they are kept in a separate table.
 */
import { and, eq, inArray } from 'drizzle-orm'
import { z } from 'zod'
import type { ManagedAccount } from '@/api/settings'
import { userDisplayName } from '@/utils/formatUtil'
import { right } from '@/utils/rightNames'
import { recountOn } from '../../books/advances/balance'
import { needCurrency } from '../../books/ledger/reconciled'
import { revalueUses } from '../../books/ledger/corrected'
import { writtenOffFrom } from '../../books/ledger/uses'
import { managers, needAccountRight } from '../../books/masterData/accountManagers'
import { accounts as accountList } from '../../books/masterData/lists'
import { lockOwn } from '../../books/masterData/records'
import { accountTypeNames } from '../../books/masterData/typeNames'
import { recountFrom } from '../../books/payments/recount'
import { takeBooksTurn } from '../../books/records/turn'
import { needUnchanged } from '../../books/records/unchanged'
import { companyMember } from '../../db/companies'
import { account, accountManager } from '../../db/masterData'
import type { Member } from '../../http/access'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import { id, ids, onOrOff, orderNumber, reference, text } from '../../http/fields'
import { forbid, refuse } from '../../http/refusal'
import { maintained, optional } from './records'

/**
 * Serves the whole list and the single record alike. Only a request for one account looks up
 * writtenOff; in the list it is an empty array.
 */
async function withManagers(member: Member, id?: number): Promise<ManagedAccount[]> {
  const [found, all] = [await accountList(member, id), await managers(member.tx, member.company.companyId)]
  const writtenOff = id ? await writtenOffFrom(member.tx, id) : []
  return found.map((account) => {
    // Managers 4 and 9 give "4,9" as ids, with the names in the same order. An account without
    // managers gets two empty strings.
    const own = all.filter(({ accountId }) => accountId === account.accountId)
    return {
      ...account,
      writtenOff,
      accountMasterIds: own.map(({ userId }) => userId).join(','),
      accountMasterNames: own.map(userDisplayName).join('、'),
    }
  })
}

/**
 * An empty text, 0 or null becomes undefined first, so that all of them get the message to choose
 * a currency instead of one about a malformed id.
 */
const currency = z.preprocess((value) => value || undefined, z.unknown().refine(Boolean, '请选择货币单位')).pipe(id('货币单位'))

export const accounts = [
  ...maintained({
    kind: 'account',
    path: '/api/account/',
    rights: [right.settings],
    // The journal's entry form shows the account that it books on.
    readRights: [right.settings, right.journal, right.book, right.changeEntries],
    list: withManagers,
    hasOrder: true,
    needed: { dmMoneyRateId: currency },
    async guard({ tx, company, userId, body }, accountId) {
      // The turn is taken first, so that what the following steps read of the books isn't changed
      // by another booking meanwhile.
      await takeBooksTurn({ tx, company })
      await needAccountRight(tx, company, userId, accountId)
      // A removal sends no currency, and a change may leave it out. Both need no more than the
      // right to the account.
      if (!body.dmMoneyRateId) return
      // May refuse the currency, so it stands before the revaluation. Both get the new currency as
      // an argument because the row doesn't have it yet.
      await needCurrency(tx, accountId, Number(body.dmMoneyRateId))
      await revalueUses(tx, accountId, Number(body.dmMoneyRateId))
    },
    async changed(member, accountId) {
      // Runs after the update, so both recounts find the new values.
      await recountOn(member, accountId)
      await recountFrom(member, accountId)
    },
    fields: optional({
      accountType: text('账户类型').refine((type) => type === '' || Object.hasOwn(accountTypeNames, type), '账户类型不正确'),
      accountName: text('账户名称'),
      accountCode: text('账号'),
      accountBank: text('开户银行'),
      accountBzu: text('备注', 500),
      dmMoneyRateId: currency,
      dmDeptId: reference('部门'),
      isAvailable: onOrOff(),
      orderBy: orderNumber(),
    }),
  }),

  post(
    '/api/account/set-master-users',
    {
      rights: [right.settings],
      body: { accountId: id('账户编号'), accountIdCheckCode: checkCode('account', 'accountId'), rightUserIds: ids('管理人') },
    },
    async ({ tx, company, userId, seen, body: { accountId, rightUserIds } }) => {
      needUnchanged({ seen }, await lockOwn({ tx, company }, 'account', accountId))
      const present = await managers(tx, company.companyId, [accountId])
      // An account without managers may be given some by anyone with the settings right. Once it
      // has any, only an administrator or one of them may replace them.
      if (!company.isAdmin && present.length && !present.some((manager) => manager.userId === userId))
        forbid('只有管理员和现在的管理人可以更换管理人')
      // Repeated ids would spoil the comparison of counts below: [5, 5, 7] finds two members,
      // which must be held against two and not three.
      const chosen = [...new Set(rightUserIds)]
      const members = await tx
        .select({ userId: companyMember.userId })
        .from(companyMember)
        .where(
          and(eq(companyMember.companyId, company.companyId), eq(companyMember.state, 'active'), inArray(companyMember.userId, chosen)),
        )
      // The query finds only active members of this company, so a smaller count means that at
      // least one of the chosen isn't one.
      if (members.length < chosen.length) refuse('管理人必须是公司的成员')
      await tx.delete(accountManager).where(eq(accountManager.accountId, accountId))
      // An empty choice leaves the account without managers; drizzle throws on an insert without
      // values.
      if (chosen.length) await tx.insert(accountManager).values(chosen.map((manager) => ({ accountId, userId: manager })))
      await tx.update(account).set({ lastupdateUserId: userId, lastupdateTime: new Date() }).where(eq(account.accountId, accountId))
    },
  ),
]
