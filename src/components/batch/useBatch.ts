import { showDialog } from 'vant'
import { computed, reactive, ref, shallowRef, type Ref, type VNodeChild } from 'vue'
import { failureText } from '@/store/kit/action'
import { marksOf } from '../lists/listConfig'

export interface Ticked<Row> {
  row: Row
  /** As the list counts it. */
  number: number
}

/** One request for each row, which succeeds or fails on its own, and what the user is told of them. */
export interface BatchRun<Row> {
  /** 删除 or 修改. */
  verb: string
  send: (row: Row) => Promise<unknown>
  /** Lines about single rows, by their numbers. Without `accepted`, only those that failed have one. */
  accepted?: (number: number) => string
  refused?: (number: number, reason: string) => string
  /** The last line, in place of how many were accepted. */
  summary?: (answered: number) => VNodeChild
  /** What the requests have outdated. */
  then?: () => unknown
}

interface Controls<Row> {
  run: (ticked: readonly Ticked<Row>[], how: BatchRun<Row>) => Promise<void>
  /** For what is done with one request: nothing is ticked any more, and the list is read anew. */
  finish: () => void
}

/** What can be done with several rows at once. */
export interface BatchAction<Row> {
  name: string
  deletes?: boolean
  /** Other rows can't be ticked for it. */
  takes?: (row: Row) => boolean
  /** How many rows it needs, and what is said when fewer are ticked. */
  needs?: readonly [count: number, message: string]
  start: (ticked: readonly Ticked<Row>[], controls: Controls<Row>) => unknown
}

interface Progress extends Pick<BatchRun<never>, 'verb' | 'summary'> {
  answered: number
  accepted: number
  /** In the order of the answers. */
  lines: { text: string; alarming: boolean }[]
  done: boolean
}

/** More at a time would wait in the browser until they count as unanswered. */
const atOnce = 30

interface Options<Row> {
  rows: () => readonly Row[]
  actions: readonly BatchAction<Row>[]
  isLocked?: (row: Row) => boolean
  selecting?: Ref<boolean>
  /** What was chosen last is still chosen for whoever gives up and holds another row. */
  remembers?: boolean
  /** Whatever became of them, the rows are not what the list shows any more. */
  finished: () => unknown
}

/** Rows of a list are ticked, and something is done with all of them. `BatchFrame` shows it around the list. */
export function useBatch<Row extends object>({
  rows,
  actions,
  isLocked = () => false,
  selecting = ref(false),
  remembers,
  finished,
}: Options<Row>) {
  const action = shallowRef<BatchAction<Row> | undefined>(actions[0])
  const allTicked = ref(false)
  const progress = shallowRef<Progress>()
  const menuShown = ref(false)

  const canTick = (row: Row) => !isLocked(row) && (action.value?.takes?.(row) ?? true)

  const ticked = computed(() =>
    rows()
      .map((row, index): Ticked<Row> => ({ row, number: index + 1 }))
      .filter(({ row }) => marksOf(row).isChecked && canTick(row)),
  )

  function choose(name: string) {
    action.value = actions.find((other) => other.name === name) ?? action.value
    selecting.value = true
  }

  function tickAll() {
    allTicked.value = !allTicked.value
    for (const row of rows()) if (canTick(row)) marksOf(row).isChecked = allTicked.value
  }

  function untick() {
    for (const row of rows()) marksOf(row).isChecked = false
    allTicked.value = false
    selecting.value = false
  }

  /** Whoever gives up begins anew the next time. */
  function leave() {
    untick()
    if (!remembers) action.value = actions[0]
  }

  function start() {
    if (!action.value) return
    const [least, message] = action.value.needs ?? [1, '请至少勾选一条记录']
    if (ticked.value.length < least) return showDialog({ title: '提示', message }).catch(() => {})
    return action.value.start(ticked.value, { run, finish })
  }

  const run: Controls<Row>['run'] = async (chosen, { verb, send, accepted, refused, summary, then }) => {
    const state: Progress = reactive({ verb, summary, answered: 0, accepted: 0, lines: [], done: false })
    progress.value = state
    const waiting = chosen.values()
    async function work() {
      for (const { row, number } of waiting) {
        try {
          await send(row)
          state.accepted++
          if (accepted) state.lines.push({ text: accepted(number), alarming: false })
        } catch (error) {
          const reason = failureText(error)
          state.lines.push({ text: refused?.(number, reason) ?? `第${number}条记录${reason}`, alarming: Boolean(accepted) })
        }
        state.answered++
      }
    }
    await Promise.all(Array.from({ length: atOnce }, work))
    state.done = true
    then?.()
  }

  function finish() {
    progress.value = undefined
    untick()
    finished()
  }

  /** What the frame shows and does. */
  const batch = reactive({
    selecting,
    /** As menus take them. */
    actions: actions.map(({ name, deletes }) => ({ name, color: deletes ? 'var(--red)' : undefined })),
    action: computed((): Pick<BatchAction<never>, 'name' | 'deletes'> | undefined => action.value),
    menuShown,
    showMenu: (on: boolean) => (menuShown.value = on),
    count: computed(() => ticked.value.length),
    allTicked,
    progress,
    choose,
    tickAll,
    leave,
    start,
    finish,
  })

  return { batch, canTick, action }
}

export type Batch = ReturnType<typeof useBatch>['batch']
