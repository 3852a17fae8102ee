import { journalFieldTable } from '@/utils/optionTables'

const lists = {
  dmProjectId: 'dmProjects',
  dmPartnerId: 'dmPartners',
  dmDeptId: 'dmDepts',
  dmSalermanId: 'dmSalermans',
  balanceHwId: 'dmBalanceHws',
  employeeId: 'dmEmployees',
} as const

type ListField = keyof typeof lists
export type AnalysisField = ListField | 'balanceSl' | 'balanceDj'

export const fieldText = (field: string) => journalFieldTable.find((found) => found.field === field)?.text ?? ''
export const listOf = (field: AnalysisField) => (field in lists ? lists[field as ListField] : undefined)

/** What an entry may say beside its amount, account and subject, from top to bottom. */
export const optionalFields = [
  'dmProjectId',
  'dmPartnerId',
  'dmDeptId',
  'dmSalermanId',
  'balanceHwId',
  'balanceSl',
  'balanceDj',
  'employeeId',
] as const satisfies AnalysisField[]

/** The same for a line of an entry. */
export const lineFields = ['dmSalermanId', 'balanceHwId', 'balanceSl', 'balanceDj'] as const satisfies AnalysisField[]
