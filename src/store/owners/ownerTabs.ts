/*
 * Builds the part of a store's state that lists the journal, debts, advances and goods of one
 * owner, as pairs of filters and the list they are for. The caller hands in the requests, so the
 * same lists serve whichever store spreads the result into its state. The owner's `checkCode`
 * travels inside the filters down to those requests, and the caller puts it under the key its
 * endpoint expects.
 */
import type { YsyfyjQuery, YsyfyjRecord } from '@/api/advances'
import type { ExternalDebtQuery, ShouldIncPayRecord } from '@/api/debts'
import type { GoodsInoutMain, GoodsInoutQuery } from '@/api/goods'
import type { JournalExternalQuery, OwnedBalance } from '@/api/journal'
import type { OlderOpen, Page, PagedResult } from '@/api/kit'
import type { Answer } from '@/api/request'
import { defaultAdvanceQuery } from '../advances/query'
import { advanceList } from '../advances/ysyfyj'
import { defaultShouldIncPayQuery, type DebtAsked } from '../debts/query'
import { debtsShown, withLookups } from '../debts/shouldIncPay'
import { flowList } from '../goods/goods'
import { defaultGoodsFlowQuery } from '../goods/query'
import { journalQuery } from '../journal/query'
import { externalList } from '../journal/rjz'
import { withOlder } from '../kit/older'
import { pagedList } from '../kit/pagedList'
import { companyId } from '../session/user'

/** The project or department whose records are asked for, by its check code. */
export interface Owned {
  checkCode: string
}

/**
 * Takes no page and answers with a plain array, unlike `Ask`, whose answer is paged.
 */
type AskOlder<Query> = (query: Omit<Query, keyof Page> & Owned) => Promise<Answer<OlderOpen[]>>
type Ask<Query, Row> = (query: Query & Owned) => Promise<Answer<PagedResult<Row>>>

interface Calls {
  journal: Ask<JournalExternalQuery, OwnedBalance>
  debts: Ask<ExternalDebtQuery, ShouldIncPayRecord>
  olderDebts: AskOlder<ExternalDebtQuery>
  advances: Ask<YsyfyjQuery, YsyfyjRecord>
  olderAdvances: AskOlder<YsyfyjQuery>
  goods: Ask<GoodsInoutQuery & { userId: string }, GoodsInoutMain>
}

/** One menu at a time. */
const ownedGoods = () => owned({ ...defaultGoodsFlowQuery(), userId: '', goodsMenu: 0 })

/**
 * Spread last, so `checkCode` starts blank even if the query brings one. `ownedGoods` above may
 * use this constant since it runs only when `ownerTabs` is called.
 */
const owned = <Query extends object>(query: Query) => ({ ...query, checkCode: '' })

/**
 * What other areas have of a project or a department, for its store's state. The owner is part of what is asked for, so
 * that another one's rows go at once.
 */
export function ownerTabs({ journal, debts, olderDebts, advances, olderAdvances, goods }: Calls) {
  // A factory, since receivables and payables each need a list with its own rows and page. Only
  // their filters differ, by the 1 or -1 they are built with.
  const debtList = () =>
    pagedList((page: Page, query: DebtAsked & Owned) => {
      // Kept apart from the page because `olderDebts` is asked without one, while `debts` gets
      // both.
      const asked = { ...query, companyId: companyId() }
      return withLookups(withOlder(debts({ ...asked, ...page }), page, query.beginShouldRq, () => olderDebts(asked)))
    }, debtsShown)

  return {
    queryRjzParams: owned(journalQuery()),
    queryRjzData: externalList((query: ReturnType<typeof journalQuery> & Owned & Page) => journal({ ...query, companyId: companyId() })),
    queryShouldIncParams: owned(defaultShouldIncPayQuery(1)),
    queryShouldIncData: debtList(),
    queryShouldPayParams: owned(defaultShouldIncPayQuery(-1)),
    queryShouldPayData: debtList(),
    queryYsyfyjParams: owned(defaultAdvanceQuery()),
    queryYsyfyjData: advanceList((query: ReturnType<typeof defaultAdvanceQuery> & Owned & Page) => {
      // Here the page arrives inside the query, so `withOlder` is given the one object as its page
      // and reads the start date from it too.
      const asked = { ...query, companyId: companyId() }
      return withOlder(advances(asked), query, query.beginYwjyRq, () => olderAdvances(asked))
    }),
    queryGoodsInoutParams: ownedGoods(),
    queryGoodsInoutData: flowList<ReturnType<typeof ownedGoods>>(({ goodsMenu }) => goodsMenu, goods),
  }
}
