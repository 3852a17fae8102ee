import { onMounted, ref } from 'vue'
import { cameBack } from '@/app/arrival'

/**
 * True once the screen's title bar is drawn: what takes a slow phone longer follows then. Who comes back finds everything in
 * its place at once.
 */
export function useDrawnFrame() {
  const isDrawn = ref(cameBack())
  onMounted(() => {
    if (!isDrawn.value) requestAnimationFrame(() => requestAnimationFrame(() => (isDrawn.value = true)))
  })
  return isDrawn
}
