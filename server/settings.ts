import { join } from 'node:path'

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
  /** Codes sent to all numbers together. */
  smsPerHour: number
  wxAppId?: string
  wxAppSecret?: string
  wxNoticeUrl?: string
  wxNoticeKey?: string
  customerService: { wxCode: string; tel: string; remark: string }
}

export function readSettings(env: NodeJS.ProcessEnv = process.env): Settings {
  if (env.TEST_CODE && env.NODE_ENV === 'production') throw new Error('TEST_CODE is for tests only: unset it in production.')
  if (!['', 'on', 'off', undefined].includes(env.DEMO)) throw new Error('DEMO must be on or off.')
  const amount = (name: string, usual: number) => {
    const value = Number(env[name] || usual)
    if (!(value >= 0)) throw new Error(`${name} must be a number.`)
    return value
  }
  return {
    port: Number(env.PORT || 8080),
    host: env.HOST || '0.0.0.0',
    dataDir: env.DATA_DIR || join(process.cwd(), 'data'),
    backupDir: env.BACKUP_DIR || join(process.cwd(), 'backups'),
    trustedProxies: env.TRUSTED_PROXIES || 'loopback',
    databaseUrl: env.DATABASE_URL || undefined,
    demo: env.DEMO !== 'off',
    companyStorage: amount('COMPANY_STORAGE_MB', 2000) * 1e6,
    demoStorage: amount('DEMO_STORAGE_MB', 50) * 1e6,
    uploadsPerHour: amount('UPLOADS_PER_HOUR', 200),
    freeDisk: amount('FREE_DISK_MB', 1000) * 1e6,
    testCode: env.TEST_CODE || undefined,
    smsUrl: env.SMS_URL || undefined,
    smsKey: env.SMS_KEY || undefined,
    smsPerHour: amount('SMS_PER_HOUR', 500),
    wxAppId: env.WX_APP_ID || undefined,
    wxAppSecret: env.WX_APP_SECRET || undefined,
    wxNoticeUrl: env.WX_NOTICE_URL || undefined,
    wxNoticeKey: env.WX_NOTICE_KEY || undefined,
    customerService: {
      wxCode: env.SERVICE_WX_CODE || '',
      tel: env.SERVICE_TEL || '',
      remark: env.SERVICE_REMARK || '',
    },
  }
}
