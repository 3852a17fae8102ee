import { stuffOrder } from '../../db/orders'
import { dataScope } from '../records/dataScope'

/** All members see all orders and documents of stock: only the company sets a limit. */
export const everybody = () => Promise.resolve({})

export const orderScope = dataScope(stuffOrder, { id: stuffOrder.stuffOrderId, label: '订单', switches: everybody })
