import type { accountBalanceUpdateItemById } from '@/api/journal'
import type { MasterMapName } from '@/store/masterData/maps'

/** A field that can become the same in several entries. */
export interface Change {
  field: Extract<keyof Parameters<typeof accountBalanceUpdateItemById>[0], `dm${string}`>
  /** Its name in messages. */
  title: string
  /** What its value is chosen from; subjects have a tree. */
  columns?: MasterMapName
}

export const changes: Change[] = [
  { field: 'dmBalanceKmId', title: '交易科目' },
  { field: 'dmPartnerId', title: '对方单位', columns: 'dmPartners' },
  { field: 'dmProjectId', title: '归属项目', columns: 'dmProjects' },
  { field: 'dmDeptId', title: '归属部门', columns: 'dmDepts' },
]

/** A record or a subject, as pickers give it. */
export type NewValue = { _label?: string } & { [Field in Change['field']]?: number }
