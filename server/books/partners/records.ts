/*
 * Creates, changes and removes sales partners on top of the general master data functions. What it
 * adds is the scope check before a change or removal, and the first contact person of a new
 * partner.
 */
import type { Member } from '../../http/access'
import { createRecord, removeRecord, updateRecord, type Values } from '../masterData/records'
import { creatorOf } from '../records/creator'
import { partnerScope } from './held'
import { createLinkman } from './linkmen'

/**
 * The creator is kept out because changePartner takes it separately and passes it through
 * creatorOf.
 */
type Fields = Omit<Values<'partner'>, 'createUserId'>

/** Whoever is named with a new customer is the first person to contact there. */
export async function createPartner(member: Member, fields: Fields) {
  // isFromCrm puts the partner into partnerScope. createLinkman looks it up there, so without the
  // 1 it would not find the partner just created.
  const dmPartnerId = await createRecord(member, 'partner', { ...fields, isFromCrm: 1 })
  const { partnerLxr, partnerTel, partnerAddress } = fields
  if (partnerLxr) await createLinkman(member, dmPartnerId, partnerLxr, { linkmanTel: partnerTel, linkmanAddress: partnerAddress })
  return dmPartnerId
}

export async function changePartner(member: Member, dmPartnerId: number, fields: Fields, createUserId?: number) {
  // Held before the update, and also needed for the present creator, which creatorOf gets along
  // with the wanted one.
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
