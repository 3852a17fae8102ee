import type { SalaryMain, SalarySheet, SalaryTemplate } from '@/api/salary'
import type { TestMember, TestServer } from './index'
import { journalCompany } from './journalCompany'

/** A company with a journal, and short ways to its pay lists. */
export async function salaryCompany(server: TestServer) {
  const company = await journalCompany(server)
  const { admin, ok } = company
  const [template] = await ok<SalaryTemplate[]>('/api/salary/template-list')
  const { tplId } = template
  const paths = (path: string) => `/api/salary/${path}`

  const sheets = async (filter: object = {}, member = admin) =>
    (await member.ok<{ data: SalaryMain[] }>(paths('query'), { countLimit: 500, ...filter })).data
  const sheet = (salaryMainId: number, filter: object = {}, member = admin) =>
    member.ok<SalarySheet>(paths('detail-query'), { salaryMainId, ...filter })

  /** What each gets, and the total of a row follows by hand, as forms send it. */
  const pay = (employeeName: string, c06: string, fields: object = {}) => ({ employeeName, c01: c06, c03: c06, c06, ...fields })

  return {
    ...company,
    template,
    tplId,
    pay,
    sheets,
    sheet,
    rowsOf: async (salaryMainId: number, filter: object = {}) => (await sheet(salaryMainId, filter)).salaryDetailList,
    /** Asks for one of the area's paths, and tells "200 " or why not. */
    refusedTo: (path: string, fields: object = {}, member: TestMember = admin) => member.refused(paths(path), fields),
    /** Makes a sheet of these people and answers its id. */
    async sheetOf(rows: object[] = [], fields: object = {}) {
      await ok(paths('create'), { tplId, copyLast: '0', yyyyMM: '2026-03', name: '三月工资', ...fields })
      const salaryMainId = Math.max(...(await sheets()).map((made) => made.salaryMainId))
      for (const row of rows) await ok(paths('detail-create'), { salaryMainId, employeeId: '0', ...row })
      return salaryMainId
    },
  }
}

export type SalaryCompany = Awaited<ReturnType<typeof salaryCompany>>
