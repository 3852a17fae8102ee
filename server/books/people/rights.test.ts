/*
 * Checks the codes that goodsCodes gives to a goods menu and the list that rightsFor builds from a
 * company's menu settings, down to whether the shared roles fit into it.
 */
import { expect, it } from 'vitest'
import { goodsCodes } from '@/utils/goodsRights'
import { goodsMenus } from '../config/defaults'
import { rightsFor } from './rights'
import { sharedRoles } from '../../db/seed/roles'

it.each([
  [0, ['5011', '5012', '501203', '501204', '501205', '501206', '501207', '501208']],
  [7, ['501371', '501372', '501373', '501374', '501375', '501376', '501377', '501378']],
])('goods menu %i has eight rights', (menu, codes) => {
  expect(goodsCodes(menu)).toEqual(codes)
  // Positions count from one: for menu 0, 1 and 6 pick 5011 and 501206.
  expect(goodsCodes(menu, 1, 6)).toEqual([codes[0], codes[5]])
})

it('gives each further goods menu in use a type of its own, after that of the first', () => {
  // The switch comes as a number or as text; menu_1 is off, so its title must not turn up.
  const { rightTypes, rights } = rightsFor({ menu_1: { is_avalible: 0, title: '耗材' }, menu_2: { is_avalible: '1', title: '工具' } })
  expect(rightTypes).toHaveLength(18)
  expect(rightTypes.slice(8, 11)).toEqual(['物品管理', '工具管理', '固定资产'])
  expect(rights.filter(({ type }) => type === '工具管理').map(({ code }) => code)).toEqual(goodsCodes(2))
  expect(rights.some(({ code }) => code === '501311')).toBe(false)
})

it('names every code once, and the shared roles hold no other', () => {
  // All menus are on, so that a code used by two of them shows.
  const everyMenu = Object.fromEntries(goodsMenus.map((menu) => [`menu_${menu}`, { is_avalible: 1, title: String(menu) }]))
  const codes = rightsFor(everyMenu).rights.map(({ code }) => code)
  expect(new Set(codes).size).toBe(codes.length)
  // No further menu is on here: shared roles may hold only what a company has without them.
  const offered = new Set(rightsFor({}).rights.map(({ code }) => code))
  expect(sharedRoles.flatMap(({ codes }) => codes.filter((code) => !offered.has(code)))).toEqual([])
})
