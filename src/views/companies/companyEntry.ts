import { onMounted } from 'vue'
import { useRouter } from 'vue-router'
import { routeTo } from '@/app/routeTable'
import { useAction } from '@/store/kit/action'
import { newRequestKey } from '@/store/kit/requestKey'
import { useUserStore } from '@/store/session/user'

/** The two ways into a company, by founding one and by asking for entry. */
export function useCompanyEntry() {
  const user = useUserStore()
  const router = useRouter()
  const { running, run } = useAction()
  const companyKey = newRequestKey()
  let applicationKey = newRequestKey()

  const create = (companyName: string, companyDomain: string) =>
    run({
      work: () => user.companyCreate(companyName, companyDomain, undefined, companyKey),
      failed: '创建失败',
      leave: () => router.replace(routeTo('Dashboard')),
    })

  /** The new application then stands in the history. */
  const apply = (inviteCode: string, note: string) =>
    run({
      work: () => user.companyInviteCreate(inviteCode, note, applicationKey),
      then: () => (applicationKey = newRequestKey()),
    })

  return { running, create, apply }
}

/** Reads the user's companies, and the invitations: others may have sent or answered some. */
export function useCompanyLists({ companies = true } = {}) {
  const user = useUserStore()
  onMounted(async () => {
    try {
      if (companies && !user.companyListAll.length) await user.companyListAllLoad()
      await user.companyInviteListAllLoad()
    } catch {
      // The request client has shown what the server said.
    }
  })
}
