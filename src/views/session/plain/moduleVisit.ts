/*
 * Reports visits to modules; only entering also passes a `首页-` origin.
 */
import { reportEvent } from '@/app/usageEvents'

export const reportEntering = (module: string) => reportEvent(`进入${module}模块`, `首页-${module}`)
export const reportLeaving = (module: string) => reportEvent(`退出${module}模块`)
