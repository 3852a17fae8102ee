import { showDialog, showToast, type DialogOptions } from 'vant'
import { computed, reactive, ref } from 'vue'
import type { UploadPath } from '@/api/files'
import type { RequestError } from '@/api/request'
import { failureText, useAction, useLeft } from '@/store/kit/action'
import { newRequestKey } from '@/store/kit/requestKey'
import { deepCopy } from '@/utils/commonUtil'
import { uploadAttachments, type AttachmentItem } from '../files/attachments'
import type { Member } from '../lists/listConfig'
import { isNewer, read, takeChanges, written } from './changedMeanwhile'
import { useFolding } from './folding'
import { keepOfToday } from './ofToday'
import { passes, question, type Hurdle } from './questions'

export interface FormParts<Model extends object, Result> {
  /** The form while nothing is filled in. */
  blank: () => Model
  /** What it starts with beyond that: for a change the record. `undefined`: there is none. What was filled in meanwhile stays. */
  open?: () => Promise<Partial<Model> | undefined> | Partial<Model> | undefined
  /** Can be filled in while what it starts with is still on its way. */
  isNew?: boolean
  /** Comes before the rules of the rows: what they need is waited for, and `false` ends the saving. */
  before?: () => unknown
  /** Then the user may be asked something, and give up on saving. `next`: by the second button. */
  ask?: (next: boolean) => Promise<boolean>
  /** Stands in the way once each row is as its rules want it, one after the other. */
  hurdles?: (model: Model) => readonly Hurdle[]
  /** The member with the attachments, and where they are kept. */
  files?: readonly [member: Member<Model>, path: UploadPath]
  /** Asked once the attachments are stored. */
  lastQuestion?: (model: Model) => DialogOptions | false
  /**
   * `pics`: what the record keeps of its attachments. A second tap after a time-out sends the same `requestKey`.
   * `changes`: what the user has changed, where the rest can be left out.
   */
  save: (model: Model, sent: { pics: string; requestKey: string; changes: Partial<Model> }) => Promise<Result>
  done?: string
  failed?: string
  /** The request client shows what the server refuses. */
  refusalsShown?: boolean
  /** What a refusal outdates: the record may have changed meanwhile, so the form reads it anew. */
  refused?: () => unknown
  /** What else has been stored meanwhile took the place of what the user had put there: what follows from that is worked out anew. */
  overruled?: (stored: Partial<Model>, names: readonly string[]) => unknown
  /** What an accepted record outdates. */
  saved?: (result: Result) => unknown
  /** Where the screen leads after that. `next`: to another record on the same screen. */
  leave?: (end: { next: boolean; result: Result; model: Model }) => unknown
}

/** What of a form its screen keeps while others are looked at. */
interface Kept<Model> {
  values: Partial<Model>
  open: Member<Model>[]
  requestKey: string
  unanswered: Model[]
  /** What a stored record was when the user began to change it. */
  start?: Record<string, string>
}

/** The state of a form, for `FormPage` or `FormDialog` to draw. */
export function useForm<Model extends object, Result = unknown>(parts: FormParts<Model, Result>) {
  const {
    blank,
    open,
    isNew,
    before,
    ask,
    hurdles,
    files,
    lastQuestion,
    save,
    done,
    failed = '保存失败',
    refusalsShown,
    refused,
    overruled,
    saved,
    leave,
  } = parts
  const model = reactive(blank()) as Model
  const state = ref<'loading' | 'failed' | 'empty' | 'ready'>('loading')
  const { running, run } = useAction()
  /** It is the user's turn. */
  const asking = ref(false)
  let requestKey = newRequestKey()

  const folding = useFolding(model)

  /** As it was before the user changed anything. */
  const start = written(model)
  /** Until everything is there that it starts with: what it was left with. */
  let kept: Kept<Model> | undefined
  /** What was sent and may have been stored, though nobody has said so. */
  let unanswered: Model[] = []
  /** What stood there instead. */
  const replaced: Partial<Model> = {}

  /** Not for one that was begun before. */
  let stands = isNew && keepOfToday(model, blank)

  function changed() {
    const now = written(model)
    return (name: string) => now[name] !== start[name] || Boolean(kept && name in kept.values)
  }

  /** What the user has changed stays, but for what somebody else has changed since he left. */
  function take(found: Partial<Model> = {}) {
    const isChanged = changed()
    const left = kept
    kept = undefined
    if (left) {
      Object.assign(replaced, found)
      folding.foldAll(left.open)
    }
    if (left?.start && isNewer(found, left.start)) {
      Object.assign(model, read(left.start), left.values)
      Object.assign(start, left.start)
      try {
        takeChanges(found, model, start, unanswered, overruled)
      } catch (error) {
        void showDialog(question(failureText(error))).catch(() => {})
      }
      return
    }
    Object.assign(model, Object.fromEntries(Object.entries(found).filter(([name]) => !isChanged(name))))
    Object.assign(start, written(found))
  }

  async function load() {
    try {
      const found = open ? await open() : {}
      take(found)
      if (stands) void stands()
      state.value = found ? 'ready' : 'empty'
    } catch {
      // The request client has told why.
      state.value = 'failed'
    }
  }
  // Screens declare what it needs below the form.
  let opened = Promise.resolve().then(load)

  /** What wasn't checked when the user left isn't stored. */
  const hasLeft = useLeft()

  /** What is saved, if it can be. An answer that comes later changes the form, not this. Each attachment is told how far it got. */
  async function checked(next: boolean, validate: () => Promise<boolean>) {
    await opened
    if (state.value !== 'ready' || (await before?.()) === false || hasLeft()) return undefined
    asking.value = true
    try {
      if ((ask && !(await ask(next))) || !(await validate())) return undefined
      const fixed: Model = { ...deepCopy(model), ...(files && { [files[0]]: [...attachmentsOf(model)] }) }
      for (const hurdle of hurdles?.(fixed) ?? []) if (!(await passes(hurdle))) return undefined
      return fixed
    } finally {
      asking.value = false
    }
  }

  const attachmentsOf = (form: Model) => (files ? (form[files[0]] as AttachmentItem[]) : [])

  async function readAnew() {
    await refused?.()
    return open?.()
  }

  async function store(fixed: Model) {
    const pics = files ? await uploadAttachments(attachmentsOf(fixed), files[1]) : ''
    if (!(await passes(lastQuestion?.(fixed)))) return false
    const send = (form: Model) => {
      unanswered.push(form)
      const isChanged = changed()
      const changes = Object.fromEntries(Object.entries(form).filter(([name]) => isChanged(name))) as Partial<Model>
      return save(form, { pics, requestKey, changes })
    }
    try {
      return { result: await send(fixed) }
    } catch (error) {
      const { status } = (error as Partial<RequestError>).response ?? {}
      if (status === 409 || status === 412) unanswered.pop()
      if (status === 409 && open) {
        const stored = await readAnew().catch(() => Promise.reject(error))
        const seen = stored && takeChanges(stored, model, start, unanswered, overruled)
        if (seen) return { result: await send({ ...fixed, ...seen }) }
      } else if (refused && (status === 400 || status === 409)) {
        opened = Promise.resolve(refused()).then(load, load)
      }
      throw error
    }
  }

  return {
    model,
    folding,
    state: computed(() => (isNew && state.value === 'loading' ? 'ready' : state.value)),
    /** Everything that it starts with is there. */
    loaded: computed(() => state.value === 'ready'),
    retry() {
      state.value = 'loading'
      opened = load()
    },
    /** The record has changed on the server. */
    refresh: () => (opened = load()),
    /** Another record begins. */
    reset() {
      Object.assign(model, blank())
      Object.assign(start, written(model))
      requestKey = newRequestKey()
      unanswered = []
      if (stands) void stands()
    },
    saving: computed(() => running.value && !asking.value),
    replaced,

    /** All of a new record, and of a stored one what the user has changed. */
    keep(): Kept<Model> {
      const isWhole = isNew && state.value === 'ready'
      const isChanged = changed()
      const values = Object.fromEntries(Object.entries(model).filter(([name]) => isWhole || isChanged(name)))
      const began = isNew ? undefined : state.value === 'ready' ? { ...start } : kept?.start
      return { values: values as Partial<Model>, open: [...folding.open], requestKey, unanswered, start: began }
    },
    takeBack(left: Kept<Model>) {
      stands = false
      kept = left
      ;({ requestKey, unanswered } = left)
      const found = { ...model }
      Object.assign(replaced, found)
      Object.assign(model, left.values)
      if (state.value === 'ready') take(found)
    },

    /** Resolves to whether the record is stored. */
    async save(next: boolean, validate: () => Promise<boolean>) {
      let fixed: Model | undefined
      let stored: Awaited<ReturnType<typeof store>> = false
      await run({
        ask: async () => Boolean((fixed = await checked(next, validate))),
        work: async () => (stored = await store(fixed!)),
        failed,
        refusalsShown,
        then(stored) {
          if (!stored) return
          requestKey = newRequestKey()
          unanswered = []
          if (done) showToast(done)
          return saved?.(stored.result)
        },
        leave: (stored) => stored && leave?.({ next, result: stored.result, model }),
      })
      return Boolean(stored)
    },
  }
}

export type Form<Model extends object> = ReturnType<typeof useForm<Model>>
