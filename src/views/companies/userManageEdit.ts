/*
 * Defines the form in which an administrator changes a member's alias, role, administrator's
 * rights and notices. `open` finds the member and turns the stored notice text into one tick for
 * each kind. Before saving, the hurdles ask about rights that would be lost. `save` then sends
 * what was changed, and marks the member list and the user's own data as stale.
 */
import { getUserRoleRightsById, updateCompanyUserRole } from '@/api/companies'
import type { FormRow } from '@/components/forms/formTable'
import { question } from '@/components/forms/questions'
import { recordForm } from '@/components/records/recordScreens'
import { useUserStore } from '@/store/session/user'
import { useUserManageStore, type Member } from '@/store/companies'
import { right } from '@/utils/rightNames'
import { validateUtil } from '@/utils/validateUtil'
import { mayLose } from './losingApprovers'

const notices = {
  balance: '有权接收日记账变动通知',
  shouldInc: '有权接收应收账到期提醒',
  shouldPay: '有权接收应付账到期提醒',
}

type Notice = keyof typeof notices
type Settings = Member & Partial<Record<Notice, number>>

const kinds = Object.keys(notices) as Notice[]

/** Ticks for the notices that the member may get; none while the text says nothing. */
function readNotices({ isAllowReceiveWxmsg }: Member): Partial<Record<Notice, number>> {
  try {
    // The text `{"balance":"1"}` gives balance 1 and the other two 0, while `{}` gives no ticks at
    // all. The inner `Number` is needed because the text '0' would count as true. Text that can't
    // be parsed, or is `null`, ends in the `catch`.
    const saved: Record<string, unknown> = JSON.parse(isAllowReceiveWxmsg)
    return Object.keys(saved).length ? Object.fromEntries(kinds.map((kind) => [kind, Number(Boolean(Number(saved[kind])))])) : {}
  } catch {
    return {}
  }
}

/**
 * Writes all three kinds, as the texts '1' and '0', whichever of them was changed.
 */
const writeNotices = (settings: Settings) => JSON.stringify(Object.fromEntries(kinds.map((kind) => [kind, settings[kind] ? '1' : '0'])))

const fixed = (name: keyof Member, label: string, text = (member: Settings) => String(member[name] ?? '')): FormRow<Settings> => ({
  name,
  label,
  type: 'line',
  text,
})

/** Whether the user would take it from himself. */
function isOwnRight(userId: number) {
  const { userInfo, currentCompany } = useUserStore()
  return userId === userInfo.userId && Boolean(currentCompany.isAdmin)
}

export const UserManageEdit = recordForm({
  title: '修改',
  id: 'userId',
  fields: [
    fixed('loginAccount', '编号'),
    fixed('userName', '姓名'),
    fixed('mobileShow', '手机尾号'),
    fixed('email', '电子邮箱'),
    fixed('isAvalible', '是否有效', ({ isAvalible }) => (isAvalible === 1 ? '是' : '否')),
    {
      name: 'userAlias',
      label: '备注别名',
      placeholder: '请输入备注别名',
      rules: [{ pattern: validateUtil.safeName, message: '请输入正确的别名。' }],
    },
    { name: 'roleId', label: '角色', type: 'choice', placeholder: '点击选择', options: () => useUserManageStore().roleOptions },
    { name: 'isAdmin', label: '管理员（勾选后，将具有全部权限）', type: 'tick' },
    ...kinds.map((kind): FormRow<Settings> => ({
      name: kind,
      label: notices[kind],
      type: 'tick',
      // Without a role there are no notices to choose, and a kind that `readNotices` left out has
      // no tick either.
      show: (settings) => settings.roleId > 0 && kind in settings,
    })),
  ],
  async open({ userId }): Promise<Partial<Settings> | undefined> {
    const store = useUserManageStore()
    await store.userRoleRightsListLoad()
    // A list already in the store is used again; `save` empties it, so the next opening after a
    // change reads anew.
    const members = store.userList.length ? store.userList : await store.userListLoad()
    const member = members.find((member) => member.userId === userId)
    // A copy, so that typing in the form doesn't alter the member in the store's list.
    return member && { ...member, ...readNotices(member) }
  },
  // An administrator passes both hurdles. Otherwise the first asks users who would give up their
  // own administrator's rights. The second passes if the chosen role includes approving; if not,
  // or without a role, `mayLose` asks about claims that wait for this member.
  hurdles: ({ userId, roleId, isAdmin }) => [
    !isAdmin && isOwnRight(userId) && question('取消后，您将不再是管理员，只有其他管理员可以恢复。确定要继续吗？'),
    async () => {
      if (isAdmin) return true
      const { data = [] } = roleId ? await getUserRoleRightsById({ companyId: useUserStore().currentCompanyId, roleId }) : {}
      return data.some(({ rightId }) => rightId === Number(right.approve)) || mayLose((member) => member.userId === userId)
    },
  ],
  async save(settings: Settings, one, _, changes) {
    const store = useUserManageStore()
    // Holds only what was changed, so an untouched field is undefined here. The notices are one
    // text, which is why a single changed tick sends all three, taken from `settings`.
    const { roleId, isAdmin, userAlias } = changes
    // Another administrator may have changed the rest meanwhile: it isn't sent.
    await updateCompanyUserRole({
      ...one,
      // A role that the company can't give is left as it is.
      roleId: store.roleOptions.find(({ _key }) => _key === roleId)?._key,
      isAdmin,
      userAlias,
      isAllowReceiveWxMsg: kinds.some((kind) => kind in changes) ? writeNotices(settings) : undefined,
    })
    store.userList = []
    // It may have been the user's own account.
    useUserStore().outdated = true
  },
  lists: ['dmUsers'],
})
