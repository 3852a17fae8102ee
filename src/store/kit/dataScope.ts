import { right } from '@/utils/rightNames'
import { useUserStore } from '../session/user'

/** Its holders work on everybody's records, as administrators do. */
const allData = right.allData

/**
 * Whether the user may change what this user has recorded, in a company that may have its members change their own alone.
 * Projects and departments as such are nobody's but their group's: who works on everybody's records has no say there.
 */
export function isOperable(createUserid: number, ownOnly: boolean, countsAllData = true) {
  const { isAdmin, permissions = [], groupUserIds = [] } = useUserStore().currentCompany
  return Boolean(!ownOnly || isAdmin || (countsAllData && permissions.includes(allData)) || groupUserIds.includes(createUserid))
}
