import type { InvoiceReading, InvoiceType } from '@/api/invoices'

/** The kinds of invoices as their codes number them. */
const types: Record<string, InvoiceType> = { '01': 1, '08': 1, '31': 1, '04': 2, '10': 2, '11': 2, '14': 2, '32': 2 }

const shape = /^01,(\d\d),(\d{10}|\d{12}|),(\d{8}|\d{20}),(-?\d{1,13}(?:\.\d{1,2})?),(\d{4})(\d\d)(\d\d),(\d{0,20})(?:,[\dA-Za-z,]*)?$/

/** What the text of an invoice's code says, or nothing if it is some other text. */
export function readCode(text: string): InvoiceReading | undefined {
  const [, kind, invoiceCode, invoiceNumber, amount, year, month, day, invoiceCheckCode] = shape.exec(text.trim()) ?? []
  const invoiceDate = `${year}-${month}-${day}`
  if (!types[kind] || !isDay(invoiceDate)) return undefined
  return {
    invoiceType: types[kind],
    invoiceCode,
    invoiceNumber,
    // Invoices of the newer kind, which have no code, give the total with its tax.
    [invoiceCode ? 'invoiceAmounts' : 'invoiceTotal']: Number(amount),
    invoiceDate,
    invoiceCheckCode,
    qrCode: text.trim(),
    qrType: '1',
  }
}

const isDay = (day: string) => !Number.isNaN(Date.parse(day)) && new Date(day).toISOString().startsWith(day)
