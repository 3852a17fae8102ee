import type { Readable } from 'node:stream'
import type { FastifyRequest } from 'fastify'
import { z, type ZodRawShape } from 'zod'
import { right } from '@/utils/rightNames'
import type { Requests } from '@/api/requests'
import type { RightCode } from '@/utils/rights'
import type { Db } from '../db/db'
import type { Services } from '../services'
import type { Caller, CompanyAccess, Member } from './access'
import { codeChecks } from './checkCode'

/** Who may call: anyone, a signed-in user, or a member of the company that the request names. */
type Who = 'anyone' | 'user' | 'member'

/** Requests from one address to one server. */
export interface Limit {
  max: number
  minutes: number
}

interface Rules<W extends Who, Shape extends ZodRawShape> {
  /** A member of the company named by `companyId`, unless said otherwise. */
  who?: W
  /**
   * Any one of these rights opens the endpoint; none named: every member.
   * They can depend on what is asked: `({ goodsMenu }) => goodsCodes(goodsMenu, 1, 3)`.
   */
  rights?: readonly RightCode[] | ((body: z.infer<z.ZodObject<Shape>>) => readonly RightCode[])
  body?: Shape
  limits?: Limit[]
  /** The field that brings a file as a data URL, up to 20 MB. The endpoint gets an `ArrivingFile` and keeps it or not. */
  file?: string
  /** The field that is the body as a whole, a JSON object with room for nothing else: all other fields stand in the address. */
  content?: string
  /**
   * Whether the demonstration user, whom all visitors share, may change something here. Left out: in a company's books,
   * not where it is about users, companies, members or roles (`9011`). There it reads, and whatever it would write is refused.
   */
  demo?: boolean
  /** False: the work opens its own transaction, because part of it takes long (a slow hash, another server). */
  transaction?: boolean
}

interface Everyone<Body> {
  /** Everything done here is kept or lost as a whole. */
  tx: Db
  body: Body
  caller: Caller
  services: Services
  request: FastifyRequest
  /** Done once the changes are kept: messages to the outside must not be sent for what is rolled back. */
  afterwards(work: () => unknown): void
}

interface SignedIn {
  userId: number
}

interface InCompany extends SignedIn, Pick<Member, 'seen'> {
  company: CompanyAccess
}

export type Context<W extends Who, Body> = Everyone<Body> & { anyone: object; user: SignedIn; member: InCompany }[W]

export interface Endpoint extends Omit<Rules<Who, ZodRawShape>, 'body' | 'who' | 'demo' | 'rights'> {
  method: 'GET' | 'POST'
  path: string
  who: Who
  demo: boolean
  rights: readonly RightCode[] | ((body: Record<string, unknown>) => readonly RightCode[])
  fields: z.ZodType<Record<string, unknown>>
  checkCodes: ReturnType<typeof codeChecks>
  work(context: Context<'member', never>): unknown
}

type Work<W extends Who, Shape extends ZodRawShape> = (context: Context<W, z.infer<z.ZodObject<Shape>>>) => unknown

/** `companyId`, `requestKey` and `lastupdateTime` are the frame's. */
type KeysOf<Sent> = Sent extends unknown ? Exclude<keyof Sent, 'companyId' | 'requestKey' | 'lastupdateTime'> : never

/** What the app sends to these paths and the body doesn't name. It would be dropped without a word. */
type Unnamed<Path, Shape> = Path extends keyof Requests ? Exclude<KeysOf<Requests[Path]>, keyof Shape> : never

/**
 * `fields: Fields & NoInfer<Complete<Path, Fields>>`: so a block that makes endpoints of fields is told what these leave out.
 * Without `NoInfer` around it, the compiler is busy for hours.
 */
export type Complete<Path extends string, Shape, Unread = never> = string extends keyof Shape
  ? 'are no types: nobody knows what is missing'
  : Record<never, never> extends Record<Path, unknown>
    ? 'have an address that is no type: nobody knows what is missing'
    : [Exclude<Unnamed<Path, Shape>, Unread>] extends [never]
      ? unknown
      : Record<Exclude<Unnamed<Path, Shape>, Unread>, 'is sent by the app: name it, or say that it is unread'>

/** The address of an endpoint whose block has asked for all its fields. */
export type Held = string & { readonly isHeld: true }

type Checked<Path extends string, Shape, Unread> = Path extends Held
  ? unknown
  : object extends Complete<Path, Shape, Unread>
    ? unknown
    : { body: Complete<Path, Shape, Unread> }

const declare =
  (method: Endpoint['method']) =>
  <
    Path extends string,
    Unread extends Unnamed<Path, Shape> = never,
    Shape extends ZodRawShape = Record<never, never>,
    W extends Who = 'member',
  >(
    path: Path,
    {
      who,
      body,
      demo,
      rights = [],
      unread: _,
      ...rules
    }: Rules<W, Shape> & {
      /** What the app sends besides, on which nothing depends. */
      unread?: readonly Unread[]
    } & Checked<Path, NoInfer<Shape>, NoInfer<Unread>>,
    work: Work<W, Shape>,
  ): Endpoint => ({
    ...rules,
    method,
    path,
    who: who ?? 'member',
    demo: demo ?? ((who ?? 'member') === 'member' && ![rights].flat().includes(right.members)),
    rights: rights as Endpoint['rights'],
    fields: z.object(body ?? {}) as unknown as Endpoint['fields'],
    checkCodes: codeChecks(body),
    work: work as unknown as Endpoint['work'],
  })

/** An answer that is no JSON, such as a picture: sent as it is. */
export class RawAnswer {
  constructor(
    readonly type: string,
    readonly content: string | Buffer | Readable,
    readonly headers: Record<string, string | number> = {},
  ) {}
}

/**
 * `post('/api/account/create', { rights: [right.settings], body: accountFields }, async ({ tx, company, body }) => …)`:
 * what is returned is the answer's `data`.
 */
export const post = declare('POST')
export const get = declare('GET')
