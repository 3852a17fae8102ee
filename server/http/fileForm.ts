import { parse, unescape } from 'node:querystring'
import type { Readable } from 'node:stream'
import type { FastifyInstance } from 'fastify'
import { refuse } from './refusal'

const formType = 'application/x-www-form-urlencoded'
const maxFile = 20 * 1024 * 1024
const maxText = 100_000

/** Forms sent here bring a file in this field, as a data URL; the endpoint gets its bytes. */
export function takeFile(app: FastifyInstance, field: string) {
  app.removeContentTypeParser(formType)
  app.addContentTypeParser(formType, (_request: unknown, sent: Readable) => readForm(sent, field))
}

/**
 * Reads the form piece by piece: taken as a whole, a big file would hold up everybody else and need its room four times.
 * It is read to its end even when it is refused, for a browser hears no answer before that.
 */
async function readForm(sent: AsyncIterable<Buffer>, field: string) {
  const file = new DataUrl()
  const begin = `${field}=`
  let others = ''
  let pair = ''
  let inFile = false
  for await (const piece of sent) {
    for (const [index, text] of piece.toString('latin1').split('&').entries()) {
      if (index > 0) {
        if (others.length < maxText) others += `${pair}&`
        pair = ''
        inFile = false
      }
      if (inFile) file.add(text)
      else if (pair.length < maxText) pair += text
      if (!inFile && pair.startsWith(begin)) {
        inFile = true
        file.add(pair.slice(begin.length))
        pair = ''
      }
    }
  }
  return { ...parse(others + pair), [field]: file.bytes() }
}

class DataUrl {
  private pieces: Buffer[] = []
  private size = 0
  private text = ''
  private inHeader = true

  add(text: string) {
    this.text += text
    if (this.inHeader) {
      const end = /,|%2c/i.exec(this.text)
      if (!end && this.text.length < 200) return
      this.inHeader = false
      if (end) this.text = this.text.slice(end.index + end[0].length)
    }
    // An escaped character or a group of four may go on in the next piece.
    const cut = /%.?$/.exec(this.text.slice(-2))?.[0] ?? ''
    const base64 = unescape(this.text.slice(0, this.text.length - cut.length))
    const whole = base64.length - (base64.length % 4)
    this.keep(base64.slice(0, whole))
    this.text = base64.slice(whole) + cut
  }

  bytes() {
    this.keep(this.text)
    if (this.size > maxFile) refuse('文件太大了，最大20MB')
    return Buffer.concat(this.pieces)
  }

  private keep(base64: string) {
    const piece = Buffer.from(base64, 'base64')
    this.size += piece.length
    if (this.size <= maxFile) this.pieces.push(piece)
  }
}
