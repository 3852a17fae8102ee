import { request, type Answer, type RequestRecord } from './request'

type Options = Pick<RequestRecord, 'catch' | 'timeout' | 'json' | 'isList'>

interface Call<A extends unknown[], T, Path extends string = string, Sent = unknown> extends Options {
  path: Path
  method: 'get' | 'post'
  body?: (...args: A) => Sent
  /** What stands in the address, beside a body that has no room for it. */
  address?: (...args: A) => object
  /** Only a type: what `data` of the answer holds. */
  answer?: T
}

export interface InCompany {
  companyId: number
  /** Forms of stored records send the last change that they know of. When somebody else has made another one since, they are refused. */
  lastupdateTime?: string
}

/** A number, or the text that a form holds. An empty text is none. */
export type Typed = number | string

export interface CompanyConfig extends InCompany {
  configCode: string
  configName: string
  /** The document as JSON text. */
  configValue: string
}

/** Which rows of a list are asked for: `startLimit` is the `nextIndex` of the page before, 0 for the first. */
export interface Page {
  startLimit: number
  countLimit: number
}

/** What is open from before the days that a list shows: how many records and, in yuan, what they come to. */
export interface OlderOpen {
  /** Where the list holds records of both sides. */
  incPay?: 1 | -1
  /** Paid, but not in the journal yet. */
  isUnbooked?: true
  /** Below 0, whatever their day, where the list asks for balances above it. */
  isBelow?: true
  /** The oldest business day among receivables or payables. */
  since?: string
  count: number
  ye: number
}

export interface PagedResult<Row> {
  data: Row[]
  hasMore: boolean
  nextIndex: number
  /** On the page of a project or department: others have made more of these records, which the user isn't shown. */
  lacksOthers?: boolean
}

/** Sent with a record that is picked for another one: whoever picks a used one is told of that first. */
export interface Agreed {
  /** 1: he goes on. */
  isForce: 0 | 1
  /** What it was used for in all when he was told: he is told again when that has changed. */
  usedJe?: number
}

/** Only a type: by it the compiler holds what the app sends against what the server takes. */
export interface Asking<Path extends string, Sent> {
  readonly asks?: readonly [path: Path, sent: Sent]
}

type Functions<Table> = {
  [K in keyof Table & string as Uncapitalize<K>]: Table[K] extends Call<infer A, infer T, infer Path, infer Sent>
    ? ((...args: A) => Promise<Answer<T>>) & Asking<Path, Sent>
    : never
}

/** One argument, which is the body; or arguments that are put into one. */
interface Post<B, T> {
  <Path extends string>(path: Path, options?: Options): Call<[body: B], T, Path, B>
  <Path extends string, Sent extends object>(
    path: Path,
    body: B extends unknown[] ? (...args: B) => Sent : never,
    options?: Options,
  ): Call<B extends unknown[] ? B : never, T, Path, Sent>
  <Path extends string, A extends unknown[], Sent extends object>(
    path: Path,
    body: (...args: A) => Sent,
    options?: Options,
  ): Call<A, T, Path, Sent>
}

/**
 * `post<Fields, Result>()('/api/area/action')` sends its one argument; `post()('/api/area/action', (id: number) => ({ id }))`
 * puts its arguments into a body. The types come first, so that the path is one, too.
 */
export const post = <B = void, T = unknown>() =>
  ((path: string, second?: Options | ((...args: never[]) => object), third?: Options) =>
    typeof second === 'function' ? { path, method: 'post', body: second, ...third } : { path, method: 'post', ...second }) as Post<B, T>

/** For a body with lists in it, for which a form has no room. */
export const asJson = { json: true }

/** Master data that stores hold: see `loadFollowed`. */
export const asList = { isList: true }

/** What the company has of something: nothing else is asked. */
export const ofCompany =
  <T>() =>
  <Path extends string>(path: Path) =>
    post<[companyId: number], T | undefined>()(path, (companyId: number) => ({ companyId }))

/** Records of an area are given to members who look after them, and taken back: by user, the ids of the records. */
export const takeBack = <Path extends string>(
  path: Path,
): Call<[companyId: number, idsByUser: Record<string, number[]>], undefined, Path, object> => ({
  path,
  method: 'post',
  ...asJson,
  body: (_, idsByUser) => idsByUser,
  address: (companyId) => ({ companyId }),
})

export const get =
  <T = unknown>() =>
  <Path extends string>(path: Path, options?: Options): Call<[], T, Path, object> => ({ path, method: 'get', ...options })

/** Reading and storing one of the company's configuration documents, whole. */
export const configDocument = (configCode: string) => ({
  get: post<[companyId: number], CompanyConfig>()('/api/company/get-company-config', (companyId) => ({ companyId, configCode })),
  set: post<[companyId: number, configValue: string, configName: string]>()(
    '/api/company/set-company-config',
    (companyId, configValue, configName) => ({ companyId, configCode, configValue, configName }),
  ),
})

/** Every path that the app asks the server for. */
export const urlTables: Record<string, string>[] = []

/**
 * An area's URL table and its request functions: the key `AccountQuery` gives the function `accountQuery`,
 * which resolves to the server's answer.
 */
export function defineApi<Table extends Record<string, Call<never, unknown>>>(table: Table, common?: Options) {
  urlTables.push(Object.fromEntries(Object.entries(table).map(([key, { path }]) => [key, path])))
  const functions = Object.entries(table).map(([key, { path, body, address, ...options }]) => [
    key[0].toLowerCase() + key.slice(1),
    (...args: never) =>
      request({ url: path, data: body ? body(...args) : args[0], ...(address && { params: address(...args) }), ...common, ...options }),
  ])
  return Object.fromEntries(functions) as Functions<Table>
}
