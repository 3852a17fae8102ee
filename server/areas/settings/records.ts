import { z, type ZodRawShape } from 'zod'
import { createRecord, kinds, nextOrder, removeRecord, updateRecord, type Kind, type Values } from '../../books/masterData/records'
import type { Member } from '../../http/access'
import type { RightCode } from '@/utils/rights'
import { post, type Complete, type Endpoint, type Held } from '../../http/endpoint'
import { id, requiredText, whole } from '../../http/fields'
import { refuse } from '../../http/refusal'

type Body = Record<string, unknown>
type Context = Member & { body: Body }

/** What a form may send. In a change a field left out stays as it is, an empty one is cleared. */
export const optional = <Shape extends ZodRawShape>(fields: Shape) => z.object(fields).partial().shape

export const step = { step: whole('步长', { min: 1, max: 1000, fallback: 1 }) }

const spellings: Record<string, string> = { isAvailable: 'isAvalible', orderBy: 'orderby', dmOrderBy: 'dmOrderby' }

/** Requests spell some fields otherwise than records do. */
export const stored = (body: Body) => Object.fromEntries(Object.entries(body).map(([key, value]) => [spellings[key] ?? key, value]))

interface Maintained<K extends Kind> {
  kind: K
  /** "/api/partner/" */
  path: string
  rights: readonly RightCode[]
  /** Where more people may look at one record than change it. */
  readRights?: readonly RightCode[]
  fields: ZodRawShape
  /** What a new record can't be without, beside its name. */
  needed?: ZodRawShape
  list(member: Member, id?: number): Promise<object[]>
  hasOrder?: boolean
  /** What a new record has unless the form says otherwise. */
  start?(member: Member): Promise<Values<K>>
  /** Refuses who may not change or remove this record. */
  guard?(context: Context, id: number): Promise<unknown>
  /** What follows from a change. */
  changed?(member: Member, id: number): Promise<unknown>
}

type Action = 'list-for-setting' | 'get-by-id' | 'get-max-order-by' | 'create' | 'update' | 'remove'

/** Everything that a settings screen does with one kind of records. */
export function maintained<K extends Kind, Path extends string, Fields extends ZodRawShape>(
  parts: Maintained<K> & {
    path: Path
    fields: Fields & NoInfer<Complete<`${Path}${Action}`, Fields, (typeof kinds)[K]['id' | 'name'] | keyof typeof step>>
  },
): Endpoint[]
export function maintained<K extends Kind>({
  kind,
  path,
  rights,
  readRights,
  fields,
  needed,
  list,
  hasOrder,
  start,
  guard,
  changed,
}: Maintained<K>): Endpoint[] {
  const { id: key, name, label } = kinds[kind]
  const one: ZodRawShape = { [key]: id(`${label}编号`) }
  const at = (action: Action) => `${path}${action}` as Held
  const told = ({ body: { [key]: id, ...values } }: { body: Body }) => ({ id: Number(id), values: stored(values) as Values<K> })

  return [
    post(at('list-for-setting'), { rights }, (member) => list(member)),
    post(at('get-by-id'), { rights: readRights ?? rights, body: one }, async (member) => {
      const [found] = await list(member, told(member).id)
      return found ?? refuse(`该${label}不存在，请刷新后再试`)
    }),
    ...(hasOrder
      ? [post(at('get-max-order-by'), { rights, body: step }, ({ tx, company, body }) => nextOrder(tx, kind, company.companyId, body.step))]
      : []),
    post(at('create'), { rights, body: { ...fields, ...needed, [name]: requiredText(`${label}名称`) } }, async (member) => ({
      [key]: await createRecord(member, kind, { ...(await start?.(member)), ...told(member).values }),
    })),
    post(at('update'), { rights, body: { ...fields, ...one } }, async (member) => {
      const { id, values } = told(member)
      await guard?.(member, id)
      await updateRecord(member, kind, id, values)
      await changed?.(member, id)
    }),
    post(at('remove'), { rights, body: one }, async (member) => {
      const { id } = told(member)
      await guard?.(member, id)
      await removeRecord(member, kind, id)
    }),
  ]
}
