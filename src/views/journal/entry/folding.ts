import { computed, reactive, ref } from 'vue'
import { useRjzStore } from '@/store/journal/rjz'
import type { EntryModel } from './entryModel'
import { optionalFields, type AnalysisField } from './fields'

type Foldable = AnalysisField | 'pics' | 'reportYearMonth'

/** As the chips stand. */
const foldable: Foldable[] = [
  'dmSalermanId',
  'balanceHwId',
  'balanceSl',
  'balanceDj',
  'dmProjectId',
  'dmPartnerId',
  'dmDeptId',
  'employeeId',
  'pics',
  'reportYearMonth',
]

/** Fields that an entry may do without are chips until they are wanted. `isSplit`: rows stand in the place of the one project. */
export function useFolding(model: EntryModel, isSplit: () => boolean) {
  const rjz = useRjzStore()
  const unfolded = reactive(new Set<Foldable>())
  /** The field whose chip was tapped: its list is open from the start. */
  const wanted = ref<Foldable>()

  const isRequired = (field: Foldable) => Boolean(rjz.formItemRulesRequired[field])

  function isShown(field: Foldable) {
    if (field === 'dmProjectId' && isSplit()) return false
    return unfolded.has(field) || isRequired(field) || (field !== 'reportYearMonth' && model[field].length > 0)
  }

  const isOffered = (field: Foldable) => field === 'pics' || field === 'reportYearMonth' || Boolean(rjz.formItemEnable[field])

  function unfold(field: Foldable) {
    wanted.value = field
    unfolded.add(field)
    if (field === 'reportYearMonth') model.reportYearMonth = ''
  }

  /** The field has its place, and its list no longer opens by itself. */
  function keep(field: Foldable) {
    unfolded.add(field)
    wanted.value = undefined
  }

  function fold(field: Foldable) {
    if (wanted.value === field) wanted.value = undefined
    unfolded.delete(field)
    if (field !== 'pics') model[field] = ''
  }

  return {
    isShown,
    isRequired,
    wanted,
    unfold,
    keep,
    fold,
    chips: computed(() => foldable.filter((field) => isOffered(field) && !isShown(field) && !(field === 'dmProjectId' && isSplit()))),

    /** With those that the company asks about, and the month if it was chosen. */
    start(withMonth: boolean) {
      for (const field of optionalFields) if (rjz.formItemRulesTips[field]) unfolded.add(field)
      if (withMonth) unfolded.add('reportYearMonth')
    },
    foldAll() {
      unfolded.clear()
      wanted.value = undefined
    },
  }
}

export type Folding = ReturnType<typeof useFolding>
