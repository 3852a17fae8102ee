import { onScopeDispose, shallowRef } from 'vue'
import { today } from '@/utils/dateUtil'

/** For a screen that stays open: `work` follows whenever the phone is taken up again. */
export function onTakenUp(work: () => unknown) {
  const look = () => document.visibilityState === 'visible' && work()
  document.addEventListener('visibilitychange', look)
  onScopeDispose(() => document.removeEventListener('visibilitychange', look))
}

/** For a screen that stays open: `work` follows when another day has begun, on the phone or in the company's books. */
export function onNewDay(work: () => unknown) {
  let day = today()
  function look() {
    if (day === today()) return
    day = today()
    work()
  }
  const timer = setInterval(look, 1000)
  onScopeDispose(() => clearInterval(timer))
  onTakenUp(look)
}

/** What is made of today's date, and made anew on the next one. */
export function ofToday<Made>(make: () => Made) {
  const made = shallowRef(make())
  onNewDay(() => (made.value = make()))
  return made
}
