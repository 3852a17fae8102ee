/*
 * Plants what customers owe and what is owed to suppliers, along with the payments that settle
 * part of it. Settled debts are derived backwards from journal entries that exist already, open
 * ones come from a fixed list, and both are sorted by day and numbered together. Some open debts
 * are parts of a merged one, for which a head row is made. plantDebts inserts heads, then parts,
 * then the settlements and their links to the journal, and has the balances recounted at the end,
 * so the journal must be planted first.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { and, asc, eq, gte, inArray, isNotNull } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import { converted } from '@/utils/decimals'
import { recountDebts } from '../../books/debts/balance'
import { linkHistory } from '../../books/ledger/history'
import { fixedSubjects } from '../../books/masterData/subjects'
import { demoUserId } from '../../books/people/users'
import { shouldIncPay, shouldIncPayCancel } from '../debts'
import { accountBalance } from '../journal'
import { account, moneyRate, yuanId } from '../masterData'
import type { Db } from '../db'

/** What customers owe the wholesaler and what it owes its suppliers: paid by entries of its journal, in part, late or not yet. */

type Row = typeof shouldIncPay.$inferInsert
/**
 * The currency and its rate come from the entry's account.
 */
type Entry = typeof accountBalance.$inferSelect & { dmMoneyRateId: number; rate: number }

interface Debt extends Pick<
  Row,
  'shouldIncPay' | 'dmBalanceKmId' | 'dmPartnerId' | 'shouldZy' | 'dmProjectId' | 'dmDeptId' | 'employeeId'
> {
  /**
   * In the debt's own currency, which is yuan when dmMoneyRateId is left out.
   */
  je: number
  day: Dayjs
  /** In days from then. */
  term?: number
  dmMoneyRateId?: number
  /** Odd amounts that were let off. */
  odd?: number
  /**
   * The journal entry that settles it, in full or in part. Debts without one are still open.
   */
  paidBy?: Entry
  /** Debts of the same number are merged. */
  merge?: keyof typeof merged
}

/** What is said of them beside what their parts say. The sample form asks for the last one by its id. */
const merged = { 1: {}, 2: {}, 3: { shouldIncPayId: 194245 } } satisfies Record<number, Partial<Row>>

const dollarId = 2
const [sales, purchase, office] = [3, 4, 1]

/** What was paid for had been owed since a while. Every fifth was owed for more, or came to odd cents that nobody asked for. */
function paidDebt(entry: Entry, turn: number): Debt {
  // For an entry of 1000, turn 1 gives a debt of 1400, of which 400 stays open, and turn 3 gives
  // 1000.8 with 0.8 let off. Other turns owe just what was paid. Turn is the position in the list,
  // and no turn gets both additions.
  const { balanceIncPay, dmPartnerId, balanceZy, dmProjectId, dmDeptId, employeeId, dmMoneyRateId } = entry
  const paid = Number(entry.balanceJe)
  const odd = turn % 5 === 3 ? 0.8 : undefined
  const more = turn % 5 === 1 ? Math.round(paid * 0.4) : 0
  return {
    shouldIncPay: balanceIncPay,
    dmPartnerId,
    shouldZy: balanceZy,
    dmProjectId,
    dmDeptId,
    employeeId,
    dmMoneyRateId,
    je: paid + more + (odd ?? 0),
    day: dayjs(entry.balanceRq).subtract(12 + ((turn * 7) % 20), 'day'),
    odd,
    paidBy: entry,
  }
}

/**
 * A debt of 1 is a customer's and goes to sales, while -1 is owed to a supplier and goes to
 * purchase. What stands in others comes last and so replaces these defaults.
 */
const owed = (
  shouldIncPay: IncPay,
  dmPartnerId: number,
  shouldZy: string,
  je: number,
  daysAgo: number,
  others: Partial<Debt> = {},
): Debt => ({
  shouldIncPay,
  dmPartnerId,
  shouldZy,
  je,
  dmDeptId: shouldIncPay === 1 ? sales : purchase,
  employeeId: shouldIncPay === 1 ? 5 : 8,
  day: dayjs().startOf('day').subtract(daysAgo, 'day'),
  ...others,
})

/**
 * A function, so that the days are counted from the moment of planting. The three lots with merge
 * 1 add up to 3775.5, those with merge 3 to 140.
 */
const openDebts = () => [
  owed(1, 1, '外带纸杯与手提袋', 3860, 3),
  owed(1, 3, '定制笔记本 800 本', 12400, 8, { employeeId: 4 }),
  owed(1, 13, '客房文具与礼品袋', 8975.5, 12, { term: 15 }),
  owed(1, 9, '收纳箱 60 个', 2340, 36),
  owed(1, 11, '开学文具包 300 份', 15600, 41, { dmProjectId: 4 }),
  owed(1, 16, '外贸礼品订单尾款', 2860, 6, { dmMoneyRateId: dollarId, term: 45 }),
  ...[19, 12, 5].map((daysAgo, index) => owed(1, 2, `美术用品第${index + 1}批`, [1280, 960, 1535.5][index], daysAgo, { merge: 1 })),
  ...[60, 30, 50].map((je, index) => owed(1, 5, '示例应收', je, 22, { merge: 3, dmProjectId: index + 1 })),
  owed(-1, 18, '复印纸 80 箱', 7840, 5),
  owed(-1, 19, '礼品盒 500 个', 9250, 14, { dmProjectId: 5 }),
  owed(-1, 24, '货架与收银台', 16800, 38, { term: 60, dmProjectId: 2, dmBalanceKmId: 5900001 }),
  owed(-1, 28, '下季度物业费', 4500, 2, { term: 20, dmDeptId: office, employeeId: 1, dmBalanceKmId: 5500001 }),
  owed(-1, 26, '收纳箱补货', 3180, 35),
  ...[16, 9].map((daysAgo, index) =>
    owed(-1, 20, `${index ? '下' : '上'}半月运费`, [684, 742][index], daysAgo, { merge: 2, dmBalanceKmId: 1300003 }),
  ),
]

/** Entries of the last months with a partner: every other one was owed before. */
async function paidEntries(tx: Db, companyId: number) {
  const { balanceRq, dmPartnerId, dmBalanceKmId, isMultiDetail, ysyfBj, balanceId } = accountBalance
  const found = await tx
    .select({ entry: accountBalance, dmMoneyRateId: account.dmMoneyRateId, rate: moneyRate.lastMoneyRate })
    .from(accountBalance)
    .innerJoin(account, eq(account.accountId, accountBalance.accountId))
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, account.dmMoneyRateId))
    .where(
      and(
        eq(accountBalance.companyId, companyId),
        gte(balanceRq, dayjs().subtract(100, 'day').format('YYYY-MM-DD')),
        isNotNull(dmPartnerId),
        inArray(dmBalanceKmId, [fixedSubjects.sales, fixedSubjects.purchase]),
        eq(isMultiDetail, 0),
        eq(ysyfBj, 0),
      ),
    )
    .orderBy(asc(balanceId))
  // Ordered by id first, so that the same journal gives the same choice: the first, third, fifth
  // and so on. The currency fields are laid beside those of the entry.
  return found.filter((_, index) => index % 2 === 0).map(({ entry, ...currency }) => ({ ...entry, ...currency }))
}

/**
 * Twenty past ten on that day, or the present moment if that is still to come.
 */
const made = (day: Dayjs) => {
  const time = day.hour(10).minute(20)
  const createTime = (time.isAfter(dayjs()) ? dayjs() : time).toDate()
  return { createUserId: demoUserId, lastupdateUserId: demoUserId, createTime, lastupdateTime: createTime }
}

export async function plantDebts(tx: Db, companyId: number) {
  // From the oldest to the newest, because ids and codes are handed out in this order. The parts
  // of a merged debt thereby stay in order of date too.
  const debts = [...(await paidEntries(tx, companyId)).map(paidDebt), ...openDebts()].sort((a, b) => a.day.valueOf() - b.day.valueOf())
  // Codes are counted separately for the two directions, while ids share one counter.
  const codes = { 1: 0, [-1]: 0 }
  let lastId = 0

  // Each call uses up an id and a code, so it must be made exactly once for each row. The balance
  // starts as the full amount, and fields in head replace whatever was worked out before them.
  const rowOf = ({ je, day, term = 30, odd, paidBy, merge, ...debt }: Debt, head: Partial<Row> = {}) => ({
    ...debt,
    companyId,
    shouldIncPayId: ++lastId,
    shouldCode: String(++codes[debt.shouldIncPay]),
    dmBalanceKmId: debt.dmBalanceKmId ?? (debt.shouldIncPay === 1 ? fixedSubjects.sales : fixedSubjects.purchase),
    dmMoneyRateId: debt.dmMoneyRateId ?? yuanId,
    ywjyRq: day.format('YYYY-MM-DD'),
    shouldRq: day.add(term, 'day').format('YYYY-MM-DD'),
    shouldJe: je.toFixed(2),
    shouldYe: je.toFixed(2),
    subendJeMdlt: (odd ?? 0).toFixed(2),
    searchText: debt.shouldZy?.toLowerCase(),
    ...made(day),
    ...head,
  })

  // Before the heads, which thereby get higher numbers than all the parts.
  const rows = debts.map((debt) => ({ debt, row: rowOf(debt) }))
  const heads = Object.entries(merged).map(([number, more]) => {
    const parts = rows.filter(({ debt }) => debt.merge === Number(number))
    // The head copies partner, wording and day from its oldest part but is stamped with the time
    // of its newest: the one for 美术用品 is dated 19 days ago and created 5 days ago. Group 3
    // replaces the counted id with its fixed one. Every group needs at least one part, or parts[0]
    // is undefined and this fails.
    const head = rowOf(parts[0].debt, { ...more, hasChildRecord: 1, ...made(parts.at(-1)!.debt.day) })
    return { head, parts: parts.map(({ row }) => row) }
  })
  // Heads go in before the parts, whose parentId names them.
  await tx.insert(shouldIncPay).values(heads.map(({ head }) => head))
  // Undefined for a debt that was not merged, which leaves its parentId unset.
  const parentOf = (id: number) => heads.find(({ parts }) => parts.some((row) => row.shouldIncPayId === id))?.head.shouldIncPayId
  await tx.insert(shouldIncPay).values(rows.map(({ row }) => ({ ...row, parentId: parentOf(row.shouldIncPayId) })))

  // At least one entry must have been found in the journal, since the insert below refuses an
  // empty list.
  const settlements = rows.flatMap(({ debt: { paidBy }, row: { shouldIncPayId } }) => (paidBy ? [{ shouldIncPayId, paidBy }] : []))
  await tx.insert(shouldIncPayCancel).values(
    settlements.map(({ shouldIncPayId, paidBy }, index) => ({
      companyId,
      cancelId: index + 1,
      shouldIncPayId,
      ywType: 'BALANCE' as const,
      ywId: paidBy.balanceId,
      ywTitle: `${paidBy.balanceCode} ${paidBy.balanceZy}`,
      cancelRq: paidBy.balanceRq,
      cancelJe: paidBy.balanceJe,
      dmMoneyRateId: paidBy.dmMoneyRateId,
      ...made(dayjs(paidBy.balanceRq)),
    })),
  )
  // Goes through the same list in the same order as the insert above, so that index + 1 is again
  // the cancelId of the settlement.
  await linkHistory(
    tx,
    settlements.map(({ paidBy }, index) => ({
      balanceId: paidBy.balanceId,
      ywType: 'SHOULDINCPAY',
      ywId: index + 1,
      je: converted(paidBy.balanceJe, paidBy.rate, 1),
      createUserId: demoUserId,
    })),
  )
  // Last, because the balances were written as full amounts and the settlements were added only
  // afterwards. Heads are recounted along with the parts, as they still carry the amount of their
  // first part.
  await recountDebts(tx, ...[...rows.map(({ row }) => row), ...heads.map(({ head }) => head)].map(({ shouldIncPayId }) => shouldIncPayId))
}
