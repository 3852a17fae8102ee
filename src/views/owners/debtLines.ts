/*
 * Puts together the lines of the sheet for one debt, in the order in which they are returned. The
 * side supplies the wording of the labels, `settings.useInvoice` adds the invoice lines, and the
 * owner's kind decides how amounts are written and which extra lines there are.
 */
import { h } from 'vue'
import type { DetailField } from '@/components/lists/listConfig'
import { bookedLines } from '@/components/records/lastChange'
import type { DebtSettings } from '@/store/debts/config'
import type { DebtRow } from '@/store/debts/rows'
import { settledOf } from '@/store/debts/totals'
import { numberFormat } from '@/utils/formatUtil'
import { deductionKinds } from '../debts/deductions'
import { businessDate, dueDate, inYuan, invoiceLines, lastPaid, ofDebt, userFieldLines } from '../debts/lines'
import type { Side } from '../debts/sides'
import type { OwnerKind } from './owner'

/**
 * Joins the sheet of a department only; a project's sheet goes without it.
 */
const deductions: DetailField<DebtRow> = {
  label: '抹零扣费',
  // One line for each deduction kind, with the debt's own unit behind the figure, then
  // `subendQtsm` as the last line.
  value: (debt) =>
    h('span', [
      ...deductionKinds.map(([kind, name]) => h('div', `${name}：${numberFormat(debt[kind])}${debt.notdbMoneyJldw}`)),
      h('div', debt.subendQtsm),
    ]),
  // A total of zero or none hides the whole block, so no column of zeros appears.
  show: ({ subendJeTotal }) => subendJeTotal,
}

/** The sheet of a receivable or payable among those of a project or department. What it doesn't hold is left out. */
export function ownedDebtLines(side: Side, settings: DebtSettings, kind: OwnerKind): DetailField<DebtRow>[] {
  // Decides four things below: how amounts are written, and whether deductions, the user's own
  // fields and the number are there.
  const isDept = kind === 'dept'
  const amount = isDept ? inYuan : ofDebt
  // The number is there for a department on both sides, but for a project only where `side.side`
  // is 1. `as const` keeps 'shouldCode' a literal type, which a conditional spread would otherwise
  // widen to string.
  return [
    businessDate,
    { label: '对方单位', value: 'dmPartnerName', notSure: true },
    { label: `${side.should}科目`, value: 'dmBalanceKmName', notSure: true },
    { label: '摘要', value: 'shouldZy', notSure: true },
    { label: `${side.should}金额`, value: amount(({ shouldJe }) => shouldJe), valueClass: 'amount' },
    dueDate(side),
    { label: `${side.paid}金额`, value: amount(settledOf), valueClass: 'amount color-green' },
    lastPaid(side),
    { label: `${side.should}余额`, value: amount(({ shouldYe }) => shouldYe), valueClass: 'amount color-red' },
    ...(settings.useInvoice ? invoiceLines : []),
    ...(isDept ? [deductions] : []),
    { label: '经办人', value: 'employeeName', notSure: true },
    { label: '归属项目', value: 'dmProjectName', notSure: true },
    { label: '归属部门', value: 'dmDeptName', notSure: true },
    ...(isDept ? [] : userFieldLines(settings, true)),
    ...(isDept || side.side === 1 ? [{ label: `${side.should}编号`, value: 'shouldCode' } as const] : []),
    { label: '附加票据', value: 'shouldPics', type: 'file' },
    ...bookedLines,
  ]
}
