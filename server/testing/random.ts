/** Numbers below a limit, the same for the same seed. */
export function random(seed: number) {
  let state = seed * 0x9e3779b1
  return (limit: number) => {
    state = (Math.imul(state, 1103515245) + 12345) >>> 0
    return (state >>> 8) % limit
  }
}
