import { onScopeDispose, ref } from 'vue'
import { useAction } from '@/store/kit/action'

const pause = 60

/** SMS codes, one a minute. */
export function useSmsCode() {
  /** Seconds until another one can be asked for; it stands still until the first is sent. */
  const wait = ref(0)
  const { run } = useAction()
  let timer: ReturnType<typeof setInterval> | undefined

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

  /** Resolves to whether the code was sent; a refusal is shown, and the next can be asked for at once. */
  async function ask(send: () => Promise<unknown>, done = '发送成功') {
    stopAt(pause)
    const sent = await run({ work: send, done })
    if (sent) countDown()
    else stopAt(0)
    return sent
  }

  onScopeDispose(() => clearInterval(timer))
  return { wait, ask }
}
