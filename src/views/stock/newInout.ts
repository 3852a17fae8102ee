import { useRouter } from 'vue-router'
import type { StuffKind } from '@/api/orders'
import { routeTo } from '@/app/routeTable'
import { useStuffStore } from '@/store/catalogue/stuff'
import { renewalOf } from '@/store/kit/heldList'
import { symbolOf } from '@/store/orders/options'
import { useStuffOrderStore } from '@/store/orders/stuffOrder'

/** Ways to the form of a new stock document: an empty one, or one that moves what was ordered. */
export function useNewInout() {
  const router = useRouter()
  const catalogue = useStuffStore()
  const orders = useStuffOrderStore()

  const toForm = (type: StuffKind) =>
    router.push(routeTo('InoutForm', { stuffInoutType: type, stuffInoutSymbol: symbolOf(type), type: 'create' }))

  return {
    toForm,
    begin(type: StuffKind) {
      orders.resetInoutData({ type })
      return toForm(type)
    },
    /** `toForm` follows. Commodities are kept in the first warehouse that is in use. `leavesMoved`: but for lines that have moved. */
    async prepare(stuffOrderIds: number[], type: StuffKind, leavesMoved = false) {
      // One that a colleague has just closed isn't proposed.
      await renewalOf(catalogue.warehouses)?.catch(() => {})
      const store = catalogue.warehouseList.find(({ isAvailable }) => isAvailable === 1)
      return orders.inoutFromOrders(stuffOrderIds, type, { storeId: String(store?.storeId ?? ''), leavesMoved })
    },
  }
}
