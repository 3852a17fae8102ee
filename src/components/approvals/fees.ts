import { decimalAdd } from '@/utils/commonUtil'

export const feeTotal = (fees: readonly { feeJe: string | number }[]) => decimalAdd(...fees.map(({ feeJe }) => Number(feeJe)))
