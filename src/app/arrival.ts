import type { Router } from 'vue-router'

let place = 0
let backwards = false

/** Whether the user has come back to this screen, by its arrow or the phone's button. */
export const cameBack = () => backwards

export function watchArrivals({ afterEach, options: { history } }: Router) {
  afterEach((_to, _from, failure) => {
    if (failure) return
    const now = Number(history.state.position ?? 0)
    backwards = now < place
    place = now
  })
}
