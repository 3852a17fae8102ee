/** What pay lists can be asked for, under the keys that are sent. What is empty asks for nothing. */

type Id = number | string

export const defaultSheetQuery = () => ({ isAvailable: '1', tplId: '' as Id, beginRq: '', endRq: '' })
export type SheetsAsked = ReturnType<typeof defaultSheetQuery>

/** The rows of one sheet. */
export const defaultRowQuery = (salaryMainId: Id = '') => ({
  salaryMainId,
  deptNames: '',
  employeeNames: '',
  configItemColName: '',
  allKeys: '',
})
export type RowsAsked = ReturnType<typeof defaultRowQuery>

const months = () => ({ beginYyyyMm: '', endYyyyMm: '', tplId: '' as Id, deptName: '', employeeName: '' })

export const defaultStatQuery = () => ({ ...months(), groupByDept: 'group_by_dept_employee' })
/** `withoutDept`, `withoutName`: "1" for rows that have none. */
export const defaultStatDetailQuery = () => ({ ...months(), queryType: '', withoutDept: '', withoutName: '' })
export type StatAsked = ReturnType<typeof defaultStatQuery>
export type StatDetailAsked = ReturnType<typeof defaultStatDetailQuery>
