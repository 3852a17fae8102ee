import axios, { AxiosHeaders, type AxiosError, type AxiosRequestConfig, type InternalAxiosRequestConfig } from 'axios'
import { showDialog } from 'vant'
import { formEncode } from './formEncode'

export const CODE_BIZ = 400
export const refreshTokenKey = 'RefreshToken'
export const subjectIdKey = 'subjectId'

/** The body of every answer. */
export interface Answer<T = unknown> {
  code: number
  msg: string
  data: T
}

export interface RequestRecord {
  url: string
  method?: 'get' | 'post'
  data?: unknown
  /** What stands in the address. */
  params?: object
  headers?: Record<string, string>
  /** True: the caller reports failures itself, no dialog opens. */
  catch?: boolean
  /** Milliseconds, where a call needs longer than the others (files). */
  timeout?: number
}

export interface RequestError extends AxiosError<Answer | undefined> {
  globalErrorProcess: () => Promise<never>
}

type Config = AxiosRequestConfig & { catch?: boolean }

const base = (import.meta.env.VITE_API_BASE ?? '').trim()
const baseAddress = base === '/' ? '' : base

export const toApiUrl = (path: string) => baseAddress + path

const client = axios.create({ baseURL: baseAddress, timeout: 6000 })

let turn: Promise<unknown> | undefined

/** Sending takes a slow phone a while: what a new screen asks for leaves when the screen itself is drawn. */
export const sendAfter = (drawn: Promise<unknown>) => (turn = drawn)

client.interceptors.request.use(async (config) => {
  await turn
  if (isOwnServer(config)) {
    config.headers.set('CLIENT_VERSION', '1')
    for (const key of [subjectIdKey, refreshTokenKey]) {
      const value = localStorage.getItem(key)
      if (value) config.headers.set(key, value)
    }
  }
  if (!AxiosHeaders.from(config.headers).getContentType()) {
    config.headers.setContentType('application/x-www-form-urlencoded')
    config.data = formEncode(config.data)
  }
  return config
})

client.interceptors.response.use(
  (response) => response.data,
  (error: RequestError) => {
    error.globalErrorProcess = () => reportError(error)
    if (error.response?.status === 403) forbidden()
    return (error.config as Config | undefined)?.catch === true ? Promise.reject(error) : error.globalErrorProcess()
  },
)

/** The session goes to our own server only, not to the host that publishes versions. */
function isOwnServer({ url = '' }: InternalAxiosRequestConfig) {
  return !/^(https?:)?\/\//i.test(url) || (baseAddress !== '' && url.startsWith(baseAddress + '/'))
}

let forbidden = () => {}

/** What follows when the server refuses something for want of a right. */
export const onForbidden = (work: () => void) => {
  forbidden = work
}

function reportError(error: RequestError): Promise<never> {
  const { response } = error
  if (response?.data && response.status !== 401) {
    const { status, statusText, data } = response
    const titles: Record<number, string> = { 400: '提示', 403: '权限异常' }
    const title = titles[status]
    showDialog({
      title: title ?? String(status),
      message: title ? data.msg : `${statusText}\n${JSON.stringify(data)}`,
    }).catch(() => {})
  }
  return Promise.reject(error)
}

export function request<T>(record: RequestRecord): Promise<Answer<T>> {
  return client.request<unknown, Answer<T>>({ method: 'post', ...record } as Config)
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
  const { data: body } = await axios.get<Answer<string>>(toApiUrl('/api/user-login/get-subjectId' + (known ? '?subjectId=' + known : '')))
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
