export { dateFormat, dateMinFormat, datetimeFormat, monthFormat } from './dateUtil'

/** For reading: of a number that has its decimals, 1234.50 gives 1,234.50. */
export const grouped = (number: string) => number.replace(/\d+/, (integer) => integer.replace(/\B(?=(\d{3})+$)/g, ','))

/**
 * parseFloat reads only the number a text starts with: ' 12.5元' gives 12.50, and '1,234' stops at
 * the comma and gives 1.00.
 */
export function numberFormat(value?: number | string | null, decimals = 2) {
  const number = parseFloat(String(value))
  if (!Number.isFinite(number)) return ''
  return (number < 0 ? '-' : '') + grouped(Math.abs(number).toFixed(decimals))
}

/** Unit prices, and what pay is worked out from, have up to four decimals. */
export const priceFormat = (price?: number | string | null) =>
  numberFormat(price, Math.min(4, Math.max(2, String(price).split('.')[1]?.length ?? 0)))

const places = ['', '拾', '佰', '仟']
const groupUnits = ['', '万', '亿', '万亿']
const foldZeros = (text: string) => text.replace(/零+/g, '零')

/**
 * A reading aid for amounts being typed: 1234.5 gives 1仟2佰3拾4元5角.
 * There is none below 1000, for negative amounts and beyond the last unit.
 */
export function amountToChinese(value?: number | string | null) {
  const text = String(value ?? '').trim()
  if (Number.isNaN(Number(text))) return value ?? ''
  // Leading zeros are dropped before the digits are counted, so '0999' has three and gets no
  // reading. A minus sign doesn't match, which leaves integer empty and fails the length check
  // too.
  const [, integer = '', decimals = ''] = /^0*(\d*)(?:\.(\d*))?$/.exec(text) ?? []
  if (integer.length < 4 || integer.length > 16) return ''
  return readInteger(integer) + '元' + readDecimals(decimals)
}

/**
 * Groups of four are cut from the right, so the first may be shorter. 100000001 becomes 1, 0000
 * and 0001, read as 1亿, 零 and 零1; foldZeros merges the two zeros into 1亿零1.
 */
function readInteger(digits: string) {
  const groups = digits.match(/\d{1,4}(?=(\d{4})*$)/g) ?? []
  const texts = groups.map((group, index) => {
    const unit = groupUnits[groups.length - 1 - index]
    const text = readGroup(group)
    return text ? text + unit : unit && '零'
  })
  return foldZeros(texts.join(''))
}

function readGroup(digits: string) {
  const texts = Array.from(digits, (digit, index) => (digit === '0' ? '零' : digit + places[digits.length - 1 - index]))
  return foldZeros(texts.join('')).replace(/零$/, '')
}

/**
 * Takes the text apart by characters: a missing digit counts as 0, and digits after the second are
 * cut, not rounded. '5' gives 5角, '05' gives 零5分.
 */
function readDecimals([tenths = '0', hundredths = '0']: string) {
  if (tenths === '0' && hundredths === '0') return ''
  return (tenths === '0' ? '零' : tenths + '角') + (hundredths === '0' ? '' : hundredths + '分')
}

interface NamedUser {
  userName?: string | null
  userAlias?: string | null
  userName4Show?: string | null
}

/**
 * Name and alias together go before userName4Show, which counts only when one of them is missing.
 */
export function userDisplayName(user?: NamedUser | null) {
  const { userName, userAlias, userName4Show } = user ?? {}
  if (userName && userAlias) return `${userName}(${userAlias})`
  return userName4Show || userName || userAlias || ''
}
