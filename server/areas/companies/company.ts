/*
 * Founds companies and keeps their names, invitation code and configuration documents. Founding
 * needs only a signed-in user, since there is no company yet; the other endpoints act on the
 * company that comes with the request, so no body names one. Company rows are written here
 * directly, while membership, starting data and configuration go through the books modules.
 */
import { eq } from 'drizzle-orm'
import { right } from '@/utils/rightNames'
import { company } from '../../db/companies'
import { readDocument } from '../../books/config/documents'
import { saveConfig } from '../../books/config/userFields'
import { join, newInviteCode } from '../../books/people/members'
import { startCompany } from '../../books/masterData/startCompany'
import { post } from '../../http/endpoint'
import { requiredText, safeName, safeText, text } from '../../http/fields'
import { refuse } from '../../http/refusal'

const companyName = requiredText('公司名')
const configCode = requiredText('配置编码', 60)

export const companies = [
  post(
    '/api/company/create',
    {
      who: 'user',
      limits: [{ max: 60, minutes: 10 }],
      body: { companyName, companyDomain: safeText('所在行业', 60), fromApp: text('来源', 20) },
    },
    async ({ tx, services, userId, body }) => {
      // Checked before anything is written; invitations into existing companies are not affected
      // by this setting.
      if (!services.settings.newCompanies) refuse('这里不能创建新公司，请向同事要邀请码，申请加入已有公司')
      // The body is spread first, so the code and user ids set here win over it.
      const [{ companyId }] = await tx
        .insert(company)
        .values({ ...body, inviteCode: await newInviteCode(tx), createUserId: userId, lastupdateUserId: userId })
        .returning({ companyId: company.companyId })
      // The founder joins as administrator, so the company has one from the start.
      await join(tx, companyId, userId, { isAdmin: true })
      await startCompany(tx, companyId, userId)
      return { companyId }
    },
  ),

  post('/api/company/get-by-id', { rights: [right.members, right.settings] }, async ({ tx, company: { companyId } }) => {
    // The whole row is read, but only these columns leave the server.
    const [{ companyName, companyAlias, companyDomain, inviteCode }] = await tx
      .select()
      .from(company)
      .where(eq(company.companyId, companyId))
    return { companyId, companyName, companyAlias, companyDomain, inviteCode }
  }),

  post(
    '/api/company/update',
    {
      rights: [right.settings],
      demo: false,
      body: {
        companyName: companyName.optional(),
        companyAlias: safeName('公司简称').optional(),
        companyDomain: safeText('所在行业', 60).optional(),
      },
    },
    async ({ tx, userId, company: { companyId }, body }) => {
      // Drizzle skips undefined values in set, so an omitted name keeps its value; the update
      // stamp is written either way.
      await tx
        .update(company)
        .set({ ...body, lastupdateUserId: userId, lastupdateTime: new Date() })
        .where(eq(company.companyId, companyId))
    },
  ),

  post(
    '/api/user/refresh-company-invite-code',
    { rights: [right.members, right.settings] },
    async ({ tx, userId, company: { companyId } }) => {
      // Overwrites the only stored code, so applications with the previous one are refused from
      // then on.
      await tx
        .update(company)
        .set({ inviteCode: await newInviteCode(tx), lastupdateUserId: userId, lastupdateTime: new Date() })
        .where(eq(company.companyId, companyId))
    },
  ),

  post('/api/company/get-company-config', { body: { configCode } }, ({ tx, company, body }) =>
    readDocument(tx, company.companyId, body.configCode),
  ),

  post(
    '/api/company/set-company-config',
    { rights: [right.settings], unread: ['configName'], body: { configCode, configValue: text('配置', 100_000) } },
    (member) => saveConfig(member, member.body.configCode, member.body.configValue),
  ),
]
