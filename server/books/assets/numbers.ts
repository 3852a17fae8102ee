import { desc, eq, sql } from 'drizzle-orm'
import { assets } from '../../db/assets'
import type { Member } from '../../http/access'

/** The code after this one: "ZC-009" is followed by "ZC-010", "货架" by "货架1". */
export function codeAfter(code: string, step = 1) {
  const digits = /\d*$/.exec(code)![0]
  const next = String(BigInt(digits || 0) + BigInt(step)).padStart(digits.length, '0')
  return code.slice(0, code.length - digits.length) + next
}

const order = {
  /** By the number at its end. */
  highest: sql`substring(${assets.assetsCode} from '[0-9]+$')::numeric desc nulls last`,
  newest: desc(assets.assetsId),
}

export async function nextAssetCode({ tx, company }: Member, after: keyof typeof order, step: number) {
  const [last] = await tx
    .select({ code: assets.assetsCode })
    .from(assets)
    .where(eq(assets.companyId, company.companyId))
    .orderBy(order[after], order.newest)
    .limit(1)
  return last ? codeAfter(last.code, step) : '1'
}
