import { showConfirmDialog, showDialog, showNotify, showToast, type DialogOptions } from 'vant'
import { onScopeDispose, ref } from 'vue'
import type { RequestError } from '@/api/request'
import { signedOutText, signInAgain } from './signInAgain'

const noAnswer = '没有收到服务器的答复，请核对后再试。'

/** What to tell the user of a failure. */
export function failureText(error: unknown, fallback = noAnswer) {
  const { response, isRequestError } = error as Partial<RequestError>
  if (isRequestError) return response?.data?.msg || (response ? fallback : noAnswer)
  return (error as Error | undefined)?.message || fallback
}

async function askToSignIn(title: string) {
  const answers = { confirmButtonText: '去登录', cancelButtonText: '留在此页' }
  if (await confirmed({ title, message: signedOutText, ...answers })) signInAgain()
}

/** At the top of the screen, where it lets the user go on. */
function noticeFailure(title: string, error: unknown) {
  const message = failureText(error)
  if (message) showNotify({ type: 'warning', message: `${title}：${message}` })
}

export function showFailure(title: string, error: unknown, fallback?: string) {
  if ((error as Partial<RequestError>).response?.status === 401) return void askToSignIn(title)
  const message = failureText(error, fallback)
  if (message) void showDialog({ title, message }).catch(() => {})
}

/** Tells whether the user has left the screen meanwhile: then nobody is there to be led on or told. */
export function useLeft() {
  let left = false
  onScopeDispose(() => (left = true), true)
  return () => left
}

/** A text under the title "提示", a dialog of its own, or several questions. */
export type Ask = string | DialogOptions | (() => Promise<boolean>)

interface Action<T> {
  /** Asked first. */
  ask?: Ask
  work: () => Promise<T>
  /** Shown after the work is done. */
  done?: string
  /** Title of the dialog when it fails. */
  failed?: string
  /** Text of that dialog when the server gives none. */
  fallback?: string
  /** A notice at the top takes the dialog's place. */
  asNotice?: boolean
  /** The request client shows what the server refuses: only a missing answer is left to tell. */
  refusalsShown?: boolean
  /** What follows an accepted write, such as reloading a list: its failure is none of the write. */
  then?: (result: T) => unknown
  /** What follows a failure: somebody may have been quicker, or the answer got lost, so what is shown is read anew. */
  otherwise?: () => unknown
  /** Where the screen leads after that, unless the user was quicker and has left it. */
  leave?: (result: T) => unknown
}

/**
 * Runs one action at a time: while `running`, further taps do nothing. Resolves to whether the work was done.
 * `working` leaves out the time in which the user is asked: there is something to wait for.
 */
export function useAction() {
  const running = ref(false)
  const working = ref(false)
  const hasLeft = useLeft()

  /** Where what the user was asked by has changed by the time of storing, the question comes again. */
  async function agreed<T>({ ask, work }: Pick<Action<T>, 'ask' | 'work'>, tries = 5): Promise<{ result: T } | undefined> {
    if (ask && !(await (typeof ask === 'function' ? ask() : confirmed(ask)))) return undefined
    working.value = true
    try {
      return { result: await work() }
    } catch (error) {
      if (!ask || tries === 1 || (error as Partial<RequestError>).response?.status !== 412) throw error
    } finally {
      working.value = false
    }
    return agreed({ ask, work }, tries - 1)
  }

  async function run<T>({
    ask,
    work,
    done,
    failed = '',
    fallback,
    asNotice,
    refusalsShown,
    then,
    otherwise,
    leave,
  }: Action<T>): Promise<boolean> {
    if (running.value) return false
    running.value = true
    try {
      const accepted = await agreed({ ask, work })
      if (!accepted) return false
      const { result } = accepted
      if (done) showToast(done)
      await settled(then?.(result))
      if (!hasLeft()) await settled(leave?.(result))
      return true
    } catch (error) {
      const { response } = error as Partial<RequestError>
      // Of an ended session, and of a record that somebody else has changed, the request client says nothing.
      const isShown = refusalsShown && response && ![401, 409, 412].includes(response.status)
      if (asNotice) noticeFailure(failed, error)
      else if (!isShown) showFailure(failed, error, fallback)
      void settled(otherwise?.())
      return false
    } finally {
      running.value = false
    }
  }
  return { running, working, run }
}

const settled = (outcome: unknown) => Promise.resolve(outcome).catch(() => {})

const asDialog = (question: string | DialogOptions, title = '提示') =>
  typeof question === 'string' ? { title, message: question } : question

/** The question before something that can't be undone: it is confirmed in red. */
export const forGood = (question: string | DialogOptions): DialogOptions => ({ ...asDialog(question), confirmButtonColor: 'var(--red)' })

export const confirmed = (question: string | DialogOptions, title?: string) =>
  showConfirmDialog(asDialog(question, title)).then(
    () => true,
    () => false,
  )
