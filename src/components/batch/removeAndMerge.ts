import type { DialogOptions } from 'vant'
import { confirmed, forGood, type useAction } from '@/store/kit/action'
import type { BatchAction, BatchRun } from './useBatch'

interface Records<Row> {
  /** How several of them are called. */
  called?: string
  run: ReturnType<typeof useAction>['run']
  remove: BatchRun<Row>['send']
  /** What the deletions have outdated beside the list. */
  removed?: () => unknown
  merge: (rows: Row[]) => Promise<unknown>
  /** Others can't be ticked. */
  mayRemove?: (row: Row) => boolean
  mayMerge?: (row: Row) => boolean
}

/** What can be done with several records of a kind that can be merged. */
export function removeAndMerge<Row>({ called = '记录', run, remove, removed, merge, mayRemove, mayMerge }: Records<Row>) {
  const question = (count: number, what: string): DialogOptions => ({
    title: '提示',
    message: `您选择了${count}行${called}进行${what}，是否继续？`,
    messageAlign: 'left',
  })

  return [
    {
      name: '批量删除',
      deletes: true,
      takes: mayRemove,
      needs: [1, '请至少勾选一条记录进行删除'],
      async start(ticked, { run }) {
        if (await confirmed(forGood(question(ticked.length, '批量删除')))) await run(ticked, { verb: '删除', send: remove, then: removed })
      },
    },
    {
      name: '合并',
      takes: mayMerge,
      needs: [2, '请至少勾选两条记录进行合并'],
      start: (ticked, { finish }) =>
        run({
          ask: question(ticked.length, '批合并'),
          work: () => merge(ticked.map(({ row }) => row)),
          done: '合并成功',
          failed: '合并失败',
          then: finish,
        }),
    },
  ] satisfies BatchAction<Row>[]
}
