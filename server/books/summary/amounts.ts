import { numberOf } from './numerals'

/** "1,200.50", "3.5万", "3千5" or "三百五". In "20一共" a word follows the number. */
const numbers =
  /(?:\d{1,3}(?:,\d{3})+(?!\d)|\d+)(?:\.\d+)?(?:[十百千万亿kw]+(?:\d+|[一二两三四五六七八九])?)*|[零〇一二两三四五六七八九十百千万亿]+/g

/** After these a number counts things, not money. */
const measures =
  /^\s*(?:[个件箱包只张台次人天月年本支瓶吨斤克米盒套份单号楼期位层室路栋届桶笔袋条双辆把升寸折点度周季倍成%间桌顿趟杯碗#]|块(?=板)|批(?!发)|[晚夜](?![饭餐宴宵])|名(?!片)|公[斤里]|平方|小时|分钟)/
const money = /^\s*(?:元|块|圆|rmb|人民币)/
const totals = /(?:共计?|合计|总[共计额价]|实[付收]|=)[是为:：\s]*[¥￥]?\s*$/
/** What one of several costs. Rent is paid by the month as a whole. */
const apieceBefore = /(?:单价|每(?![年季月周天日晚])\p{L}{1,2})[是为:：\s]*[¥￥]?\s*$/u
const apieceAfter = /^\s*[元块]?\s*[/每](?![年季月周天日晚])\p{L}/u

/**
 * Sums of money in a text, the likeliest first: a total, what is called money, a number that no word follows, then any other that
 * counts nothing else. A price apiece stands beside them, but is no sum by itself.
 */
export function amountsIn(text: string): number[] {
  const found = [...text.matchAll(numbers)].flatMap((match) => {
    const [before, after] = [text.slice(0, match.index), text.slice(match.index + match[0].length)]
    const isMoney = money.test(after) || /[¥￥]\s*$/.test(before)
    const isChinese = !/\d/.test(match[0])
    const isNumber = /[\d零一二两三四五六七八九]|^十/.test(match[0]) && (!isChinese || isMoney || /[十百千万]/.test(match[0]))
    const isCode = /[a-z第]$|\d[-~:]$/.test(before) || /^(?:[a-z]|[-~:]\d)/.test(after) || /^\d{8,}$/.test(match[0])
    const isAlone = /^(?:$|[^\p{L}\d])/u.test(after)
    const isTenths = match[0].length === 1 && /[\d一二两三四五六七八九十百千万][元块]$/.test(before)
    if (!isNumber || isTenths || (!isMoney && (isCode || measures.test(after)))) return []
    const value = numberOf(match[0]) + tenths(after)
    const isApiece = apieceBefore.test(before) || apieceAfter.test(after)
    const rank = totals.test(before) ? 3 : isApiece ? -1 : isMoney ? 2 : Number(isAlone)
    return value > 0 ? [{ value: Number(value.toFixed(2)), rank }] : []
  })
  if (found.every(({ rank }) => rank < 0)) return []
  return [...new Set(found.sort((a, b) => b.rank - a.rank).map(({ value }) => value))]
}

/** "12块5", "三元五角" */
function tenths(after: string) {
  const [, sign] = /^\s*[元块]([\d一二两三四五六七八九])(?:[角毛]|(?![\d.个件箱包只张台次人天本支瓶]))/.exec(after) ?? []
  return sign ? numberOf(sign) / 10 : 0
}
