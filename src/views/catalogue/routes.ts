import type { Screens } from '@/app/screens'

const warehouses = () => import('./warehouses')
const attributes = () => import('./attributes')
const feeTypes = () => import('./feeTypes')

export const catalogueScreens = {
  WarehouseManage: async () => (await warehouses()).WarehouseManage,
  WarehouseEdit: async () => (await warehouses()).WarehouseEdit,
  JldwManage: () => import('./JldwManage.vue'),
  JldwEdit: async () => (await import('./units')).JldwEdit,
  FzsxManage: async () => (await attributes()).FzsxManage,
  FzsxEdit: async () => (await attributes()).FzsxEdit,
  FylbManage: async () => (await feeTypes()).FylbManage,
  FylbEdit: async () => (await feeTypes()).FylbEdit,
} satisfies Screens
