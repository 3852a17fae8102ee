/*
 * Defines the data scope through which stock documents are found and read.
 */
import { stuffInout } from '../../db/stock'
import { everybody } from '../orders/held'
import { dataScope } from '../records/dataScope'

export const inoutScope = dataScope(stuffInout, { id: stuffInout.stuffInoutId, label: '出入库单', switches: everybody })
