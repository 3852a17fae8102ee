import { isIP } from 'node:net'
import { join } from 'node:path'
import { parseEnv } from 'node:util'
import { Halt } from './halt'

export interface Settings {
  port: number
  host: string
  dataDir: string
  backupDir: string
  /** Addresses of the proxies in front: what they say about who calls is believed. */
  trustedProxies: string
  /** A PostgreSQL server; without one the database runs in this process, its files under `dataDir`. */
  databaseUrl?: string
  /** Whether there is a demonstration company, which everybody may enter. */
  demo: boolean
  /** Whether whoever registers may found one. */
  newCompanies: boolean
  /** Bytes of files that a company may store, and the demonstration company. */
  companyStorage: number
  demoStorage: number
  uploadsPerHour: number
  /** Bytes of the disk that files leave to the books. */
  freeDisk: number
  /** Every picture and SMS code is this text. For tests and trials only. */
  testCode?: string
  smsUrl?: string
  smsKey?: string
  /** Codes sent to numbers that nobody has registered, all together. */
  smsPerHour: number
  /** Sent to employees by the companies of one founder together. */
  paySlipsPerMonth: number
  wxAppId?: string
  wxAppSecret?: string
  wxNoticeUrl?: string
  wxNoticeKey?: string
  customerService: { wxCode: string; tel: string; remark: string }
}

/** Written as they are, they would end the password. */
export const encoding = 'In a password, "%" is written %25, "#" %23, "/" %2F, "?" %3F and "@" %40.'

/** The names in a file of settings. A line without one may hold a secret, and is told by its number. */
export function writtenNames(text: string) {
  const wrong = text.split('\n').findIndex((line) => !/^\s*(#|$|(export\s+)?[\w.-]+\s*=)/.test(line))
  if (wrong >= 0) throw new Halt(`Line ${wrong + 1} of server.env must be NAME=value.`)
  return Object.keys(parseEnv(text))
}

/** `written` are the names in the file of settings, where nobody would notice a wrong one. */
export function readSettings(env: NodeJS.ProcessEnv = process.env, written: string[] = []): Settings {
  const known = ['NODE_ENV']
  const read = (name: string) => {
    known.push(name)
    return env[name] || undefined
  }
  const need = (name: string, isRight: (value: string) => boolean, rule: string) => {
    const value = read(name)
    if (value && !isRight(value)) throw new Halt(`${name} ${rule}`)
    return value
  }
  const amount = (name: string, usual: number) => Number(need(name, (value) => Number(value) >= 0, 'must be a number.') ?? usual)
  const address = (name: string) => need(name, URL.canParse, 'must be an address, such as https://example.com/sms.')
  const isOn = (name: string) => need(name, (value) => ['on', 'off'].includes(value), 'must be on or off.') !== 'off'
  const settings = {
    port: amount('PORT', 8080),
    host: read('HOST') ?? '0.0.0.0',
    dataDir: read('DATA_DIR') ?? join(process.cwd(), 'data'),
    backupDir: read('BACKUP_DIR') ?? join(process.cwd(), 'backups'),
    trustedProxies: need('TRUSTED_PROXIES', areAddresses, 'must be addresses, such as 10.0.0.5, 10.1.0.0/16.') ?? 'loopback',
    databaseUrl: need('DATABASE_URL', isDatabase, `must be like postgres://user:password@host/database. ${encoding}`),
    demo: isOn('DEMO'),
    newCompanies: isOn('NEW_COMPANIES'),
    companyStorage: amount('COMPANY_STORAGE_MB', 2000) * 1e6,
    demoStorage: amount('DEMO_STORAGE_MB', 50) * 1e6,
    uploadsPerHour: amount('UPLOADS_PER_HOUR', 200),
    freeDisk: amount('FREE_DISK_MB', 1000) * 1e6,
    testCode: need('TEST_CODE', () => env.NODE_ENV !== 'production', 'is for tests only: take it out in production.'),
    smsUrl: address('SMS_URL'),
    smsKey: read('SMS_KEY'),
    smsPerHour: amount('SMS_PER_HOUR', 500),
    paySlipsPerMonth: amount('PAY_SLIPS_PER_MONTH', 100),
    wxAppId: read('WX_APP_ID'),
    wxAppSecret: read('WX_APP_SECRET'),
    wxNoticeUrl: address('WX_NOTICE_URL'),
    wxNoticeKey: read('WX_NOTICE_KEY'),
    customerService: {
      wxCode: read('SERVICE_WX_CODE') ?? '',
      tel: read('SERVICE_TEL') ?? '',
      remark: read('SERVICE_REMARK') ?? '',
    },
  }
  for (const name of written.filter((name) => !known.includes(name))) {
    const meant = known.find((other) => areNearlySame(name, other))
    if (meant) throw new Halt(`${name} must be written ${meant}.`)
    console.warn(`${name} is no setting of the server.`)
  }
  return settings
}

/** One letter in four may be another, missing, too many, or in the place of the next. */
function areNearlySame(name: string, known: string) {
  const [a, b] = [name, known].map((text) => text.toLowerCase().replace(/[^a-z]/g, ''))
  return isWithin(Math.floor(b.length / 4), a, b)
}

function isWithin(slips: number, a: string, b: string): boolean {
  if (a === b) return true
  if (a[0] === b[0]) return isWithin(slips, a.slice(1), b.slice(1))
  const after = (i: number, j: number) => isWithin(slips - 1, a.slice(i), b.slice(j))
  return slips > 0 && (after(1, 1) || after(1, 0) || after(0, 1) || (a[0] === b[1] && a[1] === b[0] && after(2, 2)))
}

const areAddresses = (list: string) => list.split(',').every((part) => isIP(part.trim().split('/')[0]) || /^\s*[a-z]+\s*$/.test(part))

/** A sign that ends a password too early leaves something that may still look like an address. */
function isDatabase(text: string) {
  if (!URL.canParse(text)) return false
  const { protocol, username, password, pathname, hash } = new URL(text)
  const isEncoded = !/%(?![0-9a-f]{2})/i.test(password)
  return /^postgres(ql)?:$/.test(protocol) && isEncoded && !hash && !pathname.includes('@') && !!(username || pathname.slice(1))
}
