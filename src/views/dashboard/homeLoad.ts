import { onMounted, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { getCompanyInviteListWait } from '@/api/session'
import { routeTo } from '@/app/routeTable'
import { fetchNext } from '@/app/areaScreens'
import { whenIdle } from '@/app/whenIdle'
import { useDashboardStore } from '@/store/dashboard'
import { goodsMenusOf } from '@/store/goods/menus'
import { resetStore } from '@/store/kit/registry'
import { useUserStore } from '@/store/session/user'
import { right } from '@/utils/rightNames'

/** Where most people go from here. */
const likelyNext = ['AccountBalanceIndex', 'AccountBalanceRjzEdit'] as const

/** Everything that the home screen reads, and what the screens behind it find ready. */
export function useHomeLoad() {
  const router = useRouter()
  const user = useUserStore()
  const dashboard = useDashboardStore()
  const may = user.hasPermissionAny

  const balancesFailed = ref(false)
  /** Missing until they are read for the first time. */
  const goodsMenus = shallowRef<Awaited<ReturnType<typeof goodsMenusOf>>>()
  const hasMessages = ref(false)

  async function balancesLoad() {
    balancesFailed.value = false
    try {
      await Promise.all([
        may(right.overview, right.accountTypes) && dashboard.accountTypeYeLoad(),
        may(right.overview) && dashboard.jfDfYeLoad(),
        may(right.overview, right.accountTypes) && may(right.reconcile) && dashboard.accountNeedCheckBankLoad(),
      ])
    } catch (error) {
      balancesFailed.value = true
      throw error
    }
  }

  /** Without an answer they stay as they are; one that comes after another company was chosen is dropped. */
  async function goodsMenusLoad() {
    const { currentCompanyId } = user
    const menus = await goodsMenusOf(currentCompanyId).catch(() => goodsMenus.value ?? {})
    if (user.currentCompanyId === currentCompanyId) goodsMenus.value = menus
  }

  /** The journal's code is large and shows nothing here: it comes last. */
  async function journalLoad() {
    const { useRjzStore } = await import('@/store/journal/rjz')
    const rjz = useRjzStore()
    await Promise.all([rjz.currentMonthDataLoad(), rjz.needConfig()])
  }

  /** Orders and stock wait for these lists, which are read one after the other. */
  async function catalogueLoad() {
    const { useStuffStore } = await import('@/store/catalogue/stuff')
    await useStuffStore().stuffDefaultLoad()
  }

  async function messagesLoad() {
    const { data } = await getCompanyInviteListWait()
    hasMessages.value = Boolean(data?.length)
  }

  async function load() {
    resetStore('form')
    if (!user.userInfo.mobileShow) return router.replace(routeTo('LoginByWeChatBindMobile', { type: 2 }))
    if (!user.currentCompanyId) {
      const [first] = user.companyList
      // With the company all this is loaded again, see below.
      return first ? user.changeCurrentCompany(first.companyId) : router.replace(routeTo('CompanyCreateOrJoin'))
    }
    void goodsMenusLoad()
    messagesLoad().catch(() => {})
    await balancesLoad()
    await user.powerMenuLoad()
    if (may(right.overview) && may(right.journal)) await journalLoad()
  }

  /** What goes wrong the request client tells; the menus work all the same. */
  const start = () =>
    void load()
      .catch(() => {})
      .then(() => {
        fetchNext(...likelyNext)
        whenIdle(() => catalogueLoad().catch(() => {}))
      })

  /** The list of companies opens: whoever looks at it wants to see how things stand now. */
  async function refresh() {
    const { currentCompanyId } = user
    dashboard.$reset()
    resetStore('rjz')
    // What there is to load depends on the member's rights, which may have changed.
    await user.loadUserInfo().catch(() => {})
    if (user.currentCompanyId === currentCompanyId) start()
  }

  const rights = () => [user.currentCompany.isAdmin, ...(user.currentCompany.permissions ?? [])].join()
  watch([() => user.currentCompanyId, rights], ([companyId], [before]) => {
    if (companyId !== before) goodsMenus.value = undefined
    start()
  })
  onMounted(start)

  return { balancesFailed, goodsMenus, hasMessages, start, refresh }
}
