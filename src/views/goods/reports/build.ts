import { showDialog } from 'vant'
import { createGoodsReport, type GoodsReportMonth } from '@/api/goods'
import { confirmed, failureText, useAction } from '@/store/kit/action'
import { useUserStore } from '@/store/session/user'

const usual = '确实要生成报表吗？\n 生成报表需要一小段时间，\n是否继续？'
const outdatedBefore = '上个月的报表需要先重新生成，否则可能引起本月报表的月初数月末数不准确，是否还要继续生成本月报表？'

type Found = GoodsReportMonth | null | undefined

/** Building the report of a month, for the first time or anew. `built` follows. */
export function useBuild(goodsMenu: number, built: () => unknown) {
  const { running, working, run } = useAction()

  /** Without the report of the month before nobody is warned of it. */
  async function ask(findPrevious: () => Found | Promise<Found>) {
    let previous: Found
    try {
      previous = await findPrevious()
    } catch (error) {
      await showDialog({ title: '生成失败', message: failureText(error) }).catch(() => {})
    }
    return confirmed(Number(previous?.isneedRebuild) === 1 ? outdatedBefore : usual)
  }

  const build = (yyyyMM: string, reportId: string | number = '', previous: () => Found | Promise<Found>) =>
    run({
      ask: () => ask(previous),
      work: () => createGoodsReport({ companyId: useUserStore().getCurrentCompanyId(), goodsMenu, yyyyMM, reportId }),
      done: '生成成功',
      failed: '生成失败',
      then: built,
    })

  return { running, building: working, build }
}
