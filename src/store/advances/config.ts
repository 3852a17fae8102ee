import type { CompanyConfig } from '@/api/kit'
import { documentOf, isOn } from '@/utils/optionTables'

/** The columns of lists that a company may leave out. */
const optionalColumns = ['dmProjectId', 'dmDeptId', 'subend'] as const

/** How the company keeps its advances. Before the configuration is there: as a new company does. */
export function advanceSettings({ companyConfig }: { companyConfig?: CompanyConfig }) {
  const document = documentOf(companyConfig?.configValue)
  const shown = String(document.dmcols ?? '').split(';')
  return {
    listPageSize: Number(document.list_def_count || 10),
    /** That many months are listed, this one included. */
    listMonths: Number(document.list_def_months || 1),
    listBalance: String(document.list_def_ysyfyj_ye || 1),
    columns: optionalColumns.filter((column) => shown.includes(column)),
    /** Members may change only what they or their group have recorded. */
    ownOnly: isOn(document.edit_self),
  }
}

export type AdvanceSettings = ReturnType<typeof advanceSettings>
