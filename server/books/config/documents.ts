import { and, eq } from 'drizzle-orm'
import type { CompanyConfig } from '@/api/kit'
import { companyConfig } from '../../db/companies'
import type { Db } from '../../db/db'
import { jsonObject } from '../../http/fields'
import { refuse } from '../../http/refusal'
import { takeBooksTurn } from '../records/turn'
import { configDefaults } from './defaults'

export type ConfigCode = keyof typeof configDefaults

/** As screens save it: a number may come back as a text and the other way round, and keys may be missing. */
type Saved<Document> = {
  [Key in keyof Document]?: Document[Key] extends string | number
    ? string | number
    : Document[Key] extends unknown[]
      ? Document[Key]
      : Saved<Document[Key]>
}

export type Config<Code extends ConfigCode> = Saved<(typeof configDefaults)[Code]['document']>

export type Setting = string | number | undefined

/** Switches of a document are on when they are 1, as a number or a text. One that is missing is off. */
export const isOn = (value: Setting) => Number(value) === 1

/** What a list may be sorted by, for each text that a document may hold. No other text has a meaning, and none goes into a query. */
export const debtSorts = new Map<Setting, 'ywjyRq' | 'shouldRq' | 'createTime'>([
  ['t_should_inc_pay.ywjy_rq', 'ywjyRq'],
  ['t_should_inc_pay.should_rq', 'shouldRq'],
  ['t_should_inc_pay.create_time', 'createTime'],
])

export const partnerSorts = new Map<Setting, 'lastContactDate' | 'firstSpell' | 'lastupdateTime'>([
  ['t_dm_partner.last_contact_date', 'lastContactDate'],
  ['t_dm_partner.first_spell', 'firstSpell'],
  ['t_dm_partner.lastupdate_time', 'lastupdateTime'],
])

export const projectSorts = new Map<Setting, 'projectName' | 'beginRq' | 'endRq' | 'dmProjectId'>([
  ['t_dm_project.project_name', 'projectName'],
  ['t_dm_project.begin_rq', 'beginRq'],
  ['t_dm_project.end_rq', 'endRq'],
  ['t_dm_project.dm_project_id', 'dmProjectId'],
])

const directionOf = (ascdesc: Setting) => (['asc', 'desc'] as const).find((direction) => direction === ascdesc)

/** `sortOf(partnerSorts, config.orderby_1, config.ascdesc_1)`: undefined unless both texts are known. */
export function sortOf<Field>(sorts: ReadonlyMap<Setting, Field>, orderby: Setting, ascdesc: Setting) {
  const field = sorts.get(orderby)
  const direction = directionOf(ascdesc)
  return field && direction && { field, direction }
}

const known = (configCode: string) =>
  Object.hasOwn(configDefaults, configCode) ? configDefaults[configCode as ConfigCode] : refuse('没有这项配置')

export const defaultDocument = (configCode: string) => JSON.stringify(known(configCode).document)

/** The document as the company saved it, to the letter, or the default. */
export async function readDocument(tx: Db, companyId: number, configCode: string): Promise<CompanyConfig> {
  const { configName } = known(configCode)
  const [saved] = await tx
    .select({ configValue: companyConfig.configValue })
    .from(companyConfig)
    .where(and(eq(companyConfig.companyId, companyId), eq(companyConfig.configCode, configCode)))
  return { companyId, configCode, configName, configValue: saved?.configValue ?? defaultDocument(configCode) }
}

export async function readConfig<Code extends ConfigCode>(tx: Db, companyId: number, configCode: Code) {
  const { configValue } = await readDocument(tx, companyId, configCode)
  return JSON.parse(configValue) as Config<Code>
}

/** How many decimals are shown: what is stored has no more than four. */
const decimals = /^(sl|dj|je)Scale$|_point_len$/

/** Whether it can be read where the usual value is expected. Keys that are unknown here may hold anything. */
function fits(value: unknown, usual: unknown): boolean {
  if (usual === undefined) return true
  if (typeof usual !== 'object' || usual === null) return typeof value !== 'object' || value === null
  if (typeof value !== 'object' || value === null || Array.isArray(value) !== Array.isArray(usual)) return false
  const usualOf = (key: string) => (Array.isArray(usual) ? usual[0] : (usual as Record<string, unknown>)[key])
  return Object.entries(value).every(([key, item]) => fits(item, usualOf(key)) && (!decimals.test(key) || /^[0-4]$/.test(String(item))))
}

/** What is sent of a document in parts changes, and the rest stays as others may just have written it. */
async function partsSaved(tx: Db, companyId: number, sent: string) {
  await takeBooksTurn({ tx, company: { companyId } })
  const parts: Record<string, object> = await readConfig(tx, companyId, 'ccc_goods_menu_jsons')
  const changed = Object.entries(JSON.parse(sent) as typeof parts).map(([key, part]) => [key, { ...parts[key], ...part }])
  return JSON.stringify({ ...parts, ...Object.fromEntries(changed) })
}

export async function saveDocument(tx: Db, companyId: number, userId: number, configCode: string, configValue: string) {
  const { configName, document } = known(configCode)
  const { error } = jsonObject('配置').safeParse(configValue)
  if (error) refuse(error.issues[0].message)
  if (!fits(JSON.parse(configValue), document)) refuse('配置不正确')
  const whole = configCode === 'ccc_goods_menu_jsons' ? await partsSaved(tx, companyId, configValue) : configValue
  const saved = { configName, configValue: whole, lastupdateUserId: userId, lastupdateTime: new Date() }
  await tx
    .insert(companyConfig)
    .values({ companyId, configCode, ...saved })
    .onConflictDoUpdate({ target: [companyConfig.companyId, companyConfig.configCode], set: saved })
}
