import { documentOf } from '@/api/companies'
import type { CurrentCompany } from '@/api/session'
import type { IconName } from '@/icons/names'
import { right } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'

export interface PowerMenuEntry {
  text: string
  isAvalible: number
  power: boolean
  /** Where the entry leads; the goods-and-stock entry yields "stuff", which the home screen answers with a menu of its own. */
  click: { path: string } | string | (() => 'stuff')
  icon: IconName
}

/** Which modules the company has hidden. */
export const menuSwitches = ({ companyMenuConfig }: Partial<CurrentCompany>) => documentOf(companyMenuConfig)

/** The modules that the user may open, in the order of the menu. */
export function buildPowerMenu(company: Partial<CurrentCompany>, may: (...codes: RightCode[]) => boolean): PowerMenuEntry[] {
  const switches = menuSwitches(company)
  const inUse = (name: string) => Number(switches[name]) !== 1
  const entry = (text: string, power: boolean, click: PowerMenuEntry['click'], icon: IconName) => ({
    text,
    isAvalible: 1,
    power,
    click,
    icon,
  })
  return [
    entry('进销存', true, () => 'stuff', 'jxc-navicon-wgmxtj'),
    entry(
      '日记账',
      may(right.journal, right.queryJournal, right.book, right.changeEntries, right.removeEntries),
      { path: '/accountBalance/index' },
      'jxc-navicon-jbxxsz',
    ),
    entry('费用报销', inUse('baoxiao_invalid'), { path: '/baoxiao/index' }, 'jxc-navicon-bbmbgl'),
    entry('报表', may(right.reports, right.readReports), { path: '/reportBalance/index' }, 'jxc-navicon-bbmbgl'),
    entry('账号角色', may(right.members), { path: '/userManage/index' }, 'jxc-navicon-grkh'),
    entry(
      '设置',
      may(right.settings, right.partners, right.projectRecords, right.depts, right.employees),
      '/setting/systemSetting/index',
      'jxc-navicon-xtpz',
    ),
    entry('我的审批', inUse('mysp_invalid') && may(right.approve), { path: '/shenpi/index' }, 'jxc-navicon-pdsp'),
  ].filter(({ power }) => power)
}
