/*
 * Declares the endpoints that create, change and remove projects. All three need the projects
 * right, and create and update parse the same form fields, in which empty input becomes a definite
 * value. Change and removal first go through `projectScope.holdForChange` and only then touch the
 * record.
 */
import { right } from '@/utils/rightNames'
import { createRecord, removeRecord, updateRecord } from '../../books/masterData/records'
import { projectScope } from '../../books/projects/held'
import { post } from '../../http/endpoint'
import { id, onOrOff, flag, optionalAmount, optionalDay, pictures, reference, requiredText, text, whole } from '../../http/fields'

const rights = [right.projects] as const
const dmProjectId = id('项目')
/**
 * An empty day becomes null and not undefined, so an update has a value with which to clear the
 * stored day.
 */
const dayOrNone = (label: string) => optionalDay(label).transform((value) => value ?? null)

/** What the form sends: an empty field clears. */
const projectFields = {
  saleBuySelf: whole('项目类型', { min: 1, max: 3, fallback: 1 }),
  projectTypeId: reference('项目分类'),
  projectName: requiredText('项目名称'),
  projectBzu: text('说明', 500),
  dmPartnerId: reference('对方单位'),
  beginRq: dayOrNone('开始日期'),
  endRq: dayOrNone('结束日期'),
  projectJe: optionalAmount('项目金额').transform((value) => value ?? '0'),
  jeType: text('收付款方式'),
  projectShouldType: whole('计算方式', { max: 3, fallback: 2 }),
  projectPics: pictures.transform((value) => value ?? ''),
}

/**
 * On create `isFromCrm` is set after the spread, so it is 1 whatever the body holds. Left out,
 * kind falls back to 1 and way of reckoning to 2.
 */
export const records = [
  post('/api/project/pm-create', { rights, body: projectFields }, async (member) => ({
    dmProjectId: await createRecord(member, 'project', { ...member.body, isFromCrm: 1 }),
  })),

  post(
    '/api/project/pm-update',
    { rights, body: { ...projectFields, dmProjectId, projectFinishDate: flag(), isAvailable: onOrOff() } },
    async (member) => {
      // Two flags change names between request and record, and the id is taken out so that it is
      // not written as a field.
      const { dmProjectId, projectFinishDate: isFinished, isAvailable: isAvalible, ...fields } = member.body
      // Must come before the write, so that a refusal ends the request with the record untouched.
      await projectScope.holdForChange(member, dmProjectId)
      await updateRecord(member, 'project', dmProjectId, { ...fields, isFinished, isAvalible })
    },
  ),

  post('/api/project/pm-remove', { rights, body: { dmProjectId } }, async (member) => {
    // The same order holds here: the member's claim to the project is settled before anything is
    // removed.
    await projectScope.holdForChange(member, member.body.dmProjectId)
    await removeRecord(member, 'project', member.body.dmProjectId)
  }),
]
