import { onBeforeUnmount, onMounted } from 'vue'
import { useRouter } from 'vue-router'
import { useUserStore } from '@/store/user'

const left = { userId: 0, top: 0 }

/** Whoever comes back finds the screen where they left it; menus, which lead to its top, say so themselves. */
export function useKeptScroll() {
  const { userId = 0 } = useUserStore().userInfo
  onMounted(() => window.scrollTo(0, left.userId === userId ? left.top : 0))
  onBeforeUnmount(useRouter().beforeEach(() => void Object.assign(left, { userId, top: window.scrollY })))
}
