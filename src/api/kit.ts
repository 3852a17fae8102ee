import type { CompanyConfig } from './companies'
import { request, type Answer, type RequestRecord } from './request'

type Options = Pick<RequestRecord, 'catch' | 'timeout' | 'json'>

interface Call<A extends unknown[], T> extends Options {
  path: string
  method: 'get' | 'post'
  body?: (...args: A) => object
  /** What stands in the address, beside a body that has no room for it. */
  address?: (...args: A) => object
  /** Only a type: what `data` of the answer holds. */
  answer?: T
}

export interface InCompany {
  companyId: number
}

/** A number, or the text that a form holds. An empty text is none. */
export type Typed = number | string

/** Which rows of a list are asked for: `startLimit` is the `nextIndex` of the page before, 0 for the first. */
export interface Page {
  startLimit: number
  countLimit: number
}

export interface PagedResult<Row> {
  data: Row[]
  hasMore: boolean
  nextIndex: number
}

type Functions<Table> = {
  [K in keyof Table & string as Uncapitalize<K>]: Table[K] extends Call<infer A, infer T> ? (...args: A) => Promise<Answer<T>> : never
}

/** A request whose one argument is its body: `post<Fields, Result>('/api/area/action')`. */
export function post<B = void, T = unknown>(path: string, options?: Options): Call<[body: B], T>
/** A request whose arguments are put into a body: `post('/api/area/action', (id: number) => ({ id }))`. */
export function post<A extends unknown[], T = unknown>(path: string, body: (...args: A) => object, options?: Options): Call<A, T>
export function post(path: string, second?: Options | ((...args: never[]) => object), third?: Options) {
  return typeof second === 'function' ? { path, method: 'post', body: second, ...third } : { path, method: 'post', ...second }
}

/** For a body with lists in it, for which a form has no room. */
export const asJson = { json: true }

/** Records of an area are given to members who look after them, and taken back: by user, the ids of the records. */
export const takeBack = (path: string): Call<[companyId: number, idsByUser: Record<string, number[]>], undefined> => ({
  path,
  method: 'post',
  ...asJson,
  body: (_, idsByUser) => idsByUser,
  address: (companyId) => ({ companyId }),
})

export function get<T = unknown>(path: string, options?: Options): Call<[], T> {
  return { path, method: 'get', ...options }
}

/** Reading and storing one of the company's configuration documents, whole. */
export const configDocument = (configCode: string) => ({
  get: post<[companyId: number], CompanyConfig>('/api/company/get-company-config', (companyId) => ({ companyId, configCode })),
  set: post<[companyId: number, configValue: string, configName: string]>(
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
export function defineApi<Table extends Record<string, Call<never, unknown>>>(table: Table) {
  urlTables.push(Object.fromEntries(Object.entries(table).map(([key, { path }]) => [key, path])))
  const functions = Object.entries(table).map(([key, { path, body, address, ...options }]) => [
    key[0].toLowerCase() + key.slice(1),
    (...args: never) =>
      request({ url: path, data: body ? body(...args) : args[0], ...(address && { params: address(...args) }), ...options }),
  ])
  return Object.fromEntries(functions) as Functions<Table>
}
