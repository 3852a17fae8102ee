import { randomInt } from 'node:crypto'
import type { APIRequestContext, Page } from '@playwright/test'

/** The server under test takes this for every picture and SMS code. */
export const testCode = '1234'

export interface Person {
  mobile: string
  password: string
  userName: string
  subjectId: string
  /** 0 without a company. */
  companyId: number
  /** Asks the server as this person; resolves to the answer's `data`. */
  ask<T>(path: string, form?: Record<string, string | number>): Promise<T>
}

/** A session that nobody is signed in to, with a picture code waiting to be typed. */
export async function newSession(request: APIRequestContext) {
  const { data: subjectId } = await (await request.get('/api/user-login/get-subjectId')).json()
  await request.get('/common/random/ajax/image', { params: { subjectId } })
  return subjectId as string
}

/** Registers somebody new, who is signed in then, and founds a company for them. */
export async function newPerson(
  request: APIRequestContext,
  { company = '晨光文具店' as string | null, userName = '陈晓' } = {},
): Promise<Person> {
  const subjectId = await newSession(request)
  const mobile = '139' + String(randomInt(1e8)).padStart(8, '0')
  const password = 'lvcha27ok'

  async function ask<T>(path: string, form: Record<string, string | number> = {}): Promise<T> {
    const response = await request.post(path, { form, headers: { subjectId } })
    const { data, msg } = await response.json()
    if (!response.ok()) throw new Error(`${path}: ${msg}`)
    return data
  }

  await ask('/app/index/ajax/random/mobile/register', { mobile, randomCode_image: testCode })
  await ask('/app/index/ajax/register/save', { mobile, mobileCode: testCode, password, userName, fromMsg: '' })
  let companyId = 0
  if (company) {
    ;({ companyId } = await ask<{ companyId: number }>('/api/company/create', { companyName: company, companyDomain: '批发、零售' }))
    await ask('/app/userself/enterCompany', { companyId })
  }
  return { mobile, password, userName, subjectId, companyId, ask }
}

/** Somebody who belongs to this administrator's company, with a role that grants just these rights. */
export async function newMember(
  request: APIRequestContext,
  admin: Person,
  rights: number[],
  { userName = '李小红' } = {},
): Promise<Person> {
  const { companyId } = admin
  const { roleId } = await admin.ask<{ roleId: number }>('/api/role/create-role', { companyId, roleName: '试用' })
  for (const rightId of rights) await admin.ask('/api/role/change-role-right-status', { companyId, roleId, rightId, status: 1 })
  return newMemberAs(request, admin, roleId, { userName })
}

/** Somebody who belongs to this administrator's company, in this role of theirs. */
export async function newMemberAs(
  request: APIRequestContext,
  admin: Person,
  roleId: number,
  { userName = '李小红' } = {},
): Promise<Person> {
  const { companyId } = admin
  const member = await newPerson(request, { company: null, userName })
  const invitee = { inviteType: 'user_mobile', inviteCode: member.mobile }
  await admin.ask('/api/user/send-invite-user-step2-save', { companyId, ...invitee, roleId })
  const [{ inviteId }] = await member.ask<{ inviteId: number }[]>('/api/user-self/get-company-invite-list')
  await member.ask('/api/user-self/invite-allow-refuse', { inviteId, isAllow: 1 })
  await member.ask('/app/userself/enterCompany', { companyId })
  return { ...member, companyId }
}

/** From now on the browser acts for this person. */
export async function signIn(page: Page, { subjectId }: Pick<Person, 'subjectId'>) {
  await page.goto('/favicon.svg')
  await page.evaluate((id) => {
    localStorage.setItem('subjectId', id)
    localStorage.setItem('_ACCEPT_LICENSE', '1')
  }, subjectId)
}
