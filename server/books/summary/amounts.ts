import { numberOf, plainSigns } from './numerals'

/**
 * After these a number counts things, not money. Units of their own are told from words that begin with them (500家具) by the segmenter.
 */
const things =
  '(?:[个件箱包只张台次本支瓶吨斤克米盒套份单号楼期位层室路栋届桶笔袋条双辆把升寸折点度季倍成%间桌顿趟杯碗#]|人(?!工)|天(?!然气)|周(?![转末一二三四五六日天])|月(?!饼)|年(?![货终])|日(?![元常用])|块(?=板)|批(?!发)|[晚夜](?![饭餐宴宵])|名(?!片)|公[斤里]|平方|小时|分钟)'
const rarerThings = /^[节家板樘束头尾匹羽棵株朵盆粒颗根片卷捆筐坛罐听扇幅副对排场轮课页册枚面口座艘部堆床户车亩单桩例]$/

/** A spoken sum ends before 一共, 一次 and 一个月. */
const one = `一(?!${things}|[共起])`
const digit = `(?:[二两三四五六七八九]|${one})`

/** "1,200.50", "3.5万", "3千5" or "三百五". In "20一共" a word follows the number. */
const numbers = new RegExp(
  `(?:\\d{1,3}(?:,\\d{3})+(?!\\d)|\\d+)(?:\\.\\d+)?(?:[十百千万亿kw]+(?:\\d+|${digit})?|\\s+万(?!\\p{Lo}))*|` +
    `(?:[零〇一二两三四五六七八九]?[十百千万亿]+零?)+${digit}?|[零〇一二两三四五六七八九]+`,
  'gu',
)

const measures = new RegExp(`^(?!\\s+[月年][底末])\\s*${things}`)
const money = /^\s*(?:元|块(?!\s*\d{3})|圆|rmb|人民币)/
const totals = /(?:共计?|合计|总[共计额]|实[付收发]|=)[收付花卖给是为了到款:\s]*[¥￥]?\s*$/
/** What was paid stands beside its verb, other than what was paid too much. */
const paid =
  /(?<![多少补])(?:[收付花退还赔交给发打转卖]|进货|回款|[到入进]账|[定订]金|[打优]\p{L}{0,2}折?后)(?:[了到款回折]|一半|[定订尾余首][金款期付]款?)*[:\s]*[¥￥]?\s*$/u
/** 一共 860 先收 500 */
const ofTotal = /[共总]|合计|先|一半/
/** What one of several costs. Rent is paid by the month as a whole. */
const apieceBefore = /(?:单价|(?<![元块\d])每(?![年季月周天日晚])\p{L}{1,2})[是为:\s]*[¥￥]?\s*$/u
const apieceAfter = new RegExp(
  `^\\s*(?:[元块]钱?)?\\s*(?:[/每]|一(?=${things})(?!.\\s*\\d))(?!个?[年季月周天日晚]|次[结付交性])\\p{L}`,
  'u',
)

/** 大门2100含安装100, 工资5180扣借支1500, 面积120, 桌号12, 60*60 */
const aside = /(?:(?:含|其中|扣(?!除?后))\p{L}{0,6}|余额|面积|里程|读数|型号|[编桌工单]号|\*)\s*$/u
/** 1502业主, 302房租, 6栋1502 */
const isRoom = (number: string, before: string, after: string) =>
  /^\d{1,2}(?:0[1-9]|[12]\d)$/.test(number) &&
  (/栋\s*$/.test(before) || /^[房室]/.test(after) || (/^\s*$/.test(before) && /^[BPES]/.test(after)))

/** Numbers of something else: 桌号12, 尾号6688. */
const isCode = (number: string, before: string, after: string) =>
  /[a-z第]$|\d[-~:]$|尾号[:\s]*$/.test(before) ||
  (/号码?[:\s]*$/.test(before) && /^\d{5}/.test(number)) ||
  /^(?:[a-z]|[-~:]\d)/.test(after) ||
  /^\d{8,}$/.test(number) ||
  // 3/4弯头
  (/^\d\d?$/.test(number) && (/(?<!\d)\d\d?\/$/.test(before) || /^\/\d\d?(?!\d)/.test(after)))

/** The two before come to it: 3件 80 240, 咖啡 28 蛋糕 18 收 46. */
const isResult = (value: number, [one = 0, other = 0]: number[]) =>
  one > 1 && other > 1 && [one * other, one + other].some((result) => Math.abs(result - value) < 0.005)

/** "12块5", "三元五角" */
const withTenths = new RegExp(`^\\s*[元块]([\\d一二两三四五六七八九])(?:[角毛]|(?![\\d.]|${things}))`)

const segmenter = new Intl.Segmenter('zh', { granularity: 'word' })
const isThing = (after: string) => measures.test(after) || rarerThings.test([...segmenter.segment(after.slice(0, 6))][0]?.segment ?? '')

interface Item {
  /** As it is written. */
  number: string
  value: number
  /** All before it, and what stands beside it: in a long text that would be looked for from each of its signs. */
  before: string
  beside: string
  after: string
  isMoney: boolean
}

/** What one costs: 每箱65, 65一箱, 1860/樘. Any one, where no unit is named. */
const priceOf = ({ beside, after }: Item) =>
  /(?:每一?|(?<![十百千万])一)(?:个(?=[月小]))?(\p{L})\p{L}{0,3}[是为:\s]*[¥￥]?\s*$/u.exec(beside)?.[1] ??
  /^\s*(?:[元块]钱?)?\s*(?:[/每]|一)(?:个(?=[月小]))?(\p{L})/u.exec(after)?.[1] ??
  (/(?:单价|各)[是为:\s]*[¥￥]?\s*$/.test(beside) ? '' : undefined)

/** Whether it counts what has that price. 3月 is a month, 26年 a year. */
function isCountOf(unit: string, { value, after }: Item) {
  if (unit === '月') return /^\s*个月/.test(after)
  if (unit === '年' && value > 9) return false
  return new RegExp(unit ? `^\\s*${unit === '人' ? '[人个位名]' : `(?:个(?=小))?${unit}`}` : `^\\s*(?![楼号室期栋月年日])${things}`).test(
    after,
  )
}

/** 6节课 每节150, 1260件*0.85. The other numbers are no sums. */
function productOf(items: Item[], others: Item[]) {
  // Nobody writes so many for one product, and each would be compared with each.
  if (items.length > 10) return
  const links = items.slice(1).map(({ before }, at) => before.slice(items[at].before.length + items[at].number.length))
  const isCounted = items.some(({ after }) => isThing(after)) || !/^\p{L}/u.test(items.at(-1)?.after ?? '')
  if (links.length && links.every((link) => /^\s*\p{L}{0,2}\s*\*\s*$/u.test(link)) && isCounted)
    return items.reduce((product, { value }) => product * value, 1)
  const prices = items.flatMap((item) => {
    const unit = priceOf(item)
    const counts = unit === undefined ? [] : items.filter((other) => other !== item && isCountOf(unit, other))
    return counts.length ? [{ item, counts }] : []
  })
  const [{ item, counts } = { item: undefined, counts: [] }] = prices
  if (!item || prices.length > 1 || counts.length > 1) return
  const isOnly = others.every((other) => other === item || other === counts[0])
  return isOnly ? item.value * counts[0].value : undefined
}

/** A total, or a part of one, a discount, a gift, money both ways: they aren't added up. */
const belonging =
  /[总共含送赠扣减免抵欠差剩余找退折先借]|合计|其中|[定订]金|[首尾]款|优惠|一半|原价|[应实][收付发]|多[收付]|[收卖].*(?:[付买]|花[了掉])|(?:[付买]|花[了掉]).*[收卖]/
const payable = /(?:[费款金钱租资税息薪水电奖餐饭票工])\s*$/

/** Each is paid for something of its own: 现金1260 微信3420, 工资2000加奖金300, 200油费 30停车. */
function areSeparate(sums: Item[], text: string) {
  if (belonging.test(text)) return false
  const starts = sums.map(({ before }) => before.length)
  const ends = sums.map(({ before, number }) => before.length + number.length)
  const named = (from: number, to?: number) => /\p{L}/u.test(text.slice(from, to).replace(/^\s*(?:[元块圆]|加)/, ''))
  const areNamedBefore = starts.every((start, at) => named(ends[at - 1] ?? 0, start))
  const areNamedBehind = !named(0, starts[0]) && ends.every((end, at) => named(end, starts[at + 1]))
  const isEnded = ({ beside, after }: Item) => /^\s*(?:[元块圆加和及]|[^\p{Lo}\p{Ll}]|$)/u.test(after) || payable.test(beside)
  return areNamedBehind || (areNamedBefore && sums.every(isEnded))
}

/**
 * Sums of money in a text, the likeliest first: what was paid of a total, a total, what was paid, what the two numbers before come to, what
 * is called money, a number that no word follows, then any other that counts nothing else. A price apiece, or what is given on top, stands
 * beside them, but is no sum by itself. A quantity and its price are multiplied, what was paid for several things is added up.
 */
export function amountsIn(summary: string): { amounts: number[]; isUnsure?: boolean } {
  const text = plainSigns(summary.replace(/\s+/g, ' ')).replace(/×|(?<=\d\p{Lo})x(?=\d)/gu, '*')
  const items = [...text.matchAll(numbers)].flatMap((match): Item[] => {
    const [number] = match
    const before = text.slice(0, match.index)
    if (number.length === 1 && /[\d一二两三四五六七八九十百千万][元块]$/.test(before)) return []
    const behind = text.slice(match.index + number.length)
    const beside = before.slice(-40)
    const isMoney = money.test(behind) || /[¥￥]\s*$/.test(beside)
    // 科目二, 一起
    if (/^[零〇一二两三四五六七八九]$/.test(number) && !isMoney && (number === '一' || !isThing(behind))) return []
    const [tenths = '', tenth = '0'] = withTenths.exec(behind) ?? []
    const value = /^[角毛]/.test(behind) ? numberOf(number) / 10 : numberOf(number) + numberOf(tenth) / 10
    return [{ number, value: Number(value.toFixed(2)), before, beside, after: behind.slice(tenths.length), isMoney }]
  })
  const found = items.flatMap((item, at) => {
    const { number, value, before, beside, after, isMoney } = item
    const isChinese = !/\d/.test(number)
    const isNumber = /[\d零一二两三四五六七八九]|^十/.test(number) && (!isChinese || isMoney || /[十百千万]/.test(number))
    if (!isNumber || !value || (!isMoney && (isCode(number, before, after) || isThing(after)))) return []
    const isAlone = /^(?:$|[^\p{Lo}\p{Ll}\d)])/u.test(after)
    const isTotal = totals.test(beside)
    const isPaid = isAlone && paid.test(beside)
    const earlier = items.slice(Math.max(0, at - 2), at).map(({ value }) => value)
    const signs = [true, isAlone, isMoney, isResult(value, earlier), isPaid, isTotal, isPaid && ofTotal.test(before)]
    const isApiece = apieceBefore.test(beside) || apieceAfter.test(after)
    const isGift = /\d\s*[送赠]$/.test(before)
    const isDoubtful =
      aside.test(beside) || /^\*/.test(after) || isRoom(number, before, after) || (/[a-z]\s$/.test(before) && /^\d\d?$/.test(number))
    return [{ item, value, rank: !isTotal && (isApiece || isGift) ? -1 : isDoubtful ? 0 : signs.lastIndexOf(true) + 1 }]
  })
  const sums = found.filter(({ rank }) => rank > 0)
  const known = sums.map(({ item }) => item)
  const product = productOf(
    items,
    items.filter((item) => known.includes(item) || isCountOf('', item)),
  )
  const ranked = found.sort((a, b) => b.rank - a.rank)
  const [{ rank: best = 0 } = {}, { rank: next = -1 } = {}] = ranked
  const isClear = best > next && (best > 3 || next < 1)
  const total = known.reduce((sum, { value }) => sum + value, 0)
  // 水电费350(水80电270)
  const whole = known.length > 2 && known.find(({ value }) => Math.abs(value * 2 - total) < 0.005)
  const sum = product ?? (isClear || known.length < 2 ? undefined : whole ? whole.value : areSeparate(known, text) ? total : undefined)
  if (sum === undefined && ranked.every(({ rank }) => rank < 0)) return { amounts: [] }
  const amounts = [...(sum === undefined ? [] : [Number(sum.toFixed(2))]), ...ranked.map(({ value }) => value)]
  return { amounts: [...new Set(amounts)], isUnsure: sum === undefined && !isClear }
}

/** 500买米, but neither 2排 nor 三楼 */
export function startsWithSum(text: string) {
  const [{ 0: number, index } = { 0: '', index: -1 }] = text.slice(0, 40).matchAll(numbers)
  return /^\s*[¥￥]?$/.test(text.slice(0, Math.max(index, 0))) && /[\d十百千万]/.test(number) && !isThing(text.slice(index + number.length))
}
