/*
 * Plants six months of salary sheets whose totals match the wages already in the journal. It reads
 * the company's template, employees and wage entries, so these have to be planted before it. For
 * each month it derives the sales bonus from the journal's amount, lets the template's formulas
 * work out the columns, and links each person's pay to the entry. A month without an entry gets a
 * copy of one row as it was before its correction instead.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { and, asc, eq } from 'drizzle-orm'
import type { ColumnValues, SalaryCheckBefore } from '@/api/salary'
import { withFormulas } from '@/utils/salaryFormula'
import { configDefaults } from '../../books/config/defaults'
import { saveDocument } from '../../books/config/documents'
import { linkHistory } from '../../books/ledger/history'
import { fixedSubjects } from '../../books/masterData/subjects'
import { createTemplate, payOf, templateOf } from '../../books/salary/templates'
import { demoUserId } from '../../books/people/users'
import { CompanyAccess, type Member } from '../../http/access'
import { timeText } from '../../time'
import { accountBalance } from '../journal'
import { dept, employee } from '../masterData'
import type { Db } from '../db'
import { salaryDetail, salaryDetailPrevious, salaryMain, salaryTemplate } from '../salary'
import { idOf } from './members'

/** What the journal says was paid as wages, employee by employee. */

const months = 6
const clerk = idOf('沈知夏')
const insurance = 400

/** In the order of the employees. With what sales people get beside it, they make up the month's entry in the journal. */
const basePay = [8400, 5300, 4300, 4400, 4200, 4100, 4000, 5200, 4000, 4290, 3500, 3400]
const salesDept = 3
/** Above 5000, 3% of it. */
const taxOf = (taxable: number) => Math.max(0, taxable - 5000) * 0.03

/**
 * The department may be null by the column's type, though the inner join in plantSalary leaves out
 * whoever has none.
 */
type Person = { employeeName: string; dmDeptId: number | null; deptName: string }

/**
 * What is entered by hand, before the formulas run. Index is the place in basePay, so there can be
 * no more employees than amounts. For index 0 without a bonus, 8400 - 400 leaves 8000 and the tax
 * is 3000 * 0.03 = 90.00; for index 1, 4900 is below 5000 and the tax is 0.00.
 */
const valuesOf = (index: number, bonus: number): ColumnValues => ({
  c01: basePay[index].toFixed(2),
  c02: bonus ? bonus.toFixed(2) : '',
  c03: '',
  c04: insurance.toFixed(2),
  c05: taxOf(basePay[index] + bonus - insurance).toFixed(2),
  c06: '',
})

/** Whoever works by the hour gets a sheet of another form. */
const byTheHour = {
  tplMc: '兼职工资表',
  tplBzu: '按工时计算',
  yvDept: '11',
  isAvalible: 1,
  yfgzColname: 'c03',
  sfgzColname: 'c05',
  columns: (
    [
      ['c01', '工时', ''],
      ['c02', '时薪', ''],
      ['c03', '应发工资', 'c01*c02'],
      ['c04', '个人所得税', 'c03>800?(c03-800)*0.2:0'],
      ['c05', '实发工资', 'c03-c04'],
    ] as const
  ).map(([colname, t, f]) => ({
    ...({ colname, t, f, y: 1, v: 1, r: f ? 1 : 0, n: 1, inline: 0, m: 0 } as const),
    def: colname === 'c02' ? '25' : '',
  })),
}

export async function plantSalary(tx: Db, companyId: number) {
  // Stands in for a signed-in member where no request exists. It has just these three fields, so
  // the functions that get it here must not need others.
  const member = { tx, userId: demoUserId, company: new CompanyAccess(companyId, true, []) } as unknown as Member
  // Has to come before createTemplate below: the query has no order, and with two templates it
  // could pick the one for work by the hour.
  const [{ tplId }] = await tx.select().from(salaryTemplate).where(eq(salaryTemplate.companyId, companyId))
  const template = await templateOf(member, tplId)
  const { yfgzColname, sfgzColname } = template
  const workOut = withFormulas(template.columns)
  await createTemplate(member, byTheHour)
  // A copy, so that the defaults shared by all companies stay as they are. The checker named here
  // is the one that sheetOf writes into each sheet.
  const config = { ...configDefaults.ccc_salary_jsons.document, need_check: 1, check_user_1: demoUserId }
  await saveDocument(tx, companyId, demoUserId, 'ccc_salary_jsons', JSON.stringify(config))

  // The order by id decides who gets which amount of basePay. Someone dropped by the join would
  // shift everybody after them.
  const people: Person[] = await tx
    .select({ employeeName: employee.employeeName, dmDeptId: employee.dmDeptId, deptName: dept.deptName })
    .from(employee)
    .innerJoin(dept, eq(dept.dmDeptId, employee.dmDeptId))
    .where(eq(employee.companyId, companyId))
    .orderBy(asc(employee.employeeId))
  const wages = await tx
    .select()
    .from(accountBalance)
    .where(and(eq(accountBalance.companyId, companyId), eq(accountBalance.dmBalanceKmId, fixedSubjects.wages)))

  // From the oldest to the newest: turn 0 is six months ago and turn 5 is last month. In July that
  // makes January to June.
  for (let turn = 0; turn < months; turn++) {
    const month = dayjs()
      .startOf('month')
      .subtract(months - turn, 'month')
    const salaryMainId = turn + 1
    const payment = wages.find(({ reportYearMonth }) => reportYearMonth === month.format('YYYY-MM'))
    // Three in the afternoon of the day of payment. It stays undefined without an entry, and
    // smsTime is then not set.
    const paidTime = payment && dayjs(payment.balanceRq).add(15, 'hour').toDate()
    await tx.insert(salaryMain).values({ salaryMainId, companyId, tplId, yfgzColname, sfgzColname, ...sheetOf(month, turn) })

    const sales = people.filter(({ dmDeptId }) => dmDeptId === salesDept).length
    // The bonus is what the entry holds beyond basePaid, split evenly among the sales people. With
    // an entry of 51800 and two of them, (51800 - 50200) / 2 gives 800 each, which is also what
    // the fallback amounts to. The total fits only while base pay and bonus, less insurance, stay
    // within 5000 for each of them, because basePaid allows for no tax on a bonus.
    const paid = Number(payment?.balanceJe ?? basePaid + sales * 800)
    const rows = people.map(({ employeeName, dmDeptId, deptName }, index) => {
      const columns = workOut(valuesOf(index, dmDeptId === salesDept ? (paid - basePaid) / sales : 0))
      // Ids are counted on across the months: with 12 people, turn 1 begins at 13. The links below
      // can use them without asking the database.
      return {
        salaryDetailId: turn * people.length + index + 1,
        salaryMainId,
        employeeName,
        deptName,
        columns,
        orderby: index + 1,
        smsTime: paidTime,
        smsMobile: `141000000${String(index + 1).padStart(2, '0')}`,
        ...payOf(template, columns),
        ...made(month),
      }
    })
    await tx.insert(salaryDetail).values(rows)
    if (payment) {
      // All rows of the month share one entry, and each link carries that person's own net pay, so
      // the links add up to the entry.
      const own = { balanceId: payment.balanceId, ywType: 'SALARY' as const, createUserId: clerk, createTime: paidTime }
      await linkHistory(
        tx,
        rows.map(({ salaryDetailId, sfgzJe }) => ({ ...own, ywId: salaryDetailId, je: sfgzJe })),
      )
    } else {
      // What was wrong when the sheet was checked for the first time.
      const { salaryDetailId, employeeName, deptName, smsMobile } = rows[4]
      // The same person with a bonus of 0. Index 4 has to be somebody in the sales department, or
      // this row would not differ from the corrected one.
      const columns = workOut(valuesOf(4, 0))
      await tx
        .insert(salaryDetailPrevious)
        .values({ salaryDetailId, employeeName, deptName, smsMobile, columns, ...payOf(template, columns) })
    }
  }
}

/** What all get together without a bonus. */
const basePaid = basePay.reduce((sum, base) => sum + base - insurance - taxOf(base - insurance), 0)

/** Sheets are made on the last day of their month. */
const at = (month: Dayjs, hour: number) =>
  month
    .endOf('month')
    .startOf('day')
    .add(hour * 60, 'minute')
    .toDate()

/**
 * The half hour works because at counts in minutes: 14.5 * 60 = 870, which is 14:30.
 */
const made = (month: Dayjs) => ({
  createUserId: clerk,
  createTime: at(month, 14),
  lastupdateUserId: clerk,
  lastupdateTime: at(month, 14.5),
})

/** The last one has come back after a correction and waits; the others have passed. */
function sheetOf(month: Dayjs, turn: number) {
  const isLast = turn === months - 1
  // The times of a sheet have to follow one another: made at 14:00, changed at 14:30, handed in at
  // 16:00, passed at 17:00. The refused first round of the last sheet fits in between, at 15:00
  // and 15:30.
  const passed = { user1CheckStatus: 1, user1CheckTime: at(month, 17), checkTime: at(month, 17), checkStatus: 1 as const }
  // Kept as one value in checkDataBak, so its times are text and not dates as in the columns.
  // Status 2 is the refusal, and its reason fits the row that plantSalary keeps without a bonus.
  const before = {
    createUserId: clerk,
    createTime: timeText(at(month, 15)),
    user1CheckId: demoUserId,
    user1CheckStatus: 2,
    user1CheckTime: timeText(at(month, 15.5)),
    user1CheckSm: '苏念一的奖金没有算',
    user2CheckId: null,
    user2CheckStatus: 0,
    user2CheckTime: '',
    user2CheckSm: '',
  } satisfies SalaryCheckBefore
  return {
    ...made(month),
    salaryYyyyMm: month.format('YYYY-MM'),
    salaryMc: '月工资表',
    ffgztBzu: '如有疑问请联系财务部',
    checkUserId: demoUserId,
    checkCreateUserId: clerk,
    checkCreateTime: at(month, 16),
    user1CheckId: demoUserId,
    ...(isLast ? { checkStatus: 0 as const, checkDataBak: before } : passed),
    sdgzbUserid: turn < 2 ? clerk : null,
  }
}
