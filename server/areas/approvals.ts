/*
 * Declares the endpoints under /api/shenpi in four exported lists: building the chain of
 * approvers, deciding, reading, and templates. Each handler takes checked fields from the body and
 * calls one or two functions of the books modules, which hold the rules. Requests that change an
 * existing step or approval send a check code beside its id.
 */
import { z } from 'zod'
import type { ApprovedType } from '@/api/approvals'
import type { OlderOpen } from '@/api/kit'
import { addApprover, markLast, removeApprover, replaceApprover } from '../books/approvals/chain'
import { cancel, finish, giveBack, sayNo, sayYes, withdraw } from '../books/approvals/events'
import { kinds } from '../books/approvals/kinds'
import { approvalDetail, countOlderWaiting, decided, waiting } from '../books/approvals/rows'
import { beginWithTemplate, removeTemplate, saveTemplate, templates } from '../books/approvals/templates'
import { readDocument } from '../books/config/documents'
import { countOlderSheets, sheetsToCheck } from '../books/salary/audit'
import { checkCode } from '../http/checkCode'
import { post } from '../http/endpoint'
import { flag, id, optionalDay, optionalId, page, safeName, safeText } from '../http/fields'

const shenpiId = id('审批')
const operUserId = id('审批人')
const tplId = id('审批模板')
/**
 * Just these two types can be approved. The enum also makes the lookup in kinds below certain to
 * find an entry.
 */
const ywType = z.enum(['BAOXIAO', 'APPLY_M'], '单据类型不正确')

/**
 * Used wherever an approval is changed. get-all-by-id and sp-tpl-save take the bare shenpiId, so
 * access there rests on approvalDetail and saveTemplate.
 */
const oneApproval = { shenpiId, shenpiIdCheckCode: checkCode('shenpi', 'shenpiId') }
const oneStep = { stepId: id('审批人'), stepIdCheckCode: checkCode('shenpiStep', 'stepId') }

/**
 * Names a document that may have no approval yet, which is why add-step and sp-tpl-select use it.
 * The kind of check code for ywId follows from ywType in the same body: a code made for an expense
 * claim does not fit an application with the same number.
 */
const submitted = {
  ywType,
  ywId: id('单据'),
  ywIdCheckCode: checkCode(({ ywType }: { ywType: ApprovedType }) => kinds[ywType].code, 'ywId'),
  ywUserId: optionalId('提交人'),
  ywUserIdCheckCode: checkCode('user', 'ywUserId'),
}

const [begRq, endRq] = [optionalDay('开始日期'), optionalDay('结束日期')]
/**
 * Date range and paging for every list of waiting or decided items.
 */
const handled = { begRq, endRq, ...page }

/**
 * shenpiId is optional in add-step because the first approver opens the approval; later ones are
 * added to the one named. edit-step and remove-step work on the step's own id instead.
 */
export const chain = [
  post(
    '/api/shenpi/add-step',
    {
      unread: ['ywTitle'],
      body: { ...submitted, operUserId, shenpiId: optionalId('审批'), shenpiCheckcode: checkCode('shenpi', 'shenpiId') },
    },
    (member) => addApprover(member, member.body, member.body.shenpiId, member.body.operUserId),
  ),
  post('/api/shenpi/edit-step', { unread: ['shenpiId'], body: { ...oneStep, operUserId } }, (member) =>
    replaceApprover(member, member.body.stepId, member.body.operUserId),
  ),
  post('/api/shenpi/remove-step', { body: oneStep }, (member) => removeApprover(member, member.body.stepId)),
  post('/api/shenpi/mark-auto-finish-sp', { body: { ...oneApproval, flag: flag() } }, (member) =>
    markLast(member, member.body.shenpiId, member.body.flag),
  ),
]

export const events = [
  post(
    '/api/shenpi/submit-next-step',
    { body: { ...oneApproval, spStatus: z.enum(['yes', 'no'], '审批结果不正确'), spSm: safeText('审批意见') } },
    (member) => {
      const { shenpiId, spStatus, spSm } = member.body
      // An opinion sent along with a yes is dropped; only sayNo receives it.
      return spStatus === 'yes' ? sayYes(member, shenpiId) : sayNo(member, shenpiId, spSm)
    },
  ),
  post(
    '/api/shenpi/back-rollback-step',
    { body: { ...oneApproval, backOrRollback: z.enum(['back', 'rollback'], '操作不正确'), spSm: safeText('审批意见') } },
    (member) => {
      const { shenpiId, backOrRollback, spSm } = member.body
      // giveBack is the approver's move and needs spSm, whereas withdraw ignores it. The schema
      // accepts an empty opinion for both, so giveBack has to refuse it itself.
      return backOrRollback === 'back' ? giveBack(member, shenpiId, spSm) : withdraw(member, shenpiId)
    },
  ),
  post('/api/shenpi/finish-or-rerun', { body: oneApproval }, (member) => finish(member, member.body.shenpiId)),
  post('/api/shenpi/cancel-sp', { body: oneApproval }, (member) => cancel(member, member.body.shenpiId)),
]

/**
 * list-will answers with documents and salary sheets side by side, and each gets the same paging,
 * so a page may hold up to a full page of either. The two narrower lists fetch one kind alone.
 */
export const reading = [
  post('/api/shenpi/get-all-by-id', { body: { shenpiId } }, (member) => approvalDetail(member, member.body.shenpiId)),
  post('/api/shenpi/get-config', {}, async ({ tx, company }) => ({
    companyConfig: await readDocument(tx, company.companyId, 'ccc_shenpi_jsons'),
  })),
  post('/api/shenpi/list-will', { body: handled }, async (member) => ({
    commonsData: await waiting(member, member.body),
    salaryCheckData: await sheetsToCheck(member, member.body),
  })),
  post('/api/shenpi/list-will-commons', { body: handled }, (member) => waiting(member, member.body)),
  post('/api/shenpi/list-will-salary-check', { body: handled }, (member) => sheetsToCheck(member, member.body)),
  post('/api/shenpi/list-will-older', { body: { begRq, endRq } }, async (member): Promise<OlderOpen[]> => {
    // Two waiting documents and one older sheet give a count of 3. ye is fixed at 0, as no amounts
    // are added up here.
    const count = (await countOlderWaiting(member, member.body.begRq)) + (await countOlderSheets(member, member.body.begRq))
    // Nothing older gives an empty list, not an entry with count 0.
    return count ? [{ count, ye: 0 }] : []
  }),
  post('/api/shenpi/list-finished', { body: handled }, (member) => decided(member, member.body)),
]

/**
 * Saving copies the chain of an existing approval. Without tplId it makes a new template, with one
 * it replaces that template. An empty title is refused by the refine.
 */
export const templateEndpoints = [
  post('/api/shenpi/sp-tpl-list', { body: { ywType } }, (member) => templates(member, member.body.ywType)),
  post(
    '/api/shenpi/sp-tpl-save',
    { body: { shenpiId, title: safeName('模板名称').refine(Boolean, '请输入标题'), tplId: optionalId('审批模板') } },
    (member) => saveTemplate(member, member.body.shenpiId, member.body.title, member.body.tplId),
  ),
  post('/api/shenpi/sp-tpl-select', { unread: ['shenpiId', 'ywTitle'], body: { ...submitted, tplId } }, (member) =>
    beginWithTemplate(member, member.body, member.body.tplId),
  ),
  post('/api/shenpi/sp-tpl-remove', { body: { tplId } }, (member) => removeTemplate(member, member.body.tplId)),
]
