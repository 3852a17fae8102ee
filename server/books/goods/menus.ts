/*
 * Reads a company's settings for its goods menus and adds units to them. They lie in one config
 * document with a section for each menu, under keys such as menu_3. Units are read from the filled
 * section, while the list of menus takes the sections as stored and puts in default titles itself.
 */
import { filledSection, type GoodsMenu, type GoodsSection } from '@/api/goods'
import type { Db } from '../../db/db'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { configDefaults, goodsMenus } from '../config/defaults'
import { isOn, readConfig, saveDocument } from '../config/documents'
import { takeBooksTurn } from '../records/turn'

const configCode = 'ccc_goods_menu_jsons'
const keyOf = (menu: number) => `menu_${menu}` as const

type Sections = Record<string, Partial<Record<keyof GoodsSection, string | number>>>

const readSections = async (tx: Db, companyId: number): Promise<Sections> => readConfig(tx, companyId, configCode)

/** How the company keeps one of its menus. */
export const menuSection = async (tx: Db, companyId: number, menu: number) =>
  filledSection((await readSections(tx, companyId))[keyOf(menu)])

/** The ten menus by their numbers. */
export async function companyMenus({ tx, company }: Member): Promise<Record<string, GoodsMenu>> {
  const sections = await readSections(tx, company.companyId)
  return Object.fromEntries(
    goodsMenus.map((menu) => {
      // The section may be missing and the title empty; either way the menu's default title is
      // used.
      const { title = '', is_avalible } = sections[keyOf(menu)] ?? {}
      return [
        menu,
        { title: String(title) || configDefaults[configCode].document[`menu_${menu}`].title, is_avalible: Number(isOn(is_avalible)) },
      ]
    }),
  )
}

export async function unitsOf({ tx, company }: Member, menu: number) {
  const { jldw } = await menuSection(tx, company.companyId, menu)
  // Splitting an empty list gives one empty piece, which must not become a unit.
  return jldw.split(',').filter(Boolean)
}

/** One that is there already changes nothing. */
export async function addUnit(member: Member, menu: number, unit: string) {
  // The units are stored as one string joined by commas, so "箱,盒" would come back as two.
  if (unit.includes(',')) refuse('计量单位不能有逗号')
  // The turn comes before the list is read. Otherwise two members adding at once could start from
  // the same list, and the later save would lose the other's unit.
  await takeBooksTurn(member)
  const units = await unitsOf(member, menu)
  if (units.includes(unit)) return
  const { tx, company, userId } = member
  await saveDocument(tx, company.companyId, userId, configCode, JSON.stringify({ [keyOf(menu)]: { jldw: [...units, unit].join(',') } }))
}
