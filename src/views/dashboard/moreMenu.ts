import type { MenuCell } from '@/app/menus'
import { rightsFor, routeTo, type Destination } from '@/app/routeTable'
import type { IconName } from '@/icons/names'
import type { NumberedGoodsMenu } from '@/store/goods/menus'
import type { RightCode } from '@/utils/rights'

interface Area extends MenuCell {
  to: Destination
  /** The switch of the company's menu configuration that takes the area out of use. */
  hiddenBy?: string
}

const areas: Area[] = [
  { text: '客户管理', icon: 'partner', to: routeTo('PartnerIndex'), hiddenBy: 'partner_invalid' },
  { text: '项目管理', icon: 'project', to: routeTo('ProjectIndex'), hiddenBy: 'project_invalid' },
  { text: '部门管理', icon: 'bmgl', to: routeTo('DeptIndex'), hiddenBy: 'dept_invalid' },
  { text: '应收账', icon: 'yingshou', to: routeTo('ShouldIncList'), hiddenBy: 'should_invalid' },
  { text: '应付账', icon: 'yingfu', to: routeTo('ShouldPayList'), hiddenBy: 'should_invalid' },
  { text: '预收预付', icon: 'yushouyufu', to: routeTo('YsyfyjIndex'), hiddenBy: 'ysyfyj_invalid' },
  { text: '用款申请', icon: 'yksq', to: routeTo('ApplyIndex'), hiddenBy: 'apply_invalid' },
  { text: '工资管理', icon: 'gzgl', to: routeTo('SalaryMain'), hiddenBy: 'salary_invalid' },
  { text: '发票管理', icon: 'invoice', to: routeTo('InvoiceIndex'), hiddenBy: 'invoice_invalid' },
  { text: '固定资产', icon: 'assets', to: routeTo('AssetsMain'), hiddenBy: 'assets_invalid' },
  { text: '工作周记', icon: 'workLog', to: routeTo('WorkLogMain'), hiddenBy: 'worklog_invalid' },
]

const records: Area = { text: '收支', icon: 'shouzhi', to: routeTo('DashboardTabs') }

const goodsIcons: IconName[] = ['goods', 'goodsYcl', 'goodsCcp', 'goodsLp', 'goodsA', 'goodsB', 'goodsC', 'goodsD', 'goodsE', 'goodsF']

const goodsArea = (companyId: number, { _index, title }: Pick<NumberedGoodsMenu, '_index' | 'title'>): Area => ({
  text: title,
  icon: goodsIcons[_index],
  to: routeTo('GoodsItemMain', { companyId, menu: _index, title }),
  hiddenBy: 'goods_invalid',
})

/** Most companies use the first goods menu and no other: while the menus load, it has its place. */
const goodsPlace = (companyId: number) => goodsArea(companyId, { _index: 0, title: '' })

interface Member {
  companyId: number
  /** The company's menu configuration: 1 takes an area out of use. */
  switches: Record<string, unknown>
  may: (...rights: RightCode[]) => boolean
  /** Missing while they load. */
  goodsMenus?: Record<number, NumberedGoodsMenu>
}

/** The areas that a company may do without, as far as this one uses them and the member may open them. */
export function moreMenu({ companyId, switches, may, goodsMenus }: Member): MenuCell[] {
  const inUse = Object.values(goodsMenus ?? {}).filter((menu) => Number(menu.is_avalible) === 1)
  const goods = goodsMenus ? inUse.map((menu) => goodsArea(companyId, menu)) : [goodsPlace(companyId)]
  return [...areas, ...goods, records]
    .filter(({ hiddenBy = '', to }) => Number(switches[hiddenBy]) !== 1 && may(...rightsFor(to)))
    .map(({ text, icon, to }) => ({ text, icon, to }))
}
