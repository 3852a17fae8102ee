import { eventReport } from '@/api/session'

/** Visits are counted for the statistics: nobody waits for it and nobody hears of a failure. */
const report = (action: string, from?: string) => void eventReport(action, from).catch(() => {})

export const reportEntering = (module: string) => report(`进入${module}模块`, `首页-${module}`)
export const reportLeaving = (module: string) => report(`退出${module}模块`)
