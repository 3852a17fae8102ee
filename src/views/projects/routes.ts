/*
 * Maps the names of the project screens to functions that load them on demand.
 */
import type { Screens } from '@/app/areaTable'

/**
 * Both assignment screens are named exports of this one module.
 */
const assignment = () => import('./assign')
const projectForm = () => import('./ProjectForm.vue')

export const projectScreens = {
  ProjectIndex: () => import('./ProjectIndex.vue'),
  ProjectDetail: () => import('./ProjectDetail.vue'),
  ProjectAdd: projectForm,
  ProjectEdit: projectForm,
  ProjectManageConfig: () => import('./ProjectManageConfig.vue'),
  ProjectDistribute: async () => (await assignment()).ProjectDistribute,
  ProjectUnDistribute: async () => (await assignment()).ProjectUnDistribute,
} satisfies Screens
