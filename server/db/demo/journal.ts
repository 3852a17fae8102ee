/*
 * Generates a year of journal entries and books them. yearUpTo merges opening balances, twelve
 * months of regular items, 52 weeks of trade and the events of three other modules into one list
 * sorted by day. Nothing is random: each amount, person and partner follows from a turn counter,
 * so the list can be rebuilt identically. journalSteps relies on that, since each of its ten steps
 * builds the whole list again and books only its own slice.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { and, eq } from 'drizzle-orm'
import { bookHistory } from '../../books/ledger/history'
import { fixedSubjects } from '../../books/masterData/subjects'
import { demoUserId } from '../../books/people/users'
import { account } from '../masterData'
import type { Db } from '../db'
import { advanceEvents } from './advances'
import { applicationEvents } from './applications'
import { claimEvents } from './claims'
import type { Event } from './event'

/** A year of a small wholesaler, up to today: the same entries whenever it is planted, on other days. */

const [bank, secondBank, alipay, weChat, dollars] = [1, 2, 3, 4, 5]
const [office, finance, sales, purchase, store] = [1, 2, 3, 4, 5]
/** Who deals with what, by department. */
const handlers: Record<number, number[]> = {
  [office]: [1],
  [finance]: [2, 3],
  [sales]: [4, 5, 6, 7],
  [purchase]: [8, 9],
  [store]: [10, 11, 12],
}
const [pens, notebooks, paper, , giftBoxes, bags] = [1, 2, 3, 4, 5, 6]
const [springFair, shopFitting, onlineShop, school, newYear, storeShelves, memberDay] = [1, 2, 3, 4, 5, 6, 7]
/** Buys for schools. */
const pupils = 11
/**
 * The table of services for the invoices uses the same id, so both have to change together.
 */
const landlord = 28

/** Runs through a list in no apparent order. */
const pick = <T>(list: readonly T[], turn: number) => list[(turn * 11 + Math.floor(turn / list.length)) % list.length]

/** An amount between the two, another one each turn. */
function between(low: number, high: number, turn: number) {
  // Math.imul wraps the product to 32 bits and >>> 0 makes it unsigned, so the share is at least 0
  // and below 1. Neighbouring turns land far apart, yet the same turn gives the same share again.
  const share = (Math.imul(turn + 17, 0x9e3779b1) >>> 0) / 2 ** 32
  // Rounded to tenths, so an amount has at most one decimal.
  return Math.round((low + share * (high - low)) * 10) / 10
}

/**
 * The person follows from the turn as well. For sales at turn 1, pick computes (11 + 0) % 4 = 3,
 * which is employee 7.
 */
const by = (dmDeptId: number, turn: number) => ({ dmDeptId, employeeId: pick(handlers[dmDeptId], turn) })

const gifts = '礼品盒 60 套'
const goodsSold = ['文具一批', gifts, '复印纸 20 箱', '笔记本定制尾款', '玻璃杯与收纳箱', '手提袋 500 个', '办公用品月结']
/** From whom. */
const goodsBought: [partner: number, summary: string][] = [
  [17, '签字笔与笔记本补货'],
  [18, '复印纸 50 箱'],
  [19, '礼品盒 300 个'],
  [22, '玻璃杯 40 箱'],
  [23, '手提袋印刷'],
  [26, '收纳箱补货'],
]
const errands: [subject: number, summary: string, dept: number, low: number, high: number, project?: number][] = [
  [5700002, '打车去客户处', sales, 18, 76],
  [5500005, '寄样品', sales, 12, 45],
  [5600002, '客户来访午餐', sales, 120, 380],
  [5500004, '打印纸和墨盒', office, 60, 260],
  [5700003, '送货车加油', store, 200, 400],
  [5400004, '团队下午茶', office, 80, 220],
  [5500006, '货架维修', store, 90, 480, storeShelves],
]

/**
 * Week 0 is the seven days that end today, and higher weeks lie further back. cash is the id of
 * the cash account, not an amount.
 */
function ofWeek(week: number, today: Dayjs, cash: number): Event[] {
  const onDay = (daysAgo: number) => today.subtract(week * 7 + daysAgo, 'day')
  const bought = pick(goodsBought, week)
  // Called with two turns a week, week * 2 and week * 2 + 1, so that no turn repeats over the
  // year. Cash stands twice in the list of accounts and so pays half of the errands.
  const paid = (turn: number): Event => {
    const [dmBalanceKmId, balanceZy, dept, low, high, dmProjectId] = pick(errands, turn)
    return {
      accountId: pick([cash, weChat, cash, alipay], turn),
      day: onDay((turn * 3) % 7),
      je: -between(low, high, turn),
      dmBalanceKmId,
      balanceZy,
      dmProjectId,
      ...by(dept, turn),
    }
  }
  const sold = (turn: number): Event => {
    // Steps of 5 modulo 16 reach all the customers from 1 to 16 before one returns: turns 0, 1 and
    // 2 give 1, 6 and 11.
    const [day, dmPartnerId, balanceZy] = [onDay((turn * 2 + 1) % 7), 1 + ((turn * 5) % 16), pick(goodsSold, turn)]
    // month() counts from 0, so these are November, December and January. An order of the school
    // customer goes to the school project even if it is for gift boxes.
    const isGift = balanceZy === gifts && [10, 11, 0].includes(day.month())
    return {
      accountId: turn % 6 === 0 ? secondBank : bank,
      day,
      je: between(5200, 20800, turn),
      dmBalanceKmId: fixedSubjects.sales,
      dmPartnerId,
      balanceZy,
      dmProjectId: dmPartnerId === pupils ? school : isGift ? newYear : null,
      ...by(sales, turn),
    }
  }
  return [
    sold(week * 2),
    sold(week * 2 + 1),
    ...[0, 4].map((daysAgo, index): Event => {
      const turn = week * 2 + index
      return {
        accountId: alipay,
        day: onDay(daysAgo),
        je: between(680, 2480, turn),
        dmBalanceKmId: fixedSubjects.sales,
        balanceZy: '门店当日收款',
        ...by(store, turn),
      }
    }),
    ...[1, 4].map((daysAgo, index): Event => {
      const turn = week * 2 + index
      const isOnline = turn % 3 === 0
      return {
        accountId: weChat,
        day: onDay(daysAgo),
        je: between(160, 980, turn + 3),
        dmBalanceKmId: fixedSubjects.sales,
        balanceZy: isOnline ? '商城订单' : '客服代客下单',
        dmProjectId: isOnline ? onlineShop : null,
        ...by(sales, turn),
      }
    }),
    {
      accountId: week % 4 === 3 ? secondBank : bank,
      day: onDay(3),
      je: -between(5400, 12800, week),
      dmBalanceKmId: fixedSubjects.purchase,
      dmPartnerId: bought[0],
      balanceZy: bought[1],
      ...by(purchase, week),
    },
    ...(week % 2
      ? [
          {
            accountId: bank,
            day: onDay(4),
            je: -between(480, 1160, week),
            dmBalanceKmId: 1300003,
            dmPartnerId: pick([20, 21], week),
            balanceZy: '送货运费',
            ...by(store, week),
          },
        ]
      : []),
    paid(week * 2),
    paid(week * 2 + 1),
  ]
}

/**
 * Two entries of the same day that cancel each other out, the outgoing one first.
 */
const transfer = (day: Dayjs, from: number, to: number, je: number, balanceZy: string): Event[] => [
  { accountId: from, day, je: -je, dmBalanceKmId: fixedSubjects.transferOut, balanceZy, ...by(finance, 1) },
  { accountId: to, day, je, dmBalanceKmId: fixedSubjects.transferIn, balanceZy, ...by(finance, 1) },
]

/** `month` is its first day, `turn` counts the months. */
function ofMonth(month: Dayjs, turn: number, cash: number): Event[] {
  // The days used below go no higher than 28, so that they exist in February too. A later day
  // would slip into the next month.
  const on = (day: number) => month.date(day)
  const previous = month.subtract(1, 'month')
  // Takes the cost as a positive number and books it as money going out of the main bank account.
  const fixed = (day: number, je: number, dmBalanceKmId: number, balanceZy: string, dmPartnerId?: number): Event => ({
    accountId: bank,
    day: on(day),
    je: -je,
    dmBalanceKmId,
    balanceZy,
    dmPartnerId,
    ...by(finance, turn),
  })
  // Some items alternate by turn: odd months have a campaign and even ones a purchase with lines.
  // Turns 2, 6 and 10 add a prepayment, whose ysyfBj of 1 keeps it out of the planted invoices.
  // The transfers refill the bank and the cash box, so their amounts can't change freely: the test
  // wants all accounts above zero at any moment.
  return [
    fixed(5, 8500, 5500001, `${month.month() + 1}月房租`, landlord),
    // The work of the month before.
    {
      ...fixed(10, 52600 + (turn % 3) * 800, fixedSubjects.wages, `${previous.month() + 1}月工资`),
      reportYearMonth: previous.format('YYYY-MM'),
      reportYearMonthShow: 1,
    },
    fixed(15, 11280.4, 5400003, '社保公积金'),
    fixed(18, between(420, 880, turn), 5500002, '水电费', landlord),
    fixed(20, 199, 5500003, '宽带与电话'),
    fixed(28, 35, 5800001, '账户管理费'),
    ...(turn % 3 === 0 ? [fixed(16, between(2600, 4200, turn), 5800003, '季度增值税及附加')] : []),
    {
      accountId: dollars,
      day: on(12),
      je: between(1400, 3900, turn),
      dmBalanceKmId: fixedSubjects.sales,
      dmPartnerId: 16,
      balanceZy: '外贸礼品订单',
      ...by(sales, turn),
    },
    ...(turn % 2
      ? [
          {
            accountId: dollars,
            day: on(22),
            je: -between(260, 640, turn),
            dmBalanceKmId: 5600001,
            balanceZy: '海外平台推广',
            ...by(sales, turn),
          },
        ]
      : []),
    ...earnedBeside(month, turn),
    ...transfer(on(25), alipay, bank, 11000, '门店收款转基本户'),
    ...transfer(on(26), weChat, cash, 900, '补充备用金'),
    claim(on(24), turn),
    ...(turn % 2 ? [campaign(on(8), turn)] : [stationery(on(9), turn)]),
    ...(turn % 4 === 2 ? [{ ...fixed(11, 6000, fixedSubjects.purchase, '礼盒备货预付款', 19), ysyfBj: 1, dmProjectId: newYear }] : []),
  ]
}

/** What comes in beside the sales. */
function earnedBeside(month: Dayjs, turn: number): Event[] {
  const earned = (accountId: number, day: number, je: number, dmBalanceKmId: number, balanceZy: string, dept: number): Event => ({
    accountId,
    day: month.date(day),
    je,
    dmBalanceKmId,
    balanceZy,
    ...by(dept, turn),
  })
  return [
    earned(bank, 6, 1600, 5100004, '仓库隔间转租', office),
    earned(bank, 17, between(2400, 5200, turn + 5), fixedSubjects.services, '企业礼品设计服务费', sales),
    earned(weChat, 27, between(60, 180, turn), 5200004, '废纸箱回收', store),
    ...(turn % 3 === 2 ? [earned(bank, 21, between(80, 160, turn), 5200001, '活期存款结息', finance)] : []),
  ]
}

/** An expense claim with a line for each kind of cost. */
function claim(day: Dayjs, turn: number): Event {
  // Shifting the turn gives each of the three costs a share of its own.
  const [trip, taxis, meals] = [between(480, 1260, turn), between(60, 190, turn + 1), between(150, 420, turn + 2)]
  const line = (dmBalanceKmId: number, je: number, balanceZy: string) => ({
    dmBalanceKmId,
    balanceJe: je.toFixed(2),
    balanceZy,
    dmDeptId: sales,
  })
  // The entry has no subject itself, since each line carries one. Its amount is the sum of the
  // lines; plantPart later rounds off what floating point adds.
  return {
    accountId: secondBank,
    day,
    je: -(trip + taxis + meals),
    balanceZy: '出差报销',
    employeeId: pick(handlers[sales], turn),
    lines: [line(5700001, trip, '往返车票与住宿'), line(5700002, taxis, '市内打车'), line(5600002, meals, '客户餐叙')],
  }
}

/** Goods with their quantities and prices. */
function stationery(day: Dayjs, turn: number): Event {
  const line = (balanceHwId: number, count: number, price: number) => ({
    dmBalanceKmId: fixedSubjects.purchase,
    balanceHwId,
    balanceSl: String(count),
    balanceDj: String(price),
    balanceJe: (count * price).toFixed(2),
    dmDeptId: purchase,
  })
  // This runs for even turns only: 0, 4 and 8 buy gift boxes, 2, 6 and 10 bags. The lines come to
  // 720, 700, 2940 and 680, so the entry is -5040.
  const lines = [line(pens, 600, 1.2), line(notebooks, 200, 3.5), line(paper, 30, 98), line(turn % 4 ? bags : giftBoxes, 100, 6.8)]
  return {
    accountId: bank,
    day,
    je: -lines.reduce((sum, { balanceJe }) => sum + Number(balanceJe), 0),
    dmPartnerId: 17,
    balanceZy: '月度补货',
    employeeId: pick(handlers[purchase], turn),
    lines,
  }
}

/** An advertisement that several projects share. */
function campaign(day: Dayjs, turn: number): Event {
  // Turns 1, 5 and 9 have three projects and cost 1800, the other odd turns two projects and 1200.
  // Each share is 600, so the shares always make up the whole amount.
  const parts = [springFair, memberDay, shopFitting].slice(0, 2 + (turn % 4 === 1 ? 1 : 0))
  return {
    accountId: bank,
    day,
    je: -600 * parts.length,
    dmBalanceKmId: 5600001,
    dmPartnerId: 23,
    balanceZy: '海报与宣传册印刷',
    ...by(sales, turn),
    shares: parts.map((dmProjectId) => ({ dmProjectId, balanceProjectJe: '600.00' })),
  }
}

/**
 * The cash account is passed in because plantPart looks up its id in the database; the other ids
 * are fixed.
 */
const openings = (day: Dayjs, cash: number): Event[] =>
  [
    [bank, 226500],
    [secondBank, 42000],
    [alipay, 16860.5],
    [weChat, 4300],
    [dollars, 8200],
    [cash, 3600],
  ].map(([accountId, je]) => ({ accountId, day, je, dmBalanceKmId: fixedSubjects.opening, balanceZy: '期初余额' }))

/** All that happened up to today, in its order. */
export function yearUpTo(today: Dayjs, cash: number) {
  // Planted on 15 August 2026, this is 1 August 2025. The openings fall on 31 July, the monthly
  // items run to July 2026, and the weeks reach back 363 days to 17 August. So the openings
  // precede all months and weeks, and the current month has no monthly items that could lie in the
  // future.
  const firstMonth = today.date(1).subtract(12, 'month')
  return [
    ...openings(firstMonth.subtract(1, 'day'), cash),
    ...Array.from({ length: 12 }, (_, turn) => ofMonth(firstMonth.add(turn, 'month'), turn, cash)).flat(),
    ...Array.from({ length: 52 }, (_, week) => ofWeek(week, today, cash)).flat(),
    ...advanceEvents(today),
    ...claimEvents(today),
    ...applicationEvents(today),
  ].sort((a, b) => a.day.valueOf() - b.day.valueOf())
}

const parts = 10

export const journalSteps = Array.from({ length: parts }, (_, part) => (tx: Db, companyId: number) => plantPart(tx, companyId, part))

/**
 * Books one tenth of the year. The company needs an account of type CASH by now, or the
 * destructuring of the first row throws.
 */
async function plantPart(tx: Db, companyId: number, part: number) {
  const [{ cash }] = await tx
    .select({ cash: account.accountId })
    .from(account)
    .where(and(eq(account.companyId, companyId), eq(account.accountType, 'CASH')))
  const now = dayjs()
  // Ids and codes are given before the list is cut, so they follow the days and continue from one
  // part to the next. The sign of je moves into balanceIncPay, and the amount is stored without
  // it.
  const history = yearUpTo(now.startOf('day'), cash).map(({ day, je, ...entry }, index) => {
    // Spreads the entries over the working day, from 9:00 to 16:59: index 1 is noted at 9:37,
    // index 13 at 9:01. It counts on day being midnight. Entries of today are never noted later
    // than now.
    const noted = day.add(9 * 60 + ((index * 37) % 480), 'minute')
    return {
      ...entry,
      balanceId: index + 1,
      balanceCode: String(index + 1),
      balanceIncPay: je > 0 ? (1 as const) : (-1 as const),
      balanceJe: Math.abs(je).toFixed(2),
      balanceRq: day.format('YYYY-MM-DD'),
      createUserId: demoUserId,
      createTime: (noted.isAfter(now) ? now : noted).toDate(),
    }
  })
  // Rounded up so that nothing is left over: 1003 entries make nine parts of 101 and a last one of
  // 94.
  const size = Math.ceil(history.length / parts)
  await bookHistory(tx, companyId, history.slice(part * size, (part + 1) * size))
}
