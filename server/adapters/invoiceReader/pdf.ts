/*
 * Reads the first page of a PDF in two ways: its text, with places, goes to readPrinted, then the
 * page is drawn and searched for a QR code. The two results are merged, and nothing is returned
 * when neither finds an invoice.
 */
import { dirname } from 'node:path'
import { createRequire } from 'node:module'
import { getDocument, type PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'
import type { InvoiceReading } from '@/api/invoices'
import { codeIn, maxPoints } from './picture'
import { readPrinted } from './printed'

const library = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'))

/** The invoice on the first page: what is printed there, and what its code says. */
export async function readPdf(file: Buffer): Promise<InvoiceReading | undefined> {
  const pdf = await getDocument({
    data: new Uint8Array(file),
    cMapUrl: `${library}/cmaps/`,
    standardFontDataUrl: `${library}/standard_fonts/`,
    wasmUrl: `${library}/wasm/`,
    maxImageSize: maxPoints,
    verbosity: 0,
  }).promise
  const page = await pdf.getPage(1)
  const { items } = await page.getTextContent()
  const printed = readPrinted(
    items.flatMap((item) => {
      if (!('str' in item)) return []
      // The length of this column is the letters' height even when the text is turned; upright
      // text with 0 and 9 gives 9.
      const [, , tilt, size, x, y] = item.transform as number[]
      return [{ text: item.str, x, y, width: item.width, size: Math.hypot(tilt, size) }]
    }),
  )
  // Without a code, or on a page that can't be drawn, what is printed still stands.
  const coded = await codeOn(page, pdf.canvasFactory as CanvasFactory).catch(() => undefined)
  // Spread last, the code's fields win over the printed ones.
  return printed || coded ? { ...printed, ...coded } : undefined
}

interface CanvasFactory {
  create(width: number, height: number): { canvas: HTMLCanvasElement; context: CanvasRenderingContext2D }
}

async function codeOn(page: PDFPageProxy, canvases: CanvasFactory) {
  const { width, height } = page.getViewport({ scale: 1 })
  // The longer side always becomes 2000 points, whatever size the page claims: 640 by 420 is drawn
  // as 2000 by 1313.
  const viewport = page.getViewport({ scale: 2000 / Math.max(width, height) })
  const { canvas, context } = canvases.create(Math.ceil(viewport.width), Math.ceil(viewport.height))
  await page.render({ canvas, viewport }).promise
  return codeIn(context.getImageData(0, 0, canvas.width, canvas.height))
}
