import { defineStore } from 'pinia'
import { markRaw, onScopeDispose, type Ref } from 'vue'
import { cameBack, placeShown } from '@/app/arrival'

/** What is held of screens for who comes back to them, by their place in the history and by their parts. It goes with the company. */
const useLeftScreens = defineStore('leftScreens', { state: () => ({ parts: {} as Record<string, object> }) })

/**
 * Whoever goes on from a screen and comes back finds what he has filled in: `keep` is asked for it as he goes, and `take` gets it
 * when he is back. Who leaves by the way that he came has done with it.
 */
export function useKept<Kept extends object>(part: string, keep: () => Kept | false, take: (kept: Kept) => unknown) {
  const { parts } = useLeftScreens()
  const place = placeShown()
  const key = `${place} ${part}`
  const kept = parts[key] as Kept | undefined
  delete parts[key]
  if (kept && cameBack()) take(kept)
  onScopeDispose(() => {
    const left = placeShown() > place && keep()
    if (left) parts[key] = markRaw(left)
  })
}

/** Single values of a screen, to be found again: `keepValues({ isOpen })`, or all of a record by `toRefs`. */
export const keepValues = (values: Record<string, Ref>) =>
  useKept(
    Object.keys(values).join(),
    () => Object.fromEntries(Object.entries(values).map(([name, { value }]) => [name, value])),
    (kept) => Object.entries(kept).forEach(([name, value]) => (values[name].value = value)),
  )
