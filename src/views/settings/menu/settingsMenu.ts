/*
 * Holds the settings menu as a table of groups and derives from it what a user may see.
 * permittedGroups asks the caller's `may` about the rights of each entry's route, then drops
 * groups left empty. Entries for user-defined fields aren't in the table: fieldEntries builds them
 * from the titles it is given, in a fixed order of digit and area.
 */
import type { DmType } from '@/api/masterData'
import { rightsFor, routeTo, type Destination } from '@/app/routeTable'
import type { RightCode } from '@/utils/rights'

/**
 * An entry is plain data. Its rights aren't stored here but derived from `to`, so the menu and the
 * route table can't disagree about them.
 */
export interface SettingsEntry {
  text: string
  /** 'goodsMenus': one of them is chosen first. */
  to: Destination | 'goodsMenus'
  /** The name that visits are reported by, if not the text. */
  reported?: string
}

/**
 * Some groups have no title and serve only to set their entries apart.
 */
interface SettingsGroup {
  title?: string
  entries: readonly SettingsEntry[]
}

/**
 * The order here is the order of the result, as filtering keeps it. Code lists that share a route
 * with others need their type in the address; 货物信息 passes none, because its list in codeLists has
 * BALANCEHW as default.
 */
export const settingsGroups: readonly SettingsGroup[] = [
  { entries: [{ text: '公司信息', to: routeTo('CompanySetting') }] },
  {
    entries: [
      { text: '账户信息', to: routeTo('SettingDmAccountInfoMain') },
      { text: '收支科目', to: routeTo('SettingInOutTreeMain') },
    ],
  },
  {
    title: '常规配置',
    entries: [
      { text: '进销存配置', to: routeTo('StuffSetting') },
      { text: '日记账配置', to: routeTo('AccountBalanceConfig') },
      { text: '应收配置', to: routeTo('ShouldIncPaySetting', { type: 'inc' }) },
      { text: '应付配置', to: routeTo('ShouldIncPaySetting', { type: 'pay' }) },
      { text: '预收预付配置', to: routeTo('YsyfyjConfigPage') },
      { text: '客户管理配置', to: routeTo('PartnerManageConfig') },
      { text: '项目管理配置', to: routeTo('ProjectManageConfig') },
      { text: '部门管理配置', to: routeTo('DeptManageConfig') },
      { text: '固定资产配置', to: routeTo('AssetsConfig') },
      { text: '物品管理配置', to: 'goodsMenus' },
      { text: '系统菜单配置', to: routeTo('SystemMenuSetting') },
    ],
  },
  {
    title: '常规代码',
    entries: [
      { text: '对方单位', to: routeTo('SettingDmpartnerMain') },
      { text: '项目信息', to: routeTo('SettingDmprojectMain') },
      { text: '部门信息', to: routeTo('SettingDmdeptMain') },
      { text: '人员信息', to: routeTo('SettingEmployeeMain') },
      { text: '货物信息', to: routeTo('SettingBalanceHwMain') },
      { text: '货币单位与汇率', to: routeTo('SettingDmMoneyRateMain') },
    ],
  },
  {
    entries: [
      { text: '报销单类型', to: routeTo('SettingBaoxiaodanTypeMain', { type: 'BAOXIAODAN_TYPE' }) },
      { text: '报销费用类型', to: routeTo('SettingBaoxiaodanFeeTypeMain', { type: 'BAOXIAOFEE_TYPE' }), reported: '报销单费用类型' },
      { text: '项目分类', to: routeTo('SettingProjectTypeMain', { type: 'PROJECTTYPE' }) },
      { text: '预收预付类别', to: routeTo('SettingYsyfyjTypeMain', { type: 'YSYFYJTYPE' }) },
    ],
  },
]

/**
 * 'goodsMenus' is no route, so the rights of GoodsMenuConfig stand in for it. Without this case
 * rightsFor would get a string instead of a destination.
 */
const rightsTo = ({ to }: SettingsEntry) => rightsFor(to === 'goodsMenus' ? { name: 'GoodsMenuConfig' } : to)

/** The groups without what the user may not open. */
export const permittedGroups = (may: (...codes: RightCode[]) => boolean) =>
  settingsGroups
    .map(({ title, entries }) => ({ title, entries: entries.filter((entry) => may(...rightsTo(entry))) }))
    .filter(({ entries }) => entries.length)

/**
 * Partial, because a company needn't have a title for each type; a missing title and an empty one
 * are treated alike.
 */
type FieldTitles = Partial<Record<DmType, string>>

const digits = [1, 2, 3, 4, 5] as const
/**
 * Fifteen types, by digit first and by area within it: the three with 1, then the three with 2, up
 * to 5. fieldEntries keeps this order, whatever the order of the titles' keys.
 */
const fieldTypes = digits.flatMap((digit): DmType[] => [
  `BALANCEUSERFIELD${digit}`,
  `SHOULDINCUSERFIELD${digit}`,
  `SHOULDPAYUSERFIELD${digit}`,
])

/**
 * `word` is what a title is searched for, `route` the list screen that opens, and `path` is passed
 * on in the address.
 */
const areas = [
  { word: '日记账', route: 'SettingCustomBalanceTypeMain', path: '/accountBalance' },
  { word: '应收账', route: 'SettingCustomShouldIncTypeMain', path: '/shouldIncPay/inc' },
  { word: '应付账', route: 'SettingCustomShouldPayTypeMain', path: '/shouldIncPay/pay' },
] as const

/** The user-defined fields that are chosen from a list. What a title names says where its items are kept. */
export const fieldEntries = (titles: FieldTitles = {}) =>
  fieldTypes.flatMap((type) => {
    const title = titles[type]
    // An empty array makes flatMap skip the type, so a field without a title leaves no gap.
    if (!title) return []
    // The first area whose word occurs in the title wins: 日记账-车牌 contains 日记账 and leads to
    // /accountBalance. The type isn't consulted.
    const area = areas.find(({ word }) => title.includes(word))
    // If the title contains none of the words, `area` is undefined, and so are `action` and `to`;
    // the entry then has its text alone.
    return {
      text: title,
      action: area && `进入${area.word}自定义项目页面`,
      to: area && routeTo(area.route, { title, type, path: area.path }),
    }
  })
