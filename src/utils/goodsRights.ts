const digits = [1, 2, 3, 4, 5, 6, 7, 8] as const
export type GoodsDigit = (typeof digits)[number]

export type GoodsRight = '5011' | '5012' | `50120${Exclude<GoodsDigit, 1 | 2>}` | `5013${1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9}${GoodsDigit}`

/**
 * Every goods menu has rights of its own, told apart by their last digit: 1 everything, 2 looking at the flow,
 * 3 to 5 adding, changing and deleting what comes in, 6 to 8 the same for what goes out.
 */
const goodsCode = (menu: number, digit: GoodsDigit) =>
  (menu > 0 ? `5013${menu}${digit}` : digit > 2 ? `50120${digit}` : `501${digit}`) as GoodsRight

/** `goodsCodes(menu, 1, 3)`; without digits all of the menu's rights. */
export const goodsCodes = (menu: number, ...some: GoodsDigit[]) => (some.length ? some : digits).map((digit) => goodsCode(menu, digit))
