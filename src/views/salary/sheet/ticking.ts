import type { SheetRow } from '@/store/salary/sheet'

type Rows = readonly SheetRow[]

const tick = (rows: Rows, isTicked: (row: SheetRow) => boolean) => rows.forEach((row) => (row.isChecked = isTicked(row)))

/** Ways to tick many rows at once. The rows are those that can be ticked. */
export const tickings = {
  全选: (rows: Rows) => tick(rows, () => true),
  反选: (rows: Rows) => tick(rows, ({ isChecked }) => !isChecked),
  只选未发: (rows: Rows) => tick(rows, ({ isChecked, smsTime }) => isChecked || !smsTime),
}

/** By their numbers, both ends included; an empty end leaves it open. What is paid already is left out everywhere. */
export const tickRange = (rows: Rows, { begin, end }: Record<'begin' | 'end', string>) =>
  tick(rows, ({ number, balanceId }) => number >= Number(begin || 1) && number <= Number(end || Infinity) && !balanceId)
