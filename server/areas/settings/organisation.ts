/*
 * Describes partners, projects, departments, employees and currencies to the shared builder, which
 * turns each description into a set of endpoints. A guard runs before a change or removal and may
 * refuse it by throwing. What start returns fills in a new record, and values from the form
 * override it. All sets are spread into one flat array.
 */
import { z } from 'zod'
import { right } from '@/utils/rightNames'
import { validateUtil } from '@/utils/validateUtil'
import { isOn, readConfig, type Setting } from '../../books/config/documents'
import { depts, employees, moneyRates, partners, projects } from '../../books/masterData/lists'
import { noteDept } from '../../books/people/members'
import { readProjectConfig } from '../../books/projects/held'
import { takeBooksTurn } from '../../books/records/turn'
import type { Member } from '../../http/access'
import { onOrOff, orderNumber, reference, requiredText, text } from '../../http/fields'
import { forbid } from '../../http/refusal'
import { maintained, optional } from './records'

const remark = () => text('备注', 500)

const badRate = '换人民币率必须大于0且小数位最多4位。'
/**
 * Numbers and texts are brought to one form first, so that the pattern can check the decimals as
 * they were written. The range is checked after the conversion and excludes both of its ends, 0
 * and 1e10.
 */
const rate = z
  .preprocess(String, z.string().regex(validateUtil.moneyRate, badRate))
  .transform(Number)
  .refine((value) => value > 0 && value < 1e10, badRate)

/** Whether a new record takes part in the management of its area, too. */
const isManaged = ({ def_is_from_crm = 1 }: { def_is_from_crm?: Setting }) => ({ isFromCrm: Number(isOn(def_is_from_crm)) })

/** What is under management is held to the switches of its area here, too. */
const ofOwnGroup =
  (list: (member: Member, id: number) => Promise<{ isForeign?: boolean }[]>) =>
  async (member: Member, id: number): Promise<void> => {
    // A record that the list doesn't return passes here and is left to the update or removal that
    // follows.
    const [found] = await list(member, id)
    if (found?.isForeign) forbid('只能修改自己或同组成员添加的记录')
  }

/**
 * Shared by two paths, so a change here affects both the employee and the salesman endpoints.
 */
const employee = {
  kind: 'employee',
  rights: [right.settings, right.employees],
  list: employees,
  // Runs before the change or removal, while the row still shows the old department.
  guard: ({ tx, company }: Member, id: number) => noteDept(tx, company.companyId, 'employeeId', id),
  // The forms leave the department out to say that there is none.
  fields: {
    ...optional({ employeeName: requiredText('人员名称'), employeeBzu: remark(), isAvailable: onOrOff(), orderBy: orderNumber() }),
    dmDeptId: reference('部门'),
  },
} as const

export const organisation = [
  ...maintained({
    kind: 'partner',
    path: '/api/partner/',
    rights: [right.settings, right.partners],
    // Hidden partners are missing from the list, and fetching one by id reports that it doesn't
    // exist. The guard below uses the unfiltered function.
    list: async (member, id) => (await partners(member, id)).filter(({ isHidden }) => !isHidden),
    guard: ofOwnGroup(partners),
    // A company that never set the switch counts as having it on, since isManaged falls back to 1.
    start: async ({ tx, company }) => isManaged(await readConfig(tx, company.companyId, 'ccc_partner_jsons')),
    fields: optional({
      partnerName: requiredText('对方单位名称'),
      nameKeys: text('简称或关键字', 500),
      partnerLxr: text('联系人'),
      partnerTel: text('电话'),
      partnerAddress: text('地址', 500),
      partnerBzu: remark(),
      isAvailable: onOrOff(),
      isFromCrm: onOrOff(),
    }),
  }),

  ...maintained({
    kind: 'project',
    path: '/api/project/',
    rights: [right.settings, right.projectRecords],
    list: projects,
    guard: ofOwnGroup(projects),
    async start(member) {
      const config = await readProjectConfig(member)
      // A stored 1 or "1" gives 1. A missing value turns into NaN, matches nothing and gives 2, as
      // does an unlisted 7. The ?? matters: with || a found 0 would become 2 as well.
      return { ...isManaged(config), projectShouldType: [0, 1, 3].find((mode) => mode === Number(config.def_should_type)) ?? 2 }
    },
    fields: optional({
      projectName: requiredText('项目名称'),
      nameKeys: text('简称或关键字', 500),
      projectBzu: remark(),
      isAvailable: onOrOff(),
      isFromCrm: onOrOff(),
    }),
  }),

  ...maintained({
    kind: 'dept',
    path: '/api/dept/',
    rights: [right.settings, right.depts],
    list: depts,
    guard: ofOwnGroup(depts),
    hasOrder: true,
    fields: optional({
      deptName: requiredText('部门名称'),
      deptType: text('部门类别'),
      deptBzu: remark(),
      isAvailable: onOrOff(),
      isFromCrm: onOrOff(),
      orderBy: orderNumber(),
    }),
  }),

  ...maintained({ ...employee, path: '/api/employee/' }),
  // Any employee may be a salesman.
  ...maintained({ ...employee, path: '/api/salerman/', hasOrder: true }),

  ...maintained({
    kind: 'moneyRate',
    path: '/api/money-rate/',
    rights: [right.settings],
    list: moneyRates,
    guard: takeBooksTurn,
    needed: { lastMoneyRate: rate },
    fields: optional({ moneyJldw: requiredText('货币单位名称'), lastMoneyRate: rate, bzu: remark(), isAvailable: onOrOff() }),
  }),
]
