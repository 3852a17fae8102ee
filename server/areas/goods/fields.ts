import { goodsCodes } from '@/utils/goodsRights'
import { validateUtil } from '@/utils/validateUtil'
import { text, whole } from '../../http/fields'

export const goodsMenu = whole('物品菜单', { max: 9 })

/** Any right to the menu opens it. */
export const anyOfMenu = ({ goodsMenu }: { goodsMenu: number }) => goodsCodes(goodsMenu)
export const allOfMenu = ({ goodsMenu }: { goodsMenu: number }) => goodsCodes(goodsMenu, 1)

/** Names and models, with the characters that the forms accept. */
export const plainText = (label: string) => text(label).refine((value) => validateUtil.title.test(value), `${label}有不合规的字符`)

export const paging = {
  startLimit: whole('页码', { fallback: 0 }),
  countLimit: whole('每页条数', { min: 1, max: 500, fallback: 15 }),
}
