import type { InvoiceReading, InvoiceText } from '@/api/invoices'
import { validateUtil } from '@/utils/validateUtil'

/** A piece of text and where it stands on the page, counted from the lower left. */
interface Piece {
  text: string
  x: number
  y: number
  width: number
  size: number
}

/** Blocks of an invoice have their name beside them, written downwards. */
interface Heading {
  name: string
  x: number
  top: number
  bottom: number
}

const headingLetters = /^[购买销售方信息密码区备注]$/

function headingsOf(letters: Piece[]) {
  const headings: Heading[] = []
  for (const { text, x, y, size } of [...letters].sort((a, b) => b.y - a.y)) {
    const above = headings.find((heading) => Math.abs(heading.x - x) < size / 2 && heading.bottom - y < 3 * size)
    if (above) Object.assign(above, { name: above.name + text, bottom: y - size })
    else headings.push({ name: text, x, top: y + 2 * size, bottom: y - size })
  }
  return headings.filter(({ name }) => /^(购买方|销售方|密码区|备注)/.test(name))
}

/** The text of each block by the beginning of its name, and under "" what stands in none. */
function blocksOf(pieces: Piece[]) {
  const letters = pieces.filter(({ text }) => headingLetters.test(text))
  const headings = headingsOf(letters)
  const blocks: Record<string, string> = {}
  for (const line of linesOf(pieces.filter((piece) => !headings.some((heading) => isPart(piece, heading))))) {
    const beside = headings.filter(({ top, bottom }) => line[0].y < top && line[0].y > bottom - line[0].size)
    let last = { name: '', end: -Infinity }
    for (const piece of line) {
      const heading = beside.filter(({ x }) => x < piece.x).sort((a, b) => b.x - a.x)[0]
      const name = heading?.name.slice(0, 2) ?? ''
      const isNext = name === last.name && piece.x - last.end < piece.size / 4
      blocks[name] = `${blocks[name] ?? ''}${isNext ? '' : ' '}${piece.text}`
      last = { name, end: piece.x + piece.width }
    }
    for (const name of Object.keys(blocks)) blocks[name] += '\n'
  }
  return blocks
}

const isPart = ({ text, x, y, size }: Piece, heading: Heading) =>
  headingLetters.test(text) && Math.abs(heading.x - x) < size / 2 && y < heading.top && y > heading.bottom

/** From top to bottom, each from left to right. */
function linesOf(pieces: Piece[]) {
  const lines: Piece[][] = []
  for (const piece of [...pieces].sort((a, b) => b.y - a.y)) {
    const line = lines.at(-1)
    if (line && line[0].y - piece.y < piece.size / 2) line.push(piece)
    else lines.push([piece])
  }
  return lines.map((line) => line.sort((a, b) => a.x - b.x))
}

/** Labels are set with blanks between their letters. */
const spaced = (label: string) => [...label].join('\\s*')

const ofParty = { Name: '名称', Number: '纳税人识别号', Address: '地址、电话', Bank: '开户行及账号' }
const signatures = { receiver: '收款人', reviewer: '复核', issuer: '开票人' }
const others = ['统一社会信用代码', '发票代码', '发票号码', '开票日期', '校验码', '机器编号', '销售方', '备注']
const anyLabel = [...Object.values(ofParty), ...Object.values(signatures), ...others].map(spaced).join('|')

/** What follows the label, up to the next one. */
const after = (text: string, label: string) =>
  new RegExp(`${spaced(label)}\\s*[:：]([^]*?)(?=(?:${anyLabel})\\s*[/:：（(]|$)`).exec(text)?.[1] ?? ''

/** Between two numbers a blank is all that keeps them apart. A text with characters that the form refuses is left out as a whole. */
function fit(text: string) {
  const dense = text
    .trim()
    .replace(/(?<=\w)\s+(?=\w)/g, '，')
    .replace(/[\s.·、]/g, '')
  return validateUtil.title.test(dense) ? dense : ''
}

function noteIn(text: string) {
  const note = text.trim().replace(/\s+/g, ' ').slice(0, 126)
  return validateUtil.safeText.test(note) ? note : ''
}

const compact = (text: string) => text.replace(/\s/g, '')

const cents = (text = '') => Math.round(Number(text.replace(/,/g, '')) * 100)

function amountsIn(text: string): InvoiceReading {
  const money = '[¥￥]\\s*(-?[\\d,]+\\.\\d\\d)'
  const total = new RegExp(`小\\s*写\\s*[)）]\\s*${money}`).exec(text)
  if (!total) return {}
  const invoiceTotal = cents(total[1])
  const sum = new RegExp(`(?<!价\\s*税\\s*)合\\s*计\\s*${money}\\s*(?:${money}|\\*+|免税)`).exec(text)
  const [amount, tax] = [cents(sum?.[1]), cents(sum?.[2] ?? '0')]
  // Whatever doesn't add up was taken from the wrong place.
  if (!sum || amount + tax !== invoiceTotal) return { invoiceTotal: invoiceTotal / 100 }
  const rates = [...text.slice(0, sum.index).matchAll(/(\d{1,2}(?:\.\d+)?)%/g)].map(([, rate]) => Number(rate) / 100)
  const invoiceRate = tax ? rates.find((rate) => Math.abs(amount * rate - tax) < 5) : 0
  return {
    invoiceAmounts: amount / 100,
    invoiceRateAmounts: tax / 100,
    invoiceTotal: invoiceTotal / 100,
    ...(invoiceRate !== undefined && { invoiceRate }),
  }
}

/** Some programs write common characters as the radicals that look like them. */
const usual = (text: string) => text.replace(/[\u2f00-\u2fd5]/g, (radical) => radical.normalize('NFKC').replace('戶', '户'))

/** What is printed on an invoice, as far as its parts can be told apart. Nothing, if the page is none. */
export function readPrinted(pieces: Piece[]): InvoiceReading | undefined {
  const written = pieces.map((piece) => ({ ...piece, text: usual(piece.text).trim() })).filter(({ text }) => text)
  const { '': page = '', 购买: buyer = '', 销售: seller = '', 备注: remark = '' } = blocksOf(written)
  const [, invoiceNumber] = /^(\d{20}|\d{8})(?!\d)/.exec(compact(after(page, '发票号码'))) ?? []
  const [, year, month, day] = /^(\d{4})年(\d\d?)月(\d\d?)/.exec(compact(after(page, '开票日期'))) ?? []
  if (!invoiceNumber || !year) return undefined

  const texts: Partial<Record<InvoiceText, string>> = { remark: noteIn(remark) }
  for (const [field, label] of Object.entries(signatures)) texts[field as keyof typeof signatures] = fit(after(page, label))
  for (const [field, label] of Object.entries(ofParty)) {
    texts[`buyer${field as keyof typeof ofParty}`] = fit(after(buyer, label))
    texts[`seller${field as keyof typeof ofParty}`] = fit(after(seller, label))
  }
  const [, kind] = /(专用|普通)发票/.exec(compact(page)) ?? []
  return {
    ...(kind && { invoiceType: kind === '专用' ? 1 : 2 }),
    invoiceCode: /^(\d{12}|\d{10})(?!\d)/.exec(compact(after(page, '发票代码')))?.[1] ?? '',
    invoiceNumber,
    invoiceDate: [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-'),
    invoiceCheckCode: /^\d{20}(?!\d)/.exec(compact(after(page, '校验码')))?.[0] ?? '',
    ...texts,
    ...amountsIn(page),
  }
}
