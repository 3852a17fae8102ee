import type { PDFPageProxy } from 'pdfjs-dist'

export interface PdfFile {
  pages: PDFPageProxy[]
  close: () => unknown
}

/** Opens a file of the phone, or the one at an address of our server. The library is loaded with the first one. */
export async function openPdf(source: Blob | string): Promise<PdfFile> {
  const { load } = await import('./pdfLibrary')
  const task = await load(source)
  try {
    const document = await task.promise
    const numbers = Array.from({ length: document.numPages }, (_, index) => index + 1)
    return { pages: await Promise.all(numbers.map((number) => document.getPage(number))), close: () => task.destroy() }
  } catch (error) {
    void task.destroy()
    throw error
  }
}
