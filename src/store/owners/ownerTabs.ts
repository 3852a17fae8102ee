import type { YsyfyjQuery, YsyfyjRecord } from '@/api/advances'
import type { ExternalDebtQuery, ShouldIncPayRecord } from '@/api/debts'
import type { GoodsInoutMain, GoodsInoutQuery } from '@/api/goods'
import type { JournalExternalQuery, OwnedBalance } from '@/api/journal'
import type { Page, PagedResult } from '@/api/kit'
import type { Answer } from '@/api/request'
import { defaultAdvanceQuery } from '../advances/query'
import { advanceList } from '../advances/ysyfyj'
import { defaultShouldIncPayQuery, type DebtAsked } from '../debts/query'
import { debtsShown, withLookups } from '../debts/shouldIncPay'
import { flowList } from '../goods/goods'
import { defaultGoodsFlowQuery } from '../goods/query'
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
  goods: Ask<GoodsInoutQuery & { userId: string }, GoodsInoutMain>
}

/** One menu at a time. */
const ownedGoods = () => owned({ ...defaultGoodsFlowQuery(), userId: '', goodsMenu: 0 })

const owned = <Query extends object>(query: Query) => ({ ...query, checkCode: '' })

/**
 * What other areas have of a project or a department, for its store's state. The owner is part of what is asked for, so
 * that another one's rows go at once.
 */
export function ownerTabs({ journal, debts, advances, goods }: Calls) {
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
    queryGoodsInoutParams: ownedGoods(),
    queryGoodsInoutData: flowList<ReturnType<typeof ownedGoods>>(({ goodsMenu }) => goodsMenu, goods),
  }
}
