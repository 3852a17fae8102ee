import { stuffInout, stuffOrder } from '../../db/orders'
import { dataScope } from '../records/dataScope'

/** All members see all orders and documents: only the company sets a limit. */
const everybody = () => Promise.resolve({})

export const orderScope = dataScope(stuffOrder, { id: stuffOrder.stuffOrderId, label: '订单', switches: everybody })
export const inoutScope = dataScope(stuffInout, { id: stuffInout.stuffInoutId, label: '出入库单', switches: everybody })
