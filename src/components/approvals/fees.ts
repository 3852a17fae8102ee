import type { BaoxiaoFeeLine } from '@/api/claims'
import { decimalAdd } from '@/utils/commonUtil'

export const feeTotal = (fees: readonly Pick<BaoxiaoFeeLine, 'feeJe'>[]) => decimalAdd(...fees.map(({ feeJe }) => feeJe))
