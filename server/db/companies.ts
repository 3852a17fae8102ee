import { boolean, index, integer, pgTable, primaryKey, smallint, text } from 'drizzle-orm/pg-core'
import { at, authorship, now, ownId } from './columns'
import { user } from './session'

export const company = pgTable('company', {
  companyId: ownId(1001),
  companyName: text().notNull(),
  companyAlias: text().notNull().default(''),
  companyDomain: text().notNull().default(''),
  inviteCode: text().notNull().unique(),
  fromApp: text().notNull().default(''),
  /** It has got what it begins with. */
  hasPay: boolean().notNull().default(false),
  ...authorship(),
})

export const companyMember = pgTable(
  'company_member',
  {
    companyId: integer()
      .notNull()
      .references(() => company.companyId),
    userId: integer()
      .notNull()
      .references(() => user.userId),
    isAdmin: boolean().notNull().default(false),
    roleId: integer().notNull().default(0),
    userAlias: text().notNull().default(''),
    /** "left" by the member's own will can be taken back, "removed" can't. */
    state: text().$type<'active' | 'left' | 'removed'>().notNull().default('active'),
    allowWxmsg: text().notNull().default('{"balance":"0","shouldInc":"0","shouldPay":"0"}'),
    agreeWxmsg: text().notNull().default('{"balance":"0","shouldInc":"0","shouldPay":"0"}'),
    joinTime: now(),
    exitTime: at(),
    /** Until when who leaves can come back unasked: a day from the first time on, until an administrator lets the member in again. */
    returnEnd: at(),
    /** The department that he was in at last, once he has left it or the company: then his records stay with it. */
    dmDeptId: integer(),
  },
  (t) => [primaryKey({ columns: [t.companyId, t.userId] }), index().on(t.userId)],
)

export const companyInvite = pgTable(
  'company_invite',
  {
    inviteId: ownId(),
    companyId: integer()
      .notNull()
      .references(() => company.companyId),
    /** Who is to join, and who has sent it: the same user for an application by invite code. */
    userId: integer()
      .notNull()
      .references(() => user.userId),
    inviteUserId: integer()
      .notNull()
      .references(() => user.userId),
    inviteCode: text().notNull().default(''),
    inviteSm: text().notNull().default(''),
    /** What an invitation gives the new member. */
    roleId: integer().notNull().default(0),
    userAlias: text().notNull().default(''),
    /** 0 waiting, 1 accepted, -1 closed without a membership. */
    isAllow: smallint().notNull().default(0),
    allowSm: text().notNull().default(''),
    inviteRq: now(),
  },
  (t) => [index().on(t.companyId), index().on(t.userId)],
)

/** Configuration documents, one text per company and code, answered as they were saved. */
export const companyConfig = pgTable(
  'company_config',
  {
    companyId: integer()
      .notNull()
      .references(() => company.companyId),
    configCode: text().notNull(),
    configName: text().notNull(),
    configValue: text().notNull(),
    lastupdateUserId: integer().notNull(),
    lastupdateTime: now(),
  },
  (t) => [primaryKey({ columns: [t.companyId, t.configCode] })],
)

/** Roles with company 0 are shared by all and changed by none. */
export const role = pgTable(
  'role',
  {
    roleId: ownId(1001),
    companyId: integer().notNull(),
    roleName: text().notNull(),
    roleSm: text().notNull().default(''),
    lastupdateUserid: integer().notNull().default(0),
    lastupdateTime: now(),
  },
  (t) => [index().on(t.companyId)],
)

export const roleRight = pgTable(
  'role_right',
  {
    roleId: integer()
      .notNull()
      .references(() => role.roleId, { onDelete: 'cascade' }),
    rightCode: text().notNull(),
  },
  (t) => [primaryKey({ columns: [t.roleId, t.rightCode] })],
)
