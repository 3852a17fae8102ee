/*
 * Builds the endpoints behind the tabs of one owner, a project or a department, from the kind, a
 * path prefix and the rights that apply. Each request passes through `ofOwner`, which finds the
 * owner by its check code, settles any owner id among the filters and narrows the filter to that
 * owner. Only then does the tab's own list function run. Older-records endpoints answer with a
 * bare list and the others with a page, so each gives the matching empty answer when the filters
 * ask for a different owner.
 */
import { and } from 'drizzle-orm'
import type { RightCode } from '@/utils/rights'
import { advanceFilterFields, matchingAdvances } from '../../books/advances/filter'
import { advancePage, olderAdvances } from '../../books/advances/rows'
import { debtFilterFields, matchingDebts } from '../../books/debts/filter'
import { debtScopes } from '../../books/debts/held'
import { debtList, olderDebts } from '../../books/debts/list'
import { goodsInoutFilterFields, matchingGoodsInouts } from '../../books/goods/filter'
import { goodsInoutPage, namedGoodsInouts } from '../../books/goods/inoutRows'
import { asOwned } from '../../books/journal/external'
import { journalFilterFields, matchingEntries } from '../../books/journal/filter'
import { hidingPay } from '../../books/journal/pay'
import { journalPage } from '../../books/journal/query'
import { anyEntryScope } from '../../books/ledger'
import { findOwner, ownerKeys, type Owner, type OwnerKind } from '../../books/records/owner'
import type { Member } from '../../http/access'
import { post } from '../../http/endpoint'
import { direction, optionalId, page, rawText } from '../../http/fields'
import type { Page } from '../../http/paging'
import { goodsMenu } from '../goods/fields'

/**
 * The caller supplies the codes, so projects and departments can open the same tabs under
 * different rights. Goods needs a function because its rights depend on the menu that a request
 * names.
 */
interface Rights {
  incomes: RightCode
  expenses: RightCode
  debts: RightCode
  advances: RightCode
  /** Any of these, for a goods menu. */
  goods: (menu: number) => RightCode[]
}

/** What the journal, receivables and payables, advances and goods menus have of one project or department. */
export function ownerTabs(
  kind: OwnerKind,
  path: '/api/project/pm-' | '/api/dept-manage/',
  { incomes, expenses, debts, advances, goods }: Rights,
) {
  // For a project this is `dmProjectId`, and the code field below becomes `dmProjectIdCheckCode`.
  const key = ownerKeys[kind]
  const codeField = `${key}CheckCode` as const
  // A computed key of a union type widens to a plain string index, so the cast is there to keep
  // the field's name known to the type checker.
  const shared = { ...page, ...({ [codeField]: rawText('校验码', 20) } as Record<typeof codeField, ReturnType<typeof rawText>>) }
  // Older records are summed up and not paged, so their bodies take the shared fields without the
  // two limits.
  const { startLimit: _, countLimit: __, ...unpaged } = shared
  type Asked = Partial<Page> & Record<typeof key, number[]> & Record<typeof codeField, string>

  /** Its own id among the filters changes nothing; that of another leaves nothing. */
  async function ofOwner<Filter extends Asked>(
    member: Member,
    filter: Filter,
    list: (filter: Filter, owner: Owner) => Promise<unknown>,
    nothing: unknown = { data: [], hasMore: false, nextIndex: 0 },
  ) {
    // Comes before any list is read, so a request without a valid code ends here, even if it names
    // a real id.
    const owner = await findOwner(member, kind, filter[codeField], filter[key])
    // An empty id filter is not another owner. With the code of project 5, [] and [5, 7] both go
    // on, while [7] gives the empty answer.
    const isOther = filter[key].length > 0 && !filter[key].includes(owner.id)
    // The owner's id replaces whatever ids were asked for, so [5, 7] is narrowed to [5] and the
    // list cannot reach project 7.
    return isOther ? nothing : list({ ...filter, [key]: [owner.id] }, owner)
  }

  return [
    post(
      `${path}balance-query`,
      { rights: [incomes, expenses], transaction: false, unread: ['queryFrom'], body: { ...journalFilterFields, ...shared } },
      (member) =>
        ofOwner(member, member.body, async (filter, owner) => {
          const { company } = member
          // Having either right is enough to get in, so a member without the right to incomes must
          // have the one to expenses.
          const only = company.may(incomes) ? 1 : -1
          // The direction asked for counts only with both rights. A member who may see incomes
          // only and asks for -1 still gets 1.
          const balanceIncPay = company.may(incomes) && company.may(expenses) ? filter.balanceIncPay : only
          // Anything but '0' means newest first, a field left out included.
          const newestFirst = filter.isOrderByDesc !== '0'
          const where = and(matchingEntries(member, { ...filter, balanceIncPay }), hidingPay(member, filter, owner))
          const { data, ...more } = await journalPage(member, where, { ...filter, newestFirst, scope: anyEntryScope })
          // Asked once, with the first page; later pages carry undefined, which JSON leaves out.
          const lacksOthers = filter.startLimit === 0 ? await anyEntryScope.lacksOthers(member, where) : undefined
          // Entries can be divided among owners, so they are recast here to show this owner's
          // part.
          return { data: await asOwned(member, data, owner), ...more, lacksOthers }
        }),
    ),

    post(
      `${path}should-inc-pay-query`,
      {
        rights: [debts],
        transaction: false,
        body: { ...debtFilterFields, shouldIncPay: direction, userId: optionalId('记账人'), ...shared },
      },
      (member) =>
        ofOwner(member, member.body, async (filter, owner) => {
          // Without a direction the tab shows payables.
          const side = filter.shouldIncPay ?? -1
          const found = await debtList(member, side, filter, owner)
          // `hasChildRecord` '0' looks at the single records behind merged ones, so the check does
          // not depend on how the list groups them.
          const single = matchingDebts({ ...filter, hasChildRecord: '0' }, { owner })
          return { ...found, lacksOthers: filter.startLimit === 0 ? await debtScopes[side].lacksOthers(member, single) : undefined }
        }),
    ),

    post(
      `${path}should-inc-pay-query-older`,
      {
        rights: [debts],
        transaction: false,
        unread: ['userId'],
        body: { ...debtFilterFields, shouldIncPay: direction, ...unpaged },
      },
      (member) => ofOwner(member, member.body, (filter, owner) => olderDebts(member, filter.shouldIncPay ?? -1, filter, owner), []),
    ),

    post(
      `${path}ys-yf-yj-query-older`,
      { rights: [advances], transaction: false, body: { ...advanceFilterFields, ...unpaged } },
      (member) => ofOwner(member, member.body, (filter) => olderAdvances(member, filter), []),
    ),

    post(`${path}ys-yf-yj-query`, { rights: [advances], transaction: false, body: { ...advanceFilterFields, ...shared } }, (member) =>
      ofOwner(member, member.body, (filter) => advancePage(member, matchingAdvances(filter), filter)),
    ),

    post(
      `${path}goods-inout-query`,
      {
        // Worked out from the request, since each goods menu may call for other rights.
        rights: ({ goodsMenu }) => goods(goodsMenu),
        transaction: false,
        unread: ['inoutListStyle'],
        body: { ...goodsInoutFilterFields, goodsMenu, ...shared },
      },
      (member) =>
        ofOwner(member, member.body, async (filter) => {
          const { data, ...more } = await goodsInoutPage(member, filter.goodsMenu, matchingGoodsInouts(filter), filter)
          return { data: await namedGoodsInouts(member, data), ...more }
        }),
    ),
  ]
}
