import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { z } from 'zod'
import { demoUserId } from '../books/people/users'
import { isDisconnection, Unsettled } from '../db/connections'
import { countChange, noteVisit } from '../db/demo/visits'
import type { Database, Db } from '../db/db'
import type { Services } from '../services'
import { identify, needMember, needUser, type Caller } from './access'
import { networkOf, roomOf, senderOf } from './attempts'
import { readyPath } from './ending'
import { RawAnswer, type Context, type Endpoint, type Limit } from './endpoint'
import { isPlain } from './fields'
import { takeFile } from './fileForm'
import { note, noteRemoval, pathOf } from './log'
import { once } from './once'
import { Refusal, refuse } from './refusal'
import { Room } from './room'
import { tokenHash } from './secrets'
import type { Asker } from './turns'

const header = (request: FastifyRequest, name: string) => String(request.headers[name] ?? '')

/** Whose sessions these are, by their hashes, of those that asked lately: each waits for his own turn, whoever shares his network. */
const senders = new Map<string, string>()

function remember(sessionHash: string, sender: string) {
  if (senders.size > 10_000) senders.clear()
  senders.set(sessionHash, sender)
}

const knownSender = (subjectId: string) => senders.get(tokenHash(subjectId))

/** The most that is kept of what a request brings: files don't stay in memory. */
const mostText = 1_000_000
/** What a request takes beside its text. */
const own = 20_000

const rooms = new WeakMap<FastifyRequest, Room>()

/** Nobody fills the memory with what he sends at once, or asks for and doesn't take. */
export function limitRoom(app: FastifyInstance) {
  app.addHook('preParsing', async (request, reply, sent) => {
    // A proxy that is refused here takes the server for dead.
    if (request.routeOptions.url === readyPath) return
    const room = new Room(knownSender(header(request, 'subjectid')) ?? networkOf(request.ip), reply.raw, request.raw.socket)
    rooms.set(request, room)
    room.keep(own)
    let left = mostText
    const count = (piece: Buffer) => {
      const size = Math.min(piece.length, left)
      left -= size
      try {
        room.keep(size)
      } catch (refusal) {
        sent.off('data', count)
        sent.emit('error', refusal)
      }
    }
    // Other than `on`, this doesn't make it flow before its reader is there. What nobody reads has none.
    sent.prependListener('data', count).on('error', () => {})
  })
  app.addHook('onSend', async (request, reply, answer) => {
    const room = rooms.get(request)
    if (typeof answer === 'string' && reply.statusCode === 200) room?.keep(answer.length)
    room?.answered()
  })
}

/** Puts an endpoint on its path, under each prefix: everything that is the same for all of them happens here. */
export function serve(app: FastifyInstance, prefixes: string[], database: Database, services: Services, endpoint: Endpoint) {
  const checks = (endpoint.limits ?? []).map((limit) => limiter(app, limit, roomOf(services.settings)))
  const { method, path, file, who, rights, fields, transaction = true } = endpoint

  /** Who asks, and the database as he is given it. */
  async function askerOf(request: FastifyRequest, { subjectId }: Record<string, unknown> = {}, companyId?: number) {
    const sent = {
      subjectId: header(request, 'subjectid') || (method === 'GET' ? String(subjectId ?? '') : ''),
      token: header(request, 'refreshtoken'),
      network: networkOf(request.ip),
      companyId,
    }
    const isGone = () => request.raw.socket.destroyed
    const unknown: Asker = { sender: knownSender(sent.subjectId) ?? sent.network, request, isGone }
    const caller = await identify(database.askedBy(unknown), services.checkCodes, sent)
    note(request, { userId: caller.userId, companyId })
    const sender = caller.userId ? senderOf(caller.userId, request.ip) : sent.network
    if (caller.userId && caller.sessionHash) remember(caller.sessionHash, sender)
    return { caller, sender, db: database.askedBy({ sender, request, isGone, mayStop: who === 'member' && !file }) }
  }

  async function handler(request: FastifyRequest, reply: FastifyReply) {
    if (database.watch?.isOutdated) refuse(updating)
    const sent = formOf(request, endpoint)
    for (const check of checks) await check(request)
    const { caller, db } = await askerOf(request, sent, positive(sent.companyId))
    tellLists(reply, caller)
    const userId = who === 'anyone' ? undefined : needUser(caller)
    const company = who === 'member' ? needMember(caller, typeof rights === 'function' ? [] : rights) : undefined
    const body = read(fields, sent)
    noteRemoval(request, body)
    if (typeof rights === 'function') needMember(caller, rights(body))
    endpoint.checkCodes(body, services.checkCodes)
    const isDemo = userId === demoUserId
    const onlyReads = isDemo && !endpoint.demo
    if (onlyReads && !transaction) refuseDemo()
    if (isDemo) await noteVisit(database)

    const later: (() => unknown)[] = []
    const work = async (tx: Db) => {
      const data = await endpoint.work({
        tx,
        body,
        caller,
        services: isDemo ? { ...services, sms: { send: refuseDemo } } : services,
        request,
        userId,
        company,
        seen: typeof sent.lastupdateTime === 'string' ? sent.lastupdateTime : undefined,
        afterwards: (todo: () => unknown) => later.push(todo),
      } as unknown as Context<'member', never>)
      if (isDemo && company && transaction) await countChange(tx, services, request.ip)
      return data
    }
    const { requestKey: key, ...content } = sent
    const whole = (tx: Db) => (userId && typeof key === 'string' && key ? once(tx, userId, key, [path, content], () => work(tx)) : work(tx))

    const data = transaction ? await inTransaction(db, whole, () => (later.length = 0), onlyReads) : await work(db)
    for (const todo of later) await todo()
    if (data instanceof RawAnswer) return reply.headers(data.headers).type(data.type).send(data.content)
    return { code: 200, msg: '', data }
  }

  /** A newer server may just have changed the tables: columns are gone, or want a value. */
  async function explain(error: unknown): Promise<never> {
    if (/^(42|23502)/.test(codeOf(error)) && (await database.watch?.look().catch(() => false))) refuse(updating)
    throw error
  }

  const answer = (request: FastifyRequest, reply: FastifyReply) => handler(request, reply).catch(explain)
  const route = (place: FastifyInstance) => prefixes.forEach((prefix) => place.route({ method, url: prefix + path, handler: answer }))
  if (!file) return route(app)
  app.register(async (place) => {
    // Only files of signed-in users are even read.
    takeFile(place, file, services.files, async (request) => {
      const { caller, sender } = await askerOf(request)
      needUser(caller)
      return sender
    })
    route(place)
  })
}

/** Phones hold master data, and read anew what has changed since: "1001 p12 d3". A refusal tells it, too. */
function tellLists(reply: FastifyReply, { company, lists }: Caller) {
  const changes = Object.entries(lists ?? {}).map(([letter, count]) => letter + count)
  if (company) reply.header('Company-Lists', [company.companyId, ...changes].join(' '))
}

const updating = '正在更新，请稍后再试'

const refuseDemo = () => refuse('演示账号不支持此操作')

/** A field is a plain value or a row, or a list of these, but for the one that brings a file. */
function formOf(request: FastifyRequest, { file, content }: Endpoint): Record<string, unknown> {
  const sent = request.method === 'POST' && !content ? (request.body ?? {}) : request.query
  if (typeof sent !== 'object' || sent === null || Array.isArray(sent)) refuse('提交的内容不正确')
  const fields = sent as Record<string, unknown>
  const areFit = Object.entries(fields).every(([key, value]) => key === file || [value].flat().every((item) => isPlain(item, 1)))
  if (!areFit || (content && !isPlain(request.body, 2))) refuse('提交的内容不正确')
  return content ? { ...fields, [content]: request.body } : fields
}

function positive(value: unknown) {
  const id = Number(Array.isArray(value) ? value.at(-1) : value)
  return Number.isInteger(id) && id > 0 && id <= 2147483647 ? id : undefined
}

function read(fields: Endpoint['fields'], sent: Record<string, unknown>) {
  const { success, data, error } = fields.safeParse(sent)
  return success ? data : refuse(error.issues[0].message)
}

const mayRunAgain = ['40001', '40P01']
const wouldWrite = '25006'

/** What the database calls the fault, whichever layer has wrapped it. */
function codeOf(error: unknown): string {
  const { code, cause } = (error ?? {}) as { code?: string; cause?: unknown }
  return code ?? (cause ? codeOf(cause) : '')
}

/** Transactions that only collided with others are run again. */
async function inTransaction<T>(db: Db, work: (tx: Db) => Promise<T>, restart: () => void, onlyReads: boolean): Promise<T> {
  for (let attempt = 1; ; attempt++) {
    restart()
    try {
      return await db.transaction((tx) => work(tx), onlyReads ? { accessMode: 'read only' } : undefined)
    } catch (error) {
      if (onlyReads && codeOf(error) === wouldWrite) refuseDemo()
      if (attempt === 4 || !mayRunAgain.includes(codeOf(error))) throw error
    }
  }
}

function limiter(app: FastifyInstance, { max, minutes }: Limit, room: number) {
  const check = app.createRateLimit({ max: max * room, timeWindow: minutes * 60_000 })
  return async (request: FastifyRequest) => {
    const result = await check(request)
    if (!result.isAllowed && result.isExceeded) refuse('操作太频繁，请稍后再试')
  }
}

/** What the user is told of a fault that is in what was sent, or that came of two doing something at once. */
const words: Record<string, string> = {
  FST_ERR_CTP_BODY_TOO_LARGE: '提交的内容太大了',
  23505: '同样的记录已经存在，请刷新后再试',
  23503: '所选的记录刚被删除，请刷新后再试',
  22003: '数量或金额太大了',
}

/** Turns whatever went wrong into an answer: the user's own faults with their text, ours without any. */
export function answerErrors(app: FastifyInstance) {
  app.setErrorHandler((error: Error & { statusCode?: number; cause?: Error }, request, reply) => {
    const answer = (status: number, msg: string) => {
      note(request, { msg })
      return reply.status(status).send({ code: status, msg })
    }
    const refusal = error instanceof Refusal ? error : error.cause
    if (refusal instanceof Refusal) return answer(refusal.status, refusal.msg)
    const code = codeOf(error)
    // The message of a failed query holds its values; its cause names only what is wrong.
    const { message, stack, constraint }: Error & { constraint?: string } = error.cause ?? error
    if (words[code] || (error.statusCode ?? 500) < 500 || error instanceof z.ZodError) {
      note(request, { fault: [code || error.name, constraint].filter(Boolean).join(' ') })
      return answer(400, words[code] ?? '提交的内容不正确')
    }
    request.log.error({ path: pathOf(request), message, stack: stack?.split('\n').slice(1, 8) }, 'request failed')
    // 400, for only then does the app show the text by itself.
    if (error instanceof Unsettled) return answer(400, '数据库连接中断，不能确定是否已保存，请核对后再试')
    if (isDisconnection(error)) return answer(400, '暂时连不上数据库，请稍后再试')
    return answer(500, '服务器出错了，请稍后再试')
  })
}
