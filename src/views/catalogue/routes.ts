/*
 * Maps the screen names of the catalogue to functions that import them on demand. Some screens are
 * `.vue` files of their own, others are named exports of a module that has to be awaited first.
 */
import type { Screens } from '@/app/areaTable'

/**
 * List and form come from one module; a second `import()` of it reuses what is already loaded.
 */
const warehouses = () => import('./master/warehouses')
const attributes = () => import('./master/attributes')
const feeTypes = () => import('./master/feeTypes')

export const catalogueScreens = {
  GoodsManage: () => import('./stuff/GoodsManage.vue'),
  GoodsEdit: () => import('./stuff/GoodsEdit.vue'),
  GoodsSetting: () => import('./stuff/GoodsSetting.vue'),
  GoodsSettingEdit: () => import('./stuff/GoodsSettingEdit.vue'),
  TypeManage: () => import('./master/TypeManage.vue'),
  TypeEdit: () => import('./master/TypeEdit.vue'),
  WarehouseManage: async () => (await warehouses()).WarehouseManage,
  WarehouseEdit: async () => (await warehouses()).WarehouseEdit,
  JldwManage: () => import('./master/JldwManage.vue'),
  JldwEdit: async () => (await import('./master/units')).JldwEdit,
  FzsxManage: async () => (await attributes()).FzsxManage,
  FzsxEdit: async () => (await attributes()).FzsxEdit,
  FylbManage: async () => (await feeTypes()).FylbManage,
  FylbEdit: async () => (await feeTypes()).FylbEdit,
} satisfies Screens
