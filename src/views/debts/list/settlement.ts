import { useRouter } from 'vue-router'
import { routeTo } from '@/app/routeTable'
import type { DebtRow } from '@/store/debts/rows'
import { useShouldIncPayStore } from '@/store/debts/shouldIncPay'
import { useAction } from '@/store/kit/action'
import { useUserStore } from '@/store/session/user'
import { sideOf } from '../sides'

/** Leads from a list to the page on which a record is settled, or only looked at, once the record is there. */
export function useSettlement() {
  const router = useRouter()
  const { working: opening, run } = useAction()

  const openSettlement = ({ shouldIncPayId, shouldIncPay }: DebtRow, status: '' | 'view') =>
    run({
      work: () => useShouldIncPayStore().detailDataLoad(shouldIncPayId, shouldIncPay),
      refusalsShown: true,
      failed: '获取失败',
      leave: () =>
        router.push(
          routeTo(`Should${sideOf(shouldIncPay).screen}Cancel`, { companyId: useUserStore().currentCompanyId, shouldIncPayId, status }),
        ),
    })

  return { openSettlement, opening }
}
