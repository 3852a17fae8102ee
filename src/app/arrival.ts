import type { Router } from 'vue-router'

let place = 0
let backwards = false

/** Whether the user has come back to this screen, by its arrow or the phone's button. */
export const cameBack = () => backwards

/** Where the screen that is shown stands in the history. */
export const placeShown = () => place

const placeIn = ({ options: { history } }: Router) => Number(history.state.position ?? 0)

/** Whether the navigation on its way leads back to a screen that was shown before. */
export const leadsBack = (router: Router) => placeIn(router) < place

export function watchArrivals(router: Router) {
  router.afterEach((_to, _from, failure) => {
    if (failure) return
    backwards = leadsBack(router)
    place = placeIn(router)
  })
}
