import { index, integer, jsonb, pgTable, primaryKey, smallint, text } from 'drizzle-orm/pg-core'
import { at, now, ownId } from './columns'

export const user = pgTable('app_user', {
  userId: ownId(1001),
  mobile: text().unique(),
  passwordHash: text(),
  userName: text().notNull(),
  wxUnionId: text().unique(),
  nickname: text().notNull().default(''),
  configJson: jsonb().$type<Record<string, string>>().notNull().default({}),
  currentCompanyId: integer(),
  fromMsg: text().notNull().default(''),
  inviteCode: text().notNull().default(''),
  createTime: now(),
  deleteTime: at(),
})

/** Ids and tokens are stored as hashes: whoever reads the table can't sign in with it. */
export const session = pgTable(
  'session',
  {
    idHash: text().primaryKey(),
    userId: integer().references(() => user.userId),
    /** The WeChat account that this session has proved to own, for the registration that follows. */
    wxUnionId: text(),
    usedTime: now(),
  },
  (t) => [index().on(t.userId), index().on(t.usedTime)],
)

export const refreshToken = pgTable(
  'refresh_token',
  {
    tokenHash: text().primaryKey(),
    userId: integer()
      .notNull()
      .references(() => user.userId),
    /** The session of the device that holds the token: signing out there ends them all. */
    sessionHash: text(),
    usedTime: now(),
  },
  (t) => [index().on(t.userId), index().on(t.sessionHash), index().on(t.usedTime)],
)

/** From where somebody has worked lately. */
export const knownNetwork = pgTable(
  'known_network',
  {
    userId: integer()
      .notNull()
      .references(() => user.userId),
    network: text().notNull(),
    usedTime: now(),
  },
  (t) => [primaryKey({ columns: [t.userId, t.network] }), index().on(t.usedTime)],
)

export const pictureCode = pgTable('picture_code', {
  sessionHash: text().primaryKey(),
  code: text().notNull(),
  uses: smallint().notNull().default(0),
  createTime: now(),
})

/** A code is good only where it was asked for: nobody else can use up its tries. */
export const smsCode = pgTable(
  'sms_code',
  {
    sessionHash: text().notNull(),
    purpose: text().notNull(),
    mobile: text().notNull(),
    code: text().notNull(),
    tries: smallint().notNull().default(0),
    createTime: now(),
  },
  (t) => [primaryKey({ columns: [t.sessionHash, t.purpose, t.mobile] })],
)

/** What has limits that hold for all servers together: messages to a number, wrong passwords from an address. */
export const attempts = pgTable(
  'attempts',
  {
    of: text().primaryKey(),
    count: integer().notNull(),
    /** Then it begins anew. */
    endTime: at().notNull(),
  },
  (t) => [index().on(t.endTime)],
)

export const usageEvent = pgTable(
  'usage_event',
  {
    eventId: ownId(1),
    userId: integer().notNull(),
    companyId: integer(),
    action: text().notNull(),
    origin: text().notNull().default(''),
    createTime: now(),
  },
  (t) => [index().on(t.createTime)],
)

/** One row: how it stands with the demonstration company, whichever server sees to it. */
export const demoState = pgTable('demo_state', {
  id: integer().primaryKey(),
  /** When a visitor was in it last. */
  usedTime: now(),
  restoredTime: now(),
  /** When a server began to restore it last. */
  triedTime: now(),
})

/**
 * How often each list of a company's master data has changed, as triggers count it, under the letters by which the app's stores
 * follow them. The numbers of the demonstration company go on when it is restored: phones would take one that comes twice for no change.
 */
export const companyLists = pgTable('company_lists', {
  ofCompany: integer().primaryKey(),
  changes: jsonb().$type<Record<string, number>>().notNull(),
})

/** Answers given to requests that create or book, so that the same request sent twice is done once. */
export const requestKey = pgTable(
  'request_key',
  {
    key: text().notNull(),
    userId: integer().notNull(),
    contentHash: text().notNull(),
    answer: jsonb(),
    createTime: now(),
  },
  (t) => [primaryKey({ columns: [t.userId, t.key] }), index().on(t.createTime)],
)

/** The server's own secrets, made at its first start. */
export const serverSecret = pgTable('server_secret', {
  name: text().primaryKey(),
  value: text().notNull(),
})
