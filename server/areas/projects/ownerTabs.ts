import { and } from 'drizzle-orm'
import type { z, ZodRawShape } from 'zod'
import type { RightCode } from '@/utils/rights'
import { advanceFilterFields, matching as advancesMatching } from '../../books/advances/filter'
import { advancePage } from '../../books/advances/rows'
import { debtFilterFields } from '../../books/debts/filter'
import { debtList } from '../../books/debts/list'
import { goodsInoutFilterFields, matchingGoodsInouts } from '../../books/goods/filter'
import { goodsInoutPage, namedGoodsInouts } from '../../books/goods/inoutRows'
import { asOwned } from '../../books/journal/external'
import { journalFilterFields, matching as entriesMatching } from '../../books/journal/filter'
import { hidingPay } from '../../books/journal/pay'
import { journalPage } from '../../books/journal/query'
import { anyEntryScope } from '../../books/ledger'
import { findOwner, ownerKeys, type Owner, type OwnerKind } from '../../books/records/owner'
import type { Member } from '../../http/access'
import { post } from '../../http/endpoint'
import { direction, optionalId, page, rawText } from '../../http/fields'
import { pagedResult, type Page } from '../../http/paging'
import { goodsMenu } from '../goods/fields'

interface Rights {
  incomes: RightCode
  expenses: RightCode
  debts: RightCode
  advances: RightCode
  /** Any of these, for a goods menu. */
  goods: (menu: number) => RightCode[]
}

type Filter<Shape extends ZodRawShape> = z.infer<z.ZodObject<Shape>> & Page

/** What the journal, receivables and payables, advances and goods menus have of one project or department. */
export function ownerTabs(kind: OwnerKind, path: string, { incomes, expenses, debts, advances, goods }: Rights) {
  const key = ownerKeys[kind]
  const codeField = `${key}CheckCode`

  /** Its own id among the filters changes nothing; that of another leaves nothing. */
  const tab = <Shape extends ZodRawShape>(
    name: string,
    rights: RightCode[],
    fields: Shape,
    list: (member: Member, filter: Filter<Shape>, owner: Owner) => Promise<unknown>,
  ) =>
    post(
      `${path}${name}`,
      { rights, transaction: false, body: { ...fields, ...page, [codeField]: rawText('校验码', 20) } },
      async (member) => {
        const filter = member.body as Filter<Shape> & Record<typeof key, number[]> & Record<string, string>
        const owner = await findOwner(member, kind, filter[codeField], filter[key])
        const isOther = filter[key].length > 0 && !filter[key].includes(owner.id)
        return isOther ? pagedResult([], filter) : list(member, { ...filter, [key]: [owner.id] }, owner)
      },
    )

  return [
    tab('balance-query', [incomes, expenses], journalFilterFields, async (member, filter, owner) => {
      const { company } = member
      const only = company.may(incomes) ? 1 : -1
      const balanceIncPay = company.may(incomes) && company.may(expenses) ? filter.balanceIncPay : only
      const newestFirst = filter.isOrderByDesc !== '0'
      const where = and(entriesMatching(member, { ...filter, balanceIncPay }), hidingPay(member, filter, owner))
      const { data, ...more } = await journalPage(member, where, { ...filter, newestFirst, scope: anyEntryScope })
      return { data: await asOwned(member, data, owner), ...more }
    }),

    tab(
      'should-inc-pay-query',
      [debts],
      { ...debtFilterFields, shouldIncPay: direction, userId: optionalId('记账人') },
      (member, filter, owner) => debtList(member, filter.shouldIncPay ?? -1, filter, owner),
    ),

    tab('ys-yf-yj-query', [advances], advanceFilterFields, (member, filter) => advancePage(member, advancesMatching(filter), filter)),

    tab('goods-inout-query', [], { ...goodsInoutFilterFields, goodsMenu }, async (member, filter) => {
      member.company.need(...goods(filter.goodsMenu))
      const { data, ...more } = await goodsInoutPage(member, filter.goodsMenu, matchingGoodsInouts(filter), filter)
      return { data: await namedGoodsInouts(member, data), ...more }
    }),
  ]
}
