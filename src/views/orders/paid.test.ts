import { expect, it } from 'vitest'
import { overpaidOf } from './paid'

it.each([
  [30, 100, 70],
  [30.1, 30.2, 0.1],
  [100, 100, 0],
  [100, 40, 0],
  // What is brought back isn't paid yet, and then it is.
  [-50, 0, 0],
  [-50, -50, 0],
])('an order of %s with %s paid is overpaid by %s', (stuffOrderTotalJe, balanceTotalJe, overpaid) => {
  expect(overpaidOf({ stuffOrderTotalJe, balanceTotalJe })).toBe(overpaid)
})
