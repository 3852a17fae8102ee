/*
 * Declares the endpoints of the salary templates, from listing and editing to switching a template
 * on or off. Zod fields check what is sent, asTemplate reshapes it, and a function of the books
 * does the work for the member. Create, update and pay changes share templateFields, so a template
 * that one of them takes has passed the same checks as for the others.
 */
import { z } from 'zod'
import { validateUtil } from '@/utils/validateUtil'
import { mostColumns } from '@/utils/salaryColumns'
import { columnCodes } from '../../books/salary/rows'
import {
  allowTemplate,
  createTemplate,
  deleteColumn,
  insertColumn,
  ownTemplates,
  removeTemplate,
  shownDefaults,
  shownTemplate,
} from '../../books/salary/templates'
import { payChanges, updateTemplate } from '../../books/salary/templateChange'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import { flag, onOrOff, rows, text, whole } from '../../http/fields'
import { payRights, safe, shown, title, tplId } from './fields'

const codeOfColumn = z.enum(columnCodes, '列名不正确')

/**
 * An empty formula passes without meeting the pattern, so a column need not have one.
 */
const columnFields = {
  colname: codeOfColumn,
  t: title('标题'),
  y: onOrOff(),
  v: onOrOff(),
  r: onOrOff(),
  n: onOrOff(),
  inline: onOrOff(),
  f: text('公式', 500).refine((f) => !f || validateUtil.salaryTemplateFormula.test(f), '公式只允许以c开头的列名及四则运算符号'),
  def: safe('默认值'),
  m: whole('标记', { max: 32767, fallback: 0 }),
}

/**
 * The department options are exactly two characters of 0 or 1: '10' passes, '1' and '12' do not.
 * Columns c1, c2, c1 make a set of 2 against a length of 3 and are refused. A missing isAvailable
 * becomes 1 before it is checked.
 */
const templateFields = {
  tplMc: title('名称').refine(Boolean, '名称不能为空'),
  tplBzu: safe('模板说明'),
  yvDept: text('部门', 2).refine((value) => /^[01]{2}$/.test(value), '部门的选项不正确'),
  yfgzColName: text('应发工资编号'),
  sfgzColName: text('实发工资编号'),
  colItems: rows('列', columnFields, mostColumns).refine(
    (columns = []) => new Set(columns.map(({ colname }) => colname)).size === columns.length,
    '列名不能重复',
  ),
  isAvailable: z.preprocess((value) => value ?? 1, onOrOff()),
}

/**
 * Picks each field by name, so the tplId and checkcode of an update stay out of the template. The
 * spellings yfgzColname and isAvalible are the keys handed to the books; missing columns become an
 * empty list.
 */
const asTemplate = ({ yfgzColName, sfgzColName, colItems = [], isAvailable, ...fields }: z.infer<z.ZodObject<typeof templateFields>>) => ({
  tplMc: fields.tplMc,
  tplBzu: fields.tplBzu,
  yvDept: fields.yvDept,
  yfgzColname: yfgzColName,
  sfgzColname: sfgzColName,
  columns: colItems as Parameters<typeof createTemplate>[1]['columns'],
  isAvalible: isAvailable,
})

export const templates = [
  shown('/api/salary/template-list', {}, ownTemplates),
  post('/api/salary/template-def-list', { rights: payRights }, shownDefaults),
  post('/api/salary/template-get-by-id', { rights: payRights, body: { tplId } }, (member) => shownTemplate(member, member.body.tplId)),
  post('/api/salary/template-create', { rights: payRights, body: templateFields }, async (member) => ({
    tplId: await createTemplate(member, asTemplate(member.body)),
  })),
  post(
    '/api/salary/template-update',
    { rights: payRights, body: { ...templateFields, tplId, checkcode: checkCode('salaryTemplate', 'tplId') } },
    (member) => updateTemplate(member, member.body.tplId, asTemplate(member.body)),
  ),
  /** Sent as the change itself. */
  post('/api/salary/template-pay-changes', { rights: payRights, body: { ...templateFields, tplId } }, (member) =>
    payChanges(member, member.body.tplId, asTemplate(member.body)),
  ),
  post('/api/salary/template-is-available', { rights: payRights, body: { tplId, isAvailable: flag() } }, (member) =>
    allowTemplate(member, member.body.tplId, Number(member.body.isAvailable)),
  ),
  post('/api/salary/template-remove', { rights: payRights, body: { tplId } }, (member) => removeTemplate(member, member.body.tplId)),
  post(
    '/api/salary/template-insert-or-delete-item',
    { rights: payRights, body: { tplId, insertOrDelete: z.enum(['insert', 'delete'], '操作不正确'), colName: codeOfColumn } },
    (member) => {
      // The enum lets only two words through, so whatever is not 'insert' here is 'delete'.
      const { tplId, insertOrDelete, colName } = member.body
      return insertOrDelete === 'insert' ? insertColumn(member, tplId, colName) : deleteColumn(member, tplId, colName)
    },
  ),
]
