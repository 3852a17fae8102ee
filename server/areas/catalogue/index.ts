import { lists } from './lists'
import { stock } from './stock'
import { commodities } from './stuff'

export const catalogue = [...lists, ...commodities, ...stock]
