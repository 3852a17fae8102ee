import { useUserManageStore, type Member } from '@/store/companies'
import { confirmed, forGood } from '@/store/kit/action'

/**
 * Asked before members lose the right to approve, or leave: what waits for them goes back to who has filed it. Where nothing does,
 * `question` alone is asked, if there is one.
 */
export async function mayLose(loses: (member: Member) => boolean, question = '') {
  const losing = (await useUserManageStore().userListLoad()).filter((member) => member.waiting && loses(member))
  const names = losing.map(({ userName }) => `【${userName}】`).join('')
  const count = losing.reduce((sum, { waiting }) => sum + waiting, 0)
  const told = count ? `有${count}张单据正等${names}审批，会退回给提交人。` : ''
  return !(told || question) || confirmed(forGood(told + (question || '确定要继续吗？')))
}
