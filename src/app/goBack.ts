import type { Router } from 'vue-router'

/** One step back; from the screen that the app was opened with, home. */
export const goBack = (router: Router) => (router.options.history.state.back ? router.back() : router.push('/'))
