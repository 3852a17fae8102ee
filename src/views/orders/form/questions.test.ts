import { showConfirmDialog } from 'vant'
import { beforeEach, expect, it, vi } from 'vitest'
import { listStuffOrdersWithDetail, type StuffKind } from '@/api/orders'
import { getStuffInoutById, listStuffStoreYe } from '@/api/stock'
import { blankLine } from '@/store/orders/papers'
import { agreesToMore, agreesToShortage, auditQuestion, discountQuestion, priceQuestion, sentCounted, type Counted } from './questions'

vi.mock('@/api/orders')
vi.mock('@/api/stock')
const noName = () => ''
vi.mock('@/store/catalogue/stuff', () => ({
  useStuffStore: () => ({ getUnitLabel: noName, getWarehouseLabel: noName, getStuffAssistNames: noName }),
}))
vi.mock('@/store/session/user', () => ({ companyId: () => 7 }))
vi.mock('vant', async (original) => ({ ...(await original<object>()), showConfirmDialog: vi.fn(() => Promise.reject()) }))

beforeEach(() => {
  vi.mocked(showConfirmDialog).mockClear()
})

it.each<[type: StuffKind, price: string, offered: string, usual: string, asks: boolean]>([
  ['XH', '5.00', '5.00', '10', true],
  ['XH', '5', '5.00', '10', false],
  ['XH', '10.00', '10.00', '10', false],
  ['GH', '2.00', '2.00', '1', true],
  ['GH', '1.00', '1.00', '2', false],
  ['GH', '2.00', '2.00', '', false],
  ['XH', '5.00', '', '', false],
])('%s: a price of %s where %s was offered and %s is usual asks: %s', (type, stuffDj, offeredDj, usualDj, asks) => {
  expect(Boolean(priceQuestion([{ ...blankLine(), stuffDj, offeredDj, usualDj }], type))).toBe(asks)
})

it.each([
  ['', false],
  ['0.05', false],
  ['5', true],
])('a discount of %s asks: %s', (stuffYhrate, asks) => {
  expect(Boolean(discountQuestion([{ ...blankLine(), stuffYhrate }]))).toBe(asks)
})

const moving = (stuffOrderDetailId: number, stuffSl: number) => ({ stuffOrderId: 5, stuffOrderDetailId, stuffSl: String(stuffSl) })
const ordered = [
  { stuffOrderDetailId: 1, stuffSl: 20, stuffSlInout: 12 },
  { stuffOrderDetailId: 2, stuffSl: -3, stuffSlInout: -1 },
  { stuffOrderDetailId: 3, stuffSl: 5, stuffSlInout: 9 },
]

it.each([
  ['the rest', [moving(1, 8)], [], false],
  ['more than the rest', [moving(1, 8.0001)], [], true],
  ['more than the rest, in two lines', [moving(1, 4), moving(1, 5)], [], true],
  ['what the document has moved already', [moving(1, 20)], [moving(1, 12)], false],
  ['more than that', [moving(1, 21)], [moving(1, 12)], true],
  ['the rest of what is taken back', [moving(2, -2)], [], false],
  ['more of that', [moving(2, -3)], [], true],
  ['what no order asks for', [{ ...moving(0, 99), stuffOrderId: '' }], [], false],
])('a document that moves %s', async (_, lines, before, asks) => {
  vi.mocked(listStuffOrdersWithDetail).mockResolvedValue({ data: [{ orderDetailList: ordered }] } as never)
  expect(await agreesToMore(lines, before)).toBe(!asks)
  expect(vi.mocked(showConfirmDialog)).toHaveBeenCalledTimes(Number(asks))
})

it.each([
  ['what is there', [20], ['12', '8'], false],
  ['more, in two lines', [20], ['12', '8.5'], true],
  ['what nobody counts', [0], ['1'], false],
  ['what is there but in another unit', [0, 41], ['3'], true],
  ['what is in another one', [0, 0, 100], ['10'], true],
])('a document that takes %s out of a warehouse', async (_, stock, quantities, asks) => {
  const places = [
    { storeId: 1, stuffJldw: 1 },
    { storeId: 1, stuffJldw: 2 },
    { storeId: 2, stuffJldw: 1 },
  ]
  const rows = stock.map((stuffSlye, index) => ({ ...places[index], stuffId: 2, assistCombineId: 0, stuffSlye }))
  vi.mocked(listStuffStoreYe).mockResolvedValue({ data: rows } as never)
  const line = { ...blankLine(), storeId: '1', stuffId: '2', stuffJldw: '1' }
  expect(await agreesToShortage(quantities.map((stuffSl) => ({ ...line, stuffSl })))).toBe(!asks)
})

it('asks about the last pieces once more when somebody else was quicker', async () => {
  const place = { storeId: 1, stuffId: 2, assistCombineId: 0, stuffJldw: 1 }
  const counted: Counted = new Map()
  const line = { ...blankLine(), storeId: '1', stuffId: '2', stuffJldw: '1', stuffSl: '5' }
  const answers = []
  for (const stuffSlye of [5, 0]) {
    vi.mocked(listStuffStoreYe).mockResolvedValue({ data: [{ ...place, stuffSlye }] } as never)
    answers.push(await agreesToShortage([line], counted), JSON.parse(sentCounted(counted)!)[0].sl)
  }
  expect(answers).toEqual([true, 5, false, 0])
})

it.each([
  [1, 41, true],
  [1, 80, false],
  [0, 41, false],
] as const)('two documents that take 40 each are audited (%i) where %i are: asked %s', async (spStatus, stuffSlye, asks) => {
  const place = { storeId: 1, stuffId: 2, assistCombineId: 0, stuffJldw: 1 }
  vi.mocked(listStuffStoreYe).mockResolvedValue({ data: [{ ...place, stuffSlye }] } as never)
  vi.mocked(getStuffInoutById).mockResolvedValue({ data: { inoutDetailList: [{ ...place, stuffSl: 40 }] } } as never)
  const inout = { companyId: 7, stuffInoutSymbol: -1 }
  const question = auditQuestion(
    [
      { ...inout, stuffInoutId: 1 },
      { ...inout, stuffInoutId: 2 },
    ] as never,
    spStatus,
  )
  expect((await question?.()) ?? true).toBe(!asks)
})
