import type { CompanyConfig } from '@/api/kit'
import { documentOf, isOn } from '@/utils/optionTables'

/** How the company runs its projects. Before the configuration is there: as a new company does. */
export function projectSettings({ companyConfig }: { companyConfig?: CompanyConfig }) {
  const document = documentOf(companyConfig?.configValue)
  return {
    document,
    listPageSize: Number(document.list_def_count || 15),
    /** Members may change only what they or their group have recorded. */
    ownOnly: isOn(document.edit_self),
    useInvoice: isOn(document.project_invoice_relate),
  }
}
