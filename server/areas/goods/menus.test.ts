/*
 * Checks against a running test server that a new company gets ten goods menus with just the first
 * in use, and that configured titles and switches then show in the reply.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { GoodsMenu } from '@/api/goods'
import { startTestServer, type TestServer } from '../../testing'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

it('tells the ten goods menus in their order, as the company has named them and uses them', async () => {
  const admin = await server.newCompany()
  const menus = async () => Object.values(await admin.ok<Record<string, GoodsMenu>>('/api/goods/get-goods-menu'))
  // The position in the reply serves as the menu number, so a menu left out here does not shift
  // the later ones.
  const inUse = async () => (await menus()).flatMap(({ title, is_avalible }, menu) => (is_avalible ? [`${menu} ${title}`] : []))
  expect(await menus()).toHaveLength(10)
  expect(await inUse()).toEqual(['0 物品'])
  await admin.configure('ccc_goods_menu_jsons', {
    menu_3: { title: '工具', is_avalible: '1' },
    menu_0: { title: '物品', is_avalible: 0 },
    menu_2: { title: '礼品', is_avalible: 1 },
  })
  expect(await inUse()).toEqual(['2 礼品', '3 工具'])
})
