import { computed, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useCompanyStore, type MasterListName } from './company'
import { useOffered, useRereading } from './offered'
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

export const readAnew = async (company: ReturnType<typeof useCompanyStore>, name: MasterMapName) =>
  isScreensOwn(name) || company[`${name}Load`]()

/** The rows of a picker: its owner's own, or those of a list of master data, which is loaded when it is still empty. */
export function useMasterData<Row extends object = PickerRow>(
  columns: MaybeRefOrGetter<MasterMapName | '' | readonly Row[] | undefined>,
  open = () => false,
  failed?: string,
) {
  const company = useCompanyStore()

  const rows = computed((): readonly Row[] => {
    const source = toValue(columns)
    if (typeof source !== 'string') return source ?? []
    return source ? (masterRows(company, source) as Row[]) : []
  })

  const list = computed(() => {
    const source = toValue(columns)
    return typeof source === 'string' && source && !isScreensOwn(source) ? source : undefined
  })

  /** Rows of its owner's own are read by that one. */
  const rereadOwn = useRereading()

  async function read(anew?: boolean) {
    // A demonstration page may open before anybody has asked who the user is.
    if (!company.currentCompanyId) await useUserStore().loadUserInfo(false)
    if (list.value) await (anew ? readAnew(company, list.value) : company.need(list.value))
    else if (anew) await rereadOwn?.()
  }

  const { load, ...offered } = useOffered(read, open, failed)
  watch(list, (name) => name && load(), { immediate: true })

  return { rows, ...offered }
}
