import { defineAsyncComponent, defineComponent, h, onMounted } from 'vue'
import { whenIdle } from '@/app/whenIdle'
import { offerAgain } from '../later'
import WaitOverlay from '../WaitOverlay.vue'

const load = () => import('./MyFilePreview.vue')

const Waiting = defineComponent({ inheritAttrs: false, render: () => h(WaitOverlay, { show: true }) })

/** Closes at once, so that the next tap tries again. */
const NotLoaded = defineComponent({
  inheritAttrs: false,
  emits: ['backClick'],
  setup(_, { emit }) {
    onMounted(() => emit('backClick'))
    return () => null
  },
})

/** Turning and zooming take a lot of code. No list or form waits for it: it comes while the user sees that there are files. */
export const FilePreview = defineAsyncComponent({
  loader: load,
  loadingComponent: Waiting,
  errorComponent: NotLoaded,
  onError: async (error, retry, fail) => (await offerAgain('附件', error, retry)) || fail(),
})
export const fetchFilePreview = () => whenIdle(() => load().catch(() => {}))
