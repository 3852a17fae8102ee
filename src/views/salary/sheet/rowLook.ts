/*
 * Tells a list how to show the rows of a pay sheet: titles, fields, colours, gaps between groups,
 * and which rows take a tap. `rowLook` closes over the sheet and hands back functions that work
 * out one row at a time. What is coloured depends on `compared`: with 'changes' a row is held
 * against its own `before`, with 'months' against the values found by employee name in
 * `byEmployee`. The compared sheet, rows and net column are read once per call, so a sheet that is
 * replaced needs a new call.
 */
import { showDialog } from 'vant'
import { h } from 'vue'
import type { SalaryColumn, SalaryDetail } from '@/api/salary'
import type { ItemField, ListLook } from '@/components/lists/listConfig'
import { same, shownColumns, type Sheet, type SheetRow } from '@/store/salary/sheet'
import { numberFormat, priceFormat } from '@/utils/formatUtil'
import { isSet } from '@/utils/salaryColumns'
import type { Mode } from './modes'

interface Shown {
  mode: Mode
  /** While rows are ticked a tap does nothing else. */
  selecting: boolean
  /** The numbers of the entries that pay the rows, by their ids. */
  entryNumbers: ReadonlyMap<number, number>
}

const confirmations = { 0: '', 1: '自动确认', 2: '手动确认' }

/**
 * The key's presence in `before` counts, not its value, so a field that used to be empty is still
 * a change. An added row is changed in every column.
 */
const isChanged = ({ compared }: Sheet, row: SheetRow, key: keyof SalaryDetail) =>
  compared === 'changes' && (row.isAdded || key in row.before)

/** Another value than the employee gets in the sheet's own month. */
const differs = ({ compared, byEmployee }: Sheet, row: SheetRow, { colname }: SalaryColumn) =>
  compared === 'months' && byEmployee.size > 0 && !same(row[colname], byEmployee.get(row.employeeName)?.[colname])

/** Who has come since the last audit, and whose pay has become somebody else's. */
function newcomer({ compared }: Sheet, { isAdded, before }: SheetRow) {
  // An added row is marked as such even if `before` holds a name; without either, the note is
  // falsy and an empty string takes its place.
  const note = isAdded ? '（新增）' : before.employeeName && `（原${before.employeeName}）`
  return compared === 'changes' && note ? h('span', { class: 'unbroken color-blue' }, note) : ''
}

/** What stands in a column. Of a value that was changed last, a tap tells what was there before. */
export function valueIn(column: SalaryColumn, row: SheetRow, inert: boolean) {
  const { colname, t, n } = column
  const shown = (value?: string) => (isSet(n) ? priceFormat(value) : value)
  // While inert, plain text is returned, so no button inside the row handles the tap. Here too the
  // key is looked for, so a former empty value can still be asked for.
  if (inert || !(colname in row.before)) return shown(row[colname])
  const tell = () => showDialog({ title: t, message: `修改前: ${shown(row.before[colname])}` }).catch(() => {})
  // The dash gives a value that was emptied something to tap on.
  return h('span', { role: 'button', class: 'changed', onClick: tell }, shown(row[colname]) || '-')
}

export const classIn = (sheet: Sheet, column: SalaryColumn, row: SheetRow) =>
  [isSet(column.n) && 'amount', (isChanged(sheet, row, column.colname) || differs(sheet, row, column)) && 'color-blue']
    .filter(Boolean)
    .join(' ')

/** What a row pays out stands at the right of its name. */
export const netColumn = ({ columns, salaryMain }: Sheet) => columns.find(({ colname }) => colname === salaryMain.sfgzColname)

export function rowLook(sheet: Sheet, { mode, selecting, entryNumbers }: Shown): ListLook<SheetRow, SheetRow> {
  const { compared, rows } = sheet
  // Undefined if no column bears that name, and then no column is left out below. The filter
  // compares objects, not names, so it relies on `shownColumns` handing out the very objects of
  // `sheet.columns`.
  const net = netColumn(sheet)
  const isOwn = ({ salaryMainId }: SheetRow) => salaryMainId === sheet.salaryMain.salaryMainId

  // Department and phone are no salary columns, so they turn blue for changes but not when months
  // are compared.
  const blueIn = (key: 'deptName' | 'smsMobile') => (row: SheetRow) => (isChanged(sheet, row, key) ? 'color-blue' : undefined)

  const fieldOf = (column: SalaryColumn): ItemField<SheetRow> => ({
    label: column.t,
    value: (row) => valueIn(column, row, selecting),
    valueClass: (row) => classIn(sheet, column, row),
    short: isSet(column.n),
  })

  function title(row: SheetRow, index: number) {
    const { employeeName, balanceId, salaryYyyyMm_forshow: month, number } = row
    // A row whose entry is among the numbered ones shows that number and the name alone; ordinal,
    // month and newcomer note are skipped.
    if (entryNumbers.has(balanceId))
      return h('span', [h('span', { class: 'color-green' }, `√ 第${entryNumbers.get(balanceId)}行`), `\u2002${employeeName}`])
    // Just the first of neighbouring rows with one number carries it: 1, 1, 2 gives "1、", nothing,
    // "2、". At index 0 there is no row before, so the number is shown. `index` has to count within
    // `sheet.rows`.
    const ordinal = compared === 'months' && rows[index - 1]?.number !== number ? `${number}、` : ''
    return compared && month
      ? h('span', [`${ordinal}${employeeName}`, newcomer(sheet, row), ' ', h('span', { class: 'unbroken' }, `(${month})`)])
      : ordinal + employeeName
  }

  return {
    titleField: title,
    showItemIndex: compared !== 'months',
    // The gap follows the last row of a run with one name: for A, A, B it comes after the second A
    // and after B.
    itemClass: ({ employeeName }, index) => (compared && rows[index + 1]?.employeeName !== employeeName ? 'margin-bottom-10' : undefined),
    inColumns: true,
    listColon: '',
    fieldsConfig: [
      {
        label: '日记账',
        // The word carries the sign and the amount is absolute: -50 reads as 少 with 50. A gap of 0
        // is falsy in `show`.
        value: ({ balanceGap }) => `比工资合计${balanceGap > 0 ? '多' : '少'}${numberFormat(Math.abs(balanceGap))}元`,
        valueClass: 'color-red',
        show: ({ balanceGap }) => balanceGap,
      },
      { label: '部门', value: 'deptName', valueClass: blueIn('deptName') },
      ...shownColumns(sheet)
        .filter((column) => column !== net)
        .map(fieldOf),
      { label: '收工资条手机', value: 'smsMobile', valueClass: blueIn('smsMobile') },
      mode.showsSent && { label: '发工资条时间', value: 'smsTime' },
      mode.showsConfirmed && {
        label: '确认情况',
        value: ({ viewCheckTime, viewCheckType }) => [viewCheckTime, confirmations[viewCheckType]].filter(Boolean).join(' '),
      },
    ],
    // Rows of another sheet are disabled. A mode without `takes` or `tapsOn` yields undefined,
    // which is not `false`, and so disables nothing. A ticked row is exempt from `tapsOn`, so that
    // it can still be unticked.
    disabledField: (row) => !isOwn(row) || mode.takes?.(row) === false || (!row.isChecked && mode.tapsOn?.(row) === false),
    customItemClick: true,
    showArrow: (row) => Boolean(mode.changesRows) && isOwn(row),
  }
}
