import { eventReport } from '@/api/session'

/** Visits are counted for the statistics: nobody waits for it and nobody hears of a failure. */
export const reportEvent = (action: string, from?: string) => void eventReport(action, from).catch(() => {})
