import { choice } from '@/components/lists/conditions'
import type { OptionItem } from '@/utils/optionTables'

const states: OptionItem[] = [
  { _key: '', _label: '全部' },
  { _key: '1', _label: '启用' },
  { _key: '0', _label: '不启用' },
]

/** Stopped records are listed only when they are asked for. */
export const inUse = <Query extends { isAvailable: string }>() =>
  choice<Query>('isAvailable', '是否启用', states, { placeholder: '点击选择', all: '1', clearable: false })
