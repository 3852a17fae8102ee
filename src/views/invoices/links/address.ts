import type { RouteLocationNormalized } from 'vue-router'
import type { InvoicedRecord, InvoicedType } from '@/api/invoices'
import { useShouldIncPayStore } from '@/store/debts/shouldIncPay'
import type { Offered } from './InvoicePicker.vue'

/** How the screens of a record's invoices are told which record it is. Each kind of record has its own way. */
type Address = Partial<Record<string, string>>

export const addressOf = ({ query }: RouteLocationNormalized) => query as Address

/** The id stands under its own name or as `ywId`; then all that the address says is sent along. */
export function recordAt(address: Address): InvoicedRecord {
  const { companyId, ywType = 'SHOULDINCPAY', ywIdType = 'shouldIncPayId', checkCode, ywId, ywIdCheckCode = checkCode } = address
  return {
    ...(ywId && address),
    companyId: Number(companyId),
    ywType: ywType as InvoicedType,
    ywId: ywId ?? address[ywIdType] ?? '',
    ywIdCheckCode,
  }
}

export function offeredAt({ ywId, ywType, stuffOrderSymbol, shouldIncPay = '', incPay, dmPartnerId, beginRq }: Address): Offered {
  // What is bought comes with an invoice that the company receives.
  const ofOrder = Number(stuffOrderSymbol !== '1')
  return { isOutput: ywId ? ofOrder : ywType ? incPay : shouldIncPay, dmPartnerId, beginRq }
}

/** The record's area reads it anew, where it holds it. */
export function outdateRecord({ ywType }: InvoicedRecord) {
  if (ywType === 'SHOULDINCPAY') useShouldIncPayStore().outdate()
}
