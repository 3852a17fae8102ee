import { ref } from 'vue'
import { getPublicInfoMap, type PublicInfo } from '@/api/session'

let last: Partial<PublicInfo> | undefined

/** Whether this server offers it, as far as is known. Without an answer it does: the server itself says no. */
export function useServerOffer(name: 'hasDemo' | 'hasNewCompanies') {
  const isOffered = ref(last && last[name] !== false)
  getPublicInfoMap().then(
    ({ data }) => {
      last = data
      isOffered.value = data?.[name] !== false
    },
    () => (isOffered.value ??= true),
  )
  return isOffered
}
