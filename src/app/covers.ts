import { watch } from 'vue'
import type { Router } from 'vue-router'
import { placeShown } from './arrival'

/**
 * What covers the screen: pickers, sheets, dialogs, viewers. Each is a step of its own in the history: going back takes away what
 * lies on top, and the screen stays with all that has been typed there.
 */
interface Cover {
  /** One that has none is left by its own button only. */
  close?: () => unknown
}

/** The uppermost last. */
const covers: Cover[] = []

export const uppermostCover = () => covers.at(-1)

export function useCover(isOpen: () => boolean, close?: () => unknown) {
  watch(
    isOpen,
    (open, _, onCleanup) => {
      if (!open) return
      const cover = { close }
      covers.push(cover)
      follow()
      onCleanup(() => {
        covers.splice(covers.indexOf(cover), 1)
        follow()
      })
    },
    { immediate: true },
  )
}

/** How many of them the history knows. */
const steps = () => Number(history.state?.covers ?? 0)

/** The history is going where the app wants it. */
let moving: Promise<void> | undefined
let arrive: (() => void) | undefined
/** The screen is being left: whatever lies on it goes, too. */
let leaving = false

const move = (by: number) =>
  (moving = new Promise<void>((resolve) => {
    arrive = resolve
    history.go(by)
  }).finally(() => (moving = undefined)))

/** The history follows a moment later: often a dialog takes the place of the sheet that has led to it. */
const follow = () => setTimeout(catchUp)

function catchUp() {
  if (moving || leaving) return
  if (steps() > covers.length) return void move(covers.length - steps()).then(catchUp)
  while (steps() < covers.length) history.pushState({ ...history.state, covers: steps() + 1 }, '')
}

// Here, so that it hears of a step before the router, which would take it for leaving the screen.
window.addEventListener('popstate', (event) => {
  if (!arrive && event.state?.position !== placeShown()) return
  event.stopImmediatePropagation()
  if (arrive) arrive()
  else if (steps() < covers.length) uppermostCover()?.close?.()
  arrive = undefined
  follow()
})

/** Ways lead on from the screen, not from what covers it: a step back that comes later would undo them. */
export async function uncover() {
  leaving = true
  while (moving || steps()) await (moving ?? move(-steps()))
}

export function installCovers(router: Router) {
  function arrived() {
    leaving = false
    follow()
  }
  router.beforeEach(uncover)
  router.afterEach(arrived)
  router.onError(arrived)
  const { history } = router.options
  const go = history.go.bind(history)
  history.go = (...step) => void uncover().then(() => go(...step))
}
