import { useAction } from '@/store/kit/action'

/** What is linked to the payment of a claim or an application. */
export interface Linked<Row> {
  /** What it is linked to, and where it stays. */
  question: readonly [paid: '报销单' | '申请单', place: string]
  unlink: (row: Row) => Promise<unknown>
  /** It is out: reads what has changed by that. */
  unlinked: (row: Row) => unknown
}

export function useUnlinking(closeSheet: () => unknown) {
  const { working, run } = useAction()

  function unlink<Row>({ question: [paid, place], unlink, unlinked }: Linked<Row>, row: Row) {
    closeSheet()
    return run({
      ask: `确实要移出吗？\n移出仅移除与当前${paid}的关联，\n在${place}记录仍保留。`,
      work: () => unlink(row),
      done: '移出成功',
      failed: '移出失败',
      then: () => unlinked(row),
    })
  }
  return { working, unlink }
}
