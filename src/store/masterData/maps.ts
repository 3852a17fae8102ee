import { computed, ref, toValue, watch, type MaybeRefOrGetter } from 'vue'
import type { RequestError } from '@/api/request'
import { useCompanyStore, type MasterListName } from './company'
import { showFailure } from '../kit/action'
import type { PickerKeys } from './options'
import { useUserStore } from '../session/user'

/** These depend on a goods menu or a right: the screen that knows it loads them. */
type ScreensOwn = 'dmGoodsType' | 'dmTargetUsers'

/** What a picker may be given in place of records: `columns="dmPartners"`. */
export type MasterMapName = MasterListName | ScreensOwn

/** What a picker reads of a row, be it master data or an option of the screen's own. */
export type PickerRow = Partial<PickerKeys<string | number>>

const isScreensOwn = (name: MasterMapName): name is ScreensOwn => name === 'dmGoodsType' || name === 'dmTargetUsers'

const asRow = (row: PickerRow | string): PickerRow => (typeof row === 'string' ? { _key: row, _label: row, _search: row } : row)

/** Among these, one called "line" only parts the others. */
const partedTypes: readonly MasterMapName[] = ['dmAccountTypeNames', 'dmBaoxiaodanTypeNames']

export function masterRows(company: ReturnType<typeof useCompanyStore>, name: MasterMapName) {
  const rows = Array.from(company[name].values(), asRow)
  return partedTypes.includes(name) ? rows.filter(({ _label }) => _label !== 'line') : rows
}

/**
 * The rows of a picker: its owner's own, or those of a list of master data, which is loaded when it is still empty.
 * `failed` is the title under which a refusal is told, in place of the request client's.
 */
export function useMasterData<Row extends object = PickerRow>(
  columns: MaybeRefOrGetter<MasterMapName | '' | readonly Row[] | undefined>,
  failed = '',
) {
  const company = useCompanyStore()
  const loading = ref(false)

  const rows = computed((): readonly Row[] => {
    const source = toValue(columns)
    if (typeof source !== 'string') return source ?? []
    return source ? (masterRows(company, source) as Row[]) : []
  })

  const load = async (name: MasterListName) => {
    loading.value = true
    try {
      // A demonstration page may open before anybody has asked who the user is.
      if (!company.currentCompanyId) await useUserStore().loadUserInfo(false)
      await company.need(name)
    } catch (error) {
      // The request client tells what went wrong; the next picker tries again.
      if (failed && (error as Partial<RequestError>).response) showFailure(failed, error)
    }
    loading.value = false
  }

  watch(
    () => toValue(columns),
    (source) => typeof source === 'string' && source && !isScreensOwn(source) && load(source),
    { immediate: true },
  )

  return { rows, loading }
}
