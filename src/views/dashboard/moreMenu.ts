import { cells, type MenuCell } from '@/app/areas'
import { rightsFor, routeTo } from '@/app/routeTable'
import type { IconName } from '@/icons/names'
import type { NumberedGoodsMenu } from '@/store/goods/menus'
import type { RightCode } from '@/utils/rights'

const goodsIcons: IconName[] = ['goods', 'goodsYcl', 'goodsCcp', 'goodsLp', 'goodsA', 'goodsB', 'goodsC', 'goodsD', 'goodsE', 'goodsF']

interface Member {
  companyId: number
  /** Whether the company uses an area. */
  uses: (area: MenuCell) => boolean
  may: (...rights: RightCode[]) => boolean
  /** Missing while they load. */
  goodsMenus?: Record<number, NumberedGoodsMenu>
}

/** The areas that a company may do without, as far as this one uses them and the member may open them. */
export function moreMenu({ companyId, uses, may, goodsMenus }: Member): MenuCell[] {
  const inUse = goodsMenus
    ? Object.values(goodsMenus).filter((menu) => Number(menu.is_avalible) === 1)
    : // Most companies use the first goods menu and no other: while the menus load, it has its place.
      [{ _index: 0, title: '' }]
  const goods = inUse.map(({ _index, title }): MenuCell => {
    const to = routeTo('GoodsItemMain', { companyId, menu: _index, title })
    return { text: title, icon: goodsIcons[_index], to, hiddenBy: 'goods_invalid' }
  })
  return [
    ...cells('PartnerIndex', 'ProjectIndex', 'DeptIndex', 'ShouldIncList', 'ShouldPayList', 'YsyfyjIndex', 'ApplyIndex'),
    ...cells('SalaryMain', 'InvoiceIndex', 'AssetsMain', 'WorkLogMain'),
    ...goods,
    ...cells('DashboardTabs'),
  ].filter((cell) => uses(cell) && may(...rightsFor(cell.to)))
}
