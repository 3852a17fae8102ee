import type { GoodsInoutLine, GoodsInoutMain, GoodsItem } from '@/api/goods'
import type { PagedResult } from '@/api/kit'
import type { TestServer } from './index'
import { journalCompany } from './journalCompany'

/** A company with pens and paper in menu 0, and short ways to its documents. */
export async function goodsCompany(server: TestServer) {
  const company = await journalCompany(server)
  const { admin, ok } = company
  const goodsMenu = 0

  const items = async (filter: object = {}) => (await ok<PagedResult<GoodsItem>>('/api/goods/query', { goodsMenu, ...filter })).data
  const item = (goodsId: number) => ok<GoodsItem>('/api/goods/get-by-id', { goodsMenu, goodsId })
  /** Of the newest item, once it is made. */
  async function itemOf(goodsName: string, fields: object = {}) {
    await ok('/api/goods/create', { goodsMenu, goodsName, goodsJldw: '个', goodsXsdj: 2, ...fields })
    return (await items(fields))[0].goodsId
  }
  const [pen, paper] = [await itemOf('笔'), await itemOf('纸', { goodsSpec: 'A4' })]

  const line = (inoutSl: number | string, others: object = {}) => ({ goodsId: pen, goodsXsdj: 2, inoutSl, ...others })
  /** What a form sends. */
  const inout = (lines: object[], fields: object = {}) => ({ goodsMenu, inOrOut: 1, inoutRq: '2026-03-10', detailList: lines, ...fields })
  /** JSON, as the forms send it. */
  const send = async (path: string, fields: object, { headers } = admin) => {
    const payload = { companyId: admin.companyId, ...fields }
    const response = await server.app.inject({ method: 'POST', url: `/api/goods-inout/${path}`, headers, payload })
    return { status: response.statusCode, ...response.json<{ msg: string; data: { inoutMain: GoodsInoutMain } }>() }
  }
  async function inoutOf(lines: object[], fields: object = {}) {
    const { status, msg, data } = await send('create', inout(lines, fields))
    if (status !== 200) throw new Error(msg)
    return data.inoutMain.mainId
  }
  const change = async (mainId: number, lines: object[], fields: object = {}) => {
    const { status, msg } = await send('update', { ...inout(lines, fields), mainId })
    return `${status} ${msg}`
  }
  const view = (mainId: number) =>
    ok<{ inoutMain: GoodsInoutMain; inoutList: GoodsInoutLine[] }>('/api/goods-inout/get-all-by-id', { goodsMenu, mainId })
  const remove = (mainId: number) => ok('/api/goods-inout/remove', { goodsMenu, mainId })

  return { ...company, items, item, itemOf, pen, paper, line, inout, send, inoutOf, change, view, remove }
}
