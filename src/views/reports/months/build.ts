import dayjs from 'dayjs'
import { showDialog } from 'vant'
import { buildReportBalance, type ReportBalanceMonthRow } from '@/api/reports'
import { useAction } from '@/store/kit/action'
import { useUserStore } from '@/store/session/user'

const minutesSince = (time?: string) => dayjs().diff(dayjs(time), 'minute', true)

/** Nothing has changed since it was built: it can be looked at. */
export const isCurrent = ({ reportId, isneedRebuild }: ReportBalanceMonthRow) => Boolean(reportId) && !isneedRebuild

/** Whether a month may be built again, though nothing has changed since. */
export const isBuildAllowed = ({ allowRebuildByTime, buildReportTime }: ReportBalanceMonthRow) =>
  allowRebuildByTime || minutesSince(buildReportTime) > 7

/** Building the report of a month, for the first time or anew. `built` follows. */
export function useBuild(built: () => unknown) {
  const { working, run } = useAction()
  const companyId = useUserStore().getCurrentCompanyId()
  const send = (reportId: number | undefined, yyyyMM: string) => buildReportBalance({ companyId, reportId, yyyyMM })

  function build({ reportId, reportMonth, reportBalance, isneedRebuild }: ReportBalanceMonthRow) {
    if (reportBalance && isneedRebuild !== 1 && reportBalance.isneedRebuild !== 1 && minutesSince(reportBalance.buildReportTime) < 60)
      return showDialog({ title: '提示', message: '重新生成报表的间隔不得低于1小时！' }).catch(() => {})
    return run({
      ask: '确实要生成报表吗？\n生成报表需要一小段时间，\n是否继续？',
      work: () => send(reportId, reportMonth),
      done: '生成成功',
      failed: '生成失败',
      then: built,
    })
  }

  const buildAll = (months: readonly ReportBalanceMonthRow[]) =>
    run({
      ask: `确实要生成${months.length}个月份的报表吗？\n生成报表需要一小段时间，\n是否继续？`,
      async work() {
        for (const { reportId, reportMonth } of months) await send(reportId, reportMonth)
      },
      done: '生成成功',
      failed: '生成失败',
      then: built,
      otherwise: built,
    })
  return { building: working, build, buildAll }
}
