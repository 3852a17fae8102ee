import { useRouter, type RouteLocationRaw } from 'vue-router'
import type { IconName } from '@/icons/names'
import { useUserStore } from '@/store/session/user'
import { routeTo } from './routeTable'

export interface MenuCell {
  text: string
  icon: IconName
  to: RouteLocationRaw
}

interface MenuGroup {
  title: string
  cells: MenuCell[]
}

/** The areas of everyday work. Everybody has the same: whether a screen shows its data is up to the server. */
export const moduleGroups: MenuGroup[] = [
  {
    title: '进销存管理',
    cells: [
      { text: '购货订单', icon: 'jxc-navicon-cgrkd', to: routeTo('OrderGhManage') },
      { text: '销货订单', icon: 'jxc-navicon-xsckd', to: routeTo('OrderXhManage') },
      { text: '入库单', icon: 'jxc-navicon-rkyw', to: routeTo('StoreRkdManage') },
      { text: '出库单', icon: 'jxc-navicon-ckyw', to: routeTo('StoreCkdManage') },
      { text: '仓库库存', icon: 'jxc-navicon-ckdasz', to: routeTo('StoreStockManage') },
    ],
  },
  {
    title: '商品管理',
    cells: [
      { text: '商品管理', icon: 'jxc-navicon-spjh', to: routeTo('GoodsManage') },
      { text: '商品类型', icon: 'jxc-navicon-ctsz', to: routeTo('TypeManage') },
      { text: '仓库管理', icon: 'jxc-navicon-kcgl', to: routeTo('WarehouseManage') },
      { text: '计量单位', icon: 'jxc-navicon-jldwsz', to: routeTo('JldwManage') },
      { text: '辅助属性', icon: 'jxc-navicon-pgbgdy', to: routeTo('FzsxManage') },
      { text: '费用类型', icon: 'jxc-navicon-dsrwpz', to: routeTo('FylbManage') },
    ],
  },
  {
    title: '财务核心',
    cells: [
      { text: '日记账', icon: 'jxc-navicon-jbxxsz', to: routeTo('AccountBalanceIndex') },
      { text: '报表', icon: 'jxc-navicon-bbmbgl', to: routeTo('ReportBalanceMain') },
    ],
  },
  {
    title: '业务管理',
    cells: [
      { text: '我的审批', icon: 'jxc-navicon-pdsp', to: routeTo('ShenpiMain') },
      { text: '费用报销', icon: 'jxc-navicon-bbmbgl', to: routeTo('BaoxiaoMain') },
      { text: '账号角色', icon: 'jxc-navicon-grkh', to: routeTo('UserManageMain') },
      { text: '设置', icon: 'jxc-navicon-xtpz', to: routeTo('SystemSetting') },
    ],
  },
]

/** The title bar's quick menu. */
export const quickMenu: MenuCell[] = [
  { text: '首页', icon: 'jxc-navicon-jgsz', to: routeTo('index') },
  ...moduleGroups.flatMap(({ cells }) => cells),
]

/** What every menu does with a chosen entry: the filters and lists of the area that is left are forgotten. */
export function useOpenModule() {
  const router = useRouter()
  const user = useUserStore()
  return (to: RouteLocationRaw) => {
    // The screen that is already shown would stand there without its rows.
    if (router.resolve(to).path === router.currentRoute.value.path) return
    user.clearTemporaryStore()
    void router.push(to)
  }
}
