/** What the lists of fund applications can be asked for, under the keys that are sent. What is empty asks for nothing. */

export const defaultApplyQuery = () => ({ beginRq: '', endRq: '', cnSfStatus: '' })

export type ApplicationsAsked = ReturnType<typeof defaultApplyQuery>

export const defaultCnfkQuery = () => ({
  ...defaultApplyQuery(),
  dmPartnerId: '',
  dmProjectId: '',
  dmDeptId: '',
  applyUserId: '',
  employeeId: '',
  applyCode: '',
  applySm: '',
})

export type CnfkAsked = ReturnType<typeof defaultCnfkQuery>
