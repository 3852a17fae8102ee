import { and, sql, type SQL } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import type { CaculateType } from '@/api/reports'
import { rows, type Db } from '../../db/db'
import { postings, type Source } from './postings'

/** What figures can be told apart by. */
const keys = {
  month: sql`month`,
  accountId: sql`account_id`,
  dmBalanceKmId: sql`dm_balance_km_id`,
  dmDeptId: sql`dm_dept_id`,
  dmProjectId: sql`dm_project_id`,
}

type Key = keyof typeof keys
type Value<K extends Key> = K extends 'month' ? string : number

export interface Asked {
  /** "2026-01", both included: the months that records count in. */
  begin?: string
  end?: string
  /** "2026-01-31", both included: their own days. */
  beginRq?: string
  endRq?: string
  /** Without a list: all. An empty one: none. */
  accountIds?: number[]
  deptIds?: number[]
  projectIds?: number[]
}

export type Figure<K extends Key = never> = { [Each in K]: Value<Each> | null } & {
  incPay: IncPay
  source: Source
  /** In yuan, with every digit that counts. */
  je: string
  minJyrq: string
  maxJyrq: string
}

/** What income and expense are made of. */
type Modes = Record<IncPay, CaculateType>

const sourcesOf: Record<CaculateType, Source[]> = {
  BALANCE: ['balance'],
  BALANCE_ADD_SHOULD: ['balance', 'should'],
  BALANCE_ADD_SHOULD_SUB_CANCEL: ['balance', 'should', 'cancel'],
  SHOULD: ['should'],
}

const amongIds = (column: SQL, ids?: number[]) => ids && sql`${column} = any(${sql.param(`{${ids.join()}}`)}::int[])`

const listed = (texts: string[]) =>
  sql.join(
    texts.map((text) => sql`${text}`),
    sql`, `,
  )

/**
 * The one calculation behind all reports: what the company earned (1) and spent (-1), told apart as asked.
 *
 *     const byProject = await figures(tx, companyId, ['dmProjectId'], { projectIds: [7, 8] })
 *
 * Without modes only the journal counts. Null stands for what names no such record.
 */
export const figures = <K extends Key>(
  tx: Db,
  companyId: number,
  by: K[],
  { begin, end, beginRq, endRq, accountIds, deptIds, projectIds }: Asked = {},
  modes: Modes = { 1: 'BALANCE', [-1]: 'BALANCE' },
): Promise<Figure<K>[]> => {
  const [income, expense] = [sourcesOf[modes[1]], sourcesOf[modes[-1]]]
  const where = and(
    income === expense
      ? undefined
      : sql`(source in (${listed(income)}) and inc_pay = 1 or source in (${listed(expense)}) and inc_pay = -1)`,
    begin ? sql`month >= ${begin}` : undefined,
    end ? sql`month <= ${end}` : undefined,
    beginRq ? sql`day >= ${beginRq}` : undefined,
    endRq ? sql`day <= ${endRq}` : undefined,
    amongIds(keys.accountId, accountIds),
    amongIds(keys.dmDeptId, deptIds),
    amongIds(keys.dmProjectId, projectIds),
  )
  const selected = by.map((key) => sql`${keys[key]} as ${sql.identifier(key)}, `)
  const grouped = by.map((key) => sql`${keys[key]}, `)
  return rows<Figure<K>>(
    tx,
    sql`select ${sql.join(selected)} inc_pay as "incPay", source, sum(je)::text as je, min(day)::text as "minJyrq", max(day)::text as "maxJyrq"
        from ${postings(companyId, [...new Set([...income, ...expense])])} ${where ? sql`where ${where}` : sql``}
        group by ${sql.join(grouped)} inc_pay, source`,
  )
}
