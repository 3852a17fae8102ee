/*
 * Builds the reader program with Vite, puts it into a running test server and sends it files
 * through the API as base64. Most of the files are made here: QR codes by the barcode writer, PDFs
 * by hand from texts with their places on the page. Setup fills the shared folder, server and read
 * function, so no test can run without it. The last two tests go round the server and start the
 * built program with limits too small to succeed.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join, resolve } from 'node:path'
import { build } from 'vite'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import type { InvoiceReading } from '@/api/invoices'
import { startTestServer, type TestServer } from '../../testing'
import { InvoiceReader } from './index'

const writer = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm')
prepareZXingModule({ overrides: { wasmBinary: readFileSync(writer) as unknown as ArrayBuffer } })

let folder: string
let server: TestServer
let read: (file: Buffer) => Promise<InvoiceReading | undefined>

beforeAll(async () => {
  // The folder must be inside the project: the built program looks for pdfjs-dist and zxing-wasm
  // upwards from its own place. mkdtempSync makes no parents, hence dist first.
  mkdirSync('dist', { recursive: true })
  folder = mkdtempSync(resolve('dist/reading-'))
  await build({ configFile: 'vite.server.config.ts', logLevel: 'error', build: { outDir: folder } })
  server = await startTestServer()
  // By default the reader looks for its program beside its own module, which here is the source
  // folder, so it is given the path of the build.
  server.services.invoiceReader = new InvoiceReader(join(folder, 'invoiceReader.js'))
  const { ok } = await server.newCompany()
  // The media type is left empty, as the program tells a PDF by its first bytes.
  read = (file) => ok('/api/invoice/read-invoice-image', { base64Img: `data:;base64,${file.toString('base64')}` })
})
afterAll(async () => {
  // The server stops first, because its reader runs the program in this folder.
  await server.stop()
  rmSync(folder, { recursive: true, force: true })
})

const photograph = readFileSync(new URL('photograph.jpg', import.meta.url))
const inPhotograph = {
  invoiceType: 2,
  invoiceCode: '033002100611',
  invoiceNumber: '12345678',
  invoiceDate: '2026-03-15',
  invoiceAmounts: 94.34,
  invoiceCheckCode: '12345678901234567890',
  qrCode: '01,10,033002100611,12345678,94.34,20260315,12345678901234567890,A1B2,',
  qrType: '1',
}

async function code(text: string) {
  const { image } = await writeBarcode(text, { format: 'QRCode', scale: 3 })
  return Buffer.from(await image!.arrayBuffer())
}

/** A file with one page. Its font is named, not contained, as in most invoices. */
function pdf(content: string, picture = Buffer.alloc(0)) {
  // Pieces stay buffers, so that the bytes of a JPEG are never turned into text and Length counts
  // bytes, not characters.
  const stream = (head: string, data: Buffer) => [
    Buffer.from(`<<${head}/Length ${data.length}>>stream\n`),
    data,
    Buffer.from('\nendstream'),
  ]
  const font = '/BaseFont/STSong-Light/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 4>>'
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 640 420]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>/XObject<</P 7 0 R>>>>>>',
    stream('', Buffer.from(content)),
    '<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[6 0 R]>>',
    `<</Type/Font/Subtype/CIDFontType0/W[1 95 500]${font}/FontDescriptor<</Type/FontDescriptor/FontName/STSong-Light/Flags 6>>>>`,
    stream('/Type/XObject/Subtype/Image/Width 960/Height 720/ColorSpace/DeviceRGB/BitsPerComponent 8/Filter/DCTDecode', picture),
  ]
  // An object's number is its place in the list, so references such as "4 0 R" break when the
  // order changes. There is no cross-reference table; pdf.js finds the objects by scanning the
  // file.
  const written = objects.flatMap((object, index) => [`\n${index + 1} 0 obj\n`, ...[object].flat(), '\nendobj'])
  return Buffer.concat(['%PDF-1.4', ...written, '\ntrailer<</Root 1 0 R>>\n%%EOF'].map((part) => Buffer.from(part as string)))
}

type Print = [x: number, y: number, text: string]

function printed(...texts: Print[]) {
  // The font's encoding takes two bytes for each letter, the higher first: 发 becomes 53d1. Tm sets
  // an absolute place, so no text depends on the one before it.
  const shown = texts.map(([x, y, text]) => {
    const letters = Buffer.from(text, 'utf16le').swap16().toString('hex')
    return `1 0 0 1 ${x} ${y} Tm <${letters}> Tj`
  })
  return pdf(`BT /F 9 Tf ${shown.join(' ')} ET`)
}

/**
 * Steps of 12 at size 9 are close enough for headingsOf to join the letters: 购买方 from 326 down
 * becomes one heading that reaches from 344 to 293.
 */
const downwards = (x: number, top: number, text: string) => [...text].map((letter, index): Print => [x, top - 12 * index, letter])

/**
 * Several traps are set here. The date stands 2 lower than its label, still within half a letter's
 * size, so both make one line. The text at x 385 has headings to its left at 20 and 370, and the
 * nearer one keeps it out of the buyer's block. The 52% in the goods' name is no rate: 1,000.00 at
 * 52% is not 130.00, but at 13% it is.
 */
const stacked = printed(
  [230, 390, '浙江增值税专用发票'],
  [470, 390, '发票代码: 3300211130'],
  [470, 378, '发票号码: 87654321'],
  [470, 366, '开票日期:'],
  [520, 364, '2026 年 03 月 05 日'],
  [470, 354, '校 验 码: 12345 67890 12345 67890'],
  ...downwards(20, 326, '购买方'),
  [40, 330, '名        称: 云麓文化（杭州）有限公司'],
  [40, 318, '纳税人识别号: 91330100MA27XYZ123'],
  [40, 306, '地 址、电 话: 梧桐路1号 0571-05550199'],
  [40, 294, '开户行及账号:'],
  ...downwards(370, 326, '密码区'),
  [385, 330, '03*<+7/-2>+9/*4>>-8<<1'],
  [385, 294, '67<*>+/9-03*12>45<<+0/'],
  [40, 272, '货物或应税劳务、服务名称'],
  [480, 272, '税率'],
  [30, 258, '*酒*白酒52%vol'],
  [420, 258, '1,000.00'],
  [480, 258, '13%'],
  [560, 258, '130.00'],
  [70, 150, '合        计'],
  [415, 150, '¥1,000.00'],
  [555, 150, '¥130.00'],
  [50, 134, '价税合计（大写）'],
  [430, 134, '（小写） ¥1,130.00'],
  ...downwards(20, 112, '销售方'),
  [40, 116, '名        称: 百川印务有限公司'],
  [40, 104, '纳税人识别号: 91330100MA28ABC456'],
  [40, 92, '地 址、电 话: 印刷街19号 0571-05550143'],
  [40, 80, '开户行及账号: 青溪银行 6200400500600029'],
  ...downwards(370, 112, '备注'),
  [385, 114, '三月样册 No. 7'],
  [40, 56, '收款人: 白露'],
  [180, 56, '复核:'],
  [320, 56, '开票人: 何大川'],
  [460, 56, '销售方:（章）'],
)

/**
 * There is no invoice code here, and asterisks stand in place of the tax. They count as 0, so
 * 339.00 + 0 matches the total and the rate becomes 0.
 */
const sideBySide = printed(
  [230, 390, '电子发票（普通发票）'],
  [470, 385, '发票号码：26332000000012345678'],
  [470, 370, '开票日期：2026年03月15日'],
  ...downwards(20, 336, '购买方信息'),
  [40, 332, '名称：青禾幼儿园'],
  [40, 300, '统一社会信用代码/纳税人识别号：52330100MJ8765432X'],
  ...downwards(320, 336, '销售方信息'),
  [340, 332, '名称：云杉文具厂'],
  [340, 300, '统一社会信用代码/纳税人识别号：91330100MA2AAAA11B'],
  [40, 262, '项目名称'],
  [30, 248, '*文具*签字笔'],
  [480, 248, '免税'],
  [70, 170, '合 计'],
  [420, 170, '¥339.00'],
  [560, 170, '***'],
  [50, 150, '价税合计（大写）'],
  [430, 150, '（小写）¥339.00'],
  [40, 56, '开票人：许清和'],
)

it('reads the code on a photograph taken aslant in poor light', async () => {
  expect(await read(photograph)).toEqual(inPhotograph)
})

it('reads what is printed in a PDF, whether its parties stand one above the other or side by side', async () => {
  // Fields lose their inner blanks, while the remark keeps single ones. A label with nothing after
  // it, like the buyer's bank, gives an empty text. No code is drawn on the page, so qrCode is
  // absent.
  expect(await read(stacked)).toEqual({
    invoiceType: 1,
    invoiceCode: '3300211130',
    invoiceNumber: '87654321',
    invoiceDate: '2026-03-05',
    invoiceCheckCode: '12345678901234567890',
    invoiceAmounts: 1000,
    invoiceRate: 0.13,
    invoiceRateAmounts: 130,
    invoiceTotal: 1130,
    buyerName: '云麓文化（杭州）有限公司',
    buyerNumber: '91330100MA27XYZ123',
    buyerAddress: '梧桐路1号0571-05550199',
    buyerBank: '',
    sellerName: '百川印务有限公司',
    sellerNumber: '91330100MA28ABC456',
    sellerAddress: '印刷街19号0571-05550143',
    sellerBank: '青溪银行6200400500600029',
    receiver: '白露',
    reviewer: '',
    issuer: '何大川',
    remark: '三月样册 No. 7',
  })
  expect(await read(sideBySide)).toMatchObject({
    invoiceType: 2,
    invoiceCode: '',
    invoiceNumber: '26332000000012345678',
    invoiceAmounts: 339,
    invoiceRate: 0,
    invoiceRateAmounts: 0,
    invoiceTotal: 339,
    buyerName: '青禾幼儿园',
    buyerNumber: '52330100MJ8765432X',
    sellerName: '云杉文具厂',
    issuer: '许清和',
  })
})

/**
 * The matrix stretches the picture over the whole page. With no text on it, the result can only
 * come from the drawn page.
 */
const scanned = pdf('q 640 0 0 420 0 0 cm /P Do Q', photograph)

it('reads the code on a scanned page', async () => {
  expect(await read(scanned)).toEqual(inPhotograph)
})

it('reads a code that ends with its check code', async () => {
  const text = inPhotograph.qrCode.replace(',A1B2,', '')
  expect(await read(await code(text))).toEqual({ ...inPhotograph, qrCode: text })
})

it('takes the amount of newer invoices, whose codes have two empty places, for the total', async () => {
  expect(await read(await code('01,31,,26332000000012345678,-339.5,20260315,,7D2A'))).toMatchObject({
    invoiceType: 1,
    invoiceNumber: '26332000000012345678',
    invoiceTotal: -339.5,
  })
})

it('finds nothing where there is no invoice', { timeout: 60_000 }, async () => {
  // Bytes 16 and 20 of a PNG hold its width and height. They now claim 3.6 billion points, far
  // above maxPoints, so the picture must be refused before it is unpacked.
  const hugePicture = await code('x')
  hugePicture.writeUInt32BE(60_000, 16)
  hugePicture.writeUInt32BE(60_000, 20)
  // Each file fails at another point: 31 February is no day, 99 is no known kind, and the contract
  // has a name and sums but neither invoice number nor date.
  const files = {
    anotherCode: await code('https://example.com/01,10,033002100611'),
    noSuchDay: await code('01,10,033002100611,12345678,94.34,20260231,12345678901234567890,A1B2,'),
    noSuchKind: await code('01,99,033002100611,12345678,94.34,20260315,,A1B2,'),
    contract: printed([40, 300, '名称: 百川印务有限公司'], [40, 280, '合计 ¥94.34 ¥5.66']),
    cutPicture: photograph.subarray(0, 9000),
    cutPdf: stacked.subarray(0, 400),
    hugePicture,
    text: Buffer.from('发票'),
    empty: Buffer.alloc(0),
  }
  const found = []
  // Keeping the name beside each result makes a failed comparison show which file it was.
  for (const [name, file] of Object.entries(files)) found.push([name, await read(file)])
  expect(found).toEqual(Object.keys(files).map((name) => [name, undefined]))
})

it('gives up on a file that takes too long, and goes on with the next one', async () => {
  const hurried = new InvoiceReader(join(folder, 'invoiceReader.js'), 1)
  const path = join(import.meta.dirname, 'photograph.jpg')
  // Both reads have the same sender, so the second also shows that a failed read gives its turn
  // back; otherwise it would wait forever.
  const found = await Promise.allSettled([hurried.read(path, 'a'), hurried.read(path, 'a')])
  expect(found.map(({ status }) => status)).toEqual(['rejected', 'rejected'])
})

it('gives up on a file that takes too much memory', async () => {
  const path = join(folder, 'scanned.pdf')
  writeFileSync(path, scanned)
  const small = new InvoiceReader(join(folder, 'invoiceReader.js'), 20_000, 1e6)
  // A running Node process takes far more than 1 MB, so the program's watching thread kills it.
  // With killed false, the signal didn't come from the parent, which rules out the timeout.
  await expect(small.read(path, 'a')).rejects.toMatchObject({ signal: 'SIGKILL', killed: false })
})
