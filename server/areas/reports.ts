/*
 * Declares the endpoints under /api/report-balance: reading and saving the report settings,
 * building a month, and querying reports by list, detail, total, comparison, or single project or
 * department. A request passes its field checks first; the handler then turns the body into a
 * month range and a Scope and hands both to the functions in books/reports, which do the actual
 * work. Ids sent by the client are checked against the company through inScope, ownerOf or
 * needRecords before a query uses them. The handlers keep no state between requests and pass along
 * the member's tx and company id.
 */
import { z } from 'zod'
import type { ExcludedFrom, ReportConfigAnswer } from '@/api/reports'
import { right, toReadReports } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'
import { amountUnit } from '../books/config/amountUnit'
import { readConfig } from '../books/config/documents'
import { needRecords } from '../books/masterData/records'
import { leftOut, readReportConfig, saveLeftOut, saveSettings } from '../books/reports/config'
import { needOwner } from '../books/records/owner'
import { build, monthList, monthsOf, monthsOfOwner } from '../books/reports/months'
import { compare, nameless, report, type Scope } from '../books/reports/report'
import type { Member } from '../http/access'
import { checkCode } from '../http/checkCode'
import { post } from '../http/endpoint'
import { flag, id, ids, month, text, whole } from '../http/fields'
import { refuse } from '../http/refusal'

/** The tab of a project or department, by its kind. */
const ofOwner = { PROJECT: right.projectReports, DEPT: right.deptReports } as const satisfies Record<string, RightCode>

/**
 * For endpoints that can't work without a month: refine turns an empty value away, and String
 * narrows the type to a plain string. The fields in range skip this step, so rangeOf has to accept
 * an absent begin or end.
 */
const aMonth = month('报表月份').refine(Boolean, '请选择报表月份').transform(String)
const range = { begin_yyyy_MM: month('报表月份'), end_yyyy_MM: month('报表月份') }
const rangeOf = (body: { begin_yyyy_MM?: string; end_yyyy_MM?: string }) => ({ begin: body.begin_yyyy_MM, end: body.end_yyyy_MM })

/**
 * Both 'ALL' and an empty string are accepted besides the given kinds. Neither matches a kind in
 * the handlers' comparisons, so they produce a scope with no id list at all.
 */
const kindOfScope = <const Kind extends string>(...kinds: Kind[]) =>
  text('统计方式', 20).pipe(z.enum([...kinds, 'ALL', ''] as const, '统计方式不正确'))

/** Refuses what is not the company's. */
async function inScope({ tx, company }: Member, scope: Scope): Promise<Scope> {
  // Awaited before the scope is returned, so a caller can't reach its query with ids that failed
  // the check. Lists that weren't chosen arrive here as undefined.
  await needRecords(tx, company.companyId, { account: scope.accountIds, project: scope.projectIds, dept: scope.deptIds })
  return scope
}

const scopeFields = {
  itemType: kindOfScope('ACCOUNT', 'PROJECT', 'DEPT'),
  accountIds: ids('账户'),
  projectIds: ids('项目'),
  deptIds: ids('部门'),
}

/**
 * Derived from the fields, so a change to scopeFields shows up as a type error in scopeOf.
 */
type ScopeBody = z.infer<z.ZodObject<typeof scopeFields>>

/** Only the list that is asked for counts: the others may be left from before. */
const scopeOf = (member: Member, { itemType, accountIds, projectIds, deptIds }: ScopeBody) =>
  inScope(member, {
    accountIds: itemType === 'ACCOUNT' ? accountIds : undefined,
    projectIds: itemType === 'PROJECT' ? projectIds : undefined,
    deptIds: itemType === 'DEPT' ? deptIds : undefined,
  })

/**
 * The check code is tied to itemTypeYwId and to the kind that itemType selects. The words 'dept'
 * and 'project' are the same ones ownerOf gives to needOwner; keep the two places in step.
 */
const ownerFields = {
  itemType: z.enum(['PROJECT', 'DEPT'], '统计方式不正确'),
  itemTypeYwId: id('项目或部门'),
  itemTypeYwIdCheckCode: checkCode<{ itemType: keyof typeof ofOwner }>(
    ({ itemType }) => (itemType === 'DEPT' ? 'dept' : 'project'),
    'itemTypeYwId',
  ),
  beginRq: month('报表月份'),
  endRq: month('报表月份'),
}
/**
 * Depends on the request body: DEPT adds right.deptReports to the list and PROJECT adds
 * right.projectReports, so the right for one kind is not listed for the other.
 */
const ownerRights = ({ itemType }: { itemType: keyof typeof ofOwner }) => [...toReadReports, ofOwner[itemType]]

/** Whoever may not see the project or department itself doesn't see its figures. */
async function ownerOf(
  member: Member,
  { itemType, itemTypeYwId: id }: { itemType: keyof typeof ofOwner; itemTypeYwId: number },
): Promise<Scope> {
  const isDept = itemType === 'DEPT'
  // Comes before the scope is built, so a refusal here stops the figures from being queried.
  await needOwner(member, isDept ? 'dept' : 'project', id)
  return isDept ? { deptIds: [id] } : { projectIds: [id] }
}

/**
 * The cast is not checked by the compiler: the bounds -1 and 0 are what hold at run time, so
 * change them together with ExcludedFrom. Reading and saving the left-out subjects share this
 * field.
 */
const detailType = whole('科目类别', { min: -1, max: 0 }) as unknown as z.ZodType<ExcludedFrom>
const mode = z.enum(['BALANCE', 'BALANCE_ADD_SHOULD_SUB_CANCEL', 'BALANCE_ADD_SHOULD', 'SHOULD'], '计算方式不正确')

/** Figures, one for each subject and month. */
const mostCompared = 100_000

export const reports = [
  post(
    '/api/report-balance/get-config',
    { rights: [...toReadReports, right.configureReports, right.projectReports, right.deptReports] },
    async ({ tx, company }): Promise<ReportConfigAnswer> => {
      const config = await readReportConfig(tx, company.companyId)
      const { jeJldw, jeJldwShow } = amountUnit(await readConfig(tx, company.companyId, 'companyConfig_code_accountBalance_jsons'))
      // The four flags below are derived from the two modes, separately for income and expense.
      // BALANCE gives balance true and should false, SHOULD gives the reverse, and the two
      // combined modes give true for both. The flags can't tell those two apart, but the mode
      // itself is also sent through the spread config.
      const [income, expense] = [config.incomeCaculateType, config.paymentCaculateType]
      return {
        reportBalanceConfig: {
          ...config,
          notdbIsIncludeBalance4Inc: income !== 'SHOULD',
          notdbIsIncludeBalance4Pay: expense !== 'SHOULD',
          notdbIsIncludeShould4Inc: income !== 'BALANCE',
          notdbIsIncludeShould4Pay: expense !== 'BALANCE',
        },
        accountBalanceConfig: { homepage_je_jldw: String(jeJldw) },
        jeJldwShow,
        list_def_inc_count: 10,
      }
    },
  ),

  post(
    '/api/report-balance/report-config-update',
    {
      rights: [right.configureReports],
      unread: ['configId'],
      body: {
        configTitle: text('标题'),
        incomeCaculateType: mode,
        paymentCaculateType: mode,
        startMonth: whole('自年初累计起算月份', { min: 1, max: 12 }),
        showAllKm: flag().transform((isOn) => (isOn ? 1 : 0)),
        isShowSl: text('数量显示', 10),
        slCaculateType: text('数量计算方式', 50),
      },
    },
    (member) => saveSettings(member, member.body),
  ),

  post(
    '/api/report-balance/report-config-detail-get-by-type',
    {
      rights: [...toReadReports, right.configureReports, right.projectReports, right.deptReports],
      unread: ['configId'],
      body: { detailType },
    },
    async ({ tx, company, body }) => {
      // Keyed by subject id, so a client can look one up directly: ids 7 and 12 become entries "7"
      // and "12", each holding its own id. Nothing left out gives an empty object.
      const found = await leftOut(tx, company.companyId, body.detailType)
      return { dmBalanceKmIdDetailMap: Object.fromEntries(found.map(({ dmBalanceKmId }) => [dmBalanceKmId, { dmBalanceKmId }])) }
    },
  ),

  post(
    '/api/report-balance/report-config-detail-update-by-type',
    {
      rights: [right.configureReports],
      unread: ['configId'],
      body: { detailType, dmBalanceKmIds: ids('科目'), idsBefore: ids('科目').optional() },
    },
    ({ body, ...member }) => saveLeftOut(member, body.detailType, body.dmBalanceKmIds, body.idsBefore),
  ),

  post(
    '/api/report-balance/build-report-month',
    {
      rights: [...toReadReports, right.projectReports, right.deptReports],
      transaction: false,
      unread: ['reportId'],
      body: { yyyyMM: aMonth },
    },
    ({ tx, company, body }) => build(tx, company.companyId, body.yyyyMM),
  ),

  post(
    '/api/report-balance/query-report-list',
    { rights: toReadReports, body: { ...range, itemType: kindOfScope('dmAccounts', 'dmDepts'), id_4_itemType: ids('账户或部门') } },
    async (member) => {
      const { itemType, id_4_itemType: chosen, ...months } = member.body
      // One id list serves both kinds here, and the kind names differ from those scopeOf knows, so
      // the scope is built by hand. With 'ALL' or an empty kind the ids sent along are dropped
      // unchecked.
      const scope = await inScope(member, {
        accountIds: itemType === 'dmAccounts' ? chosen : undefined,
        deptIds: itemType === 'dmDepts' ? chosen : undefined,
      })
      return monthList(member.tx, member.company.companyId, rangeOf(months), scope)
    },
  ),

  post(
    '/api/report-balance/query-report-detail',
    { rights: toReadReports, unread: ['reportId'], body: { ...scopeFields, yyyyMM: aMonth } },
    async (member) => {
      const { yyyyMM, ...scope } = member.body
      // A single month is a range that begins and ends with itself, which lets this endpoint share
      // report with the one for a longer range.
      return report(member.tx, member.company.companyId, { begin: yyyyMM, end: yyyyMM }, await scopeOf(member, scope))
    },
  ),

  post('/api/report-balance/query-report-detail-stat', { rights: toReadReports, body: { ...scopeFields, ...range } }, async (member) =>
    report(member.tx, member.company.companyId, rangeOf(member.body), await scopeOf(member, member.body)),
  ),

  post(
    '/api/report-balance/query-report-detail-compare',
    {
      rights: toReadReports,
      body: { beginRq: month('报表月份'), endRq: month('报表月份'), balanceKmIds: ids('科目', nameless[-1]) },
    },
    async ({ tx, company: { companyId }, body }) => {
      // Ids of zero or below skip the lookup: of [-1, 5, 8] only 5 and 8 must be subjects of the
      // company.
      await needRecords(tx, companyId, { subject: body.balanceKmIds.filter((id) => id > 0) })
      // Repeated ids are removed before counting, so [5, 5, 8] counts as two subjects towards the
      // limit.
      const subjectIds = [...new Set(body.balanceKmIds)]
      const months = await monthsOf(tx, companyId, { begin: body.beginRq, end: body.endRq })
      // Has to follow monthsOf, because the size is known only once the months are found, and
      // precede compare, which would do the costly part. 500 subjects over 200 months make exactly
      // 100,000 and pass; one more month makes 100,500 and is refused.
      if (subjectIds.length * months.length > mostCompared) refuse(`一次最多对比${mostCompared}个数据，请减少报表月份`)
      return compare(tx, companyId, subjectIds, months)
    },
  ),

  post('/api/report-balance/query-report-list-from-external', { rights: ownerRights, body: ownerFields }, async (member) => {
    const { beginRq: begin, endRq: end } = member.body
    // ownerOf is awaited as an argument, so its check finishes before monthsOfOwner is called.
    return monthsOfOwner(member.tx, member.company.companyId, { begin, end }, await ownerOf(member, member.body))
  }),

  post('/api/report-balance/query-report-detail-from-external', { rights: ownerRights, body: ownerFields }, async (member) => {
    const { beginRq: begin, endRq: end } = member.body
    // The scope holds exactly one id, in either deptIds or projectIds, so the same report function
    // serves a single project or department.
    return report(member.tx, member.company.companyId, { begin, end }, await ownerOf(member, member.body))
  }),
]
