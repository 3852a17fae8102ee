/** What the list can be asked for, under the keys that are sent. What is empty asks for nothing. */
export const defaultAdvanceQuery = () => ({
  /** Which date the range is about: "" that of the business, "1" of the booking, "2" of the last change. */
  ywjyRqOrCreateRq: '',
  beginYwjyRq: '',
  endYwjyRq: '',
  ysyfyjZy: '',
  balanceIncPay: '',
  ysyfyjTypeId: '',
  queryYsyfyjYeType: '',
  dmPartnerId: '',
  dmProjectId: '',
  dmDeptId: '',
  employeeId: '',
})

export type AdvanceAsked = ReturnType<typeof defaultAdvanceQuery>

/** What records of other areas are asked for that belong to an advance, or that it can be written off against. */
export const defaultCandidateQuery = () => ({
  beginRq: '',
  endRq: '',
  balanceIncPay: '',
  balanceZy: '',
  /** "1": entries that were marked as advances. */
  ysyfBj: '',
  baoxiaoTypeDmId: '',
  baoxiaoSm: '',
  keyWord: '',
  dmPartnerId: '',
  employeeId: '',
})
