import type { CompanyConfig } from '@/api/kit'
import type { LbNumber } from '@/api/partners'
import { documentOf, isOn } from '@/utils/optionTables'

export const lbNumbers: readonly LbNumber[] = [1, 2, 3, 4, 5, 6, 7, 8, 9]

/** A category that the company sorts its partners by. Those up to `lastOfOptions` have options, the others a free text. */
export interface PartnerCategory {
  number: LbNumber
  key: `partnerLb${LbNumber}`
  title: string
  /** The company has named it. */
  isNamed: boolean
  /** Shown in lists. */
  isListed: boolean
}

export const hasOptions = ({ number }: Pick<PartnerCategory, 'number'>) => number <= 3

/** How the company keeps its partners. Before the configuration is there: as a new company does. */
export function partnerSettings({ companyConfig }: { companyConfig?: CompanyConfig }) {
  const document = documentOf(companyConfig?.configValue)
  const category = (number: LbNumber): PartnerCategory => {
    const title = String(document[`t_lb_${number}`] ?? '')
    return {
      number,
      key: `partnerLb${number}`,
      title: title || `类别${number}`,
      isNamed: title !== '',
      isListed: isOn(document[`s_lb_${number}`]),
    }
  }
  return {
    /** Those in use. */
    categories: lbNumbers.filter((number) => isOn(document[`v_lb_${number}`])).map(category),
    /** Members may change only what they or their group have recorded. */
    ownOnly: isOn(document.edit_self),
    /** Whether it matters who has recorded a partner. */
    hasScope: isOn(document.edit_self) || isOn(document.query_self),
  }
}

export type PartnerSettings = ReturnType<typeof partnerSettings>
