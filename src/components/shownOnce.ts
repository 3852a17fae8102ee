import { ref, watchSyncEffect } from 'vue'

/** True from the first opening on. Most popups of a screen are never opened, and closed ones would slow its first frame. */
export function useShownOnce(isShown: () => boolean | undefined) {
  const shownOnce = ref(false)
  watchSyncEffect(() => {
    if (isShown()) shownOnce.value = true
  })
  return shownOnce
}
