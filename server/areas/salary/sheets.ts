/*
 * Offers the routes for pay sheets as a whole: listing, creating, copying, changing, removing and
 * locking them, along with the settings for pay. Bodies are checked by shared field declarations,
 * asSheet turns the names used by the screen into those of the stored sheet, and the books do the
 * rest. The routes in withoutUse answer with a refusal.
 */
import { z } from 'zod'
import { right } from '@/utils/rightNames'
import { validateUtil } from '@/utils/validateUtil'
import { readDocument } from '../../books/config/documents'
import { needReader, sheetScope } from '../../books/salary/held'
import { createSheet, lockSheet, removeSheet, sheetPage, sheetShown, sheetToCopy, updateNote, updateSheet } from '../../books/salary/sheets'
import { post } from '../../http/endpoint'
import { flag, onOrOff, optionalId, text } from '../../http/fields'
import { refuse } from '../../http/refusal'
import { itsMonth, monthAsked, paging, payRights, safe, salaryMainId, shown, tplId } from './fields'

/**
 * 0 copies nothing, 1 the people, 2 also their amounts if the template is the same, and 3 looks
 * only at sheets with the same template.
 */
const copyLast = z.enum(['0', '1', '2', '3'], '复制方式不正确')
const sheetFields = { yyyyMM: itsMonth, name: safe('名称', validateUtil.safeName).refine(Boolean, '名称不能为空'), bzu: safe('备注') }

/** What a change leaves out stays as it is. */
const sheetChanges = z.object({ ...sheetFields, isAvailable: onOrOff() }).partial()

/**
 * Creating sends every field, while changing may send a few. The type follows what was sent, so
 * the casts keep a required field required and an optional one optional. A field left out comes
 * through as undefined.
 */
const asSheet = <Sent extends z.infer<typeof sheetChanges>>({ yyyyMM, name, bzu }: Sent) => ({
  salaryYyyyMm: yyyyMM as Sent['yyyyMM'],
  salaryMc: name as Sent['name'],
  salaryBzu: bzu as Sent['bzu'],
})

/**
 * The update route passes isAvailable on as isAvalible, the spelling that updateSheet takes.
 * asSheet doesn't carry this field, so without that step the change would be lost.
 */
export const sheets = [
  post('/api/salary/get-config', { unread: ['configCode'] }, async (member) => {
    // This route names no rights, so needReader has to be awaited before the document is read; if
    // it rejects, nothing is answered.
    await needReader(member)
    return { companyConfig: await readDocument(member.tx, member.company.companyId, 'ccc_salary_jsons') }
  }),
  shown(
    '/api/salary/query',
    {
      isAvailable: text('有效', 1),
      tplId: optionalId('工资模板'),
      beginRq: monthAsked('开始月份'),
      endRq: monthAsked('结束月份'),
      ...paging,
    },
    (member) => sheetPage(member, member.body, member.body),
  ),
  shown('/api/salary/get-by-id', { salaryMainId }, (member) => sheetShown(member, member.body.salaryMainId)),
  post('/api/salary/create', { rights: payRights, body: { tplId, copyLast, ...sheetFields } }, (member) =>
    createSheet(member, member.body.tplId, member.body.copyLast, asSheet(member.body)),
  ),
  post(
    '/api/salary/sheet-to-copy',
    { rights: payRights, body: { tplId: optionalId('工资模板'), copyLast, name: text('名称') } },
    (member) => sheetToCopy(member, member.body.tplId, member.body.copyLast, member.body.name),
  ),
  post('/api/salary/update', { rights: payRights, unread: ['tplId'], body: { salaryMainId, ...sheetChanges.shape } }, (member) =>
    updateSheet(member, member.body.salaryMainId, { ...asSheet(member.body), isAvalible: member.body.isAvailable }),
  ),
  post('/api/salary/update-gzt-bzu', { rights: payRights, body: { salaryMainId, gztBzu: safe('工资条说明') } }, (member) =>
    updateNote(member, member.body.salaryMainId, member.body.gztBzu),
  ),
  post('/api/salary/remove', { rights: payRights, body: { salaryMainId } }, (member) => removeSheet(member, member.body.salaryMainId)),
  /** Sums are counted whenever they are read: there is nothing to mend. */
  post('/api/salary/recalculate-gzt-balance-sl', { rights: payRights, body: { salaryMainId } }, async (member) => {
    // The result isn't used. The call is there to fail for a sheet that can't be found for this
    // member.
    await sheetScope.find(member, member.body.salaryMainId)
  }),
  post(
    '/api/salary/update-lock-status',
    { rights: [right.salary, right.lockSalary], body: { salaryMainId, lockStatus: flag() } },
    (member) => lockSheet(member, member.body.salaryMainId, member.body.lockStatus),
  ),
]

/** No screen asks for them. */
export const withoutUse = (['detail-update-col', 'detail-update-col-batch', 'import-from-excel', 'export-to-excel'] as const).map(
  (action) => post(`/api/salary/${action}`, { rights: payRights }, () => refuse('暂不支持此操作')),
)
