import { createHash } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import compress from '@fastify/compress'
import formbody from '@fastify/formbody'
import helmet from '@fastify/helmet'
import rateLimit from '@fastify/rate-limit'
import files from '@fastify/static'
import Fastify, { LogController, type FastifyInstance } from 'fastify'
import { pino } from 'pino'
import { createSms } from './adapters/sms'
import { createWeChat } from './adapters/weChat'
import { FileStore } from './adapters/fileStore'
import { InvoiceReader } from './adapters/invoiceReader'
import { endpoints } from './areas'
import { followers } from './books/followers'
import { followEntries } from './books/ledger'
import type { Database, Db } from './db/db'
import { networkOf } from './http/attempts'
import { endGently } from './http/ending'
import { parseForm, parseJson } from './http/forms'
import { answerErrors, limitRoom, serve } from './http/frame'
import { logAnswers } from './http/log'
import { refuse } from './http/refusal'
import { CheckCodes } from './http/secrets'
import type { Services } from './services'
import type { Settings } from './settings'
import { today } from './time'

/** Also the path prefix of the phone's builds; the page that the server itself delivers asks without it. */
export const prefix = '/rivazuzaru'

export async function createServices(db: Db, settings: Settings, log: Services['log'] = pino({ enabled: false })): Promise<Services> {
  return {
    settings,
    log,
    checkCodes: await CheckCodes.load(db),
    sms: createSms(settings, log),
    weChat: createWeChat(settings, log),
    files: new FileStore(settings),
    invoiceReader: new InvoiceReader(),
  }
}

followEntries(followers)

export async function createApp(db: Database, services: Services, { pages = join(import.meta.dirname, '../app') } = {}) {
  const app = Fastify({
    loggerInstance: services.log,
    logController: new LogController({ disableRequestLogging: true }),
    requestTimeout: 120_000,
    trustProxy: services.settings.trustedProxies,
    // What still comes while the server ends is answered, too.
    return503OnClosing: false,
    frameworkErrors: (_error, _request, reply) => reply.redirect('/'),
  })
  answerErrors(app)
  logAnswers(app)

  await app.register(formbody, { parser: parseForm })
  app.addContentTypeParser('application/json', { parseAs: 'string' }, parseJson(app))
  await app.register(compress, { threshold: 1024, globalDecompression: false })
  app.addHook('onRequest', async ({ headers }) => {
    // Unpacked, a few kilobytes can be as many gigabytes.
    if (headers['content-encoding']) refuse('提交的内容不能压缩')
  })
  await app.register(rateLimit, { global: false, keyGenerator: ({ ip }) => networkOf(ip) })
  const page = join(pages, 'index.html')
  const hasPages = existsSync(page)
  const contentSecurityPolicy = policyFor(hasPages ? readFileSync(page, 'utf8') : '')
  await app.register(helmet, { global: false, contentSecurityPolicy, strictTransportSecurity: false })
  allowOtherOrigins(app)
  limitRoom(app)
  tellDay(app)
  endGently(app, db.watch)

  for (const endpoint of endpoints) serve(app, ['', prefix], db, services, endpoint)

  if (hasPages)
    await app.register(files, {
      root: pages,
      wildcard: false,
      globIgnore: ['index.html*', '**/*.{br,gz}'],
      preCompressed: true,
      cacheControl: false,
      setHeaders,
    })
  app.setNotFoundHandler(async (request, reply) => {
    const asksForPage = /^(GET|HEAD)$/.test(request.method) && hasPages && !/^\/(api|app|common|rivazuzaru|built)\//.test(request.url)
    if (!asksForPage) return reply.status(404).send({ code: 404, msg: '没有这个地址' })
    await reply.helmet()
    return reply.sendFile('index.html')
  })
  return app
}

/** Built files are named after their content and never change; everything else is asked for again, so that a new release reaches everybody. */
function setHeaders(reply: { setHeader(name: string, value: string): unknown }, file: string) {
  reply.setHeader('Cache-Control', basename(dirname(file)) === 'built' ? 'public, max-age=31536000, immutable' : 'no-cache')
  reply.setHeader('Vary', 'Accept-Encoding')
}

/** Of scripts in the page itself only its own run, which are known by what they say. */
const hashesOf = (page: string) =>
  [...page.matchAll(/<script>(.*?)<\/script>/gs)].map(([, script]) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`)

const policyFor = (page: string) => ({
  useDefaults: false,
  directives: {
    defaultSrc: ["'self'"],
    scriptSrc: ["'self'", ...hashesOf(page)],
    imgSrc: ["'self'", 'data:', 'blob:'],
    styleSrc: ["'self'", "'unsafe-inline'"],
    connectSrc: ["'self'", 'https:'],
    workerSrc: ["'self'", 'blob:'],
    fontSrc: ["'self'", 'data:'],
    objectSrc: ["'none'"],
    frameAncestors: ["'self'"],
  },
})

/** Phones can be slow, or in a place where it is still yesterday. */
function tellDay(app: FastifyInstance) {
  app.addHook('onSend', async ({ method, headers }, reply) => {
    if (method !== 'POST') return
    reply.header('Company-Day', today())
    if (!headers.origin?.endsWith(`//${headers.host}`)) reply.header('Access-Control-Expose-Headers', 'Company-Day, Company-Lists')
  })
}

/** The session travels in headers that a page must add itself, never in cookies: other origins may ask. */
function allowOtherOrigins(app: FastifyInstance) {
  app.addHook('onRequest', async (request, reply) => {
    reply.headers({ 'Access-Control-Allow-Origin': '*', 'X-Content-Type-Options': 'nosniff' })
    if (request.method !== 'OPTIONS') return
    return reply
      .header('Access-Control-Allow-Methods', 'GET, POST')
      .header('Access-Control-Allow-Headers', 'CLIENT_VERSION, subjectId, RefreshToken, Content-Type')
      .header('Access-Control-Max-Age', '86400')
      .status(204)
      .send()
  })
}
