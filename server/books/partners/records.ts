import type { Member } from '../../http/access'
import { createRecord, removeRecord, updateRecord, type Values } from '../masterData/records'
import { creatorOf } from '../records/creator'
import { partnerScope } from './held'

type Fields = Omit<Values<'partner'>, 'createUserId'>

export const createPartner = (member: Member, fields: Fields) => createRecord(member, 'partner', { ...fields, isFromCrm: 1 })

export async function changePartner(member: Member, dmPartnerId: number, fields: Fields, createUserId?: number) {
  const before = await partnerScope.holdForChange(member, dmPartnerId)
  await updateRecord(member, 'partner', dmPartnerId, {
    ...fields,
    createUserId: await creatorOf(member, createUserId, before.createUserId),
  })
}

export async function removePartner(member: Member, dmPartnerId: number) {
  await partnerScope.holdForChange(member, dmPartnerId)
  await removeRecord(member, 'partner', dmPartnerId)
}
