/*
 * Adds up the `feeJe` of fees, given as texts or numbers.
 */
import { decimalAdd } from '@/utils/decimals'

export const feeTotal = (fees: readonly { feeJe: string | number }[]) => decimalAdd(...fees.map(({ feeJe }) => Number(feeJe)))
