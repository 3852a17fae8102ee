import { parse, unescape } from 'node:querystring'
import type { Readable } from 'node:stream'
import { finished } from 'node:stream/promises'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { ArrivingFile, type FileStore } from '../adapters/fileStore'
import { refuse } from './refusal'
import { Turns } from './turns'

const formType = 'application/x-www-form-urlencoded'
const maxFile = 20 * 1024 * 1024
const maxText = 100_000

/** Who sends many files at once, or slowly, holds up nobody else. */
const turns = new Turns({ each: 3 })
/** An upload that says nothing for so long may have lost its connection: the next one gets its turn. */
const silence = 10_000

/** Answers, once the turn has come, how to give it back. */
const begin = (sender: string) =>
  new Promise<() => void>((begun) => void turns.take({ sender }, () => new Promise<void>((end) => begun(() => end()))))

/** Forms sent here bring a file in this field, as a data URL; the endpoint gets it as an `ArrivingFile`. */
export function takeFile(app: FastifyInstance, field: string, files: FileStore, senderOf: (request: FastifyRequest) => Promise<string>) {
  app.removeContentTypeParser(formType)
  app.addContentTypeParser(formType, async (request: FastifyRequest, sent: Readable) =>
    receive(sent, await senderOf(request), field, files),
  )
  app.addHook('onSend', async ({ body }) => {
    const file = (body as Record<string, unknown> | undefined)?.[field]
    if (file instanceof ArrivingFile) await file.discard()
  })
}

async function receive(sent: Readable, sender: string, field: string, files: FileStore) {
  let end = await begin(sender)
  /** What comes, also after a silence. */
  async function* pieces() {
    let isSilent = false
    const timer = setTimeout(() => {
      isSilent = true
      end()
    }, silence)
    try {
      for await (const piece of sent.iterator({ destroyOnReturn: false })) {
        if (isSilent) end = await begin(sender)
        isSilent = false
        yield piece as Buffer
        timer.refresh()
      }
    } finally {
      clearTimeout(timer)
    }
  }
  try {
    if (!(await files.hasRoom())) refuse('服务器空间不足，暂时不能上传文件，其他功能可以照常使用')
    return await files.receive(async (file) => {
      const others = await readForm(pieces(), field, async (bytes) => {
        await file.add(bytes)
        if (file.size > maxFile) refuse('文件太大了，最大20MB')
      })
      return { ...others, [field]: file }
    })
  } catch (error) {
    end()
    // A browser hears no answer before it has sent everything.
    await finished(sent.resume()).catch(() => {})
    throw error
  } finally {
    end()
  }
}

/** Reads the form piece by piece: taken as a whole, a big file would hold up everybody else and need its room four times. */
async function readForm(sent: AsyncIterable<Buffer>, field: string, take: (bytes: Buffer) => Promise<void>) {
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
      if (inFile) await take(file.read(text))
      else if (pair.length < maxText) pair += text
      if (!inFile && pair.startsWith(begin)) {
        inFile = true
        await take(file.read(pair.slice(begin.length)))
        pair = ''
      }
    }
  }
  await take(file.end())
  return parse(others + pair)
}

class DataUrl {
  private text = ''
  private inHeader = true

  /** The bytes that are whole with this piece. */
  read(text: string) {
    this.text += text
    if (this.inHeader) {
      const end = /,|%2c/i.exec(this.text)
      if (!end && this.text.length < 200) return Buffer.alloc(0)
      this.inHeader = false
      if (end) this.text = this.text.slice(end.index + end[0].length)
    }
    // An escaped character or a group of four may go on in the next piece.
    const cut = /%.?$/.exec(this.text.slice(-2))?.[0] ?? ''
    const base64 = unescape(this.text.slice(0, this.text.length - cut.length))
    const whole = base64.length - (base64.length % 4)
    this.text = base64.slice(whole) + cut
    return Buffer.from(base64.slice(0, whole), 'base64')
  }

  end() {
    return Buffer.from(this.text, 'base64')
  }
}
