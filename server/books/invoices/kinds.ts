import { eq } from 'drizzle-orm'
import type { InvoicedType, InvoiceLinkSummary } from '@/api/invoices'
import { right } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'
import { shouldIncPay } from '../../db/debts'
import type { Member } from '../../http/access'
import type { CodeKind } from '../../http/secrets'
import { findDebt, holdDebt, lockDebt, toDebts } from '../debts/held'
import { debtRows } from '../debts/rows'
import { journalEntry } from '../journal/query'
import { entryScope, holdForChange } from '../ledger'
import { orderScope } from '../orders/held'
import { orderRow } from '../orders/rows'
import { projectScope } from '../projects/held'
import { projectRow } from '../projects/rows'

/** How invoices find the records that they are linked to. */
interface InvoicedKind {
  /** Open the changes, beside the rights of the invoices themselves. */
  rights: RightCode[] | 'every member'
  codeKind: CodeKind
  /** Refuses what the member may not see. */
  find(member: Member, ywId: number): Promise<unknown>
  /** Finds the record and keeps it until the work is done. */
  hold(member: Member, ywId: number): Promise<unknown>
  /** Holds the record, and refuses who may not change it. */
  holdForChange(member: Member, ywId: number): Promise<unknown>
  /** What `invoiceSummaries` tells of the record. */
  summary(member: Member, ywId: number): Promise<InvoiceLinkSummary>
}

/** The kinds of records that have invoices. Records that have some aren't removed. */
export const invoicedKinds: Partial<Record<InvoicedType, InvoicedKind>> = {
  BALANCE: {
    ...entryScope,
    rights: [right.journal, right.book, right.changeEntries],
    codeKind: 'balance',
    holdForChange,
    summary: async (member, ywId) => (await journalEntry(member, ywId)).row,
  },
  SHOULDINCPAY: {
    rights: toDebts('change'),
    codeKind: 'shouldIncPay',
    find: findDebt,
    hold: lockDebt,
    holdForChange: (member, ywId) => holdDebt(member, ywId, 'change'),
    summary: async (member, ywId) => (await debtRows(member, eq(shouldIncPay.shouldIncPayId, ywId)))[0],
  },
  STUFF_ORDER: { ...orderScope, rights: 'every member', codeKind: 'stuffOrder', summary: orderRow },
  PROJECT: { ...projectScope, rights: [], codeKind: 'project', summary: projectRow },
}
