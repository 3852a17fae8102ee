/*
 * Checks what is made of free summaries, by tables of texts with the results expected. The first
 * two tables and the tests of long input go through recognise with one fixed set of records, while
 * days and amounts are put straight to datesIn and amountsIn. Rows that depend on the day hold
 * because today is passed in, not taken from the clock. No server or database takes part.
 */
import dayjs from 'dayjs'
import { describe, expect, it } from 'vitest'
import { amountsIn } from './amounts'
import { datesIn } from './dates'
import { everydayWords } from './everydayWords'
import { recognise, type Records } from './recognise'

/** A Wednesday. */
const today = dayjs('2026-03-04')

const words = (id: number, ...words: string[]) => ({ id, words })
/**
 * The ids have to be keys of everydayWords for the cases to work: 打车 stands in no name here, yet
 * is expected to lead to 5700002. An id without such words gets one empty word beside its name.
 */
const subject = (id: number, name: string, kmLb: '收入' | '支出') => ({ id, words: [name, ...(everydayWords[id] ?? '').split(' ')], kmLb })

/**
 * Rows rest on names that overlap or hold signs with another meaning: 小山 begins 小山民宿, where the
 * longer name has to win, and 3号仓库 must give neither a day nor a sum.
 */
const records: Records = {
  account: [words(1, '基本户', '银行'), words(2, '门店收款', '支付宝'), words(3, '现金', '现金')],
  partner: [words(1, '小山'), words(2, '小山民宿'), words(3, '云杉文具厂', '云杉'), words(4, '3号仓库')],
  project: [words(1, '春季订货会', '春订'), words(2, '校园文具直供', '校园')],
  dept: [words(1, '销售部')],
  employee: [words(1, '周景行'), words(2, '沈知夏')],
  subject: [
    subject(1100000, '采购支出', '支出'),
    subject(5100003, '销售收入', '收入'),
    subject(5100004, '租赁收入', '收入'),
    subject(3200002, '借入资金', '收入'),
    subject(1200002, '归还借款', '支出'),
    subject(1200003, '借出资金', '支出'),
    subject(3200003, '收回借款', '收入'),
    subject(1300001, '材料费', '支出'),
    subject(5500001, '房租物业', '支出'),
    subject(5500004, '文具耗材', '支出'),
    subject(5200001, '利息收入', '收入'),
    subject(5200003, '政府补助', '收入'),
    subject(5400001, '工资', '支出'),
    subject(5400002, '奖金提成', '支出'),
    subject(5800002, '利息支出', '支出'),
    subject(5700002, '市内交通费', '支出'),
  ],
}

/** What is recognised, a single candidate without its list. */
function recognised(summary: string) {
  // isAmountUnsure is a plain boolean among lists of candidates. True becomes a list of one and
  // false an empty list, so that it drops out below like an item for which nothing was found.
  const { isAmountUnsure, ...lists } = recognise(summary, records, today)
  const found = Object.entries({ ...lists, isAmountUnsure: isAmountUnsure ? [{ value: true }] : [] }).map(
    ([item, list]) => [item, list.map((candidate: { value: unknown }) => candidate.value)] as const,
  )
  // Empty items are left out, so toEqual also fails when something is recognised that the row
  // doesn't name. Several values keep their order: 房租2000 must give the expense 5500001 before the
  // income 5100004.
  return Object.fromEntries(
    found.filter(([, values]) => values.length).map(([item, values]) => [item, values.length > 1 ? values : values[0]]),
  )
}

// Each row names the whole result. A day without a year is the latest one not ahead: 12-05 is
// 2025-12-05, seen from 4 March 2026. Who is named can turn a loan round: for the employee 周景行,
// 周景行借款 is money lent out, -1 with 1200003, whereas for the partner 小山 it is money borrowed, 1
// with 3200002. Where the text doesn't settle the way, both stay, as for 学校第2批货款.
it.each<[summary: string, expected: Record<string, unknown>]>([
  ['', {}],
  ['随便写写', {}],
  ['昨天周景行打车35', { date: '2026-03-03', employee: 1, km: 5700002, balanceIncPay: -1, amount: 35 }],
  ['付3月房租三千，基本户', { km: 5500001, balanceIncPay: -1, amount: 3000, account: 1 }],
  ['收到小山民宿货款1,200.50元', { partner: 2, km: 5100003, balanceIncPay: 1, amount: 1200.5 }],
  ['房租2000', { km: [5500001, 5100004], balanceIncPay: [-1, 1], amount: 2000 }],
  ['现金收货款2000', { account: 3, km: 5100003, balanceIncPay: 1, amount: 2000 }],
  ['给云杉文具厂打款 500', { partner: 3, km: 5500004, balanceIncPay: -1, amount: 500 }],
  ['今天门店收款1280', { date: '2026-03-04', account: 2, balanceIncPay: 1, amount: 1280 }],
  ['还银行贷款5万', { account: 1, km: 1200002, balanceIncPay: -1, amount: 50000 }],
  ['收房租2000', { km: 5100004, balanceIncPay: 1, amount: 2000 }],
  ['门店收款 付云杉货款3.5万', { account: 2, partner: 3, km: 1100000, balanceIncPay: -1, amount: 35000 }],
  ['给3号仓库买3箱复印纸，每箱120元，共360', { partner: 4, km: 5500004, balanceIncPay: -1, amount: [360, 120] }],
  ['春订和校园的文具耗材 500 销售部', { project: [1, 2], km: 5500004, balanceIncPay: -1, amount: 500, dept: 1 }],
  ['付1-3月房租9000', { km: 5500001, balanceIncPay: -1, amount: 9000 }],
  ['付双十一 打车 2000', { km: 5700002, balanceIncPay: -1, amount: 2000 }],
  ['12-05 打车 18', { date: '2025-12-05', km: 5700002, balanceIncPay: -1, amount: 18 }],
  ['学校第2批货款 300', { km: [1100000, 5100003], balanceIncPay: [-1, 1], amount: 300 }],
  ['今天营业额1,288.05元', { date: '2026-03-04', balanceIncPay: 1, amount: 1288.05 }],
  ['买收纳箱 八十块', { balanceIncPay: -1, amount: 80 }],
  ['周景行借款', { employee: 1, km: 1200003, balanceIncPay: -1 }],
  ['3月2日周景行向公司借5000', { date: '2026-03-02', employee: 1, km: 1200003, balanceIncPay: -1, amount: 5000 }],
  ['员工借款 800', { km: 1200003, balanceIncPay: -1, amount: 800 }],
  ['借款给周景行', { employee: 1, km: 1200003, balanceIncPay: -1 }],
  ['周景行借款 500 3月10日还', { employee: 1, km: 1200003, balanceIncPay: -1, amount: 500 }],
  ['周景行还款 300', { employee: 1, km: 3200003, balanceIncPay: 1, amount: 300 }],
  ['员工归还借款', { km: 3200003, balanceIncPay: 1 }],
  ['向周景行借款', { employee: 1, km: 3200002, balanceIncPay: 1 }],
  ['归还周景行借款', { employee: 1, km: 1200002, balanceIncPay: -1 }],
  ['还周景行借款 300', { employee: 1, km: 1200002, balanceIncPay: -1, amount: 300 }],
  ['还小山借款', { partner: 1, km: 1200002, balanceIncPay: -1 }],
  ['收到周景行还借款', { employee: 1, km: 3200003, balanceIncPay: 1 }],
  ['周景行还清借款', { employee: 1, km: 3200003, balanceIncPay: 1 }],
  ['银行借款50000', { account: 1, km: 3200002, balanceIncPay: 1, amount: 50000 }],
  ['小山借款', { partner: 1, km: 3200002, balanceIncPay: 1 }],
  ['周景行还银行贷款', { employee: 1, account: 1, km: 1200002, balanceIncPay: -1 }],
])('recognises %j', (summary, expected) => expect(recognised(summary)).toEqual(expected))

// 1 is money that comes in, -1 money that goes out. The same verb can mean either: 客户付 brings
// money in, 给客户付 sends it out. The sum may be one of the amounts named, as 500 beside 修车一共860, or
// their total, as 1600 + 87 = 1687 for rent with utilities. 8万6 is 86000, since the 6 takes a
// tenth of 万.
it.each<[summary: string, direction: 1 | -1, amount: number]>([
  // A verb's character within a noun
  ['鲜花货款收到500', 1, 500],
  ['买花瓶20个 180元', -1, 180],
  ['卖花380', 1, 380],
  ['首付款 收 25000', 1, 25000],
  ['收据1本15', -1, 15],
  ['收费员工资 3800', -1, 3800],
  ['提现手续费 2.5', -1, 2.5],
  ['山羊4只卖5200', 1, 5200],
  // Who pays whom
  ['模具 客户付 15000', 1, 15000],
  ['给客户付运费 150', -1, 150],
  ['会员周景行补交会费50', 1, 50],
  ['小山民宿买豆子 5公斤付来 900', 1, 900],
  ['供电局给了 500', 1, 500],
  ['给客户的返点300', -1, 300],
  ['工程款到了8万6', 1, 86000],
  ['客人给了我300块', 1, 300],
  ['客人来取货 付了尾款1300', 1, 1300],
  ['实验中学来买15把车锁 375', 1, 375],
  ['保险公司赔了玻璃钱 1200', 1, 1200],
  ['隔壁店还了1000', 1, 1000],
  ['工地欠的运费付了一半 5000', 1, 5000],
  ['货主结上周运费 3200', 1, 3200],
  ['老王租我冰柜 付300', 1, 300],
  ['房子租出去了 押一付三 8000', 1, 8000],
  ['两辆折叠车卖给装修公司 3960 已转账', 1, 3960],
  ['客人弄坏台灯 赔 80', 1, 80],
  ['向我姐借了10000周转', 1, 10000],
  ['还我哥 8000', -1, 8000],
  ['叉车保养 1200 对公转来', 1, 1200],
  ['客户差评赔20', -1, 20],
  ['狗咬伤客人 赔 80', -1, 80],
  ['货款付清 对方已收 8800', -1, 8800],
  ['饭店欠的肉钱还了2000', 1, 2000],
  ['欠饭店的肉钱还了2000', -1, 2000],
  ['材料欠款还了1500', -1, 1500],
  // Refunds
  ['供货商退款230', 1, 230],
  ['总部返还保证金5000', 1, 5000],
  ['批发商退定金2000', 1, 2000],
  ['退税 326.5', 1, 326.5],
  ['客户退货退款168', -1, 168],
  ['收到平台退款59', 1, 59],
  ['多付的运费退了25', 1, 25],
  ['多收的运费退了25', -1, 25],
  ['客户多打 200 已退回给他', -1, 200],
  ['化妆品 退回厂家 收回 540', 1, 540],
  // The last word counts
  ['预收学费 退 500', -1, 500],
  ['收废纸 付老张 60', -1, 60],
  ['收定金 500 尾款月底付', 1, 500],
  // What is still to come
  ['借给小山500 月底还', -1, 500],
  ['向小山借1000，下周还他', 1, 1000],
  ['交押金500 退租时退', -1, 500],
  ['收定金200 修好再付300', 1, 200],
  ['先给周景行300买料 多退少补', -1, 300],
  ['发工资 已到账 5人 共 26000', -1, 26000],
  // Which amount is the sum
  ['进货多付了200 一共付2050', -1, 2050],
  ['修车一共860 客人先给500', 1, 500],
  ['定做柜子总价2000 付定金500', -1, 500],
  ['付200人工费', -1, 200],
  ['餐具 400套 0.6元付240', -1, 240],
  ['咖啡 28 蛋糕 18 收 46', 1, 46],
  ['付款800订单号880123', -1, 800],
  ['平台账号199', -1, 199],
  ['卖鱼 320斤 8元一斤 2560', 1, 2560],
  ['客户付了 1 万', 1, 10000],
  ['会员充值500送50', 1, 500],
  ['充话费500送50', -1, 500],
  // Pay, and what was taken off it
  ['员工高温补贴600', -1, 600],
  ['给工人发补贴600', -1, 600],
  ['周景行工资5180 扣借支1500', -1, 5180],
  ['银行扣手续费5', -1, 5],
  // Who gives what back, or hands it over
  ['退回客户预收款500', -1, 500],
  ['退回预收余款200', -1, 200],
  ['物业把押金2000退了', 1, 2000],
  ['老张把1200给了', 1, 1200],
  ['把1200给了老张', -1, 1200],
  ['定金2000给永兴', -1, 2000],
  ['客户预定蛋糕定金100', 1, 100],
  ['预定瓷砖定金500', -1, 500],
  ['补贴拨下来4.8万', 1, 48000],
  ['结息12.37', 1, 12.37],
  ['贷款结息1386', -1, 1386],
  ['1502业主交物业费1500', 1, 1500],
  ['302租客交房租1600水电87', 1, 1687],
  ['录音棚收定金300 周五录音', 1, 300],
  ['卖了两个花瓶 一个120 一个95', 1, 215],
  ['工人预支2000周景行', -1, 2000],
  ['付工资 现金1260 支付宝980', -1, 2240],
])('makes of %s what a bookkeeper enters', (summary, direction, sum) => {
  // The first candidate of each list is what is compared, so their order matters and further ones
  // go unnoticed.
  const { balanceIncPay, amount } = recognise(summary, records, today)
  // An untouched form shows an expense.
  expect([balanceIncPay[0]?.value ?? -1, amount[0]?.value]).toEqual([direction, sum])
})

describe('days', () => {
  // A day that doesn't name its month or week is the latest one not ahead: on Wednesday 4 March,
  // 3号 is 3 March, 5号 falls back to 5 February and 周五 to 27 February. A full date stays as
  // written, even 2026-12-01. Ranges, impossible days and numbers of rooms or goods give no value;
  // undefined stands for an empty list as well as for a first entry without a value.
  it.each([
    ['今天', '2026-03-04'],
    ['前天', '2026-03-02'],
    ['大前天', '2026-03-01'],
    ['3号', '2026-03-03'],
    ['5号', '2026-02-05'],
    ['上月5日', '2026-02-05'],
    ['上个月底', '2026-02-28'],
    ['12月1日', '2025-12-01'],
    ['12/1 打车', '2025-12-01'],
    ['12.1 打车 30', '2025-12-01'],
    ['12月1 打车 30', '2025-12-01'],
    ['12.1元', undefined],
    ['二月十五号', '2026-02-15'],
    ['2026-12-01', '2026-12-01'],
    ['2025年12月31日', '2025-12-31'],
    ['周一', '2026-03-02'],
    ['周五', '2026-02-27'],
    ['上周日', '2026-03-01'],
    ['下周五', undefined],
    ['2月30日', undefined],
    ['3号楼', undefined],
    ['买5号电池两排18', undefined],
    ['8号包间', undefined],
    ['三十日内付清', undefined],
    ['买3/4弯头', undefined],
    ['付周一鸣工资', undefined],
    ['中山路5号 房租', undefined],
    ['5号付房租', '2026-02-05'],
    ['周五500买米', '2026-02-27'],
    ['5号打车30', '2026-02-05'],
    ['两周一次', undefined],
    ['3-5号', undefined],
    ['2月3日至5日', undefined],
    ['2/3-2/5', undefined],
    ['周一到周三', undefined],
    ['2026-01-01至2026-02-28', undefined],
    ['3-15室', undefined],
  ])('reads %s', (text, expected) => expect(datesIn(text, today)[0]?.value).toBe(expected))
})

it('offers only some of thousands that are named alike', () => {
  // Odd ids share a name of 120 signs and even ones a name of two. The text holds both names, so
  // 10,000 records match.
  const partner = Array.from({ length: 10_000 }, (_, id) => words(id, id % 2 ? '甲'.repeat(120) : '乙丙'))
  // recognise passes on each partner that namesIn returns, so the limit of 100 has to be kept
  // there.
  expect(recognise('甲'.repeat(120) + '乙丙', { ...records, partner }, today).partner).toHaveLength(100)
})

it('reads no more of a text than one can be long, whatever its signs stand for', () => {
  // NFKC writes this sign out as eighteen: 100 of them make 1800, which with the sum stays under
  // the 2000 that recognise reads.
  expect(recognised('ﷺ'.repeat(100) + ' 300元')).toMatchObject({ amount: 300 })
  // Here 3600 signs come before the sum, so the cut leaves it out. If the cut came ahead of
  // normalize, the 205 signs typed would pass whole and the 300 would be found.
  expect(recognised('ﷺ'.repeat(200) + ' 300元')).toEqual({})
})

describe('amounts', () => {
  // 500 in and 30 out go different ways, which leaves open what the entry is about. Two sums
  // without opposite verbs don't.
  it.each([
    ['收货款500 付运费30', true],
    ['货款500 运费30', false],
    ['原价500 折后420', false],
  ])('of %s may be several: %s', (text, isUnsure) => expect(amountsIn(text).isUnsure).toBe(isUnsure))

  // The sum most likely meant comes first, other numbers follow as choices. It may be worked out:
  // 3 pieces at 21.9 make 65.7, and 50000 + 1260 is 51260. Nothing is offered when quantity and
  // price don't fit together, as 箱 and 板, or when there are two quantities, as in 2间3晚. The text
  // is lowered because recognise does so before it calls amountsIn.
  it.each<[text: string, amounts: number[]]>([
    ['三百', [300]],
    ['三百五', [350]],
    ['一千二百元', [1200]],
    ['两万零五十', [20050]],
    ['3.5万', [35000]],
    ['3千5', [3500]],
    ['5k', [5000]],
    ['12块5', [12.5]],
    ['每包20一共100元', [100, 20]],
    ['¥88.80', [88.8]],
    ['1,234,567.89', [1234567.89]],
    ['0.1元', [0.1]],
    ['A4纸 单价20', []],
    ['衬衫3件，每件21.9元', [65.7, 21.9]],
    ['衬衫3件 21.9元/件 65.7', [65.7, 21.9]],
    ['每月3500元', [3500]],
    ['电费500 年底付的', [500]],
    ['3个人去了两次 60', [60]],
    ['一起吃饭', []],
    ['涨价20%', []],
    ['订单号20261201', []],
    ['住宿2晚 600', [600]],
    ['买3束花 60', [60]],
    ['95#汽油 300', [300]],
    ['3-1502室 8:30 修锁 80', [80]],
    ['3000*3=9000', [9000, 3000, 3]],
    ['T恤3件 80 240', [240, 80]],
    ['5毛', [0.5]],
    // No sums
    ['6栋1502 物业费1500', [1500, 1502]],
    ['卡尾号6688转500给油漆工', [500]],
    ['大门2100含安装100', [2100, 100]],
    ['货款含税11300', [11300]],
    ['工资5180扣借支1500', [5180, 1500]],
    ['货款先付1/2 5000', [5000]],
    ['30日龄鸡苗', []],
    // Quantities and prices
    ['6节课 每节150', [900, 150]],
    ['保安制服5套 一套120', [600, 120]],
    ['入户门3樘 1860/樘', [5580, 1860]],
    ['1260件*0.85', [1071, 0.85]],
    ['28人×65', [1820, 65]],
    ['鱼20斤 8块5一斤', [170, 8.5]],
    ['出车5天 每天80', [400, 80]],
    ['手套50盒 650', [650]],
    ['包席十桌 每桌888 先收订金两千', [2000, 888]],
    ['鸡蛋3箱 每板18', []],
    ['2间3晚 每间200', []],
    ['3月房租 每月3000', [3000]],
    // Several sums
    ['贷款本金5万利息1260', [51260, 1260, 50000]],
    ['工资2000加奖金300', [2300, 300, 2000]],
    ['充值300 充值300', [600, 300]],
    ['工资2800 扣押金200 实发2600', [2600, 2800, 200]],
    ['总价3600 定金1000', [1000, 3600]],
    ['水电费350(水80电270)', [350, 80, 270]],
    // Spoken
    ['结了四千五一共三天', [4500]],
    ['三千二一次结清', [3200]],
    ['一千八一个月', [1800]],
    ['壹万捌仟元整', [18000]],
  ])('reads %s', (text, amounts) => expect(amountsIn(text.toLowerCase()).amounts).toEqual(amounts))
})
