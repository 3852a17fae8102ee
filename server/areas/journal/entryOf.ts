import type { IncPay } from '@/api/journal'
import { changedUserFields } from '../../books/config/userFields'
import type { Entry } from '../../books/ledger'
import { subjects } from '../../books/masterData/subjects'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import type { EntryBody } from './fields'

const needSubject = () => refuse('请选择收支科目')

/** Forms that don't say whether money came or went leave it to the subject. */
async function directionOf({ tx, company }: Member, { balanceIncPay, dmBalanceKmId }: EntryBody): Promise<IncPay> {
  if (balanceIncPay) return balanceIncPay
  const subject = (await subjects(tx, company.companyId)).find((found) => found.dmBalanceKmId === dmBalanceKmId) ?? needSubject()
  return subject.kmLb === '收入' ? 1 : -1
}

/** What every form sends. */
async function common(member: Member, body: EntryBody) {
  return {
    balanceIncPay: await directionOf(member, body),
    balanceRq: body.balanceRq,
    balanceJe: body.balanceJe,
    balanceZy: body.balanceZy,
    dmBalanceKmId: body.dmBalanceKmId,
    dmPartnerId: body.dmPartnerId,
    dmProjectId: body.dmProjectId,
    dmDeptId: body.dmDeptId,
    employeeId: body.employeeId,
    balancePics: body.balancePicsJson ?? '',
    ...(body.balanceCode && { balanceCode: body.balanceCode }),
  }
}

/** The entry as the full form shows it: what it leaves out is empty, but for fields that the company doesn't use now. */
export async function wholeEntry(member: Member, body: EntryBody) {
  const { multiDetailJson: lines = [], multiProjectJson: shares = [] } = body
  if (body.isMultiDetail && lines.length === 0) refuse('请填写明细')
  if (!body.isMultiDetail && !body.dmBalanceKmId) needSubject()
  return {
    ...(await common(member, body)),
    dmSalermanId: body.dmSalermanId,
    balanceHwId: body.balanceHwId,
    balanceSl: body.balanceSl,
    balanceDj: body.balanceDj,
    reportYearMonth: body.reportYearMonth ?? '',
    reportYearMonthShow: body.reportYearMonthShow,
    ysyfBj: body.ysyfBj,
    ...(await changedUserFields(member, 'journal', body)),
    shares,
    lines: body.isMultiDetail ? lines : [],
  }
}

/** What the simple form changes. A project that it names takes the place of several. */
export async function simpleEntry(member: Member, body: EntryBody) {
  if (!body.dmBalanceKmId) needSubject()
  return { ...(await common(member, body)), ...(body.dmProjectId && { shares: [] }) } satisfies Partial<Entry>
}
