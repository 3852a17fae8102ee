import { showDialog } from 'vant'
import type { AccountBalance } from '@/api/journal'
import type { JournalDocument } from '@/store/journal/config'
import { useCompanyStore } from '@/store/masterData/company'
import { useUserStore } from '@/store/session/user'
import { daysAgoDateTime } from '@/utils/dateUtil'
import { right } from '@/utils/rightNames'

interface Limits {
  /** Entries last changed before this time stay as they are. */
  dateLimit?: string
  /** Only what the user or somebody of the same group has booked may be changed. */
  ownOnly: boolean
}

/** As the company has set them. */
export const limitsOf = ({ update_def_days, edit_self }: JournalDocument): Limits => ({
  dateLimit: update_def_days ? daysAgoDateTime(Number(update_def_days)) : '',
  ownOnly: Number(edit_self) > 0,
})

/** Its holders work on everybody's entries, as administrators do. */
const allData = right.allData

/** What the user may do with entries of the journal. The server has the last word. */
export function useEntryRights(limits: () => Limits) {
  const user = useUserStore()
  const company = useCompanyStore()
  const mayDelete = () => user.hasPermissionAny(right.removeEntries, right.journal)
  const mayModify = () => user.hasPermissionAny(right.changeEntries, right.journal)

  const isRecent = ({ lastupdateTime }: Pick<AccountBalance, 'lastupdateTime'>) => (limits().dateLimit ?? '') <= lastupdateTime

  function isOperable({ accountId, checkBankId, createUserid }: Pick<AccountBalance, 'accountId' | 'checkBankId' | 'createUserid'>) {
    if (company.dmAccounts.get(accountId)?.isBarred) return false
    const { isAdmin, permissions = [], groupUserIds = [] } = user.currentCompany
    if (isAdmin || permissions.includes(allData)) return true
    return ((checkBankId === 0 && mayDelete()) || mayModify()) && (!limits().ownOnly || groupUserIds.includes(createUserid))
  }

  return { mayDelete, mayModify, isRecent, isOperable }
}

export type EntryRights = ReturnType<typeof useEntryRights>

export const tellTooOld = () =>
  showDialog({
    title: '提示',
    message: '记账时间超过允许修改或删除的天数！\n可通过“我的》系统设置》日记账配置》可修改天数”延长允许修改的天数。',
    messageAlign: 'left',
  }).catch(() => {})
