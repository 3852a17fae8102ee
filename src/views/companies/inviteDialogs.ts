/*
 * Builds the dialogs by which a company takes in members: accepting an application, and inviting
 * somebody in two steps. The three forms work on one reactive object, and `shown` says which
 * dialog is open, if any. An invitation runs from `invite` through the check of the invitee, which
 * supplies the name, to the sending, after which everything typed is blank again. `accept` has to
 * be called with the id of the application before its form can be saved. The caller's `changed`
 * runs whenever the records may differ from what is on display.
 */
import { reactive, ref } from 'vue'
import { allowOrRefuseJoinCompany, checkJoinCompanyStep1, checkJoinCompanyStep2, type Invitee } from '@/api/companies'
import type { FormCards, FormRow } from '@/components/forms/formTable'
import { useForm, type Form } from '@/components/forms/useForm'
import { dialogRules } from '@/components/records/fieldRules'
import { useCompanyStore } from '@/store/masterData/company'
import { useUserStore } from '@/store/session/user'
import { useUserManageStore } from '@/store/companies'

/** What the dialogs share: an invitation stays until it has been sent. */
interface Typed extends Omit<Invitee, 'companyId'> {
  inviteName: string
  inviteRoleId?: number
  inviteUserAlias?: string
  inviteSm: string
  roleId?: number
  userAlias?: string
}

interface Dialog {
  title: string
  form: Form<Typed>
  cards: FormCards<Typed>
  confirmButtonText?: string
  labelWidth?: string
  back?: () => unknown
}

const ways = { login_account: '用户编号', user_mobile: '手机号' }

/**
 * Both rows write to `inviteCode`, and only the one for the chosen way is shown: `login_account`
 * takes text, `user_mobile` digits.
 */
const inviteeRow = (way: Typed['inviteType'], type: 'text' | 'digit'): FormRow<Typed> => ({
  name: 'inviteCode',
  type,
  label: ways[way],
  placeholder: `请输入受邀请人${ways[way]}`,
  rules: dialogRules.name,
  show: ({ inviteType }) => inviteType === way,
})

/** The two steps of an invitation, and what makes a member of an applicant. */
export function useInviteDialogs(changed: () => unknown) {
  const user = useUserStore()
  const store = useUserManageStore()
  const companyId = user.getCurrentCompanyId()

  // A function and not a constant, so that a reset takes the greeting from the company name as it
  // is then.
  const newTyped = (): Typed => ({
    inviteType: 'login_account',
    inviteCode: '',
    inviteName: '',
    inviteRoleId: undefined,
    inviteUserAlias: undefined,
    inviteSm: `欢迎加入${user.currentCompanyInfo?.companyName ?? ''}`,
    roleId: undefined,
    userAlias: undefined,
  })
  const typed = reactive(newTyped())
  // `blank` hands out the shared object itself, not a fresh copy. This is how the second step
  // knows what was typed in the first.
  const usual = { blank: () => typed, failed: '操作失败', refusalsShown: true }

  const shown = ref<'accept' | 'invitee' | 'invitation'>()
  // Read when the form is saved, not when the dialogs are built, so the id set last by `accept` is
  // the one that is sent.
  let applicationId = 0

  const roleRow = (name: 'roleId' | 'inviteRoleId'): FormRow<Typed> => ({
    name,
    label: '设置角色',
    type: 'choice',
    placeholder: '点击选择',
    // A function, so that roles loaded after the dialogs were built are offered as well.
    options: () => store.roleOptions,
    rules: dialogRules.needed,
  })

  const dialogs: Record<'accept' | 'invitee' | 'invitation', Dialog> = {
    accept: {
      title: '同意加入',
      form: useForm({
        ...usual,
        save: ({ roleId, userAlias }) => allowOrRefuseJoinCompany({ companyId, inviteId: applicationId, isAllow: 1, roleId, userAlias }),
        done: '同意申请加入',
        refused: changed,
        saved() {
          // The kept list of users lacks the new member, so it is dropped before the caller reads
          // its records again.
          useCompanyStore().forget('dmUsers')
          return changed()
        },
      }),
      cards: [[roleRow('roleId'), { name: 'userAlias', label: '设置别名', placeholder: '请输入别名', rules: dialogRules.alias }]],
    },

    invitee: {
      title: '第一步：选择邀请方式',
      confirmButtonText: '下一步',
      form: useForm({
        ...usual,
        save: ({ inviteType, inviteCode }) => checkJoinCompanyStep1({ companyId, inviteType, inviteCode }),
        // The first check answers with the invitee's name. It is stored before the next dialog
        // opens, which shows it as a plain line; without an answer the name is empty.
        saved({ data }) {
          typed.inviteName = data ?? ''
          shown.value = 'invitation'
        },
      }),
      cards: [
        [
          { name: 'inviteType', label: '邀请方式', type: 'radio', options: ways },
          inviteeRow('login_account', 'text'),
          inviteeRow('user_mobile', 'digit'),
        ],
      ],
    },

    invitation: {
      title: '第2步：发送邀请',
      labelWidth: '6.5em',
      // Nothing is reset on the way back, so the first step still holds the way and the code that
      // were typed.
      back: () => (shown.value = 'invitee'),
      form: useForm({
        ...usual,
        // The values are taken out of the form before the request, so the reset below can't touch
        // what is sent. There is no `catch`: a failure still reaches the form after the clean-up,
        // which closes the dialog and calls `changed` in either case.
        async save({ inviteType, inviteCode, inviteRoleId: roleId, inviteUserAlias: userAlias, inviteSm }, { requestKey }) {
          try {
            await checkJoinCompanyStep2({ companyId, inviteType, inviteCode, roleId, userAlias, inviteSm, requestKey })
          } finally {
            // Whatever became of it, the next invitation begins anew.
            Object.assign(typed, newTyped())
            shown.value = undefined
            changed()
          }
        },
        done: '成功发送邀请',
      }),
      cards: [
        [
          { name: 'inviteType', label: '邀请方式', type: 'line', text: ({ inviteType, inviteCode }) => ways[inviteType] + inviteCode },
          { name: 'inviteName', label: '受邀请人名称', type: 'line', text: ({ inviteName }) => inviteName },
          roleRow('inviteRoleId'),
          { name: 'inviteUserAlias', label: '设置别名', placeholder: '请输入受邀请人的别名', rules: dialogRules.alias },
          { name: 'inviteSm', type: 'note', label: '设置留言', placeholder: '请输入给受邀请人的留言', rules: dialogRules.note },
        ],
      ],
    },
  }

  return {
    dialogs,
    shown,
    invite: () => (shown.value = 'invitee'),
    accept(inviteId: number) {
      // Set before the dialog opens, since the form itself doesn't hold the id.
      applicationId = inviteId
      // Each applicant gets a role and an alias of his own.
      Object.assign(typed, { roleId: undefined, userAlias: undefined })
      shown.value = 'accept'
    },
  }
}
