import { lists } from './lists'
import { stock } from '../stock/quantities'
import { commodities } from './stuff'

export const catalogue = [...lists, ...commodities, ...stock]
