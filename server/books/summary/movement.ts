import type { IncPay } from '@/api/journal'
import { verbsIn } from './verbs'

const isToUs = /^(?:[来入]|[回下]来|.{0,2}[给还]?U)/
const isToOthers = /^\s*[给出走]?\s*\p{Lo}?[BSPEO]|^(?:回?[给去]|[出走])/u
const isForOthers = /(?:[代伤坏碎错]|[给向替帮为跟问找从在去]\s*\p{Lo}{0,3})[BSPEO]+\p{Lo}{0,2}\s*$/u
/** 饭店欠的, 欠我的, 老王租我冰柜 */
const isOwedToUs = /[BSPO店堂馆地校园队部站院]\S*欠|欠U|[BSPO][租买拿用订]了?U|[向问找跟从]U+[这那]?[里儿]?$/
/** Who breaks something pays for it: 客人弄坏台灯 赔 80. */
const doer = /(?:(B)(?:\w+|[弄打摔丢撞碰]\S*)?\s*|([SPO])|(E)\S*)$/
/** 学校来买, 公司来付 */
const isVisitor = /(?<![U原本后从])来$/
const isAboutBuyer = /(?<!\p{L})B/u

/** Who does it stands before the verb. So does for whom we do it. */
function doerOf(before: string) {
  if (isForOthers.test(before)) return ''
  if (isOwedToUs.test(before)) return 'O'
  if (isVisitor.test(before)) return 'B'
  return doer.exec(before)?.slice(1).find(Boolean) ?? (isAboutBuyer.test(before) ? 'T' : '')
}

/** Which way money went, by who gives it to whom, and the subject of a loan or its repayment. The last verb counts. */
export function movementIn(text: string, ofSubject?: IncPay): { way?: IncPay; subject?: string } {
  const [party] = /[BS]/.exec(text) ?? []
  // Who buys pays, who sells is paid.
  const usual = party && (party === 'B' ? 1 : -1)
  const found: ReturnType<typeof verbsIn> = []
  for (const verb of verbsIn(text)) {
    const { before, after, others = '', isBack } = verb
    // 老张把1200给了
    const by = doerOf(before.replace(/把[^把]*$/, ''))
    const earlier = usual ?? found.findLast(({ isBack }) => !isBack)?.way ?? (verb.subjects ? undefined : ofSubject)
    let { way } = verb
    if (isToUs.test(after) || /给U+$/.test(before)) way = 1
    else if (/给[BSPEO]+的$/.test(before)) way = -1
    else if (way < 0 && isToOthers.test(after)) way = -1
    else if (by && others.includes(by)) way = isBack ? 1 : (-way as IncPay)
    else if (isBack && earlier) way = -earlier as IncPay
    else if (/^回(?!预收)/.test(after)) way = 1
    found.push({ ...verb, way })
  }
  const last = found.findLast(({ isAside }) => !isAside) ?? found.at(-1)
  const isTrade = /[BS欠]/.test(text)
  return {
    way: last?.way ?? ofSubject ?? (isAboutBuyer.test(text) ? 1 : undefined),
    subject: isTrade ? undefined : last?.subjects?.[last.way],
  }
}
