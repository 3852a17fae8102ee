import { numberOf } from './numerals'

/** "1,200.50", "3.5万", "3千5" or "三百五". In "20一共" a word follows the number. */
const numbers =
  /(?:\d{1,3}(?:,\d{3})+(?!\d)|\d+)(?:\.\d+)?(?:[十百千万亿kw]+(?:\d+|[一二两三四五六七八九])?|\s+万(?!\p{Lo}))*|[零〇一二两三四五六七八九十百千万亿]+/gu

/** After these a number counts things, not money. */
const things =
  '(?:[个件箱包只张台次本支瓶吨斤克米盒套份单号楼期位层室路栋届桶笔袋条双辆把升寸折点度季倍成%间桌顿趟杯碗#]|人(?!工)|天(?!然气)|周(?!转)|月(?!饼)|年(?![货终])|块(?=板)|批(?!发)|[晚夜](?![饭餐宴宵])|名(?!片)|公[斤里]|平方|小时|分钟)'
const measures = new RegExp(`^(?!\\s+[月年][底末])\\s*${things}`)
const money = /^\s*(?:元|块(?!\s*\d{3})|圆|rmb|人民币)/
const totals = /(?:共计?|合计|总[共计额]|实[付收发]|=)[收付花卖给是为了到款:\s]*[¥￥]?\s*$/
/** What was paid stands beside its verb, other than what was paid too much. */
const paid = /(?<![多少补])(?:[收付花退还赔交给发打转卖]|进货|回款|[到入进]账)(?:[了到款回]|[定订尾余首][金款期付]款?)*[:\s]*[¥￥]?\s*$/
/** 一共 860 先收 500 */
const ofTotal = /[共总]|合计/
/** What one of several costs. Rent is paid by the month as a whole. */
const apieceBefore = /(?:单价|(?<![元块\d])每(?![年季月周天日晚])\p{L}{1,2})[是为:\s]*[¥￥]?\s*$/u
const apieceAfter = new RegExp(`^\\s*(?:[元块]钱?)?\\s*(?:[/每]|一(?=${things}))(?![年季月周天日晚])\\p{L}`, 'u')

/** The two before come to it: 3件 80 240, 咖啡 28 蛋糕 18 收 46. */
const isResult = (value: number, [one = 0, other = 0]: number[]) =>
  one > 1 && other > 1 && [one * other, one + other].some((result) => Math.abs(result - value) < 0.005)

/**
 * Sums of money in a text, the likeliest first: what was paid of a total, a total, what was paid, what the two numbers before come to, what
 * is called money, a number that no word follows, then any other that counts nothing else. A price apiece, or what is given on top, stands
 * beside them, but is no sum by itself.
 */
export function amountsIn(summary: string): number[] {
  const text = summary.replace(/\s+/g, ' ')
  const matches = [...text.matchAll(numbers)]
  const values = matches.map(([number]) => numberOf(number))
  const found = matches.flatMap((match, at) => {
    const [before, after] = [text.slice(0, match.index), text.slice(match.index + match[0].length)]
    // What stands beside a number is short. In a long text it would be looked for from each of its signs.
    const beside = before.slice(-40)
    const isMoney = money.test(after) || /[¥￥]\s*$/.test(beside)
    const isChinese = !/\d/.test(match[0])
    const isNumber = /[\d零一二两三四五六七八九]|^十/.test(match[0]) && (!isChinese || isMoney || /[十百千万]/.test(match[0]))
    const isCode =
      /[a-z第]$|\d[-~:]$/.test(before) ||
      (/号码?[:\s]*$/.test(before) && /^\d{5}/.test(match[0])) ||
      /^(?:[a-z]|[-~:]\d)/.test(after) ||
      /^\d{8,}$/.test(match[0])
    const isAlone = /^(?:$|[^\p{Lo}\p{Ll}\d)])/u.test(after)
    const isTenths = match[0].length === 1 && /[\d一二两三四五六七八九十百千万][元块]$/.test(before)
    if (!isNumber || isTenths || (!isMoney && (isCode || measures.test(after)))) return []
    const value = /^[角毛]/.test(after) ? values[at] / 10 : values[at] + tenths(after)
    const isApiece = apieceBefore.test(beside) || apieceAfter.test(after)
    const isGift = /\d\s*[送赠]$/.test(before)
    const isTotal = totals.test(beside)
    const isPaid = isAlone && paid.test(beside)
    const isPart = isPaid && ofTotal.test(before)
    const signs = [isAlone, isMoney, isResult(value, values.slice(Math.max(0, at - 2), at)), isPaid, isTotal, isPart]
    const rank = !isTotal && (isApiece || isGift) ? -1 : signs.lastIndexOf(true) + 1
    return value > 0 ? [{ value: Number(value.toFixed(2)), rank }] : []
  })
  if (found.every(({ rank }) => rank < 0)) return []
  return [...new Set(found.sort((a, b) => b.rank - a.rank).map(({ value }) => value))]
}

/** "12块5", "三元五角" */
function tenths(after: string) {
  const [, sign] = new RegExp(`^\\s*[元块]([\\d一二两三四五六七八九])(?:[角毛]|(?![\\d.]|${things}))`).exec(after) ?? []
  return sign ? numberOf(sign) / 10 : 0
}
