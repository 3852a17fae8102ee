import { onScopeDispose, ref } from 'vue'
import { useAction } from '@/store/kit/action'

const pause = 60

/** SMS codes, one a minute. */
export function useSmsCode() {
  /** Seconds until another one can be asked for; it stands still until the first is sent. */
  const wait = ref(0)
  const { run } = useAction()
  let timer: ReturnType<typeof setInterval> | undefined
  let pending: Promise<boolean> | undefined

  function stopAt(seconds: number) {
    clearInterval(timer)
    wait.value = seconds
  }

  function countDown() {
    const end = Date.now() + pause * 1000
    timer = setInterval(() => {
      // Read from the clock: a phone that sleeps stops the timer.
      wait.value = Math.max(0, Math.ceil((end - Date.now()) / 1000))
      if (wait.value === 0) clearInterval(timer)
    }, 250)
  }

  async function request(send: () => Promise<unknown>, done: string) {
    stopAt(pause)
    const sent = await run({ work: send, done })
    if (sent) countDown()
    else stopAt(0)
    return sent
  }

  /** Resolves to whether the code was sent, once for two taps; a refusal is shown, and the next can be asked for at once. */
  const ask = (send: () => Promise<unknown>, done = '发送成功') => (pending ??= request(send, done).finally(() => (pending = undefined)))

  onScopeDispose(() => clearInterval(timer))
  return { wait, ask }
}
