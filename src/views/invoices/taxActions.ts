import { ref, shallowRef } from 'vue'
import { getInvoiceById, updateInvoice } from '@/api/invoices'
import type { ListedInvoice } from '@/store/invoices'
import { useAction } from '@/store/kit/action'
import { monthStart } from '@/utils/dateUtil'

/** What can be done about the tax of an invoice, and how that stands. */
export function taxStates({ isDeducted, isDutyPaid, isOutput, invoiceType }: ListedInvoice) {
  const states = [isDeducted && (['已抵扣', '撤销抵扣'] as const), isDutyPaid && (['已缴纳', '撤销缴纳'] as const)].filter(
    (state) => !!state,
  )
  if (states.length) return states
  if (isOutput) return [['未缴纳', '一键缴纳'] as const]
  return invoiceType === 1 ? [['未抵扣', '一键抵扣'] as const] : [['进项非专票无法抵扣'] as const]
}

export type TaxAction = '一键抵扣' | '撤销抵扣' | '一键缴纳' | '撤销缴纳'

const changes = {
  撤销抵扣: { isDeducted: false, deductDate: '' },
  一键缴纳: { isDutyPaid: true },
  撤销缴纳: { isDutyPaid: false },
}

export function useTaxActions() {
  const { working, run } = useAction()
  /** The invoice whose month of deduction is being chosen. */
  const deducted = shallowRef<ListedInvoice>()
  const monthsShown = ref(false)

  /** The row shows what the server has accepted, not what was asked for. */
  const change = (row: ListedInvoice, flags: Partial<ListedInvoice>, question?: string) => {
    const { open: _, ...invoice } = row
    return run({
      ask: question ? { title: '提醒', message: question } : undefined,
      work: () => updateInvoice({ ...invoice, ...flags }),
      done: '保存成功',
      failed: '保存失败',
      async then() {
        Object.assign(row, flags)
        // The next change is one of the invoice as it is now.
        const { data } = await getInvoiceById({ companyId: row.companyId, invoiceId: row.invoiceId })
        row.lastupdateTime = data.lastupdateTime
      },
    })
  }

  function act(name: TaxAction, row: ListedInvoice) {
    if (name !== '一键抵扣') return change(row, changes[name], `确定要${name}吗`)
    deducted.value = row
    monthsShown.value = true
  }

  return {
    working,
    deducted,
    monthsShown,
    thisMonth: monthStart,
    act,
    deduct: (deductDate: string) => deducted.value && change(deducted.value, { isDeducted: true, deductDate }),
  }
}
