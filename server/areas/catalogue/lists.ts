/*
 * Builds the endpoints for the catalogue's lists: categories, warehouses, units, packings,
 * attributes and fee types. Reading a list is a `post` that hands the member straight to a
 * function of the books, while `keeping` makes the create, update and remove endpoints of a kind
 * from one description. Where that description brings its own `create` or `change`, the request
 * goes there; otherwise it goes to the general record functions. `highestOrder` is shared with the
 * commodities.
 */
import { z, type ZodRawShape } from 'zod'
import { changeValue, createValue } from '../../books/catalogue/attributes'
import { changeCategory, createCategory, pinCategory } from '../../books/catalogue/categories'
import { attributes, feeTypes, stuffTypes, unitCombinations, units, warehouses } from '../../books/catalogue/lists'
import { changeCombination, changeUnit, createCombination } from '../../books/catalogue/unitCombinations'
import { createRecord, nextOrder, removeRecord, updateRecord, type Kind, type Values } from '../../books/masterData/records'
import { unpinned } from '../../db/catalogue'
import type { Member } from '../../http/access'
import { post, type Complete, type Endpoint, type Held } from '../../http/endpoint'
import { flag, id, onOrOff, optionalAmount, reference, text } from '../../http/fields'
import { needed, placeFields } from './fields'

/**
 * Takes the kind when the endpoint is declared and the member when a request comes. The 0 asks
 * `nextOrder` for the highest number itself with nothing added, and a list without records gives
 * `unpinned` in its place.
 */
export const highestOrder =
  (kind: Kind) =>
  async ({ tx, company }: Member) =>
    (await nextOrder(tx, kind, company.companyId, 0)) || unpinned

/**
 * Action and list name together form the address, such as `/api/stuff/update-jldw`, so both must
 * match what the app calls.
 */
type Action = 'create' | 'update' | 'remove'
type List = 'stuff-type' | 'warehouse' | 'jldw' | 'jldw-combine' | 'assist' | 'fee-type'
/** Forms send whole records, and with them what the server works out. A category gets its place by being pinned. */
type WorkedOut = 'extOperable' | 'firstSpell' | 'parentStuffTypeName' | 'storeCode' | 'orderby'

interface Kept<K extends Kind> {
  /** What names a record in requests. */
  key: string
  /** As it stands in addresses. */
  name: List
  /** What a new record must have, and what it may. A change leaves as it is what isn't sent. */
  needs: ZodRawShape
  /**
   * Needed where a kind has rules beyond storing the fields; without it `createRecord` is used.
   */
  create?(member: Member, fields: Values<K>): Promise<unknown>
  /**
   * Gets the id apart from the fields; without it `updateRecord` is used.
   */
  change?(member: Member, id: number, fields: Values<K>): Promise<unknown>
}

/** How the records of one list are made, changed and removed. */
function keeping<Key extends string, Name extends List, Needs extends ZodRawShape, Takes extends ZodRawShape, K extends Kind>(
  kind: K,
  parts: Kept<K> & {
    key: Key
    name: Name
    needs: Needs
    /**
     * Compares `takes` with what the app's types say it sends to these addresses, setting aside
     * the key, the needed fields and the `WorkedOut` ones. `NoInfer` keeps this check from
     * influencing what `Takes` is inferred to be.
     */
    takes: Takes & NoInfer<Complete<`/api/stuff/${Action}-${Name}`, Takes, Key | keyof Needs | WorkedOut>>
  },
): Endpoint[]
/**
 * Callers see the stricter signature above. This one works with plain shapes, which is why the
 * bodies are cast below.
 */
function keeping<K extends Kind>(kind: K, { key, name, needs, takes, create, change }: Kept<K> & { takes: ZodRawShape }): Endpoint[] {
  const at = (action: Action) => `/api/stuff/${action}-${name}` as Held
  // Each field in `takes` becomes optional, for new records as well as for changes. On create
  // `needs` is spread after it and stays required; on update `needs` is made optional too, and
  // only the key has to be sent.
  const may = z.object(takes).partial().shape
  const one = { [key]: id() }
  const idIn = (body: Record<string, unknown>) => body[key] as number
  return [
    post(at('create'), { body: { ...may, ...needs } }, async (member) => {
      const fields = member.body as Values<K>
      await (create ? create(member, fields) : createRecord(member, kind, fields))
    }),
    post(at('update'), { body: { ...may, ...z.object(needs).partial().shape, ...one } }, async (member) => {
      // The key names the record and must not be written as one of its fields.
      const { [key]: _, ...others } = member.body as Record<string, unknown>
      const fields = others as Values<K>
      await (change ? change(member, idIn(member.body), fields) : updateRecord(member, kind, idIn(member.body), fields))
    }),
    post(at('remove'), { body: one }, (member) => removeRecord(member, kind, idIn(member.body))),
  ]
}

const slotName = text('辅助属性')
/** Without one, a unit holds nothing of the base unit. */
const rate = optionalAmount('转换率', 4).transform((value) => value ?? '0')

/**
 * Each call of `keeping` adds three endpoints. Categories take `isAvailable` alone instead of
 * `placeFields`, since their order number is set by pinning and not by the form. An attribute
 * needs a slot from 1 to 3: an empty one, 0 and 4 are all refused with the same message.
 */
export const lists = [
  post('/api/stuff/list-stuff-types', {}, stuffTypes),
  post('/api/stuff/top-stuff-type', { body: { stuffType: id('商品类别'), isTop: flag() } }, (member) =>
    pinCategory(member, member.body.stuffType, member.body.isTop),
  ),
  ...keeping('stuffType', {
    key: 'stuffType',
    name: 'stuff-type',
    needs: { stuffTypeName: needed('请输入类别名称') },
    takes: {
      parentStuffType: reference('上级类别'),
      nameStuffAssist1: slotName,
      nameStuffAssist2: slotName,
      nameStuffAssist3: slotName,
      isAvailable: onOrOff(),
    },
    create: createCategory,
    change: changeCategory,
  }),

  post('/api/stuff/list-warehouses', {}, warehouses),
  post('/api/stuff/get-max-warehouse-orderby', {}, highestOrder('warehouse')),
  ...keeping('warehouse', {
    key: 'storeId',
    name: 'warehouse',
    needs: { storeName: needed('请输入仓库名称') },
    takes: { storeAddress: text('仓库地址', 500), storeBzu: text('仓库备注', 500), ...placeFields },
  }),

  post('/api/stuff/list-jldws', {}, units),
  post('/api/stuff/get-max-jldw-orderby', {}, highestOrder('jldw')),
  ...keeping('jldw', {
    key: 'dmJldwId',
    name: 'jldw',
    needs: { jldwName: needed('请输入单位名称') },
    takes: placeFields,
    change: changeUnit,
  }),

  post('/api/stuff/list-jldw-combines', {}, unitCombinations),
  post('/api/stuff/get-max-jldw-combine-orderby', {}, highestOrder('jldwCombine')),
  ...keeping('jldwCombine', {
    key: 'dmJldwCombineId',
    name: 'jldw-combine',
    needs: { jldwCombineName: needed('请正确选择计量单位'), jldw1: reference('主计量单位') },
    takes: {
      jldw2: reference('副计量单位'),
      jldw3: reference('副计量单位'),
      jldw1Rate: rate,
      jldw2Rate: rate,
      jldw3Rate: rate,
      ...placeFields,
    },
    create: createCombination,
    change: changeCombination,
  }),

  post('/api/stuff/list-assist', {}, attributes),
  post('/api/stuff/get-max-assist-orderby', {}, highestOrder('stuffAssist')),
  ...keeping('stuffAssist', {
    key: 'dmAssistId',
    name: 'assist',
    needs: {
      assistName: needed('请输入属性名称'),
      stuffType: reference('商品类型').refine(Boolean, '请选择商品类型'),
      stuffAssist: reference('属性类型').refine((slot) => slot && slot <= 3, '请选择属性类型'),
    },
    takes: placeFields,
    create: createValue,
    change: changeValue,
  }),

  post('/api/stuff/list-fee-types', {}, feeTypes),
  post('/api/stuff/get-max-fee-type-orderby', {}, highestOrder('feeType')),
  ...keeping('feeType', { key: 'dmFeeTypeId', name: 'fee-type', needs: { feeTypeName: needed('请输入类型名称') }, takes: placeFields }),
]
