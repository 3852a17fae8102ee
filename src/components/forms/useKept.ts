import { watch, type Ref } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { cameBack } from '@/app/arrival'

interface Keeping<Kept> {
  /** Everything that the form starts with is there. */
  loaded: Ref<boolean>
  /** Whether a screen leads back to the form. */
  visits: (screen: string) => boolean
  keep: () => Kept
  /** What was kept may be that of another record. */
  isOwn: (kept: Kept) => boolean
  take: (kept: Kept) => unknown
}

/** A form that leads to other screens is as it was left when they lead back. Meanwhile its area's store holds what was filled in. */
export function useKept<Kept extends object>(store: { formModel: Kept }, { loaded, visits, keep, isOwn, take }: Keeping<NoInfer<Kept>>) {
  const kept = store.formModel
  store.formModel = {} as Kept
  if (cameBack() && isOwn(kept)) watch(loaded, () => take(kept), { once: true })
  onBeforeRouteLeave(({ name }) => {
    if (visits(String(name))) store.formModel = keep()
  })
}
