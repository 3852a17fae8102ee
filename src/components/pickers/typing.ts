/** What is typed in one go is asked for once. */
export function oncePaused(ask: () => unknown) {
  let pause: ReturnType<typeof setTimeout> | undefined
  return () => {
    clearTimeout(pause)
    pause = setTimeout(ask, 280)
  }
}
