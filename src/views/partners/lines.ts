/*
 * Describes the lines that a partner shows on its card and on its sheet. Both take the configured
 * categories, but the card only those marked as listed, the sheet all of them.
 */
import type { DetailField, ItemField } from '@/components/lists/listConfig'
import { bookedLines } from '@/components/records/lastChange'
import type { PartnerLbs } from '@/api/partners'
import type { PartnerSettings } from '@/store/partners/config'
import type { PartnerRow } from '@/store/partners/partner'

/** The categories that lists show. */
export const categoryLines = <Row extends PartnerLbs>({ categories }: PartnerSettings): ItemField<Row>[] =>
  categories.filter(({ isListed }) => isListed).map(({ title, key }) => ({ label: title, value: (partner) => partner[key] }))

const stage = {
  label: '状态',
  // A status '意向' with its date reads as '意向（date）'.
  value: ({ lastSalestatusName, lastSalestatusDate }: PartnerRow) => `${lastSalestatusName}（${lastSalestatusDate}）`,
  // Without a status the line is left out, as it would otherwise show a pair of brackets with
  // nothing before them.
  show: ({ lastSalestatusName }: PartnerRow) => lastSalestatusName,
}

export const cardLines = (settings: PartnerSettings): ItemField<PartnerRow>[] => [
  ...categoryLines<PartnerRow>(settings),
  stage,
  { label: '最近联系日期', value: 'lastContactDate', show: ({ lastContactDate }) => lastContactDate },
]

export const sheetLines = ({ categories }: PartnerSettings): DetailField<PartnerRow>[] => [
  { label: '客户名称', value: 'partnerName', notSure: true },
  { label: '客户备注', value: 'partnerBzu', notSure: true },
  ...categories.map(({ title, key }): DetailField<PartnerRow> => ({
    label: title,
    // An empty category stays visible as '（无）', and `valueClass` tests the same value to grey it.
    value: (partner) => partner[key] || '（无）',
    valueClass: (partner) => (partner[key] ? undefined : 'color-disabled'),
  })),
  stage,
  { label: '最近联系日期', value: 'lastContactDate', notSure: true },
  ...bookedLines,
]
