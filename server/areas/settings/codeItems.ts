/*
 * Maintains the code lists of a company, whose items share one table and are told apart by dmType.
 * One function builds the same five endpoints twice: a general set where the request names the
 * type, and one under its own path that is fixed to a single type. Renaming or removing an item
 * first deals with the places where it was chosen, and only then touches the item.
 */
import { eq } from 'drizzle-orm'
import { z } from 'zod'
import type { DmType } from '@/api/masterData'
import { right } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'
import { needUnchosen, optionLists, renameChosen, userFieldTypes } from '../../books/config/userFields'
import { codeItems as itemsOf } from '../../books/masterData/lists'
import { createRecord, nextOrder, removeRecord, updateRecord } from '../../books/masterData/records'
import { dmCommon } from '../../db/masterData'
import { post } from '../../http/endpoint'
import { id, onOrOff, orderNumber, requiredText, text } from '../../http/fields'
import { refuse } from '../../http/refusal'
import { step, stored } from './records'

/** The code lists that every company has. Forms of other areas add to some of them: the rights that these need. */
const otherRights: Partial<Record<DmType, readonly RightCode[]>> = {
  YSYFYJTYPE: [],
  BAOXIAODAN_TYPE: [],
  BAOXIAOFEE_TYPE: [],
  PROJECTTYPE: [right.projects],
  BALANCEHW: [right.employees],
} satisfies Record<Exclude<DmType, `${string}USERFIELD${number}`>, readonly RightCode[]>
/**
 * The satisfies clause above demands a key for every type that isn't a user field, so the keys
 * make a complete list, and a new type fails to compile until its rights are stated.
 */
const codeTypes = [...(Object.keys(otherRights) as DmType[]), ...userFieldTypes]

const dmId = id('代码编号')
const anyType = z.enum(codeTypes, '代码类型不正确')
/**
 * Without a type this is undefined, which adds no condition, and the item is found by its id
 * alone.
 */
const ofType = (dmType?: DmType) => dmType && eq(dmCommon.dmType, dmType)

const fields = {
  dmName: requiredText('名称'),
  dmBzu: text('说明', 500),
  dmBj: text('标记'),
  dmOrderBy: orderNumber(),
  isAvailable: onOrOff(),
}
const changes = z.object(fields).partial().shape
/**
 * dmName is taken out because creating requires it, while an update may leave it out.
 */
const { dmName, ...others } = changes

/** The endpoints of one code list, or of all when the requests name the type. */
function maintainedItems(path: '/api/setting/dm-commons-' | '/api/balanceHw/', rights: RightCode[], only?: DmType) {
  // With a fixed type, whatever type the request names is overwritten: PROJECTTYPE sent to the
  // BALANCEHW path still becomes BALANCEHW.
  const dmType = only ? z.preprocess(() => only, anyType) : anyType
  // Only the general path may leave the type out. The fixed one keeps it as a condition, so that
  // its wider circle of users can't reach the items of other lists.
  const itsType = only ? dmType : dmType.optional()
  return [
    post(`${path}get-by-id`, { rights, body: { dmId, dmType: itsType } }, async (member) => {
      const [item] = await itemsOf(member, member.body)
      return item ?? refuse('该代码不存在，请刷新后再试')
    }),
    post(`${path}get-max-order-by`, { rights, body: { dmType, ...step } }, ({ tx, company, body }) =>
      nextOrder(tx, 'codeItem', company.companyId, body.step, ofType(body.dmType)),
    ),
    post(
      `${path}create`,
      { rights: (body) => [right.settings, ...(otherRights[body.dmType] ?? [])], body: { dmType, dmName: fields.dmName, ...others } },
      async (member) => ({ dmId: await createRecord(member, 'codeItem', stored(member.body)) }),
    ),
    post(`${path}update`, { rights, body: { dmId, dmType: itsType, dmName, ...others } }, async (member) => {
      const { dmId, dmType, ...values } = member.body
      // Runs while the item still has its old name, and only if a new one was sent.
      if (values.dmName) await renameChosen(member, dmId, values.dmName)
      await updateRecord(member, 'codeItem', dmId, stored(values), ofType(dmType))
    }),
    post(`${path}remove`, { rights, body: { dmId, dmType: itsType } }, async (member) => {
      // Has to come before the removal, so that an item still in use can be refused while it
      // exists.
      await needUnchosen(member, member.body.dmId)
      return removeRecord(member, 'codeItem', member.body.dmId, ofType(member.body.dmType))
    }),
  ]
}

/**
 * Creating takes its rights from otherRights by type and not from the argument here. For BALANCEHW
 * both name settings and employees, and they should be changed together.
 */
export const codeItems = [
  ...maintainedItems('/api/setting/dm-commons-', [right.settings]),
  ...maintainedItems('/api/balanceHw/', [right.settings, right.employees], 'BALANCEHW'),

  post('/api/balanceHw/list-for-setting', { rights: [right.settings, right.employees] }, (member) =>
    itemsOf(member, { dmType: 'BALANCEHW' }),
  ),

  // An object with whole numbers for keys would lose the order of the list.
  post('/api/setting/dm-commons-list-by-type', { rights: [right.settings], body: { dmType: anyType } }, async (member) => ({
    dmTypeData: Object.fromEntries((await itemsOf(member, member.body)).map((item) => [`i${item.dmId}`, item])),
  })),

  /** The user-defined fields whose values are chosen from a list. */
  post('/api/setting/dm-commons-list-all', { rights: [right.members, right.settings] }, async (member) => ({
    commonsDmType: await optionLists(member),
  })),
]
