/**
 * The app's icons: the name a screen uses, and the drawing of the icon set that shows it.
 * A new icon is a new line here; the build stops at a drawing that the set lacks.
 */
export const icons = {
  // modules
  'jxc-navicon-jgsz': 'home', // 首页
  'jxc-navicon-wgmxtj': 'building-store', // 进销存
  'jxc-navicon-cgrkd': 'shopping-cart', // 购货订单
  'jxc-navicon-xsckd': 'truck-delivery', // 销货订单
  'jxc-navicon-rkyw': 'package-import', // 入库单
  'jxc-navicon-ckyw': 'package-export', // 出库单
  'jxc-navicon-ckdasz': 'packages', // 仓库库存
  'jxc-navicon-spjh': 'shopping-bag', // 商品管理
  'jxc-navicon-ctsz': 'category', // 商品类型
  'jxc-navicon-kcgl': 'building-warehouse', // 仓库管理
  'jxc-navicon-jldwsz': 'ruler-measure', // 计量单位
  'jxc-navicon-pgbgdy': 'color-swatch', // 辅助属性
  'jxc-navicon-dsrwpz': 'coin-yuan', // 费用类型
  'jxc-navicon-jbxxsz': 'notebook', // 日记账
  'jxc-navicon-bbmbgl': 'file-spreadsheet', // 报表, 费用报销
  'jxc-navicon-pdsp': 'rubber-stamp', // 我的审批
  'jxc-navicon-grkh': 'user-shield', // 账号角色
  'jxc-navicon-xtpz': 'settings', // 设置

  // records
  rjz: 'notebook', // 日记账
  shouzhi: 'wallet', // 收支
  huzhuan: 'transfer', // 转账
  duizhang: 'list-check', // 对账
  reportForm: 'chart-bar', // 报表
  shouldIncPay: 'moneybag', // 应收应付
  yingshou: 'moneybag-plus', // 应收账
  yingfu: 'moneybag-minus', // 应付账
  yushouyufu: 'pig-money', // 预收预付
  fybx: 'receipt-yuan', // 费用报销
  yksq: 'file-pencil', // 用款申请
  wdsp: 'rubber-stamp', // 我的审批
  gzgl: 'cash', // 工资管理
  invoice: 'receipt-tax', // 发票
  assets: 'device-desktop', // 固定资产
  workLog: 'calendar-week', // 工作周记
  partner: 'users', // 客户管理
  project: 'briefcase', // 项目管理
  bmgl: 'sitemap', // 部门管理
  ddgl: 'clipboard-text', // 订单管理
  setting: 'settings', // 设置

  // the ten goods menus of a company, in their order
  goods: 'package', // 物品
  goodsYcl: 'barrel', // 原材料
  goodsCcp: 'building-factory-2', // 产成品
  goodsLp: 'gift', // 礼品
  goodsA: 'archive',
  goodsB: 'basket',
  goodsC: 'stack-2',
  goodsD: 'bucket',
  goodsE: 'tools',
  goodsF: 'backpack',

  // the user's own account, companies
  mobile: 'device-mobile', // 手机尾号
  mima: 'lock', // 修改密码
  shijian: 'clock', // 注册时间
  bianhao: 'id', // 用户编号
  zhuxiaozhanghao: 'user-x', // 注销账号
  wechat: 'brand-wechat', // 绑定微信
  yinsi: 'shield-lock', // 隐私设置
  xiaochengxu: 'brand-miniprogram', // 微信小程序
  company: 'building-skyscraper', // 创建新公司
  jiaru: 'user-plus', // 申请加入已有公司
  kefu: 'headset', // 联系客服
  xiaoxi: 'bell', // 消息

  // controls and files
  edit: 'edit',
  more: 'layout-grid', // 菜单
  user: 'user', // 我的
  search: 'search',
  plus: 'plus',
  check: 'check',
  'ellipsis-v': 'dots-vertical',
  left: 'chevron-left',
  right: 'chevron-right',
  'zoom-in': 'zoom-in',
  'zoom-out': 'zoom-out',
  quanxuan: 'checks', // 全选
  exchange: 'refresh', // 重新计算
  pdf: 'file-type-pdf',
} as const satisfies Record<string, string>

export type IconName = keyof typeof icons

/**
 * The icons that Vant's own icon element shows with `class-prefix="my-icon"`.
 * A screen that uses them imports 'virtual:my-icon.css'.
 */
export const fontIcons = {
  home: 'home',
  more: 'layout-grid',
  edit: 'edit',
  delete: 'trash',
  chakan: 'eye',
  baocun: 'device-floppy',
  xuanzeqi: 'selector',
  xuanzemoban: 'template',
  shaixuan: 'filter',
  left: 'chevron-left',
  right: 'chevron-right',
  'left-double': 'chevrons-left',
  'right-double': 'chevrons-right',
  'arrow-left': 'arrow-left',
  'arrow-right': 'arrow-right',
  'rotate-left': 'rotate-2',
  'rotate-right': 'rotate-clockwise-2',
  plus: 'plus',
  minus: 'minus',
  up: 'chevron-up',
  down: 'chevron-down',
  quanxuan: 'checks',
  upload: 'upload',
  download: 'download',
  'cloud-upload': 'cloud-upload',
  'cloud-download': 'cloud-download',
  'zoom-in': 'zoom-in',
  'zoom-out': 'zoom-out',
  ellipsis: 'dots',
  'ellipsis-v': 'dots-vertical',
  check: 'check',
  close: 'x',
  search: 'search',
  reload: 'reload',
  import: 'file-import',
  export: 'file-export',
  daoru: 'table-import',
  daochu: 'table-export',
  baobiao: 'chart-bar',
  waibubaobiao: 'report-analytics',
  bars: 'menu-2',
  'info-circle': 'info-circle',
  setting: 'settings',
  admin: 'user-shield',
  user: 'user',
  kehu: 'users',
  scan: 'scan',
  dingdan: 'clipboard-text',
  mobile: 'device-mobile',
  wechat: 'brand-wechat',
  liwu: 'gift',
  voice: 'microphone',
  voice_close: 'microphone-off',
  kefu: 'headset',
  notification: 'bell',
  book: 'book',
  pdf: 'file-type-pdf',
  gongsi: 'building',
  company: 'building-skyscraper',
  zhuxiaozhanghao: 'user-x',
  xitongshezhi: 'adjustments',
  gongzi: 'cash',
  fapiao: 'receipt-tax',
  baoxiao: 'receipt-yuan',
  chailvfei: 'ticket',
  chailv: 'plane',
  shenpi: 'rubber-stamp',
  shouzhi: 'wallet',
  huzhuan: 'transfer',
  zhichu: 'cash-banknote-minus',
  shouru: 'cash-banknote-plus',
  yingfu: 'moneybag-minus',
  yingshou: 'moneybag-plus',
  yushouyufu: 'pig-money',
  yufukuan: 'credit-card-pay',
  yushoukuan: 'credit-card-refund',
  wupin: 'package',
  gudingzichan: 'device-desktop',
  yuancailiao: 'barrel',
  yuancailiao1: 'assembly',
  chanpin: 'building-factory-2',
  chanpin1: 'cube',
  chanpin2: 'shopping-bag',
  project: 'briefcase',
  ribao: 'calendar-event',
  baoxiao1: 'receipt',
  yingfu1: 'cash-move',
  yingshou1: 'cash-move-back',
} as const satisfies Record<string, string>
