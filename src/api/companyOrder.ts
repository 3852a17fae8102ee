import { defineApi, post, type InCompany } from './kit'

export const { getSmsYe } = defineApi({
  /** How many messages the company may still send; below 0 none. */
  getSmsYe: post<InCompany, number>()('/api/company-order/get-sms-ye'),
})
