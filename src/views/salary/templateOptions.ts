import type { SalaryTemplate } from '@/api/salary'
import { option } from '@/components/config/configTable'

/** The templates that can be chosen; `used`: those of which there are pay lists. */
export const templateOptions = (templates: readonly SalaryTemplate[], used = false) =>
  templates
    .filter(({ isAvalible, salaryUsedCount }) => Number(isAvalible) === 1 && (!used || salaryUsedCount > 0))
    .map(({ tplId, tplMc }) => option(tplMc, String(tplId)))
