/*
 * Gives records and user ids the names that screens show, looking users up in the company store at
 * the moment of the call. That list has to be loaded before: a user it lacks gets an empty name.
 */
import { useCompanyStore } from '../masterData/company'

type Named = Record<`${'balanceKm' | 'partner' | 'project' | 'dept' | 'employee'}NameOnlyShow`, string> &
  Record<'createUserid' | 'lastupdate_userId', number>

/** The record's own names under those that screens use, and who booked and who changed it. */
export function withNames<Row extends Named>(row: Row) {
  const { getUserNameShow } = useCompanyStore()
  return {
    ...row,
    dmBalanceKmName: row.balanceKmNameOnlyShow,
    dmPartnerName: row.partnerNameOnlyShow,
    dmProjectName: row.projectNameOnlyShow,
    dmDeptName: row.deptNameOnlyShow,
    employeeName: row.employeeNameOnlyShow,
    createUserName: getUserNameShow(row.createUserid),
    updateUserName: getUserNameShow(row.lastupdate_userId),
  }
}

/** "name/alias" */
export function slashName(userId: number | null) {
  // A null or unknown id gives an empty string, and a user without an alias gives the bare name
  // with no slash.
  const { userName = '', userAlias = '' } = useCompanyStore().userOf(userId) ?? {}
  return userName && userAlias ? `${userName}/${userAlias}` : userName
}
