import { onScopeDispose } from 'vue'
import { today } from '@/utils/dateUtil'

/** For a screen that stays open: `work` follows when another day has begun, on the phone or in the company's books. */
export function onNewDay(work: () => unknown) {
  let day = today()
  function look() {
    if (day === today()) return
    day = today()
    work()
  }
  const timer = setInterval(look, 1000)
  document.addEventListener('visibilitychange', look)
  onScopeDispose(() => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', look)
  })
}
