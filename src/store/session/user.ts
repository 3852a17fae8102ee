/*
 * Holds who is signed in, the company that user works in with its rights, and the lists of
 * companies and invites. `loadUserInfo` fetches this and hands it to `takeUserInfo`, which
 * replaces the user, settings, current company and company list together. After an accepted write
 * such as `updateUserInfo`, `readBack` loads the changed parts again; if that fails, the state is
 * marked `outdated` and the next unforced load asks the server. A change of company first empties
 * the company stores. Signing out also drops the refresh token and voids loads that are still
 * under way.
 */
import { defineStore } from 'pinia'
import { getBase64Img, getBase64ImgHistory } from '@/api/files'
import { createCompany, updateCompany, type CompanyFields } from '@/api/companies'
import { askForUser } from '@/api/currentUser'
import { refreshTokenKey, renewSubjectId } from '@/api/request'
import {
  allowRefuseCompanyInvite,
  bindWxUnionId,
  createCompanyInvite,
  enterCompany,
  exitCompany,
  getCompanyInviteList,
  getCompanyList,
  getCurrentUserInfo,
  getRefreshToken,
  logout,
  recoverCompany,
  revokeCompanyInvite,
  selfDelete,
  updateCurrentUserInfo,
  type CompanyInvite,
  type CurrentCompany,
  type CurrentUserInfo,
  type UserCompany,
  type UserInfo,
} from '@/api/session'
import { appConfig } from '@/app/config'
import { formatDateMinute } from '@/utils/dateUtil'
import type { RightCode } from '@/utils/rights'
import { resetCompanyStores, resetScreenStores } from '../kit/registry'
import { isSignedOut } from '../kit/signInAgain'
import { buildPowerMenu, type PowerMenuEntry } from './powerMenu'

interface AppStyle {
  styleId: string
  styleName: string
  isDefault: number | string
}

export type InviteRow = CompanyInvite & { _fromMe: boolean; _title: string }

const demoUserId = 18
export const loginNumKey = (userId?: number) => `LOGIN_NUM${userId}`
const wxLoginCountKey = (userId: number) => `WX_LOGIN_COUNT_${userId}`
/**
 * A missing or unreadable entry parses to NaN and counts as 0.
 */
const storedCount = (key: string) => parseInt(localStorage.getItem(key) ?? '') || 0

/** Counts the loads of the user information: an answer is dropped once a later one is there. */
let asked = 0
/**
 * The turn of the newest load that was taken over. Both counters live outside the state, so
 * `$reset` leaves them alone and a late answer can still be recognised.
 */
let answered = 0

export const useUserStore = defineStore('user', {
  state: () => ({
    loginMobile: null as string | null,
    loginPassword: '',
    showBindMobile: 0 as string | number,
    wxLoginCount: 0,
    userInfo: {} as Partial<UserInfo>,
    sysConfig: {} as Record<string, string>,
    currentCompany: {} as Partial<CurrentCompany>,
    companyList: [] as UserCompany[],
    companyListAll: [] as UserCompany[],
    companyInviteListAll: [] as InviteRow[],
    powerMenu: [] as PowerMenuEntry[],
    /** An accepted change is not read back yet: the next navigation loads the user information again. */
    outdated: false,
  }),

  getters: {
    currentCompanyId: (state) => state.currentCompany.companyId ?? 0,
    // Without a current company this is an empty record; with one that `companyList` does not
    // contain it is undefined, so callers must expect both.
    currentCompanyInfo: (state): Partial<UserCompany> | undefined =>
      state.currentCompany.companyId ? state.companyList.find(({ companyId }) => companyId === state.currentCompany.companyId) : {},
    isDemoUser: (state) => state.userInfo.userId === demoUserId,
    currentAppStyleId: (state) => state.userInfo.json_configJsonSelf?.appStyleId,
  },

  actions: {
    // For requests that need a company: it throws rather than let the 0 of `currentCompanyId`
    // reach the server.
    getCurrentCompanyId() {
      const id = this.currentCompanyId
      if (id < 1) throw new Error(`invalid companyId: ${id}`)
      return id
    },

    // One matching code is enough, and an admin needs none. Asking for no code at all is granted
    // even before a company is loaded, because that check comes first.
    hasPermissionAny(...codes: RightCode[]) {
      if (codes.length === 0) return true
      const { companyId, isAdmin, permissions = [] } = this.currentCompany
      if (!companyId) return false
      return Boolean(isAdmin) || codes.some((code) => permissions.includes(code))
    },

    getAppStyles(): AppStyle[] {
      try {
        // Parsing throws while `sysConfig` is still empty or the text is malformed, and both end
        // as an empty list. An app without an entry of its own gets one, too.
        return JSON.parse(this.sysConfig['sys.appStylesJsonStr'])[appConfig.appId] ?? []
      } catch {
        return []
      }
    },

    getDefaultAppStyleId() {
      // `isDefault` comes as a number or a text, so 1 and "1" both mark the default. If no style
      // is marked, the app's own id serves as the style id.
      return this.getAppStyles().find(({ isDefault }) => Number(isDefault) === 1)?.styleId ?? appConfig.appId
    },

    // `signedIn` serves callers that know the user before `userInfo` is loaded. A stored "4"
    // becomes 5 in the state and in the storage; without a user the count is 0 and nothing is
    // stored.
    wxLoginCountIncrease(signedIn?: number) {
      const userId = signedIn ?? this.userInfo.userId
      this.wxLoginCount = userId ? storedCount(wxLoginCountKey(userId)) + 1 : 0
      if (userId) localStorage.setItem(wxLoginCountKey(userId), String(this.wxLoginCount))
    },

    async loadUserInfo(force = true) {
      // An unforced call is content with what is held, unless no user is loaded or an accepted
      // change has not been read back.
      if (!force && this.userInfo.userId && !this.outdated) return this.userInfo
      const turn = ++asked
      const { answer, counts } = askForUser()
      // `counts` settles whether the answer asked for above may be used. If not, the user
      // information is requested afresh further down.
      const isCurrent = await counts
      if (!localStorage.getItem(refreshTokenKey)) {
        const { data } = await getRefreshToken()
        // The turn is checked again after the wait: a sign-out meanwhile has raised `answered`,
        // and the token of the user who left must not return to the storage.
        if (data?.refreshToken && turn > answered) localStorage.setItem(refreshTokenKey, data.refreshToken)
      }
      const { data } = await ((isCurrent && answer) || getCurrentUserInfo())
      // If loads 1 and 2 overlap and 2 arrives first, `answered` is 2 and load 1 is dropped. In
      // the other order both are taken, the later one last.
      if (turn > answered) {
        answered = turn
        this.takeUserInfo(data)
      }
      return this.userInfo
    },

    takeUserInfo({ user, sysConfig, currentCompany, companyList }: CurrentUserInfo) {
      // Must be read before `currentCompany` is replaced. Going from no company (0) to one is not
      // a change that empties the stores.
      const held = this.currentCompanyId
      if (held && held !== currentCompany.companyId) this.leaveCompany()
      this.userInfo = user
      this.sysConfig = sysConfig
      this.currentCompany = currentCompany
      this.companyList = companyList
      this.outdated = false
      isSignedOut.value = false
      // The menu that is shown follows the rights.
      if (this.powerMenu.length) this.powerMenu = buildPowerMenu(currentCompany, this.hasPermissionAny)
      // This is the stored text as it stands, or the number 0 if there is none, hence the two
      // types of `showBindMobile`.
      this.showBindMobile = localStorage.getItem(loginNumKey(user.userId)) ?? 0
      this.wxLoginCount = storedCount(wxLoginCountKey(user.userId))
    },

    /** Reads back what an accepted write has changed. The write stands, whatever becomes of the reading. */
    async readBack(...loads: (() => Promise<unknown>)[]) {
      try {
        // One after the other, in the order given; the first failure skips the rest. Pinia ties
        // actions to their store, so they can be handed over bare, and called without arguments
        // `loadUserInfo` is forced.
        for (const load of loads) await load()
      } catch {
        this.outdated = true
      }
    },

    /** Nothing of the old company may show in the next one. */
    leaveCompany() {
      this.powerMenu = []
      resetCompanyStores()
    },

    async changeCurrentCompany(companyId: number) {
      // The stores are emptied before the request, so nothing of the old company is on show while
      // the server is changing over.
      this.leaveCompany()
      const answer = await enterCompany(companyId)
      // Set before loading: if the load fails, the mark stays and the next unforced load fetches
      // the new company. `takeUserInfo` clears it.
      this.outdated = true
      await this.loadUserInfo()
      return answer
    },

    async exitCurrentCompany() {
      // Throws before any request if there is no current company.
      const answer = await exitCompany(this.getCurrentCompanyId())
      this.leaveCompany()
      // Must come before `readBack`, since a reset afterwards would wipe both the fresh data and
      // an `outdated` mark.
      this.$reset()
      await this.readBack(this.loadUserInfo, this.companyListAllLoad)
      return answer
    },

    async updateCompanyInfo(fields?: CompanyFields) {
      if (!fields) return
      await updateCompany(fields)
      await this.readBack(this.companyListAllLoad, this.loadUserInfo)
    },

    async updateUserInfo(fields?: { userName?: string }) {
      if (!fields) return
      await updateCurrentUserInfo(fields)
      await this.readBack(this.loadUserInfo)
    },

    async bindWeChat(code: string, password?: string) {
      await bindWxUnionId(code, password)
      // Like all others, this phone's has ended with it.
      localStorage.removeItem(refreshTokenKey)
      // With the token gone, this load also fetches a new one.
      await this.readBack(this.loadUserInfo)
    },

    async companyListAllLoad() {
      const { data } = await getCompanyList()
      this.companyListAll = data
      return data
    },

    async companyRecover(companyId: number) {
      const { data } = await recoverCompany(companyId)
      await this.readBack(this.companyListAllLoad, this.companyInviteListAllLoad, this.loadUserInfo)
      return data.isIn
    },

    async companyCreate(companyName: string, companyDomain: string, fromApp?: string, requestKey?: string) {
      const { data } = await createCompany(companyName, companyDomain, fromApp, requestKey)
      // The company exists by now, so a failure to enter it does not fail the creation; it only
      // leaves the state `outdated`.
      await this.readBack(() => this.changeCurrentCompany(data.companyId))
      return true
    },

    async companyInviteListAllLoad() {
      const { data } = await getCompanyInviteList()
      this.companyInviteListAll = (data ?? []).map(inviteRow)
      return this.companyInviteListAll
    },

    async companyInviteAllowRefuse(inviteId: number, isAllow: 0 | 1) {
      await allowRefuseCompanyInvite(inviteId, isAllow)
      await this.readBack(this.companyInviteListAllLoad, this.loadUserInfo)
      return true
    },

    async companyInviteCreate(inviteCode: string, note: string, requestKey?: string) {
      await createCompanyInvite(inviteCode, note, requestKey)
      await this.readBack(this.companyInviteListAllLoad)
      return true
    },

    async companyInviteRevoke(inviteId: number) {
      await revokeCompanyInvite(inviteId)
      await this.readBack(this.companyInviteListAllLoad)
      return true
    },

    async userLogout() {
      await logout()
      return this.forgetUser()
    },

    async userDelete() {
      await selfDelete()
      return this.forgetUser()
    },

    /** Nothing on this phone leads back to who was signed in, whether or not the server can be reached now. */
    async forgetUser() {
      this.clearAllStore()
      // The local data is already cleared at this point, and a failed renewal is swallowed so that
      // signing out still completes.
      await renewSubjectId().catch(() => {})
      return true
    },

    async getHistoryImgs(size: number) {
      // Read once, before the wait, so the list and the image addresses belong to the same company
      // even if the user changes it meanwhile.
      const companyId = this.getCurrentCompanyId()
      const { data } = await getBase64ImgHistory(companyId, size)
      return (data ?? []).map((name) => ({ imgId: name, imgUrl: getBase64Img(companyId, name) }))
    },

    async powerMenuLoad() {
      // The menu is built from the rights, so these must be loaded first; what is held will do if
      // it is not outdated.
      await this.loadUserInfo(false)
      this.powerMenu = buildPowerMenu(this.currentCompany, this.hasPermissionAny)
      return this.powerMenu
    },

    clearTemporaryStore() {
      resetScreenStores()
    },

    clearAllStore() {
      // An answer still on its way belongs to the user who leaves.
      answered = asked
      this.$reset()
      isSignedOut.value = false
      resetCompanyStores()
      localStorage.removeItem(refreshTokenKey)
    },
  },
})

/** Of the company that the user works in; 0 for none. */
export const companyId = () => useUserStore().getCurrentCompanyId()

/**
 * Builds the line shown for an invite. A user's own request with code A1 reads "2024-02-01 08:09
 * 我使用邀请码 A1 申请加入"; without a code it is a request to restore the company. An invite from somebody
 * else names the sender instead. The note is appended only if there is one. The local `asked` is a
 * text and hides the module's counter.
 */
function inviteRow(invite: CompanyInvite): InviteRow {
  const _fromMe = invite.userId === invite.inviteUserId
  const asked = invite.inviteCode ? `使用邀请码 ${invite.inviteCode} 申请加入` : `申请恢复 ${invite.companyName}`
  const sender = _fromMe ? ` 我${asked}` : ` 邀请人：${invite.inviteUserMsg} 向我发起邀请加入 ${invite.companyName}`
  const note = invite.inviteSm ? `，留言：${invite.inviteSm}` : ''
  return { ...invite, _fromMe, _title: formatDateMinute(invite.inviteRq) + sender + note }
}
