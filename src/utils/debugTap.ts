import type { Router } from 'vue-router'

let taps = 0
let forgetting: ReturnType<typeof setTimeout> | undefined

/** Six quick taps, on whatever screens, open the debug screen. */
export function debugTap(router: Pick<Router, 'push'>) {
  clearTimeout(forgetting)
  taps++
  if (taps > 5) {
    taps = 0
    void router.push('/debug/index')
  } else {
    forgetting = setTimeout(() => (taps = 0), 3000)
  }
}
