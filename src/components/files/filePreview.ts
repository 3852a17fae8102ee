import { defineAsyncComponent } from 'vue'
import { whenIdle } from '@/app/whenIdle'

const load = () => import('./MyFilePreview.vue')

/** Turning and zooming take a lot of code. No list or form waits for it: it comes while the user sees that there are files. */
export const FilePreview = defineAsyncComponent(load)
export const fetchFilePreview = () => whenIdle(() => load().catch(() => {}))
