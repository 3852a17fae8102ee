import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import * as api from '@/api/orders'
import type { Answer } from '@/api/request'
import { useCompanyStore } from '../masterData/company'
import { useUserStore } from '../session/user'
import { inoutTypeLabel, orderInoutStateLabel, toNumberStripComma } from './options'
import { blankLine, newOrder, recomputeLine, totalsOf } from './papers'
import { useStuffOrderStore } from './stuffOrder'

vi.mock('@/api/orders')

const answer = <T>(data: T): Answer<T> => ({ code: 200, msg: '', data })
const configured = (config: object) =>
  vi.mocked(api.getStuffConfig).mockResolvedValue(answer({ companyConfig: { configValue: JSON.stringify(config) } } as never))

beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 7 }
  vi.spyOn(useCompanyStore(), 'need').mockResolvedValue()
})

it('works lines out to the cent, and adds up what they show', () => {
  const lines = [
    { stuffSl: '2', stuffDj: '10', stuffYhrate: '0.1' },
    { stuffSl: '0.5', stuffDj: '0.15' },
    { stuffSl: '3', stuffDj: '1.1' },
    { stuffSl: '-0.5', stuffDj: '0.15' },
    { stuffSl: '', stuffDj: '7' },
  ].map((line) => ({ ...blankLine(), ...line }))
  lines.forEach(recomputeLine)
  expect(lines.map(({ stuffJe }) => stuffJe)).toEqual(['20', '0.08', '3.3', '-0.08', '0'])
  expect(totalsOf({ lines, yhje: '1' })).toEqual({ sl: 5, je: 23.3, yhje: 2, total: 20.3 })
})

const line = {
  stuffId: 3,
  stuffName: '螺丝',
  assistCombineId: 0,
  stuffJldw: 2,
  stuffDj: 2.5,
  stuffSl: 1.2345,
  stuffJe: 3.09,
  stuffYhrate: 0,
  stuffYhje: 0,
  stuffOrderDetailId: 11,
  stuffOrderDetailBzu: '加急',
  stuffOrderCode: 'GH20260131001',
  stuffSlInout: 0,
}
const order = {
  companyId: 7,
  stuffOrderId: 5,
  stuffOrderType: 'GH',
  stuffOrderCode: 'GH20260131001',
  stuffOrderRq: '2026-01-31',
  stuffOrderTotalJe: 3,
  dmPartnerId: 99,
  sendstuffStatus: 0,
  stuffOrderPics: '',
  orderDetailList: [line, { ...line, stuffSlInout: 1.2345 }],
} as unknown as api.StuffOrderView

it('gives a loaded order back as it was, partners that aren’t listed and all decimals included', async () => {
  configured({ slScale: 2 })
  vi.mocked(api.getStuffOrderView).mockResolvedValue(answer(order))
  const store = useStuffOrderStore()
  const paper = await store.fetchDetail(5)
  expect(paper).toMatchObject({
    dmPartnerId: '99',
    dmProjectId: '',
    lines: [{ id: '11', stuffSl: '1.2345', stuffDj: '2.50', assistCombineId: '' }, {}],
  })
  await store.save(paper!, { id: 5, pics: '', requestKey: 'one' })
  const [[sent]] = vi.mocked(api.updateStuffOrder).mock.calls
  expect(sent).toMatchObject({ stuffOrderId: 5, companyId: 7, dmPartnerId: '99', stuffOrderTotalJe: '3.00' })
  expect(sent.orderDetailList[0]).toMatchObject({ stuffOrderDetailId: '11', stuffOrderDetailBzu: '加急', stuffSl: '1.2345' })
  vi.mocked(api.createStuffOrder).mockResolvedValue(answer(6))
  await store.save(newOrder('XH'), { pics: '', requestKey: 'two' })
  expect(vi.mocked(api.createStuffOrder).mock.calls[0][0]).toMatchObject({ stuffOrderType: 'XH', requestKey: 'two' })
})

it('prepares a document that moves what was ordered', async () => {
  vi.mocked(api.listStuffOrdersWithDetail).mockResolvedValue(answer([order]))
  const store = useStuffOrderStore()
  await store.inoutFromOrders([5], 'GH', { storeId: '1', leavesMoved: true })
  const linked = {
    id: '',
    stuffOrderDetailId: '11',
    stuffOrderCode: 'GH20260131001',
    storeId: '1',
    stuffSl: '1.2345',
    stuffSlOrdered: '1.2345',
    stuffYhrate: '0',
  }
  expect(store.inoutData).toMatchObject({ type: 'GH', storeId: '1', je: '3.09', lines: [linked] })
  await store.inoutFromOrders([5], 'GH')
  expect([store.inoutData.lines.length, store.inoutData.je]).toEqual([2, '6.18'])
  store.resetInoutData()
  expect(store.inoutData.lines).toEqual([])
})

it('shows as many decimals as the company wants', async () => {
  const store = useStuffOrderStore()
  expect(store.formatScale('slScale', '2')).toBe('2.00')
  configured({ slScale: 4 })
  await store.confLoad()
  expect([store.formatScale('slScale', '2'), store.formatScale('jeScale', '')]).toEqual(['2.0000', '0.00'])
})

it('names kinds and states', () => {
  const named = [
    ['GH', 1],
    ['XH', -1],
    ['TH', 1],
    ['RK', 1],
    ['CK', -1],
  ] as const
  expect(named.map(([stuffInoutType, stuffInoutSymbol]) => inoutTypeLabel({ stuffInoutType, stuffInoutSymbol }))).toEqual([
    '购货入库单',
    '销货出库单',
    '退货入库单',
    '入库',
    '出库',
  ])
  const state = (stuffOrderSymbol: 1 | -1, inoutDatas: string, inoutTotalSl: number) =>
    orderInoutStateLabel({ stuffOrderSymbol, inoutDatas, inoutTotalSl, inoutNeedSl: 5 })
  expect([state(1, '', 0), state(-1, 'CK1', 5), state(1, 'RK1', 4)]).toEqual(['未入库', '全部出库', '部分入库'])
  const numbers: [value: unknown, fallback: number | undefined, number: number][] = [
    ['1,234.5', undefined, 1234.5],
    ['abc', 7, 7],
    ['abc', undefined, 0],
    [null, 3, 3],
  ]
  for (const [value, fallback, number] of numbers) expect(toNumberStripComma(value, fallback)).toBe(number)
})
