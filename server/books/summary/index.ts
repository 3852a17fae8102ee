/*
 * Prepares what is needed to recognise an entry by its summary. For each call it loads the
 * company's accounts, partners, projects, departments, employees and subjects, and gives each
 * record the words it may be called by. These go to recognise together with the summary and the
 * start of the current day, against which dates are read.
 */
import dayjs from 'dayjs'
import { and, eq, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import type { ZyAnalysis } from '@/api/journal'
import { account, dept, employee, partner, project } from '../../db/masterData'
import type { Db } from '../../db/db'
import type { Member } from '../../http/access'
import { subjects } from '../masterData/subjects'
import { accountTypeNames } from '../masterData/typeNames'
import { everydayWords } from './everydayWords'
import { recognise, type Records } from './recognise'

/**
 * NFKC turns full-width signs into plain ones, so "ＡＢ１２" becomes "ab12". Words are compared sign
 * by sign, and without this such spellings would not meet.
 */
const plain = (text: string) => text.normalize('NFKC').toLowerCase()

/** Names may hold blanks, keywords are divided by them. */
const named = (id: number, name: string, keywords = '') => ({ id, words: [plain(name), ...plain(keywords).split(/[\s,、;]+/)] })

/**
 * Tables that have these two columns can share inUse.
 */
interface Kept {
  companyId: AnyPgColumn
  isAvalible: AnyPgColumn
}

/**
 * Both conditions matter: the first keeps other companies' names out, the second those no longer
 * in use.
 */
const inUse = (table: Kept, companyId: number): SQL | undefined => and(eq(table.companyId, companyId), eq(table.isAvalible, 1))

async function recordsOf(tx: Db, companyId: number): Promise<Records> {
  const accounts = await tx
    .select({ id: account.accountId, name: account.accountName, type: account.accountType })
    .from(account)
    .where(inUse(account, companyId))
  const partners = await tx
    .select({ id: partner.dmPartnerId, name: partner.partnerName, keys: partner.nameKeys })
    .from(partner)
    .where(inUse(partner, companyId))
  const projects = await tx
    .select({ id: project.dmProjectId, name: project.projectName, keys: project.nameKeys })
    .from(project)
    .where(inUse(project, companyId))
  const depts = await tx.select({ id: dept.dmDeptId, name: dept.deptName }).from(dept).where(inUse(dept, companyId))
  const employees = await tx
    .select({ id: employee.employeeId, name: employee.employeeName })
    .from(employee)
    .where(inUse(employee, companyId))
  // Subjects aren't narrowed by inUse. The filter below drops those out of use and those with
  // children, so only the lowest level can be suggested.
  const kms = await subjects(tx, companyId)
  // An account is also found by the name of its type, except for OTHER. Its keywords then stay '',
  // which splits into one empty word, and namesIn passes over words shorter than two signs.
  const typeName = (type: string) => (type === 'OTHER' ? undefined : accountTypeNames[type as keyof typeof accountTypeNames])
  return {
    account: accounts.map(({ id, name, type }) => named(id, name, typeName(type))),
    partner: partners.map(({ id, name, keys }) => named(id, name, keys)),
    project: projects.map(({ id, name, keys }) => named(id, name, keys)),
    dept: depts.map(({ id, name }) => named(id, name)),
    employee: employees.map(({ id, name }) => named(id, name)),
    subject: kms
      .filter(({ hasChild, isAvalible }) => !hasChild && isAvalible)
      .map(({ dmBalanceKmId, balanceKmName, kmLb }) => ({ ...named(dmBalanceKmId, balanceKmName, everydayWords[dmBalanceKmId]), kmLb })),
  }
}

/**
 * The answer to an empty summary, given without any query. Calls share this one object, so its
 * lists must not be changed.
 */
const nothing: ZyAnalysis = {
  account: [],
  amount: [],
  balanceIncPay: [],
  date: [],
  dept: [],
  employee: [],
  km: [],
  partner: [],
  project: [],
}

/** Recognises an entry in its summary by the names that the company uses. */
export const analyse = async ({ tx, company }: Member, zy: string): Promise<ZyAnalysis> =>
  zy ? recognise(zy, await recordsOf(tx, company.companyId), dayjs().startOf('day')) : nothing
