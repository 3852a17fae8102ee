import { useRouter, type RouteLocationRaw } from 'vue-router'
import { useUserStore } from '@/store/session/user'
import { cells } from './areas'

/** Everybody has the same: whether a screen shows its data is up to the server. */
export const moduleGroups = [
  { title: '进销存管理', cells: cells('OrderGhManage', 'OrderXhManage', 'StoreRkdManage', 'StoreCkdManage', 'StoreStockManage') },
  { title: '商品管理', cells: cells('GoodsManage', 'TypeManage', 'WarehouseManage', 'JldwManage', 'FzsxManage', 'FylbManage') },
  { title: '财务核心', cells: cells('AccountBalanceIndex', 'ReportBalanceMain') },
  { title: '业务管理', cells: cells('ShenpiMain', 'BaoxiaoMain', 'UserManageMain', 'SystemSetting') },
]

/** The title bar's quick menu. */
export const quickMenu = [...cells('index'), ...moduleGroups.flatMap(({ cells }) => cells)]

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
