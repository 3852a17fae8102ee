import { documentOf } from '@/api/companies'
import type { CurrentCompany } from '@/api/session'
import { areas, type Area, type AreaName, type Switch } from '@/app/areas'
import { rightsFor, routeTable } from '@/app/routeTable'
import type { IconName } from '@/icons/names'
import { right } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'

export interface PowerMenuEntry {
  text: string
  isAvalible: number
  power: boolean
  /** Where the entry leads; the goods-and-stock entry yields "stuff", which the home screen answers with a menu of its own. */
  click: { path: string } | (() => 'stuff')
  icon: IconName
}

/** Whether the company uses what it could do without. */
export function usesBy({ companyMenuConfig }: Partial<CurrentCompany>) {
  const switches: Partial<Record<Switch, unknown>> = documentOf(companyMenuConfig)
  return ({ hiddenBy }: Area) => !hiddenBy || Number(switches[hiddenBy]) !== 1
}

/** The modules that the user may open, in the order of the menu. */
export function buildPowerMenu(company: Partial<CurrentCompany>, may: (...codes: RightCode[]) => boolean): PowerMenuEntry[] {
  const uses = usesBy(company)
  const entry = (name: AreaName, ...needs: readonly RightCode[]) => ({
    text: areas[name].text,
    isAvalible: 1,
    power: uses(areas[name]) && may(...rightsFor({ name })) && may(...needs),
    click: { path: routeTable[name].path },
    icon: areas[name].icon,
  })
  return [
    { text: '进销存', isAvalible: 1, power: true, click: () => 'stuff' as const, icon: 'jxc-navicon-wgmxtj' as const },
    ...(['AccountBalanceIndex', 'BaoxiaoMain', 'ReportBalanceMain', 'UserManageMain', 'SystemSetting'] as const).map((name) => entry(name)),
    entry('ShenpiMain', right.approve),
  ].filter(({ power }) => power)
}
