import { eq } from 'drizzle-orm'
import { dept } from '../../db/masterData'
import { readConfig } from '../config/documents'
import { dataScope } from '../records/dataScope'

/** Every read of the departments under management goes through it. */
export const deptScope = dataScope(dept, {
  id: dept.dmDeptId,
  label: '部门',
  switches: ({ tx, company }) => readConfig(tx, company.companyId, 'ccc_dept_jsons'),
  allDataMayChange: false,
  only: eq(dept.isFromCrm, 1),
})
