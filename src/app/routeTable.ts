/*
 * Holds the one table from which routes, titles, rights and the types of links are taken. The
 * helpers at the top build its entries, and the string of keys given to them in angle brackets
 * exists only for the compiler. `routeTo` turns those keys into the argument a link must pass,
 * while `rightsFor` reads `needs` at run time, with the query where the rights depend on it. Links
 * and the screen itself ask through the same function, so both must give it the same query to get
 * the same answer.
 */
import type { LocationQueryRaw } from 'vue-router'
import { goodsCodes, type GoodsDigit } from '@/utils/goodsRights'
import {
  ofDepts,
  right,
  toBook,
  toChangeAdvances,
  toChangeEntries,
  toOpenEntries,
  toPickEntries,
  toReadJournal,
  toReadPay,
  toReadReports,
  toSeeDepts,
  toSeeProjects,
  toSettle,
} from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'

/** Where every screen is found, what its title is, who may use it and what it is told in the address. */

export interface Place {
  /**
   * Written as the router's pattern, but also compared as plain text: `firstScreen` looks for the
   * address without its query, and `useWayTo` does the same with the entry the user came from. A
   * path with a variable part, such as `/account/list/:type`, therefore never matches an actual
   * address there, and such a screen is neither fetched early nor recognised as an origin.
   */
  path: string
  /** The document's title while the screen is shown. */
  title: string
  /** The basic layout has the tab bar below the screen; the blank one, which most use, has nothing. */
  layout?: 'basic'
  /** Shown to people who aren't signed in, too. */
  open?: true
  /** The path of the screen that is shown instead. */
  leadsTo?: string
  /** The name of the screen that shows this one as its tab. */
  within?: string
  /**
   * The rights of which any one is enough for what it reads and saves; left out: every member. They can depend on the address.
   * Whatever leads to the screen asks `mayOpen` or `mayGo`.
   */
  needs?: readonly RightCode[] | ((query: Record<string, unknown>) => readonly RightCode[])
  /** The colour of the phone's status bar while the screen is shown; left out: that of light title bars. */
  statusBar?: string
  /** What it is called where somebody is told that he may not use it; left out: its title. */
  called?: string
}

/**
 * `pages` never sets `query`, so reading it at run time gives undefined. It has to be optional, or
 * the plain objects made there would not fit the type. Its only use is to carry the keys from the
 * entry to `Query`, which takes them out again for `routeTo`. A cast to `Place` drops them, which
 * does no harm where only paths, titles or rights are read.
 */
interface Page<Query> extends Place {
  /** Only a type: the keys of the address's query. */
  query?: Query
}

/**
 * Splits at the first space and goes on with the rest, so 'companyId dmId type?' becomes the union
 * 'companyId' | 'dmId' | 'type?'. The question mark stays on the word, since `QueryOf` needs it to
 * tell the two kinds apart. A text without a space is its own only word, and so is the empty one
 * that stands for a screen without a query.
 */
type Words<Text extends string> = Text extends `${infer Word} ${infer Rest}` ? Word | Words<Rest> : Text

/** 'companyId type?' is a query that must have `companyId` and may have `type`. */
type QueryOf<Keys extends string> = {
  /**
   * The keys that must be there. Mapping a key to `never` leaves it out, which happens here to
   * words that end in a question mark and to the empty word. So '' gives an object type without
   * keys, and `routeTo` then takes no query. Numbers are accepted beside strings because ids are
   * usually at hand as numbers; in the address they become text, so whoever reads them has to
   * convert them back.
   */
  [Key in Words<Keys> as Key extends '' | `${string}?` ? never : Key]: string | number
} & {
  /**
   * The keys that may be left out, with the question mark cut off: 'type?' becomes `type`. Words
   * without the mark are dropped here, so each word lands in exactly one of the two halves. For
   * 'companyId type?' the whole is `{ companyId: string | number } & { type?: string | number }`.
   */
  [Key in Words<Keys> as Key extends `${infer Name}?` ? Name : never]?: string | number
}

/**
 * Shared by `bluePage` and by the few entries made with `addressOnly` that have a blue title bar.
 * The latter have to name it themselves, because `addressOnly` builds on `page`, which sets no
 * colour.
 */
const blue = '#0787f5'

/** `Choices` are the keys that take certain values only. */
const pages =
  (usual: Partial<Place>) =>
  <Keys extends string = '', Choices = unknown>(
    path: string,
    title: string,
    more?: Omit<Place, 'path' | 'title'>,
  ): Page<QueryOf<Keys> & Choices> => ({ path, title, ...usual, ...more })

/**
 * No usual values, so the status bar keeps the colour for light title bars unless the entry names
 * one. What an entry passes as `more` is spread last and wins over the usual values: `GoodsManage`
 * brings a colour of its own this way. `Keys` can't be inferred from the arguments. An entry that
 * leaves it out counts as a screen without a query, and the compiler then refuses a query in
 * `routeTo`, even if the screen reads one.
 */
const page = pages({})
/** Under a coloured title bar, as lists have it. */
const bluePage = pages({ statusBar: blue })
/** Nothing in the app leads there, since other screens do the same: it opens for whoever has its address. */
const addressOnly = <Keys extends string = '', Choices = unknown>(...place: Parameters<typeof page>) => ({
  ...page<Keys, Choices>(...place),
  addressOnly: true as const,
})

/**
 * An object with this one field rather than the bare list, so that it can be passed as an entry's
 * `more` as it is, or be spread among other fields, as `SalaryReport` does beside its `leadsTo`.
 */
type Needs = Pick<Place, 'needs'>
/**
 * The rights are alternatives, not conditions that add up: `needs(right.settings, right.partners)`
 * lets in whoever holds either one. Adding a right to a call therefore opens the screen to more
 * people and never to fewer. Lists from `rightNames` have to be spread into it, as in
 * `needs(...toBook)`; an entry that writes the field itself, such as `AccountBalanceIndex`, takes
 * the list as it is.
 */
const needs = (...rights: RightCode[]): Needs => ({ needs: rights })

/** The forms make new entries and change old ones. */
const ofEntry: Pick<Place, 'needs' | 'called'> = {
  // Only the exact word 'editor' asks for the rights to change entries. Any other value, and an
  // address without `type`, counts as making a new entry. So a link to an existing entry has to
  // ask `mayOpen` with its query; asked by name alone, the answer would be the one for booking.
  needs: ({ type }) => (type === 'editor' ? toChangeEntries : toBook),
  called: '日记账',
}

/** Receivables and payables share the screens. */
const ofSide = (rights: Record<1 | -1, readonly RightCode[]>): Needs => ({
  // The address gives text while links may give numbers, and `Number` makes '-1' and -1 the same.
  // Only -1 picks the second list, that of payables. Everything else ends at 1: a missing key
  // becomes NaN, which is not -1. The lists come from the caller, since looking for something to
  // settle with and changing a settlement ask for different rights. For `ShouldIncPayCancelEdit`
  // with '-1' the result is `[right.settlePayables]`.
  needs: ({ shouldIncPay }) => rights[Number(shouldIncPay) === -1 ? -1 : 1],
})

/**
 * The menu's number from the address: '3' becomes 3. A missing value and one that is no number
 * become NaN and then 0, so `goodsCodes` is always given a number. Both `ofMenu` and `ofMove` go
 * through here, and thus agree on which menu an address means.
 */
const menuOf = ({ menu }: Record<string, unknown>) => Number(menu) || 0
/**
 * All goods menus share the same screens and differ only in the `menu` of the address, so the
 * rights can't be listed in the table and are worked out when somebody asks. The digits are fixed
 * for each entry and passed on as they are: `GoodsItemAdd` asks with 1, while `GoodsItemMain`
 * gives none and leaves the choice to `goodsCodes`.
 */
const ofMenu = (...digits: GoodsDigit[]): Needs => ({ needs: (query) => goodsCodes(menuOf(query), ...digits) })
/** What comes in and what goes out have rights of their own, beside the one to the whole menu. */
const ofMove = (goesIn: GoodsDigit, goesOut: GoodsDigit): Needs => ({
  // The 1 goes along in both directions, so the right to the whole menu is enough for either. For
  // `GoodsInOutAdd`, which is `ofMove(3, 6)`, an address with menu=2 and type=in asks
  // `goodsCodes(2, 1, 3)`, and with type=out `goodsCodes(2, 1, 6)`. Anything but 'in' counts as
  // going out, a missing `type` included. The order of the two arguments matters: exchanged, they
  // would ask each direction for the other's right.
  needs: (query) => goodsCodes(menuOf(query), 1, query.type === 'in' ? goesIn : goesOut),
})

/** Whoever checks a pay list is shown it, whatever else he may do. */
const ofSheet: Needs = {
  // The empty list means that no right is asked for, not that nobody may enter. 'look' takes the
  // wider choice of `toReadPay`. The remaining modes, 'edit', 'revise', 'check' and 'balance', ask
  // for `right.salary` alone, as does an address without `type`. A mode that is added to
  // `SalaryDetail` falls under that strictest case until it is named here.
  needs: ({ type }) => (type === 'shenpi' ? [] : type === 'look' ? toReadPay : [right.salary]),
}

/**
 * What the screens that write off a receivable or payable have in common. It is put into longer
 * strings, as in `${Debt} canelId`, and the space between is needed: without it the last key here
 * and the first one there would become a single word. None has a question mark, so a link must
 * pass all five. `shouldIncPay` is also what `ofSide` reads to choose the rights.
 */
type Debt = 'companyId shouldIncPayId shouldIncPay shouldIncPayIdCheckCode ywType'
/**
 * The keys shared by the screens that write off an advance against something else.
 * `YsyfyjAddCancelByAssets` takes just these, and the others append their own. `YsyfyjEditCancel`
 * spells its keys out, because it names the write-off by `cancelId` and takes no
 * `ysyfyjCheckCode`. A key added here becomes compulsory for every link to the screens that use
 * it.
 */
type Advance = 'companyId ysyfyjId ysyfyjCheckCode ywType'
/**
 * The department's screen and its tabs take the same keys, so that one query can be handed from
 * tab to tab and the same department stays shown. The monthly report alone needs one more and
 * appends `ywRq`. A change here has to suit all of them at once.
 */
type Dept = 'companyId dmDeptId checkCode deptName'
/**
 * `menu` is compulsory because the rights hang on it: without it `menuOf` would give 0, and the
 * rights of another menu than the intended one would be asked for. `GoodsItemMain` and
 * `GoodsItemEdit` write their keys out, the first because its `companyId` may be missing, the
 * second because it needs `goodsId` too.
 */
type GoodsMenu = 'companyId menu title'
/**
 * The modes of `OrderForm` and `InoutForm`. Other forms have words of their own, such as 'add' and
 * 'edit', or 'create' and 'editor', and they can't be exchanged: `ofEntry` compares with 'editor',
 * so 'edit' would be taken there for a new entry. The `Choices` of each entry make the compiler
 * refuse a word that belongs to another form.
 */
export type FormMode = 'create' | 'edit' | 'readonly'
/** The record's id stands under the key that `ywIdType` names. */
type NamedId = Record<string, string | number | undefined>

/** Grouped by the areas of `src/views`. */
export const routeTable = {
  // session
  index: page('/', '', { open: true, leadsTo: '/dashboard' }),
  My: addressOnly('/my', '', { leadsTo: '/my/account' }),
  LoginLanding: page<'redirect? acceptLicense?'>('/user/login', '进销存流水记账平台', { open: true, statusBar: '#020c99' }),
  LoginMobile: page('/user/loginMobile', '簿朗通 - 进销存记账流水平台', { open: true, statusBar: '#020c99' }),
  LoginByWeChatBindMobile: bluePage<'type? unionId? unionName? mobile?'>('/user/login-by-wechat-bind-mobile', '微信注册', { open: true }),
  AgreementView: page<'from?'>('/user/license', '协议查看', { open: true }),
  UserLicense: page<'from?'>('/user/privacyPolicy', '协议查看', { open: true }),
  RegisterByMobile: addressOnly('/user/register', '注册簿朗通', { open: true }),
  ForgetPassword: page<'mobile?'>('/user/forget-password', '忘记密码', { open: true }),
  ForgetPasswordNext: page<'mobile mobileCode userId'>('/user/forget-password-next', '忘记密码', { open: true }),
  ChangePassword: page('/userself/changePassword', '修改密码'),
  ChangeMobile: page('/userself/changeMobile', '修改手机'),
  MyAccount: bluePage('/my/account', '我的', { layout: 'basic' }),
  PersonalInfo: addressOnly('/my/personalInfo', '个人信息'),
  PrivacySetting: page('/setting/privacySetting', '隐私'),
  ContactUs: bluePage('/guide/contactUs', '联系我们'),
  ModuleNotInApp: addressOnly<'from?'>('/guide/moduleNotInApp', '其他'),
  ServerErrorPage: page('/500', '500', { open: true }),
  NotFoundPage: page('/:pathMatch(.*)*', '404'),

  // components: demonstrations, and pickers that fill a page
  DemoIndex: page('/demo/index', '演示页面'),
  DemoMyIcon: page('/demo/myIcon', 'MyIcon'),
  DemoMyDatePicker: page('/demo/myDatePicker', 'MyDatePicker'),
  DemoMyPicker: page('/demo/myPicker', 'MyPicker'),
  DemoMyListPicker: addressOnly('/demo/myListPicker', 'MyListPicker'),
  DemoMyFields: addressOnly('/demo/myFields', 'MyFields'),
  DemoMyTrees: addressOnly('/demo/myTrees', 'MyTrees'),
  DemoMyGroupTree: page('/demo/myGroupTree', 'MyGroupTree'),
  DemoMyGroupTreeTab: page('/demo/myGroupTreeTab', 'MyGroupTreeTab'),
  DemoMyImgUploader: page('/demo/myImgUploader', 'MyImgUploader'),
  DemoMyDataList: page('/demo/myDataList', 'MyDataList'),
  DemoMyCards: addressOnly('/demo/myCards', 'MyCards'),
  DemoMyListView: addressOnly('/demo/myListView', 'MyListView'),
  DemoMyForm1: page('/demo/myForm1', 'Form1Demo'),
  DemoMyPdf: page('/demo/myPdf', 'MyPdf'),
  DemoLongPress: addressOnly('/demo/longPress', 'LongPress'),
  CommonIndex: addressOnly('/demo/common', '通用组件'),
  CustomFormDemo: addressOnly('/demo/customForm', 'CustomForm'),
  DebugIndex: page('/debug/index', '调试页面', { open: true }),
  SelectJeRange: addressOnly('/accountBalance/selectJeRange', '选择金额区间'),
  SelectDept: addressOnly('/accountBalance/selectDept', '选择归属部门'),
  SelectRecentImage: addressOnly('/accountBalance/selectRecentImage', '选择最近上传图片'),

  // masterData
  SystemSetting: page(
    '/setting/systemSetting/index',
    '设置',
    needs(right.settings, right.partners, right.projectRecords, right.depts, right.employees),
  ),
  SystemMenuSetting: bluePage('/setting/systemSetting/menu', '系统菜单配置', needs(right.settings)),
  SettingInOutTreeMain: page('/setting/systemSetting/inOutTree', '收支科目', needs(right.settings)),
  SettingDmAccountInfoMain: page('/setting/systemSetting/accountInfo', '账户信息', needs(right.settings)),
  SettingDmAccountInfoAdd: page('/setting/systemSetting/accountInfo/add', '新增账户', needs(right.settings)),
  SettingDmAccountInfoEdit: page<'companyId accountId'>('/setting/systemSetting/accountInfo/edit', '修改', needs(right.settings)),
  SettingDmAccountInfoDetail: addressOnly<'companyId accountId'>(
    '/setting/systemSetting/accountInfo/detail',
    '账户信息详情',
    needs(right.settings),
  ),
  SettingAccountManage: addressOnly('/setting/systemSetting/accountManage', '账户管理', needs(right.settings)),
  SettingDmpartnerDetail: addressOnly<'companyId dmPartnerId'>(
    '/setting/systemSetting/dmpartner/detail',
    '对方单位详情',
    needs(right.settings, right.partners),
  ),
  SettingDmprojectDetail: addressOnly<'companyId dmProjectId'>(
    '/setting/systemSetting/dmproject/detail',
    '项目信息详情',
    needs(right.settings, right.projectRecords),
  ),
  SettingDmMoneyRateMain: page('/setting/systemSetting/dmMoneyRate', '货币单位与汇率', needs(right.settings)),
  SettingDmMoneyRateAdd: page('/setting/systemSetting/dmMoneyRate/add', '新增', needs(right.settings)),
  SettingDmMoneyRateEdit: page<'companyId dmMoneyRateId'>('/setting/systemSetting/dmMoneyRate/edit', '修改', needs(right.settings)),
  SettingDmMoneyRateDetail: addressOnly<'companyId dmMoneyRateId'>(
    '/setting/systemSetting/dmMoneyRate/detail',
    '货币单位与汇率',
    needs(right.settings),
  ),
  SettingBaoxiaodanFeeTypeMain: page<'type'>('/setting/systemSetting/baoxiaodanFeeType', '报销单费用类别', needs(right.settings)),
  SettingBaoxiaodanFeeTypeEdit: page<'companyId dmId type'>('/setting/systemSetting/baoxiaodanFeeType/edit', '修改', needs(right.settings)),
  SettingBaoxiaodanTypeMain: page<'type'>('/setting/systemSetting/baoxiaodanType', '报销单类型', needs(right.settings)),
  SettingBaoxiaodanTypeEdit: page<'companyId dmId type'>('/setting/systemSetting/baoxiaodanType/edit', '修改', needs(right.settings)),
  SettingProjectTypeMain: page<'type'>('/setting/systemSetting/projectType', '项目分类', needs(right.settings)),
  SettingProjectTypeEdit: page<'companyId dmId type'>('/setting/systemSetting/projectType/edit', '修改', needs(right.settings)),
  SettingYsyfyjTypeMain: page<'type'>('/setting/systemSetting/ysyfyjType', '预收预付类别', needs(right.settings)),
  SettingYsyfyjTypeEdit: page<'companyId dmId type?'>('/setting/systemSetting/ysyfyjType/edit', '修改', needs(right.settings)),
  SettingYsyfyjTypeDetail: addressOnly<'companyId dmId'>(
    '/setting/systemSetting/ysyfyjType/detail',
    '预收预付类别详情',
    needs(right.settings),
  ),
  SettingBalanceHwMain: page<'type? title?'>('/setting/systemSetting/balanceHw', '货物名称', needs(right.settings)),
  SettingCustomBalanceTypeMain: page<'title type path'>('/setting/systemSetting/accountBalance', '自定义日记账类别', needs(right.settings)),
  SettingCustomBalanceTypeEdit: page<'companyId dmId type'>('/setting/systemSetting/accountBalance/edit', '修改', needs(right.settings)),
  SettingCustomShouldIncTypeMain: page<'title type path'>(
    '/setting/systemSetting/shouldIncPay/inc',
    '自定义应收类别',
    needs(right.settings),
  ),
  SettingCustomShouldIncTypeEdit: page<'companyId dmId type'>(
    '/setting/systemSetting/shouldIncPay/inc/edit',
    '修改',
    needs(right.settings),
  ),
  SettingCustomShouldPayTypeMain: page<'title type path'>(
    '/setting/systemSetting/shouldIncPay/pay',
    '自定义应付类别',
    needs(right.settings),
  ),
  SettingCustomShouldPayTypeEdit: page<'companyId dmId type'>(
    '/setting/systemSetting/shouldIncPay/pay/edit',
    '修改',
    needs(right.settings),
  ),

  // journal
  AccountBalanceIndex: bluePage<'type?'>('/accountBalance/index', '收支明细', { needs: toReadJournal, called: '日记账' }),
  AccountBalanceRjzEdit: page<'accountId? balanceId?', { type: 'create' | 'editor' }>('/accountBalance/rjzEdit', '记一笔', ofEntry),
  AccountBalanceRjzDetailEdit: page<'accountId? balanceId?', { type: 'create' | 'editor' }>(
    '/accountBalance/rjzDetailEdit',
    '记一笔(含明细)',
    ofEntry,
  ),
  AccountBalanceAddAccountToAccount: page('/accountBalance/addAccountToAccount', '账户间转账', needs(...toBook)),
  AccountBalanceRjzAdd: page('/accountBalance/rjzAdd', '新增', needs(...toBook)),
  AccountBalanceRjzModify: addressOnly('/accountBalance/rjzModify', '修改', needs(...toChangeEntries)),
  AccountBalanceDetail: page<'companyId balanceId accountId?'>('/accountBalance/detail', '日记账信息', needs(...toOpenEntries)),
  AccountBalanceConfig: page('/accountBalance/setting', '日记账配置', needs(right.settings)),
  AccountBalanceQueryForm: addressOnly('/accountBalance/queryForm', '日记账查询', needs(...toReadJournal)),
  AccountBalanceSelectProject: addressOnly('/accountBalance/selectProject', '选择归属项目'),
  AccountBalanceSelectPartner: addressOnly('/accountBalance/selectPartner', '选择对方单位'),
  AccountBalanceSelectEmployee: addressOnly('/accountBalance/selectEmployee', '选择经办人'),
  AccountBalanceSelectKm: addressOnly<'selectLb?'>('/accountBalance/selectKm', '选择收支科目'),
  AccountBalanceSelectDate: addressOnly('/accountBalance/selectDate', '选择日期'),
  ReportBalanceAccountBalance: bluePage<'companyId?'>('/reportBalance/accountBalance', '查询日记账', needs(...toReadJournal)),

  // dashboard, reconciliation
  Dashboard: bluePage('/dashboard', '首页', { layout: 'basic' }),
  DashboardTabs: bluePage(
    '/dashboard/tabs',
    '收支',
    needs(right.journal, right.queryJournal, right.book, right.changeEntries, right.removeEntries, ...toSettle[1], ...toSettle[-1]),
  ),
  AccountList: page('/account/list/:type', '账户列表', needs(right.overview, right.accountTypes)),
  AccountCheckBankMain: bluePage('/accountCheckBank/index', '对账列表', needs(right.reconcile)),
  AccountCheckBankDetail: page<'companyId accountId checkcode accountName'>('/accountCheckBank/detail', '对账', needs(right.reconcile)),
  AccountCheckBankHistory: bluePage<'companyId accountId checkcode accountName'>(
    '/accountCheckBank/history',
    '对账历史',
    needs(right.reconcile),
  ),
  AccountCheckBankEdit: page<'companyId accountId accountName checkBankId'>(
    '/accountCheckBank/edit',
    '追加说明与图片',
    needs(right.reconcile),
  ),

  // reports
  ReportBalanceMain: bluePage('/reportBalance/index', '日记账报表', needs(...toReadReports)),
  ReportBalancerConfig: bluePage<'companyId active? name?'>(
    '/reportBalance/config',
    '报表配置',
    needs(...toReadReports, right.configureReports),
  ),
  ReportBalanceMonthBuildList: bluePage<'companyId'>('/reportBalance/monthBuildList', '生成月报表', needs(...toReadReports)),
  ReportBalanceMonthDetailReport: bluePage<'companyId reportId ywRq'>(
    '/reportBalance/monthDetailReport',
    '月报表详细',
    needs(...toReadReports),
  ),
  ReportBalanceMonthStat: addressOnly('/reportBalance/monthStat', '月报表统计', { ...needs(...toReadReports), statusBar: blue }),
  ReportBalanceKmCompare: bluePage<'companyId kms?'>('/reportBalance/kmCompare', '科目对比', needs(...toReadReports)),

  // debts
  ShouldIncList: bluePage('/shouldIncPay/inc/index', '应收账', needs(...toSettle[1])),
  ShouldIncAdd: page('/shouldIncPay/inc/add', '记应收', needs(right.receivables)),
  ShouldIncEdit: page<'companyId? shouldIncPayId?', { type: 'create' | 'editor' }>(
    '/shouldIncPay/inc/edit',
    '创建应收账',
    needs(right.receivables),
  ),
  ShouldIncEditChild: page<'companyId shouldIncPayId parentShouldIncPayId'>(
    '/shouldIncPay/inc/editChild',
    '修改应收账明细',
    needs(right.receivables),
  ),
  ShouldPayEditChild: page<'companyId shouldIncPayId parentShouldIncPayId'>(
    '/shouldIncPay/pay/editChild',
    '修改应付账明细',
    needs(right.payables),
  ),
  ShouldIncQuery: addressOnly('/shouldIncPay/inc/query', '应收查询', needs(...toSettle[1])),
  ShouldIncPaySetting: page<'', { type: 'inc' | 'pay' }>('/shouldIncPay/setting', '应付配置', needs(right.settings)),
  ShouldPayList: bluePage('/shouldIncPay/pay/index', '应付账', needs(...toSettle[-1])),
  ShouldPayAdd: page('/shouldIncPay/pay/add', '记应付', needs(right.payables)),
  ShouldPayEdit: page<'companyId? shouldIncPayId?', { type: 'create' | 'editor' }>(
    '/shouldIncPay/pay/edit',
    '创建应付账',
    needs(right.payables),
  ),
  ShouldPayQuery: addressOnly('/shouldIncPay/pay/query', '应付查询', needs(...toSettle[-1])),
  ShouldIncCancel: page<'companyId shouldIncPayId status?'>('/shouldIncPay/inc/cancel', '应收账核销'),
  ShouldPayCancel: page<'companyId shouldIncPayId status?'>('/shouldIncPay/pay/cancel', '应付账核销'),
  ShouldIncPayCancelByBalance: page<`${Debt} balanceIncPay disabledIds? hasChildRecord? shouldRq? ywjyRq? dmPartnerId? employeeId?`>(
    '/shouldIncPay/cancelByBalance',
    '选择日记账用于核销',
    ofSide(toSettle),
  ),
  ShouldIncPayCancelByYsyfyj: page<`${Debt} balanceIncPay? disabledIds? hasChildRecord? ywjyRq? dmPartnerId? employeeId?`>(
    '/shouldIncPay/cancelByYsyfyj',
    '选择预收预付记录用于核销',
    ofSide(toSettle),
  ),
  ShouldIncPayCancelByOther: page<`${Debt} balanceIncPay dmPartnerId? employeeId?`>(
    '/shouldIncPay/cancelByOther',
    '录入核销信息',
    ofSide(toSettle),
  ),
  ShouldIncPayCancelEdit: page<`${Debt} canelId`>(
    '/shouldIncPay/cancelEdit',
    '修改核销信息',
    ofSide({ 1: [right.settleReceivables], [-1]: [right.settlePayables] }),
  ),
  ShouldIncPayStatistics: bluePage('/shouldIncPay/statistics', '应收应付查询统计', needs(...toSettle[1], ...toSettle[-1])),
  ShouldIncPayPartnerDetail: addressOnly<'companyId dmPartnerId? type? active?'>('/shouldIncPay/partnerDetail', '应收明细', {
    ...needs(...toSettle[1], ...toSettle[-1]),
    statusBar: blue,
  }),
  ShouldInvoiceIndex: bluePage<'companyId shouldIncPayId checkCode'>('/shouldIncPay/invoice/index', '已关联发票'),
  StuffInvoiceIndex: bluePage<'companyId ywType ywId ywIdCheckCode stuffOrderSymbol'>('/stuff/invoice-index', '已关联发票'),

  // advances
  YsyfyjIndex: bluePage('/ysyfyj/index', '预收预付', needs(...toChangeAdvances)),
  YsyfyjEdit: page<'companyId ysyfyjId'>('/ysyfyj/edit', '预收业务修改', needs(...toChangeAdvances)),
  YsyfyjDetail: page<'companyId ysyfyjId'>('/ysyfyj/detail', '预收业务详情'),
  YsyfyjCancel: page<'companyId ysyfyjId status?'>('/ysyfyj/ysyfyjCancel', '预收预付核销'),
  YsyfyjBj: page('/ysyfyj/ysyfyjBj', '从日记账中读取', needs(right.readAdvances)),
  YsyfyjAddDetail: page<'companyId ysyfyjId ysyfyjCheckCode balanceIncPay dmPartnerId? employeeId?'>(
    '/ysyfyj/ysyfyjAddDetail',
    '从日记账移入',
    needs(...toChangeAdvances),
  ),
  YsyfyjAddCancelByBalance: page<`${Advance} balanceIncPay dmPartnerId? employeeId?`>(
    '/ysyfyj/addCancelByBalance',
    '选择日记账用于核销',
    needs(right.writeOffAdvances),
  ),
  YsyfyjAddCancelByBaoxiao: page<`${Advance} dmPartnerId? employeeId?`>(
    '/ysyfyj/addCancelByBaoxiao',
    '选择报销记录用于核销',
    needs(right.writeOffAdvances),
  ),
  YsyfyjAddCancelByAssets: page<Advance>('/ysyfyj/addCancelByAssets', '选择固定资产用于核销', needs(right.writeOffAdvances)),
  YsyfyjAddCancelByOther: page<`${Advance} balanceIncPay dmPartnerId? employeeId?`>(
    '/ysyfyj/addCancelByOther',
    '录入核销信息',
    needs(right.writeOffAdvances),
  ),
  YsyfyjEditCancel: page<'companyId ysyfyjId cancelId ywType'>('/ysyfyj/editCancel', '修改核销信息', needs(right.writeOffAdvances)),
  YsyfyjConfigPage: page('/ysyfyj/setting', '预收预付配置', needs(right.settings)),
  YsyfyjInitSetting: addressOnly<'ysyfyjId balanceIncPay'>('/ysyfyj/initSetting', '初始预收', needs(...toChangeAdvances)),
  YsyfyjQuery: addressOnly('/ysyfyj/query', '预收预付查询', needs(...toChangeAdvances)),

  // claims, approvals
  BaoxiaoMain: bluePage('/baoxiao/index', '费用报销'),
  BaoxiaoAdd: page<'active?'>('/baoxiao/add', '填写报销单'),
  BaoxiaoEdit: page<'companyId baoxiaoId'>('/baoxiao/edit', '修改报销单'),
  BaoxiaoSp: page<'companyId baoxiaoId'>('/baoxiao/sp', '查看报销单'),
  BaoxiaoDetail: page<'companyId baoxiaoId'>(
    '/baoxiao/detail',
    '报销单详情',
    needs(right.payClaims, right.claimStatistics, right.writeOffAdvances),
  ),
  BaoxiaoReport: bluePage('/baoxiao/report', '按报销单查询', needs(right.claimStatistics)),
  BaoxiaoReportQuery: addressOnly('/baoxiao/reportQuery', '报销统计查询', needs(right.claimStatistics)),
  ShenpiMain: bluePage('/shenpi/index', '我的审批'),
  ShenpiDetail: page<'companyId baoxiaoId'>('/shenpi/detail', '审批'),
  BaoxiaoCnfk: bluePage('/baoxiao/cnfk', '出纳付款', needs(right.payClaims)),
  BaoxiaoCnfkQuery: addressOnly('/baoxiao/cnfkQuery', '出纳付款查询', needs(right.payClaims)),
  BaoxiaoCnfkDetail: page<'companyId baoxiaoId is0nlyView?'>('/baoxiao/cnfkDetail', '付款', needs(right.payClaims)),
  BaoxiaoCnfkRjzAdd: page<'companyId baoxiaoId'>('/baoxiao/cnfkRjzAdd', '记一笔日记账', needs(right.payClaims)),
  BaoxiaoCancelByBalance: page<'companyId baoxiaoId cnShifuRq? disabledIds? employeeId?', { balanceType: '实付' | '预借' }>(
    '/baoxiao/cancelByBalance',
    '选择日记账用于核销',
    needs(right.payClaims),
  ),
  BaoxiaoCancelByYsyfyj: page<'companyId baoxiaoId baoxiaoIdCheckCode disabledIds? dmPartnerId? type?', { employeeId?: number[] }>(
    '/baoxiao/cancelByYsyfyj',
    '选择预付',
    needs(right.payClaims),
  ),
  BaoxiaoReportDetail: page<'companyId baoxiaoId'>('/baoxiao/reportDetail', '查看报销单', needs(right.claimStatistics)),

  // applications
  ApplyIndex: bluePage('/apply/index', '用款申请'),
  ApplyAdd: page('/apply/add', '填写申请单'),
  ApplyEdit: page<'companyId applyId'>('/apply/edit', '修改申请单'),
  ApplySp: page<'companyId applyId'>('/apply/sp', '查看申请单'),
  ShenpiApply: page<'companyId applyId'>('/shenpi/apply', '审批'),
  ApplyCnfk: bluePage('/apply/cnfk', '用款付款记账', needs(right.payApplications, right.returnApplications)),
  ApplyCnfkDetail: page<'companyId applyId is0nlyView?'>('/apply/cnfkDetail', '付款记账', needs(right.payApplications)),
  ApplyCancelByBalance: page<'companyId applyId disabledIds? dmPartnerId? employeeId? dmProjectId? dmDeptId?'>(
    '/apply/cancelByBalance',
    '从日记账中移入',
    needs(right.payApplications),
  ),

  // companies
  CompanyCreateOrJoin: page('/user/company-create-or-join', '加入或创建新公司'),
  CompanyCreate: page('/user/company-create', '创建新公司'),
  CompanyJoin: page('/user/company-join', '申请加入已有公司'),
  CompanyOperate: page('/user/company-operate', '加入或创建或退出公司'),
  CompanyMessage: bluePage('/user/company-message', '消息'),
  CompanyInvite: bluePage('/user/company-invite', '邀请或申请记录', needs(right.members)),
  CompanySetting: page('/setting/companySetting', '公司信息', needs(right.settings)),
  UserManageMain: bluePage('/userManage/index', '账号', needs(right.members)),
  UserManageEdit: page<'companyId userId'>('/userManage/edit', '修改', needs(right.members)),
  UserManageRole: bluePage('/userManage/role', '角色', needs(right.members)),
  UserManageRolePower: bluePage<'companyId roleId', { disabled: 1 | 0 }>('/userManage/rolePower', '角色权限', needs(right.members)),

  // settings
  SettingDmpartnerMain: page('/setting/systemSetting/dmpartner', '对方单位', needs(right.settings, right.partners)),
  SettingDmpartnerAdd: page('/setting/systemSetting/dmpartner/add', '新增对方单位', needs(right.settings, right.partners)),
  SettingDmpartnerEdit: page<'companyId dmPartnerId'>(
    '/setting/systemSetting/dmpartner/edit',
    '修改',
    needs(right.settings, right.partners),
  ),
  SettingDmprojectMain: page('/setting/systemSetting/dmproject', '项目信息', needs(right.settings, right.projectRecords)),
  SettingDmprojectAdd: page('/setting/systemSetting/dmproject/add', '新增项目', needs(right.settings, right.projectRecords)),
  SettingDmprojectEdit: page<'companyId dmProjectId'>(
    '/setting/systemSetting/dmproject/edit',
    '修改',
    needs(right.settings, right.projectRecords),
  ),
  SettingDmdeptMain: page('/setting/systemSetting/dmDept', '部门信息', needs(right.settings, right.depts)),
  SettingDmdeptAdd: page('/setting/systemSetting/dmdept/add', '新增部门', needs(right.settings, right.depts)),
  SettingDmdeptEdit: page<'companyId dmDeptId'>('/setting/systemSetting/dmdept/edit', '修改', needs(right.settings, right.depts)),
  SettingDmdeptDetail: addressOnly<'companyId dmDeptId'>(
    '/setting/systemSetting/dmdept/detail',
    '部门信息详情',
    needs(right.settings, right.depts),
  ),
  SettingEmployeeMain: page<'', { type?: 'bind' }>('/setting/systemSetting/employee', '人员信息', {
    // Whoever looks after the members says which employees they are.
    needs: ({ type }) => [right.settings, right.employees, ...(type === 'bind' ? [right.members] : [])],
  }),
  SettingEmployeeAdd: page('/setting/systemSetting/employee/add', '新增人员', needs(right.settings, right.employees)),
  SettingEmployeeEdit: page<'companyId employeeId'>('/setting/systemSetting/employee/edit', '修改', needs(right.settings, right.employees)),
  SettingEmployeeDetail: addressOnly<'companyId employeeId'>(
    '/setting/systemSetting/employee/detail',
    '人员信息详情',
    needs(right.settings, right.employees),
  ),
  SettingEmployeeSelectUser: page<'companyId employeeId'>(
    '/setting/systemSetting/employee/selectUser',
    '选择绑定账号',
    needs(right.settings, right.employees, right.members),
  ),

  // partners
  PartnerIndex: bluePage('/partner/index', '客户管理', needs(right.customers, right.partners)),
  PartnerAdd: page('/partner/add', '添加客户', needs(right.customers)),
  PartnerEdit: page<'companyId dmPartnerId'>('/partner/edit', '修改客户', needs(right.customers)),
  PartnerLb: page<'companyId name index'>('/partner/lb', '管理类别'),
  PartnerDistribute: bluePage<'companyId'>('/partner/distribute', '分配客户', needs(right.customers)),
  PartnerUnDistribute: bluePage<'companyId'>('/partner/unDistribute', '收回客户', needs(right.customers)),
  PartnerManageConfig: page('/partner/setting', '客户管理配置', needs(right.settings)),
  PartnerContactMain: bluePage<'companyId dmPartnerId checkCode partnerName'>('/partner/contact/index', '联系记录'),
  PartnerContactAdd: page<'companyId dmPartnerId checkCode'>('/partner/contact/add', '添加联系记录', needs(right.customers)),
  PartnerContactEdit: page<'companyId dmPartnerId checkCode dmPartnerContactId'>('/partner/contact/edit', '修改联系记录'),
  PartnerLinkmanMain: bluePage<'companyId dmPartnerId checkCode partnerName'>('/partner/linkman/index', '管理联系人'),
  PartnerLinkmanAdd: page<'companyId dmPartnerId checkCode'>('/partner/linkman/add', '添加联系人', needs(right.customers)),
  PartnerLinkmanEdit: page<'companyId dmPartnerId checkCode dmPartnerLinkmanId'>('/partner/linkman/edit', '修改联系人'),

  // projects
  ProjectIndex: bluePage('/project/index', '项目管理', needs(...toSeeProjects)),
  ProjectDetail: bluePage<'companyId dmProjectId checkCode projectName'>('/project/detail', '项目(合同)详情', needs(...toSeeProjects)),
  ProjectAdd: page<'companyId'>('/project/add', '新增项目', needs(right.projects)),
  ProjectEdit: page<'companyId dmProjectId'>('/project/edit', '修改项目', needs(right.projects)),
  ProjectDistribute: bluePage<'companyId'>('/project/distribute', '分配项目管辖', needs(right.projects)),
  ProjectUnDistribute: bluePage<'companyId'>('/project/unDistribute', '收回项目管辖', needs(right.projects)),
  ProjectManageConfig: page('/project/setting', '项目配置', needs(right.settings)),

  // departments
  DeptIndex: bluePage('/dept/index', '部门管理', needs(...toSeeDepts)),
  DeptDetail: bluePage<Dept>('/dept/detail', '部门详情', needs(...ofDepts)),
  DeptDetailRjz: bluePage<Dept>('/dept/detail/rjz', '部门详情', { within: 'DeptDetail' }),
  DeptDetailShouldIncPay: bluePage<Dept>('/dept/detail/shouldIncPay', '部门详情', { within: 'DeptDetail' }),
  DeptDetailYsyfyj: bluePage<Dept>('/dept/detail/ysyfyj', '部门详情', { within: 'DeptDetail' }),
  DeptDetailReportBalance: bluePage<Dept>('/dept/detail/reportBalance', '部门详情', { within: 'DeptDetail' }),
  DeptDetailReportBalanceStat: bluePage<`${Dept} ywRq`>('/dept/detail/reportBalanceStat', '部门详情', { within: 'DeptDetail' }),
  DeptDetailGoods: bluePage<Dept>('/dept/detail/goods', '部门详情', { within: 'DeptDetail' }),
  DeptDetailAccount: bluePage<Dept>('/dept/detail/account', '部门详情', { within: 'DeptDetail' }),
  DeptDistribute: bluePage<'companyId'>('/dept/distribute', '分配部门管辖', needs(right.assignDepts)),
  DeptUnDistribute: bluePage<'companyId'>('/dept/unDistribute', '收回部门管辖', needs(right.assignDepts)),
  DeptManageConfig: page('/dept/setting', '部门管理配置', needs(right.settings)),

  // catalogue
  GoodsManage: page('/stuff/goods-manage', '商品管理', { statusBar: '#c21f2e' }),
  GoodsEdit: page<'stuffId?', { type: 'add' | 'edit' | 'read' }>('/stuff/goods-edit', '添加商品'),
  GoodsSetting: bluePage<'stuffId'>('/stuff/goods-setting', '商品期初设置'),
  GoodsSettingEdit: page<'stuffId', { type: 'add' | 'edit' }>('/stuff/goods-setting-edit', '添加商品期初设置'),
  TypeManage: page('/stuff/type-manage', '商品类别管理'),
  TypeEdit: page<'companyId?', { type: 'add' | 'edit' }>('/stuff/type-edit', '新增加商品类别'),
  WarehouseManage: bluePage('/stuff/warehouse-manage', '仓库管理'),
  WarehouseEdit: page<'', { type: 'add' | 'edit' }>('/stuff/warehouse-edit', '添加仓库'),
  JldwManage: bluePage('/stuff/jldw-manage', '计量单位管理'),
  JldwEdit: page<'', { type: 'add' | 'edit'; category: 0 | 1 }>('/stuff/jldw-edit', '添加计量单位'),
  FzsxManage: bluePage('/stuff/fzsx-manage', '辅助属性管理'),
  FzsxEdit: page<'', { type: 'add' | 'edit' }>('/stuff/fzsx-edit', '添加辅助属性'),
  FylbManage: bluePage('/stuff/fylb-manage', '费用类型管理'),
  FylbEdit: page<'', { type: 'add' | 'edit' }>('/stuff/fylb-edit', '添加费用类型'),

  // orders
  OrderGhManage: bluePage('/stuff/order-gh-manage', '购货订单'),
  OrderXhManage: bluePage('/stuff/order-xh-manage', '销货订单'),
  OrderForm: bluePage<'stuffOrderId? companyId?', { stuffOrderType: 'GH' | 'XH' | 'TH'; stuffOrderSymbol: 1 | -1; type: FormMode }>(
    '/stuff/order-form',
    '订单',
  ),
  OrderView: bluePage<'stuffOrderType stuffOrderSymbol stuffOrderId status?'>('/stuff/order-cancel', '查看订单'),
  OrderCancelByBalance: page<'stuffOrderId stuffOrderSymbol dmPartnerId? dmProjectId? employeeId?'>(
    '/stuff/order-cancel-by-balance',
    '选择日记账用于核销',
    needs(...toPickEntries),
  ),
  StoreRkdManage: bluePage('/stuff/store-rkd-manage', '入库单'),
  StoreCkdManage: bluePage('/stuff/store-ckd-manage', '出库单'),
  StoreCkdEdit: addressOnly<'', { type: 'add' | 'edit' }>('/stuff/store-ckd-edit', '添加出库单'),
  StoreStockManage: bluePage('/stuff/store-stock-manage', '库存管理'),
  StoreInoutManage: bluePage('/stuff/store-inout-manage', '查看流水'),
  InoutForm: bluePage<'stuffInoutId?', { stuffInoutType: 'GH' | 'XH' | 'TH' | 'CK' | 'RK'; stuffInoutSymbol: 1 | -1; type: FormMode }>(
    '/stuff/inout-form',
    '出入库单',
  ),
  InoutView: bluePage<'stuffInoutId stuffInoutType? stuffInoutSymbol? status?'>('/stuff/inout-view', '查看入库单'),
  StuffSetting: page('/stuff/setting', '进销存配置', needs(right.settings)),

  // goods
  GoodsItemMain: bluePage<'menu title companyId?'>('/goods/index', '物品管理', ofMenu()),
  GoodsItemAdd: page<GoodsMenu>('/goods/add', '添加物品', ofMenu(1)),
  GoodsItemEdit: page<'companyId menu goodsId title'>('/goods/edit', '修改物品', ofMenu()),
  GoodsInOutMain: bluePage<GoodsMenu>('/goods/inout/index', '物品流水', ofMenu()),
  GoodsInOutAdd: page<`${GoodsMenu} goodsId?`, { type: 'in' | 'out' }>('/goods/inout/add', '入库登记', ofMove(3, 6)),
  GoodsInOutEdit: page<`${GoodsMenu} mainId`, { type: 'in' | 'out' }>('/goods/inout/edit', '入库修改', ofMove(4, 7)),
  GoodsReportMonthList: bluePage<GoodsMenu>('/goods/report/index', '月报表列表', ofMenu(1)),
  GoodsReportMonthDetail: bluePage<`${GoodsMenu} date?`>('/goods/report/monthDetail', '月报表详细', ofMenu(1)),
  GoodsReportMonthStat: bluePage<GoodsMenu>('/goods/report/monthStat', '月报表统计', ofMenu(1)),
  GoodsReportCompare: bluePage<`${GoodsMenu} id?`>('/goods/report/goodsCompare', '物品对比', ofMenu(1)),
  GoodsReportInOut: bluePage<GoodsMenu>('/goods/report/goodsInout', '查询流水', ofMenu(1)),
  GoodsMenuConfig: page<'companyId type index'>('/goods/setting', '物品管理配置', needs(right.settings)),

  // salary
  SalaryMain: bluePage('/salary/index', '工资管理', needs(...toReadPay)),
  SalaryDetail: bluePage<'salaryMainId tplId? salaryCheck?', { type: 'edit' | 'revise' | 'look' | 'check' | 'balance' | 'shenpi' }>(
    '/salary/detail',
    '工资表',
    ofSheet,
  ),
  SalarySelectRjz: page<'companyId dateRange ids salaryMainId'>('/salary/selectRjz', '从日记账移入', needs(right.salary)),
  SalaryTemplateMain: bluePage<'companyId?'>('/salary/template', '工资模板', needs(right.salary)),
  SalaryTemplateUpdate: page<'companyId tplId?', { mod: 'add' | 'edit' }>('/salary/template/update', '新增模板', needs(right.salary)),
  SalaryReport: bluePage<'companyId?'>('/salary/report', '工资统计', { leadsTo: '/salary/report/stat', ...needs(right.salary) }),
  SalaryReportStat: bluePage('/salary/report/stat', '工资统计', { within: 'SalaryReport' }),
  SalaryReportDetail: bluePage<'employeeName? salaryDetailId?'>('/salary/report/detail', '工资统计', { within: 'SalaryReport' }),

  // invoices
  InvoiceIndex: bluePage('/invoice/index', '发票管理', needs(right.invoices, right.linkInvoices)),
  InvoiceAdd: page('/invoice/add', '新增发票'),
  InvoiceEdit: page<'companyId invoiceId'>('/invoice/edit', '修改'),
  InvoiceDetail: addressOnly<'companyId invoiceId'>('/invoice/detail', '发票详情'),
  InvoiceQuery: addressOnly('/invoice/query', '发票查询'),
  RelatedInvoiceIndex: bluePage<'companyId ywType ywIdType checkCode', NamedId>('/invoice/related/index', '已关联发票'),
  RelatedInvoiceSelect: page<'companyId ywType ywIdType checkCode incPay? ywjyRq? dmPartnerId? beginRq?', NamedId>(
    '/invoice/related/select',
    '选取发票进行关联',
  ),
  ShouldInvoiceSelect: page<'companyId shouldIncPayId shouldIncPay checkCode ywjyRq? dmPartnerId?'>(
    '/shouldIncPay/invoice/select',
    '选取发票进行关联',
  ),
  StuffInvoiceSelect: page<'companyId ywType ywId ywIdCheckCode stuffOrderSymbol dmPartnerId?'>(
    '/stuff/invoice-select',
    '选取发票进行关联',
  ),

  // assets
  AssetsMain: bluePage('/assets/index', '固定资产', needs(right.assets, right.settings)),
  AssetsAdd: page('/assets/add', '登记固定资产', needs(right.assets)),
  AssetsEdit: page<'companyId assetsId'>('/assets/edit', '修改固定资产', needs(right.assets)),
  AssetsDetail: page<'companyId assetsId'>('/assets/detail', '查看固定资产'),
  AssetsLog: bluePage<'companyId assetsId'>('/assets/log', '领用与归还记录'),
  AssetsQueryForm: addressOnly('/assets/query', '固定资产查询', needs(right.assets, right.settings)),
  AssetsConfig: page('/assets/setting', '固定资产配置', needs(right.settings)),

  // workLogs
  WorkLogMain: bluePage('/workLog/index', '工作周记'),
  WorkLogAdd: page<'companyId'>('/workLog/add', '添加工作周记', needs(right.workLogs, right.allWorkLogs)),
  WorkLogEdit: page<'companyId workLogId'>('/workLog/edit', '修改工作周记', needs(right.workLogs, right.allWorkLogs)),
}

/**
 * Taken from the table, so a new entry is known at once wherever names are checked, and a renamed
 * one fails to compile where its old name is still written. This works because `routeTable` has no
 * type annotation. Declared as a record of `Place`, it would lose both its exact names and the
 * keys of the queries, and `routeTo` could check neither.
 */
export type RouteName = keyof typeof routeTable

/** Old addresses and short ones, which still work. */
export const redirects = {
  '/pages/login/license': '/user/license',
  '/baoxiao': '/baoxiao/index',
  '/apply': '/apply/index',
}

/**
 * Gets back what an entry was given in angle brackets. For `AssetsEdit` this is an object that
 * must have `companyId` and `assetsId`. Where an entry also has `Choices`, their keys are part of
 * it, so `UserManageRolePower` wants `disabled` as 1 or 0 beside its two ids. Entries without
 * `Choices` lose nothing, since joining a type with `unknown` leaves it as it was.
 */
type Query<Name extends RouteName> = (typeof routeTable)[Name] extends Page<infer Query> ? Query : never

/**
 * The rest of `routeTo`'s arguments as a tuple, so that the compiler can demand, allow or refuse
 * the query. A screen without keys, such as `Dashboard`, takes none. If no key is compulsory, the
 * empty object fits and the query may be left out, as for `LoginLanding`. Otherwise it has to be
 * given, as for `AssetsEdit`. The first case must come first: a type without keys would pass the
 * second test as well, and would then allow a query.
 */
type QueryArgument<Query> = [keyof Query] extends [never] ? [] : Partial<Query> extends Query ? [query?: Query] : [query: Query]

/** Names whose path has a variable part; they are opened by path. */
type ByPathOnly = 'AccountList' | 'NotFoundPage'

/**
 * Collected from the entries themselves, so there is no second list to keep in step. Once
 * something in the app is to lead to such a screen, its entry has to be made with `page` or
 * `bluePage` instead; until then `routeTo` doesn't accept its name.
 */
type AddressOnly = {
  /**
   * Each name is mapped to itself or to `never`, and looking the result up by all names makes a
   * union in which the `never` ones vanish. The test is for the literal `true`, which is why
   * `addressOnly` sets it with `as const`: widened to `boolean` it would not match, and these
   * names would count as linked ones.
   */
  [Name in RouteName]: (typeof routeTable)[Name] extends { addressOnly: true } ? Name : never
}[RouteName]

/** Names of screens that something in the app leads to. */
export type LinkedName = Exclude<RouteName, ByPathOnly | AddressOnly>

/** The way to a screen, and to which of its records. */
export interface Destination {
  /**
   * Any name of the table, not only a `LinkedName`: a screen that is opened by its address alone
   * asks for its rights as well, and `forRights` hands its name on to here. So this type says
   * nothing about whether `routeTo` would accept the name.
   */
  name: RouteName
  /**
   * Has to be the query that the link will really carry, because `needs` may depend on it. Asked
   * about `SettingEmployeeMain` without its `type` of 'bind', a member who only looks after the
   * members would be refused, though the screen would open for him. Its type is the router's loose
   * one, so missing or misspelt keys are not noticed here; building the destination with `routeTo`
   * has them checked.
   */
  query?: LocationQueryRaw
}

/** Any one of them opens the screen; without any it is there for every member. */
export function rightsFor({ name, query = {} }: Destination) {
  // An entry without `needs` gives the empty list, and `mayGo` then asks the store with no rights
  // at all. The query has a default for the same reason of always having something to read: the
  // functions in the table take their argument apart at once, which would throw on undefined. The
  // name must be one of the table, since a missing entry would throw here, too.
  const { needs = [] } = routeTable[name] as Place
  // Worked out anew with each call, as one name can stand for several answers. `SalaryDetail`
  // gives an empty list for type 'shenpi' and `[right.salary]` for 'edit'. Links may hand over
  // numbers where the opened screen hands over the address's text, so a function in the table has
  // to treat both alike, as `ofSide` and `menuOf` do with `Number`. A fixed list is returned
  // itself, not a copy, so callers must not change it.
  return typeof needs === 'function' ? needs(query) : needs
}

/** `router.push(routeTo('AssetsEdit', { companyId, assetsId }))`. */
export function routeTo<Name extends LinkedName>(
  name: Name,
  // So the compiler complains of an unknown name, which could be any, and not of its query.
  ...[query]: LinkedName extends Name ? [query?: never] : QueryArgument<Query<Name>>
) {
  // Nothing is checked at run time: an untyped caller could pass any name or query. For a screen
  // without keys `query` is undefined, which the router takes for none. The result goes to `push`
  // or `replace`, and it also has the shape of a `Destination`, so the same object can be given to
  // `mayGo` first; then the rights are asked for exactly the address that is opened.
  return { name, query }
}
