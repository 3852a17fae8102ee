import { accountBalanceUpdateItemById } from '@/api/journal'
import type { MasterMapName } from '@/store/masterData/maps'

type ItemBody = Parameters<typeof accountBalanceUpdateItemById>[0]

/** What can be done with several entries at once. Without a field they are deleted. */
export interface BatchAction {
  name: string
  field?: Extract<keyof ItemBody, `dm${string}`>
  /** The field's name in messages. */
  title?: string
  /** What its value is chosen from; subjects have a tree. */
  columns?: MasterMapName
}

export const batchActions: BatchAction[] = [
  { name: '批量删除' },
  { name: '批量修改交易科目', field: 'dmBalanceKmId', title: '交易科目' },
  { name: '批量修改对方单位', field: 'dmPartnerId', title: '对方单位', columns: 'dmPartners' },
  { name: '批量修改归属项目', field: 'dmProjectId', title: '归属项目', columns: 'dmProjects' },
  { name: '批量修改归属部门', field: 'dmDeptId', title: '归属部门', columns: 'dmDepts' },
]

/** A record or a subject, as pickers give it. */
export type BatchValue = { _label?: string } & { [Field in NonNullable<BatchAction['field']>]?: number }
