const digits = [1, 2, 3, 4, 5, 6, 7, 8]

/**
 * Every goods menu has rights of its own, told apart by their last digit: 1 everything, 2 looking at the flow,
 * 3 to 5 adding, changing and deleting what comes in, 6 to 8 the same for what goes out.
 */
export function goodsCode(menu: number, digit: number) {
  if (menu > 0) return `5013${menu}${digit}` as const
  return digit > 2 ? (`50120${digit}` as const) : (`501${digit}` as const)
}

/** `goodsCodes(menu, 1, 3)`; without digits all of the menu's rights. */
export const goodsCodes = (menu: number, ...some: number[]) => (some.length ? some : digits).map((digit) => goodsCode(menu, digit))
