import { useRouter } from 'vue-router'
import { routeTo } from '@/app/routeTable'
import { reportEvent } from '@/app/usageEvents'

/** The arrow of an area's first screen leads home, and what is left is reported. */
export function useWayHome(leaving: string) {
  const router = useRouter()
  return () => {
    void router.replace(routeTo('Dashboard'))
    reportEvent(leaving)
  }
}
