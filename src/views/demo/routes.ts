/*
 * Maps the names of the demo screens to functions that import their views. A view's code is loaded
 * when its function is first called, not together with this table.
 */
import type { Screens } from '@/app/areaTable'

/**
 * Keep the arrow in new entries: a bare import() would start loading at once. With satisfies the
 * entries are checked, yet the exact names stay known to the type.
 */
export const demoScreens = {
  DemoMyDatePicker: () => import('./DemoMyDatePicker.vue'),
  DemoMyPicker: () => import('./DemoMyPicker.vue'),
  DemoMyListPicker: () => import('./DemoMyListPicker.vue'),
  DemoMyFields: () => import('./DemoMyFields.vue'),
  DemoMyTrees: () => import('./DemoMyTrees.vue'),
  DemoMyForm1: () => import('./DemoMyForm1.vue'),
  DemoMyImgUploader: () => import('./DemoMyImgUploader.vue'),
  DemoMyPdf: () => import('./DemoMyPdf.vue'),
  DemoMyGroupTree: () => import('./DemoMyGroupTree.vue'),
  DemoMyGroupTreeTab: () => import('./DemoMyGroupTreeTab.vue'),
  DemoMyDataList: () => import('./DemoMyDataList.vue'),
  DemoMyCards: () => import('./DemoMyCards.vue'),
  DemoMyListView: () => import('./DemoMyListView.vue'),
  DemoIndex: () => import('./DemoIndex.vue'),
  DemoMyIcon: () => import('./DemoMyIcon.vue'),
  DemoLongPress: () => import('./DemoLongPress.vue'),
  CommonIndex: () => import('./CommonIndex.vue'),
  CustomFormDemo: () => import('./CustomFormDemo.vue'),
  DebugIndex: () => import('./DebugIndex.vue'),
} satisfies Screens
