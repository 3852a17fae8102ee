/*
 * Joins the endpoints of the lists and of the commodities.
 */
import { lists } from './lists'
import { commodities } from './stuff'

export const catalogue = [...lists, ...commodities]
