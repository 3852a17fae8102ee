import { books } from '@/utils/companyDay'
import { formEncode } from './formEncode'

export const CODE_BIZ = 400
export const refreshTokenKey = 'RefreshToken'
export const subjectIdKey = 'subjectId'

/** The body of every answer. */
export interface Answer<T = unknown> {
  code: number
  msg: string
  data: T
  /** How often each list of the company's master data had changed: where one of them was asked for. */
  lists?: string
}

export interface RequestRecord {
  url: string
  method?: 'get' | 'post'
  data?: unknown
  /** What stands in the address. */
  params?: object
  /** The body is JSON, not a form. */
  json?: boolean
  /** True: the caller reports failures itself, no dialog opens. */
  catch?: boolean
  /** Milliseconds, where a call needs longer than the others (files). */
  timeout?: number
  /** It asks for master data, and waits for no other. */
  isList?: boolean
}

/** What a request fails with. Without `response` there was no answer. */
export class RequestError extends Error {
  readonly isRequestError = true
  readonly response?: { status: number; statusText: string; data?: Answer }

  constructor(message: string, response?: RequestError['response']) {
    super(message)
    this.name = 'RequestError'
    this.response = response
  }

  globalErrorProcess = () => reportError(this)
}

const base = (import.meta.env.VITE_API_BASE ?? '').trim()
const baseAddress = base === '/' ? '' : base

export const toApiUrl = (path: string) => baseAddress + path

const isAbsolute = (url: string) => /^(https?:)?\/\//i.test(url)

/** The session goes to our own server only, not to the host that publishes versions. */
const isOwnServer = (url: string) => !isAbsolute(url) || (baseAddress !== '' && url.startsWith(baseAddress + '/'))

/** Nothing for what isn't ours: the page of a proxy, or of a hotel's network. */
function parsed(text: string) {
  try {
    const answer: unknown = JSON.parse(text)
    return typeof answer === 'object' && answer ? (answer as Answer<never>) : undefined
  } catch {
    return undefined
  }
}

async function send<T>(url: string, options: RequestInit, { timeout = 6000, isList }: Partial<RequestRecord> = {}): Promise<Answer<T>> {
  const giveUp = new AbortController()
  const timer = setTimeout(() => giveUp.abort(), timeout)
  try {
    const response = await fetch(isAbsolute(url) ? url : toApiUrl(url), { ...options, signal: giveUp.signal })
    books.day = response.headers.get('Company-Day') ?? books.day
    const data = parsed(await response.text())
    if (!data) throw new RequestError(`${response.status} without an answer`)
    const lists = response.headers.get('Company-Lists') ?? ''
    if (isList) data.lists = lists
    else await renewLists(lists)
    if (!response.ok) throw new RequestError(`${response.status}`, { status: response.status, statusText: response.statusText, data })
    return data
  } catch (error) {
    throw error instanceof RequestError ? error : new RequestError(String(error))
  } finally {
    clearTimeout(timer)
  }
}

function ownHeaders() {
  const headers: Record<string, string> = { CLIENT_VERSION: '1' }
  for (const key of [subjectIdKey, refreshTokenKey]) {
    const value = localStorage.getItem(key)
    if (value) headers[key] = value
  }
  return headers
}

let turn: Promise<unknown> | undefined

/** Sending takes a slow phone a while: what a new screen asks for leaves when the screen itself is drawn. */
export const sendAfter = (drawn: Promise<unknown>) => (turn = drawn)

export async function request<T>(record: RequestRecord): Promise<Answer<T>> {
  const { url, method = 'post', data, params, json } = record
  await turn
  const headers = { 'Content-Type': json ? 'application/json' : 'application/x-www-form-urlencoded', ...(isOwnServer(url) && ownHeaders()) }
  const body = method === 'get' ? undefined : json ? JSON.stringify(data) : formEncode(data)
  try {
    return await send<T>(params ? `${url}?${formEncode(params)}` : url, { method, headers, body }, record)
  } catch (error) {
    const { response, globalErrorProcess } = error as RequestError
    if (response?.status === 401) signedOut()
    if (response?.status === 403) forbidden()
    // Whoever asked tells it, if he can't help himself.
    if (record.catch || [409, 412].includes(response?.status ?? 0)) throw error
    return globalErrorProcess()
  }
}

let renewLists = async (_lists: string): Promise<unknown> => undefined

/** What an answer waits for, so that it names nothing that the app doesn't know. */
export const onLists = (work: typeof renewLists) => {
  renewLists = work
}

let signedOut = () => {}

/** What follows when the server no longer knows who is asking. */
export const onSignedOut = (work: () => void) => {
  signedOut = work
}

let forbidden = () => {}

/** What follows when the server refuses something for want of a right. */
export const onForbidden = (work: () => void) => {
  forbidden = work
}

let tell = (_failure: { title: string; message: string }): unknown => undefined

/** How the user is told of a request that failed. */
export const onFailure = (work: typeof tell) => {
  tell = work
}

function reportError(error: RequestError): Promise<never> {
  const { response } = error
  if (response?.data && response.status !== 401) {
    const { status, statusText, data } = response
    const titles: Record<number, string> = { 400: '提示', 403: '权限异常' }
    const title = titles[status]
    tell({ title: title ?? String(status), message: title ? data.msg : `${statusText}\n${JSON.stringify(data)}` })
  }
  return Promise.reject(error)
}

export async function getSubjectId() {
  return localStorage.getItem(subjectIdKey) || fetchSubjectId()
}

let pendingSubjectId: Promise<string> | undefined

/** Callers that ask at the same time share one answer, so that all of them act for the same session. */
export function fetchSubjectId() {
  pendingSubjectId ??= askSubjectId().finally(() => (pendingSubjectId = undefined))
  return pendingSubjectId
}

async function askSubjectId(): Promise<string> {
  const known = localStorage.getItem(subjectIdKey)
  const body = await send<string>('/api/user-login/get-subjectId' + (known ? '?subjectId=' + known : ''), {})
  if (!body?.data) throw new Error(body?.msg || '获取subjectId出错')
  // Forgotten while it was being renewed: it must not come back.
  if (known && !localStorage.getItem(subjectIdKey)) return askSubjectId()
  localStorage.setItem(subjectIdKey, body.data)
  return body.data
}

/** The old id may still be signed in: it is forgotten, and a new one taken. */
export function renewSubjectId() {
  localStorage.removeItem(subjectIdKey)
  return fetchSubjectId()
}
