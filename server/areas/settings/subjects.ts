/*
 * Serves the income and expense subjects of a company, which form two levels and mix the company's
 * own subjects with shared ones that carry companyId 0. Handlers that change something first call
 * held, which locks the company and reads its subjects into a map; the rules are then checked
 * against that map, and a refusal ends the request before anything is written. Names and parents
 * are written to the subject record, while stopping, pinning and removing a shared subject are
 * written as marks of the one company.
 */
import { z } from 'zod'
import { right } from '@/utils/rightNames'
import { createRecord, isUsed, removeRecord, updateRecord } from '../../books/masterData/records'
import { lockCompany } from '../../books/people/members'
import { fixedSubjects, subjects as subjectsOf, type Subject } from '../../books/masterData/subjects'
import { moveSubject } from '../../books/reports/config'
import { companyKmState } from '../../db/masterData'
import type { Db } from '../../db/db'
import { post } from '../../http/endpoint'
import { flag, id, optionalId, requiredText } from '../../http/fields'
import { refuse } from '../../http/refusal'

const rights = [right.settings] as const
const one = { dmBalanceKmId: id('科目编号') }
const balanceKmName = requiredText('科目名称')
/**
 * Optional because a subject with a parent takes the parent's category; create refuses if neither
 * gives one.
 */
const kmLb = z.enum(['收入', '支出'], '科目类别只能是收入或支出').optional()
/**
 * Left out and empty mean different things in an update: left out keeps the present parent, empty
 * moves the subject to the top level.
 */
const parentDmBalanceKmId = optionalId('上级科目').optional()
const isAvailable = flag().optional()

type Subjects = Map<number, Subject>

const read = async (tx: Db, companyId: number): Promise<Subjects> =>
  new Map((await subjectsOf(tx, companyId)).map((subject) => [subject.dmBalanceKmId, subject]))

/** One change after the other: what is checked here stays true until it is done. */
async function held(tx: Db, companyId: number) {
  // The lock must come before the read. A list read earlier could be outdated by the time the lock
  // is granted.
  await lockCompany(tx, companyId)
  return read(tx, companyId)
}

const find = (all: Subjects, subjectId: number) => all.get(subjectId) ?? refuse('该科目不存在，请刷新后再试')

/**
 * Returns the parent if a subject may be put under it. Used for new subjects and, through
 * checkMove, for moved ones.
 */
function parentFor(all: Subjects, parentId: number) {
  const parent = all.get(parentId) ?? refuse('上级科目不存在')
  // A top-level subject has 0 here, which is falsy; any other number means that it is a child
  // already.
  if (parent.parentDmBalanceKmId) refuse('科目只有两级，下级科目不能再有下级')
  if (!parent.isAllowAddChild) refuse(`“${parent.balanceKmName}”不能添加下级科目`)
  if (!parent.isAvalible) refuse('上级科目已停用')
  return parent
}

function checkMove(all: Subjects, subject: Subject, parentId: number) {
  // Moving to the top level needs no parent check. An unchanged parent passes too, so a child can
  // still be renamed after its parent was stopped.
  if (parentId === 0 || parentId === subject.parentDmBalanceKmId) return
  if (parentId === subject.dmBalanceKmId) refuse('科目不能是自己的上级')
  // Moving a subject that has children would push them down to a third level.
  if (subject.hasChild) refuse('该科目有下级科目，不能移到其他科目下')
  if (parentFor(all, parentId).kmLb !== subject.kmLb) refuse('上级科目的类别与该科目不同')
}

/** What a company does to a subject, its own or a shared one, stays with the company. */
const mark = (
  tx: Db,
  companyId: number,
  subjectId: number,
  marks: Partial<Pick<typeof companyKmState.$inferInsert, 'isStopped' | 'isRemoved' | 'isTop'>>,
) =>
  tx
    .insert(companyKmState)
    .values({ companyId, dmBalanceKmId: subjectId, ...marks })
    .onConflictDoUpdate({ target: [companyKmState.companyId, companyKmState.dmBalanceKmId], set: marks })

/**
 * Gives for example "1300000;5700000", in the order of the list, and an empty string if nothing
 * was found.
 */
const idsOf = (found: Subject[]) => found.map(({ dmBalanceKmId }) => dmBalanceKmId).join(';')

export const subjects = [
  post('/api/balance-km/list-for-setting', { rights }, async ({ tx, company }) => {
    const kms = await subjectsOf(tx, company.companyId)
    return {
      kms,
      topOrderConfig: idsOf(kms.filter(({ isTop }) => isTop)),
      invalidConfig: idsOf(kms.filter(({ isAvalible }) => !isAvalible)),
    }
  }),

  post('/api/balance-km/get-by-id', { rights, body: one }, async ({ tx, company, body }) =>
    find(await read(tx, company.companyId), body.dmBalanceKmId),
  ),

  post('/api/balance-km/create', { rights, body: { balanceKmName, parentDmBalanceKmId, kmLb, isAvailable } }, async (member) => {
    const { tx, company, body } = member
    const all = await held(tx, company.companyId)
    // A missing parent and 0 both lead to a top-level subject.
    const parent = body.parentDmBalanceKmId ? parentFor(all, body.parentDmBalanceKmId) : undefined
    // The parent's category goes before the one that was sent: 收入 under a parent of 支出 is stored
    // as 支出.
    const dmBalanceKmId = await createRecord(member, 'subject', {
      balanceKmName: body.balanceKmName,
      parentDmBalanceKmId: parent?.dmBalanceKmId,
      kmLb: parent?.kmLb ?? body.kmLb ?? refuse('请选择科目类别'),
    })
    // Compared with false because a flag left out must not stop the new subject.
    if (body.isAvailable === false) await mark(tx, company.companyId, dmBalanceKmId, { isStopped: true })
    return { dmBalanceKmId }
  }),

  post(
    '/api/balance-km/update',
    { rights, body: { ...one, balanceKmName: balanceKmName.optional(), parentDmBalanceKmId, kmLb, isAvailable } },
    async (member) => {
      const { tx, company, body } = member
      const all = await held(tx, company.companyId)
      const subject = find(all, body.dmBalanceKmId)
      // Sending the present category again is accepted, so a form may submit its whole content.
      if (body.kmLb && body.kmLb !== subject.kmLb) refuse('科目类别不能修改')
      // Uses ?? so that 0, the top level, is kept as a choice and not replaced by the present
      // parent.
      const parentId = body.parentDmBalanceKmId ?? subject.parentDmBalanceKmId
      checkMove(all, subject, parentId)
      await updateRecord(member, 'subject', subject.dmBalanceKmId, {
        balanceKmName: body.balanceKmName,
        parentDmBalanceKmId: parentId || null,
      })
      // subject was read before the update, so it still holds the former parent that is needed
      // here.
      await moveSubject(member, subject.dmBalanceKmId, subject.parentDmBalanceKmId, parentId)
      if (body.isAvailable !== undefined) await mark(tx, company.companyId, subject.dmBalanceKmId, { isStopped: !body.isAvailable })
    },
  ),

  post('/api/balance-km/remove', { rights, body: one }, async (member) => {
    const subject = find(await held(member.tx, member.company.companyId), member.body.dmBalanceKmId)
    if (subject.hasChild) refuse('该科目有下级科目，请先删除下级科目')
    await removeRecord(member, 'subject', subject.dmBalanceKmId)
  }),

  post(
    '/api/balance-km/remove-common-km',
    { rights, unread: ['companyKmType'], body: one },
    async ({ tx, company: { companyId }, body }) => {
      const subject = find(await held(tx, companyId), body.dmBalanceKmId)
      // Top-level subjects and the company's own are turned away here; the latter go through
      // remove, which deletes the record.
      if (subject.companyId !== 0 || !subject.parentDmBalanceKmId) refuse('只能删除平台默认的下级科目')
      if (Object.values(fixedSubjects).includes(subject.dmBalanceKmId)) refuse('系统记账要用到该科目，不能删除，可以停用')
      if (await isUsed(tx, 'subject', subject.dmBalanceKmId, companyId)) refuse('该收支科目已被使用，不能删除，可以停用')
      // The shared record stays for other companies. The pin is cleared along with it.
      await mark(tx, companyId, subject.dmBalanceKmId, { isRemoved: true, isTop: false })
    },
  ),

  post('/api/balance-km/toggle-dead-status', { rights, body: one }, async ({ tx, company: { companyId }, body }) => {
    const subject = find(await held(tx, companyId), body.dmBalanceKmId)
    if (!subject.nodbIsAllowStop) refuse(`“${subject.balanceKmName}”不能停用`)
    // Flips the present state, so a request sent twice undoes itself. The lock makes two
    // simultaneous toggles count one after the other.
    await mark(tx, companyId, subject.dmBalanceKmId, { isStopped: Boolean(subject.isAvalible) })
  }),

  post(
    '/api/balance-km/change-top-order',
    { rights, body: { ...one, isCancelTop: flag() } },
    async ({ tx, company: { companyId }, body }) => {
      const subject = find(await held(tx, companyId), body.dmBalanceKmId)
      // The request says whether to cancel and the mark says whether it is pinned, hence the
      // negation.
      await mark(tx, companyId, subject.dmBalanceKmId, { isTop: !body.isCancelTop })
    },
  ),
]
