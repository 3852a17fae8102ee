import type { StuffKind, StuffOrderView } from '@/api/orders'
import type { StuffInoutView } from '@/api/stock'
import type { PagedResult } from '@/api/kit'
import { jldw, stuff, warehouse } from '../db/catalogue'
import { stuffStoreYe } from '../db/stock'
import { eq, and } from 'drizzle-orm'
import type { TestServer } from './index'
import { journalCompany } from './journalCompany'

/** A company with screws and boxes in two warehouses, and short ways to its orders and stock. */
export async function orderCompany(server: TestServer) {
  const company = await journalCompany(server)
  const { db } = server
  const { ok, refused, admin } = company
  const { companyId, userId } = admin
  const made = { companyId, createUserId: userId, lastupdateUserId: userId }
  const [unit] = await db
    .insert(jldw)
    .values({ ...made, jldwName: '个' })
    .returning()
  await db
    .insert(warehouse)
    .values([1, 2].map((storeId) => ({ ...made, storeId, storeName: `${storeId}号仓` })))
    .onConflictDoNothing()
  const [screw, box] = await db
    .insert(stuff)
    .values(['螺丝', '纸箱'].map((stuffName, index) => ({ ...made, stuffName, stuffCode: 101 + index, stuffJldw1: unit.dmJldwId })))
    .returning()

  const line = (stuffSl: number | string = 10, others: object = {}) => ({
    stuffId: screw.stuffId,
    stuffName: '螺丝',
    stuffJldw: unit.dmJldwId,
    stuffDj: '2.5',
    stuffSl,
    storeId: 1,
    ...others,
  })
  const order = (lines: object[], fields: object = {}) => ({
    stuffOrderType: 'GH',
    stuffOrderRq: '2026-03-10',
    stuffOrderReceiveRq: '2026-03-12',
    stuffOrderTotalJe: '100',
    orderDetailList: JSON.stringify(lines),
    ...fields,
  })
  const inout = (lines: object[], fields: object = {}) => ({
    stuffInoutType: 'GH' as StuffKind,
    stuffInoutRq: '2026-03-12',
    stuffInoutJe: '100',
    inoutDetailList: JSON.stringify(lines),
    ...fields,
  })
  const audit = (stuffInoutIds: number[], spStatus: 0 | 1 = 1) => ({ stuffInoutIds, spStatus })

  return {
    ...company,
    screw,
    box,
    unit,
    line,
    order,
    inout,
    audit,
    path: (name: string) => `/api/stuff/${name}`,
    orderView: (stuffOrderId: number) => ok<StuffOrderView>('/api/stuff/get-stuff-order-view', { stuffOrderId }),
    inoutView: (stuffInoutId: number) => ok<StuffInoutView>('/api/stuff/get-stuff-inout-view', { stuffInoutId }),
    /** Orders these lines; audited, unless said otherwise. */
    async orderOf(lines: object[], fields: object = {}, spStatus = 1) {
      const stuffOrderId = await ok<number>('/api/stuff/create-stuff-order', order(lines, fields))
      if (spStatus) await ok('/api/stuff/audit-stuff-order', { stuffOrderIds: [stuffOrderId], spStatus })
      return stuffOrderId
    },
    /** Moves these lines, at once. */
    async move(lines: object[], fields: object = {}, spStatus = 1) {
      const stuffInoutId = await ok<number>('/api/stuff/create-stuff-inout', inout(lines, fields))
      if (spStatus) await ok('/api/stuff/audit-stuff-inout', audit([stuffInoutId]))
      return stuffInoutId
    },
    async list<Row>(name: string, filter: object = {}) {
      return (await ok<PagedResult<Row>>(`/api/stuff/${name}`, filter)).data
    },
    refusedTo: (name: string, fields: object) => refused(`/api/stuff/${name}`, fields),
    /** What is in stock of a commodity, by warehouse. */
    async stock(stuffId = screw.stuffId) {
      const rows = await db
        .select()
        .from(stuffStoreYe)
        .where(and(eq(stuffStoreYe.companyId, companyId), eq(stuffStoreYe.stuffId, stuffId)))
      return Object.fromEntries(rows.map((row) => [row.storeId, Number(row.stuffSlye)]))
    },
  }
}

export type OrderCompany = Awaited<ReturnType<typeof orderCompany>>
