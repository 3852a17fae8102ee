import type { IncPay } from '@/api/journal'

interface Verb {
  words: string
  /** Words that speak of money only where it, whoever gets it or a sum follows. */
  ofMoney?: string
  /** Which way money goes when the company does it. */
  way: IncPay
  /** The parties that do it, too, and T for a buyer of whom the text tells first: then money goes the other way. */
  others?: string
  /** It turns round what went before. */
  isBack?: boolean
  /** The subjects that it means by itself. */
  subjects?: Record<IncPay, string>
}

const lending = { 1: '借入资金', [-1]: '借出资金' }
const repaying = { 1: '收回借款', [-1]: '归还借款' }

const verbs: Verb[] = [
  { words: '收到\\p{L}{0,5}[退赔还]款 理赔 收(?!货(?!款))[到取回益]? \\p{L}{0,2}收入 回款 来[款账] 返[点利佣现]', way: 1, others: 'O' },
  {
    words:
      '(?<!话费|油卡|流量|[水电]费)充[值卡]?(?=\\s*[\\d.]+[元块]?\\s*[送赠]) 转?卖 销售 零售 营业额 流水 赚 提现 提取 中奖 退税 租给 租出 出租(?!车) 批发给 给的',
    way: 1,
  },
  { words: '(?<!发工资.*)(?:已?到|入|进)[账手] 已?到了?(?=\\s*$) (?<=[款钱])到了', way: 1 },
  { words: '[首到预]付 预[定订] 购[买置进]? 买 采购 收购 [请雇]人? 报销 代?垫付?', ofMoney: '进 花 发放?', way: -1, others: 'B' },
  {
    words: '支付 付 (?<=[\\d元块万千百]\\s*)给(?!了) 汇 转 缴纳? 交 充值? 拨 结(?=[上本])',
    ofMoney: '打 给 出(?!货) (?<![日周月])结',
    way: -1,
    others: 'BTSPO',
  },
  { words: '赔偿?付? 补偿', way: -1, others: 'BSPO' },
  { words: '退[还学伙票团课房订]? 返还', way: -1, others: 'SPO', isBack: true },
  { words: '还[\\sA]*\\p{L}?\\s*贷 月供', way: -1, subjects: repaying },
  { words: '归?还(?![没要差剩]|欠(?!款))', way: -1, others: 'BSPEO', isBack: true, subjects: repaying },
  { words: '借款?[给出走去]', way: -1, subjects: lending },
  { words: '借款', way: 1, others: 'E', subjects: lending },
  { words: '借', way: 1, others: 'BSPEO', subjects: lending },
]

const money = '[款费钱税租账货价]'
const endings = '[了过回来去出入走完掉清齐给]'

const patterns = verbs.map(({ words, ofMoney = '(?!)' }) => {
  const all = `${words} (?:${ofMoney})(?=${money}|${endings}|[工薪奖补]|U|\\p{Lu}*\\s*(?:\\d|$))`.replaceAll(' ', '|')
  // Not 押一付三.
  const before = '(?<![未没外]|押[一二三])(?:扫码|刷卡|[已代多少补实全先])?'
  // Not 付款码, 收费站, 提现手续费.
  const after = `(?!${money}?[码站机员单宝]|(?:[款账票卡]|(?<=现))手续)(?<object>${money}?)(?<ending>${endings}*)`
  return new RegExp(`${before}(?:${all})${after}`, 'uy')
})

const segmenter = new Intl.Segmenter('zh', { granularity: 'word' })

/** The verbs that speak of money, with what is said around each. */
export function verbsIn(text: string) {
  const found: (Verb & { before: string; after: string; isAside: boolean })[] = []
  let [end, isBare] = [0, false]
  // 只 counts after a number; elsewhere it is "only". 公转 is what planets do.
  for (const { index, segment } of segmenter.segment(text.replace(/(?<=\d)只|(?<=对)公/g, ' '))) {
    const matches = patterns.map((pattern) => {
      pattern.lastIndex = index
      return pattern.exec(text)
    })
    // A verb's character within another word says nothing: 鲜花, 收据.
    const at = matches.findIndex((match) => match && match[0].length >= segment.length)
    if (index < end || at < 0) continue
    const [{ groups, 0: said }, verb] = [matches[at]!, verbs[at]]
    const isObject = isBare && index === end && verb.way < 0
    end = index + said.length
    const after = groups!.ending.replace(/[了过]/g, '') + text.slice(end)
    // 收定金 500 尾款月底付
    const isLater = !after && /(?:[余尾]款|剩[下余]的?|其余)[^\d]*$/.test(text.slice(0, index))
    const isSold = found.some(({ way, others }) => way > 0 && !others)
    // It tells of something else: 卖花, 首付, 付的, or how what was sold was paid.
    const isAside =
      isObject ||
      /^(?:[首到预]付|借款)/.test(said) ||
      (text[index - 1] === '预' && said.startsWith('收')) ||
      after.startsWith('的') ||
      isLater ||
      (isSold && /^已?(?:转账|付[清款]?|结清)$/.test(text.slice(index)))
    isBare = !isAside && !groups!.object && !groups!.ending
    found.push({ ...verb, before: text.slice(0, index).slice(-40), after, isAside })
  }
  return found
}

export const startsWithVerb = (text: string) => verbsIn(text.slice(0, 20))[0]?.before === ''
