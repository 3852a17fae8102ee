/**
 * Reads numbers written in Chinese signs, in digits or in a mix of both, and rewrites the formal
 * signs used for sums as the everyday ones that numberOf can read.
 */
const digits = '零一二三四五六七八九'
const units: Record<string, number> = { 十: 10, 百: 100, 千: 1000, k: 1000, 万: 1e4, w: 1e4, 亿: 1e8 }

const digitOf = (sign: string) => (sign === '两' ? 2 : sign === '〇' ? 0 : digits.indexOf(sign))

const formal = '壹贰叁肆伍陆柒捌玖拾佰仟萬'
const formalSum = new RegExp(`[${formal}零万亿]*[拾佰仟萬][${formal}零万亿]*|[${formal}]+(?=[元圆万亿])`, 'g')

/** 壹万捌仟元 as 一万八千元. A single sign may be a name. */
export const plainSigns = (text: string) =>
  text.replace(formalSum, (sum) => sum.replace(/./g, (sign) => '一二三四五六七八九十百千万'[formal.indexOf(sign)] ?? sign))

/** Reads "1,200", "3.5万", "三百五", "两千零五十" and "3千5". */
export function numberOf(text: string): number {
  let [whole, section, last, lastUnit, hasZero] = [0, 0, 0, 1, false]
  for (const token of text.replaceAll(/[,\s]/g, '').match(/\d+(?:\.\d+)?|./g) ?? []) {
    const unit = units[token]
    if (!unit) {
      last = /\d/.test(token) ? Number(token) : digitOf(token)
      // 三百零五 is 305, not 350: the zero keeps the 5 from taking a unit.
      hasZero ||= last === 0
      continue
    }
    if (unit < 1e4) section += (last || 1) * unit
    else {
      whole += (section + last || 1) * unit
      section = 0
    }
    last = 0
    lastUnit = unit
    hasZero = false
  }
  // "三百五" leaves out the unit that follows.
  const isShort = lastUnit >= 100 && last < 10 && Number.isInteger(last) && !hasZero
  // In 三百五 section is 300, last is 5 and lastUnit is 100, so the 5 counts 100 / 10 = 10 times:
  // 350.
  return Number((whole + section + last * (isShort ? lastUnit / 10 : 1)).toFixed(2))
}
