import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { readCode } from './code'

// By itself the library would fetch this from the internet.
const program = createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm')
prepareZXingModule({ overrides: { wasmBinary: readFileSync(program) as unknown as ArrayBuffer } })

/** Unpacked, a picture takes four bytes for each of its points, however small its file is. */
export const maxPoints = 25_000_000

export async function readPicture(file: Buffer) {
  const points = pointsOf(file)
  return points && points <= maxPoints ? codeIn(file) : undefined
}

/** What the first of the codes says that is an invoice's. */
export async function codeIn(picture: Uint8Array | ImageData) {
  const codes = await readBarcodes(picture, { formats: ['QRCode'] })
  return codes.map(({ text }) => readCode(text)).find(Boolean)
}

/** How many points a PNG or JPEG file says it has. */
function pointsOf(file: Buffer) {
  if (file.toString('latin1', 12, 16) === 'IHDR') return file.readUInt32BE(16) * file.readUInt32BE(20)
  if (file.readUInt16BE(0) !== 0xffd8) return undefined
  for (let at = 2; at + 9 < file.length && file[at] === 0xff; at += 2 + file.readUInt16BE(at + 2)) {
    const isFrame = file[at + 1] >= 0xc0 && file[at + 1] <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(file[at + 1])
    if (isFrame) return file.readUInt16BE(at + 5) * file.readUInt16BE(at + 7)
  }
}
