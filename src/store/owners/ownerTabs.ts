import type { YsyfyjQuery, YsyfyjRecord } from '@/api/advances'
import type { ExternalDebtQuery, ShouldIncPayRecord } from '@/api/debts'
import type { JournalExternalQuery, OwnedBalance } from '@/api/journal'
import type { Page, PagedResult } from '@/api/kit'
import type { Answer } from '@/api/request'
import { defaultAdvanceQuery } from '../advances/query'
import { advanceList } from '../advances/ysyfyj'
import { defaultShouldIncPayQuery, type DebtAsked } from '../debts/query'
import { debtsShown, withLookups } from '../debts/shouldIncPay'
import { journalQuery } from '../journal/query'
import { externalList } from '../journal/rjz'
import { pagedList } from '../kit/pagedList'
import { companyId } from '../session/user'

/** The project or department whose records are asked for, by its check code. */
export interface Owned {
  checkCode: string
}

type Ask<Query, Row> = (query: Query & Owned) => Promise<Answer<PagedResult<Row>>>

interface Calls {
  journal: Ask<JournalExternalQuery, OwnedBalance>
  debts: Ask<ExternalDebtQuery, ShouldIncPayRecord>
  advances: Ask<YsyfyjQuery, YsyfyjRecord>
}

const owned = <Query extends object>(query: Query) => ({ ...query, checkCode: '' })

/**
 * What other areas have of a project or a department, for its store's state. The owner is part of what is asked for, so
 * that another one's rows go at once.
 */
export function ownerTabs({ journal, debts, advances }: Calls) {
  const debtList = () =>
    pagedList((page: Page, query: DebtAsked & Owned) => withLookups(debts({ ...query, ...page, companyId: companyId() })), debtsShown)

  return {
    queryRjzParams: owned(journalQuery()),
    queryRjzData: externalList((query: ReturnType<typeof journalQuery> & Owned & Page) => journal({ ...query, companyId: companyId() })),
    queryShouldIncParams: owned(defaultShouldIncPayQuery(1)),
    queryShouldIncData: debtList(),
    queryShouldPayParams: owned(defaultShouldIncPayQuery(-1)),
    queryShouldPayData: debtList(),
    queryYsyfyjParams: owned(defaultAdvanceQuery()),
    queryYsyfyjData: advanceList((query: ReturnType<typeof defaultAdvanceQuery> & Owned & Page) =>
      advances({ ...query, companyId: companyId() }),
    ),
  }
}
