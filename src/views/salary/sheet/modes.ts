import type { SheetRow } from '@/store/salary/sheet'

const changing = {
  menu: ['添加一行', '批量修改列', '批量删除', '月对比', '修改工资表', '设计结构', '删除整个工资表'],
  changesRows: true,
} as const satisfies Mode

export interface Mode {
  /** Beside 刷新. */
  menu: readonly MenuEntry[]
  /** A tap on a row offers what can be done with it. */
  changesRows?: boolean
  /** When the row's pay statement was sent is shown, and whether the employee has confirmed it. */
  showsSent?: boolean
  showsConfirmed?: boolean
  /** Only such rows can be ticked. */
  takes?: (row: SheetRow) => boolean
  /** Others aren't ticked by a tap, though together with all. */
  tapsOn?: (row: SheetRow) => boolean
}

type MenuEntry =
  '添加一行' | '批量修改列' | '批量删除' | '批量记账' | '批量选择' | '月对比' | '修改工资表' | '设计结构' | '审核' | '删除整个工资表'

/** What somebody comes to a pay list for. */
export const modes = {
  edit: changing,
  revise: changing,
  look: { menu: ['月对比'], showsSent: true },
  check: { menu: ['批量选择', '月对比'], showsSent: true, showsConfirmed: true, tapsOn: ({ smsMobile }) => Boolean(smsMobile) },
  shenpi: { menu: ['审核', '月对比'] },
  balance: { menu: ['批量记账'], takes: ({ balanceId }) => !balanceId },
} satisfies Record<string, Mode>

export type ModeName = keyof typeof modes
