/*
 * Starts the app: the imports without names run first for their effects, then the router, stores
 * and plugins are put in place before mounting. The splash goes only when both the first screen
 * and the page's style are there.
 */
import './ahead'
import './olderPhones'
import './firstScreen'
import dayjs from 'dayjs'
import 'dayjs/locale/zh-cn'
import 'vant/es/dialog/style'
import 'vant/es/notify/style'
import 'vant/es/toast/style'
import { showDialog } from 'vant'
import { createApp } from 'vue'
import { forgetEarly } from '@/api/currentUser'
import { onFailure } from '@/api/request'
import { directivesPlugin } from '@/directives/directivesPlugin'
import { installStores } from '@/store/kit/registry'
import { pageStyle } from './code'
import { filters } from './filters'
import App from './App.vue'
import { createAppRouter } from './router'
import { followRights } from './followRights'
import './popups'
import { installBackButton, shellPlugin } from './shell'
import './theme.css'

onFailure((failure) => showDialog(failure).catch(() => {}))
dayjs.locale('zh-cn')

const router = createAppRouter()
const app = createApp(App)
app.use(router)
installBackButton(router)
installStores(app)
followRights(router)
app.config.globalProperties.$filters = filters
app.use(shellPlugin, router)
app.mount('#app')
/** One that fails is followed by another one. */
const firstScreen = (): Promise<void> => router.isReady().catch(firstScreen)
/**
 * A failed navigation makes `firstScreen` wait for the next one, so it never rejects. Only
 * `pageStyle` can therefore lead to the `unreached` event.
 */
const shown = Promise.all([firstScreen(), pageStyle()])
shown.then(
  () => {
    document.getElementById('splash')?.remove()
    sessionStorage.removeItem('openedAgain')
    forgetEarly()
  },
  () => dispatchEvent(new Event('unreached')),
)
app.use(directivesPlugin)
