/*
 * Answers the questions that journal pages ask: lists of entries, one entry in full, what goes
 * along with a record, the page's configuration and the analysis of a summary text. Both lists run
 * through one helper, which turns the posted filter into a query and gets back bundles of an entry
 * with its shares and lines; each endpoint then shapes those bundles for its own caller. Opening a
 * single entry works on the same bundle, but checks the member against it before anything is
 * returned. The handlers take company, user and transaction from the member they are given.
 */
import { z } from 'zod'
import type { AccountBalance, ExternalBalance, JournalRecord, RjzConfig } from '@/api/journal'
import type { PagedResult } from '@/api/kit'
import { right, toChangeAdvances, toChangeEntries, toOpenEntries, toPickEntries, toReadJournal } from '@/utils/rightNames'
import { readDocument } from '../../books/config/documents'
import { userFieldMap } from '../../books/config/userFields'
import { toDebts } from '../../books/debts/held'
import { asExternal } from '../../books/journal/external'
import { journalFilterFields, matchingEntries, type JournalFilter } from '../../books/journal/filter'
import { journalEntry, journalPage, type JournalRow } from '../../books/journal/query'
import { needReached } from '../../books/journal/reached'
import { entryScope } from '../../books/ledger'
import { maySeeTo } from '../../books/masterData/accountManagers'
import { seesAny } from '../../books/records/owner'
import { analyse } from '../../books/summary'
import { findAlong } from '../../books/writeOffs/along'
import type { Member } from '../../http/access'
import { post } from '../../http/endpoint'
import { ids, optionalDay, page, text } from '../../http/fields'
import type { Page } from '../../http/paging'
import { balanceId, entryFields } from './fields'

/** Who is shown entries only on the pages of projects and departments opens none but those. */
async function needOnPage(member: Member, { row, shares, lines }: JournalRow) {
  // The sign of the entry picks the pair of rights below: with balanceIncPay 1 the income pages
  // count, otherwise the spending pages.
  const isIncome = row.balanceIncPay === 1
  const pages = [
    ['project', isIncome ? right.projectIncome : right.projectSpending, [row, ...shares, ...lines].map(({ dmProjectId }) => dmProjectId)],
    ['dept', isIncome ? right.deptIncome : right.deptSpending, [row, ...lines].map(({ dmDeptId }) => dmDeptId)],
  ] as const
  // One page is enough: its right and one visible id among those gathered end the search. The
  // caller looks at no result, so a refusal has to leave refuseUnknown as an exception.
  for (const [kind, code, ids] of pages) if (member.company.may(code) && (await seesAny(member, kind, ids))) return
  entryScope.refuseUnknown()
}

/**
 * Newest entries come first unless isOrderByDesc is exactly '0'; any other text keeps that order.
 */
const list = (member: Member & { body: JournalFilter & Page & { isOrderByDesc: string } }) =>
  journalPage(member, matchingEntries(member, member.body), { ...member.body, newestFirst: member.body.isOrderByDesc !== '0' })

export const reading = [
  post(
    '/api/accountBalance/query',
    { rights: toReadJournal, transaction: false, unread: ['notdbInvoiceYeType4Query'], body: { ...journalFilterFields, ...page } },
    async (member): Promise<PagedResult<AccountBalance>> => {
      // Shares and lines stay behind here; just the bare entry goes out, beside the paging fields
      // in more.
      const { data, ...more } = await list(member)
      return { data: data.map(({ row }) => row), ...more }
    },
  ),

  post(
    '/api/accountBalance/query-from-external',
    { rights: toPickEntries, transaction: false, unread: ['queryFrom'], body: { ...journalFilterFields, ...page } },
    async (member): Promise<PagedResult<ExternalBalance>> => {
      const { data, ...more } = await list(member)
      return { data: await asExternal(member, data, member.body.dmProjectId), ...more }
    },
  ),

  post(
    '/api/accountBalance/get-by-id',
    { rights: toOpenEntries, unread: ['accountId'], body: { balanceId } },
    async (member): Promise<JournalRecord> => {
      const { tx, company, userId } = member
      // The entry has to be read first, because needOnPage judges by the project and department
      // ids of its row, shares and lines.
      const entry = await journalEntry(member, member.body.balanceId)
      if (!company.may(...toPickEntries)) await needOnPage(member, entry)
      await needReached(member, member.body.balanceId)
      const { row, shares, lines } = entry
      const { mayChange } = await entryScope.of(member)
      // The awaited maySeeTo comes last, so it is spared when the right is missing or the entry's
      // creator already rules a change out.
      const allowUpdate =
        company.may(...toChangeEntries) && mayChange(row.createUserid) && (await maySeeTo(tx, company, userId, row.accountId))
      return { accountBalance: row, projects: shares.length ? shares : null, list_abdetail: lines, allowUpdate }
    },
  ),

  post(
    '/api/accountBalance/list-along',
    {
      rights: ({ ywType }) =>
        ({
          YSYFYJ: toChangeAdvances,
          SHOULDINCPAY: toDebts('change'),
          BALANCE: toChangeEntries,
          BAOXIAO: [right.payClaims] as const,
          STUFF_ORDER: [],
        })[ywType],
      body: {
        ywType: z.enum(['SHOULDINCPAY', 'YSYFYJ', 'BALANCE', 'BAOXIAO', 'STUFF_ORDER'], '业务类型不正确'),
        ywId: ids('业务记录'),
        dmPartnerId: entryFields.dmPartnerId.optional(),
        employeeId: entryFields.employeeId.optional(),
        dmBalanceKmId: entryFields.dmBalanceKmId.optional(),
        dmProjectId: entryFields.dmProjectId.optional(),
        dmDeptId: entryFields.dmDeptId.optional(),
        dmSalermanId: entryFields.dmSalermanId.optional(),
        rq: optionalDay('日期'),
        zy: entryFields.balanceZy.optional(),
      },
    },
    (member) => {
      // The first two fields name the record; whatever else was posted is handed on separately as
      // after.
      const { ywType, ywId, ...after } = member.body
      return findAlong(member, { ywType, ywId }, after)
    },
  ),

  post('/api/accountBalance/get-config', { unread: ['configCode'] }, async (member): Promise<RjzConfig> => {
    // The document is read by a fixed code, not by the configCode that is posted. Its configValue
    // is JSON text, so text that doesn't parse fails the request.
    const document = await readDocument(member.tx, member.company.companyId, 'companyConfig_code_accountBalance_jsons')
    return {
      companyConfig: { ...document, jsonDatas: JSON.parse(document.configValue) },
      userFieldMap: await userFieldMap(member, 'journal'),
    }
  }),

  post(
    '/api/assistant/analysis-account-balance-zy',
    { rights: [right.journal, right.book, right.changeEntries], body: { zy: text('摘要', 2000) } },
    (member) => analyse(member, member.body.zy),
  ),
]
