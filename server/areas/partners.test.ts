/*
 * Tests the customer side of partners over HTTP: finding and changing them, their options,
 * contacts and linkmen, and who may do what. One server serves all the tests, and each starts with
 * a new company whose admin makes the records. The helpers at the top send requests as that admin
 * unless given another member. Several tests send requests at once, to check that the stored
 * result does not depend on which is handled first.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { CrmPartner, PartnerContact, PartnerLinkman } from '@/api/partners'
import { startTestServer, type TestMember, type TestServer } from '../testing'
import { today } from '../time'

let server: TestServer
let admin: TestMember

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  admin = await server.newCompany()
})
afterAll(() => server.stop())

const path = (name: string) => `/api/partner/crm-${name}`

const list = async (filter: object = {}, member = admin) => (await member.ok<{ data: CrmPartner[] }>(path('query'), filter)).data
const names = async (filter: object = {}, member = admin) => (await list(filter, member)).map(({ partnerName }) => partnerName)
const detail = (dmPartnerId: number) => admin.ok<CrmPartner>(path('get-by-id'), { dmPartnerId })

/**
 * Creates a partner and then looks up its id by name, taking the first one found. The name filter
 * also matches parts of names, so a name must not be contained in that of another partner the
 * member can see. Fields come last and can override isAvailable.
 */
async function partnerNamed(partnerName: string, fields: object = {}, member = admin) {
  await member.ok(path('create'), { partnerName, isAvailable: 1, ...fields })
  return (await list({ partnerName }, member))[0].dmPartnerId
}

const contactsOf = async (dmPartnerId: number, fields: object = {}) =>
  (await admin.ok<{ data: PartnerContact[] }>(path('contact-query'), { dmPartnerId, ...fields })).data
const linkmenOf = (dmPartnerId: number, member = admin) => member.ok<PartnerLinkman[]>(path('linkman-list'), { dmPartnerId })

it('finds partners by what is asked of them, in the order that the company wants', async () => {
  const { companyId, userId } = admin
  const first = await partnerNamed('木棉酒店', { partnerLxr: '梁先生', partnerLb1: '客户' })
  const second = await partnerNamed('Apple 茶舍', { partnerLb7: '老客户介绍' })
  await partnerNamed('旧友书店', { isAvailable: 0 })
  // Made with isFromCrm 0, this partner must stay out of every list below.
  await admin.ok('/api/partner/create', { partnerName: '物业', isFromCrm: 0 })
  await admin.ok(path('distribute-save'), { userId, dmPartnerIds: second })
  await admin.ok(path('contact-create'), { dmPartnerId: second, contactDate: '2026-03-01', contactWords: '到店' })

  // An empty isAvailable filters nothing, and '%' is taken literally, not as a wildcard. partnerLb
  // looks in all the categories and matches parts of an option, so it also finds '老客户介绍' in
  // partnerLb7. startLimit counts from 0, so 1 gives the second partner.
  const cases: [filter: object, found: string[]][] = [
    [{}, ['旧友书店', '木棉酒店', 'Apple 茶舍']],
    [{ isAvailable: 1 }, ['木棉酒店', 'Apple 茶舍']],
    [{ isAvailable: '0' }, ['旧友书店']],
    [{ isAvailable: '', partnerName: 'apple' }, ['Apple 茶舍']],
    [{ partnerName: '%' }, []],
    [{ partnerLxr: '梁' }, ['木棉酒店']],
    [{ partnerLb: '客户' }, ['木棉酒店', 'Apple 茶舍']],
    [{ userId }, ['Apple 茶舍']],
    [{ countLimit: 1, startLimit: 1 }, ['木棉酒店']],
  ]
  for (const [filter, found] of cases) expect([filter, await names(filter)]).toEqual([filter, found])

  // Only the tea house has a contact, so it comes first. The other two tie on the date and are put
  // in descending order of their spelling, m before j.
  const sorted = {
    orderby_1: 't_dm_partner.last_contact_date',
    ascdesc_1: 'desc',
    orderby_2: 't_dm_partner.first_spell',
    ascdesc_2: 'desc',
  }
  await admin.configure('ccc_partner_jsons', sorted)
  expect(await names()).toEqual(['Apple 茶舍', '木棉酒店', '旧友书店'])

  const made = await detail(first)
  expect(made).toMatchObject({
    createUserid: userId,
    lastupdateUserId: userId,
    partnerLb1: '客户',
    lastContactDate: '',
  })
  expect(made.lastupdate_time).toBe(made.createTime)
  const clerk = await server.newMember(companyId, ['7011'])
  const change = { dmPartnerId: first, partnerName: '木棉大酒店' }
  // The clerk's createUserId is ignored without an error, while the same field sent by the admin
  // below takes effect. Fields that are not sent, such as partnerLxr, keep their values.
  await clerk.ok(path('update'), { ...change, createUserId: clerk.userId })
  expect(await detail(first)).toMatchObject({ ...change, partnerLxr: '梁先生', createUserid: userId, lastupdateUserId: clerk.userId })
  await admin.ok(path('update'), { ...change, createUserId: clerk.userId })
  expect((await detail(first)).createUserid).toBe(clerk.userId)
})

it('renames an option with the partners that have it', async () => {
  const options = () => admin.ok<Record<string, string[]>>(path('lb-list'))
  expect(await options()).toEqual({ 1: ['客户', '供应商', '合作伙伴'], 2: ['重要', '普通'], 3: [] })
  // The same word stands in two categories here, to show that renaming it in category 1 leaves
  // partnerLb2 alone.
  const both = await partnerNamed('木棉酒店', { partnerLb1: '客户', partnerLb2: '客户' })
  const other = await server.newCompany()
  await other.ok(path('create'), { partnerName: '茶舍', partnerLb1: '客户' })

  // Two identical additions at once must leave one option, whichever of them gets there first.
  const added = await Promise.all([1, 2].map(() => admin.refused(path('lb-add'), { lbNo: 3, lbName: '转介绍' })))
  expect(added.sort()).toEqual(['200 ', '400 该类别已有同名的选项'])
  await admin.ok(path('lb-update'), { lbNo: 1, oldName: '客户', newName: '老 客户' })
  expect(await options()).toEqual({ 1: ['老 客户', '供应商', '合作伙伴'], 2: ['重要', '普通'], 3: ['转介绍'] })
  expect(await detail(both)).toMatchObject({ partnerLb1: '老 客户', partnerLb2: '客户' })
  expect(await names({ partnerLb: '客户' }, other)).toEqual(['茶舍'])
  // By now '客户' has been renamed in category 1, so it counts as an option that does not exist.
  const cases: [fields: object, msg: string][] = [
    [{ lbNo: 1, oldName: '供应商', newName: '合作伙伴' }, '该类别已有同名的选项'],
    [{ lbNo: 1, oldName: '客户', newName: '散客' }, '该选项不存在，请刷新后再试'],
    [{ lbNo: 4, oldName: '客户', newName: '散客' }, '类别不正确'],
    [{ lbNo: 1, oldName: '供应商', newName: '' }, '名称不能为空'],
  ]
  for (const [fields, msg] of cases) expect(await admin.refused(path('lb-update'), fields)).toBe(`400 ${msg}`)
})

it('keeps the latest contact and stage of a partner right, whoever writes at once', async () => {
  const dmPartnerId = await partnerNamed('木棉酒店')
  const last = async () => {
    const { lastContactDate, lastSalestatusName, lastSalestatusDate } = await detail(dmPartnerId)
    return [lastContactDate, lastSalestatusName, lastSalestatusDate]
  }
  // An empty saleStatusName means that the contact says nothing about the stage.
  const contact = (contactDate: string, saleStatusName = '') =>
    admin.ok(path('contact-create'), { dmPartnerId, contactDate, saleStatusName, contactType: '电话', contactWords: '报价' })
  const before = await detail(dmPartnerId)
  await Promise.all([
    contact('2026-03-05', '立项'),
    contact('2026-03-09'),
    contact('2026-02-01', '商机'),
    contact('2026-03-02', '意向'),
    contact('2026-03-08'),
  ])
  // The date and the stage can come from different contacts: the latest, of 9 March, has no stage,
  // so the stage is that of 5 March, the latest that has one.
  expect(await last()).toEqual(['2026-03-09', '立项', '2026-03-05'])
  // Noting a contact does not count as a change to the partner itself.
  expect((await detail(dmPartnerId)).lastupdate_time).toBe(before.lastupdate_time)

  const found = await contactsOf(dmPartnerId, { countLimit: 3 })
  expect(found.map(({ contactDate }) => contactDate)).toEqual(['2026-03-09', '2026-03-08', '2026-03-05'])
  // Moves the contact of 5 March to 10 March and clears its stage. It becomes the latest contact,
  // while the stage falls back to the one of 2 March.
  await admin.ok(path('contact-update'), { dmPartnerContactId: found[2].dmPartnerContactId, contactDate: '2026-03-10', saleStatusName: '' })
  expect(await last()).toEqual(['2026-03-10', '意向', '2026-03-02'])
  for (const { dmPartnerContactId } of await contactsOf(dmPartnerId)) await admin.ok(path('contact-remove'), { dmPartnerContactId })
  expect(await last()).toEqual(['', '', ''])
  // A contact sent without a date is dated today.
  await contact('')
  expect(await last()).toEqual([today(), '', ''])
})

it('keeps whoever is named with a new customer as the person to contact there', async () => {
  // A linkman is made from partnerLxr and partnerTel when the partner is created; with no
  // partnerLxr, none is made.
  const named = await partnerNamed('青石客栈', { partnerLxr: '石青', partnerTel: '0512' })
  expect(await linkmenOf(named)).toMatchObject([{ linkmanName: '石青', linkmanTel: '0512', isAvalible: 1 }])
  expect(await linkmenOf(await partnerNamed('无名小店'))).toEqual([])
})

it('notes with whom somebody spoke, even after the person has gone', async () => {
  const [dmPartnerId, otherId] = [await partnerNamed('木棉酒店'), await partnerNamed('春山茶舍')]
  const person = { dmPartnerId, linkmanName: '梁木棉', linkmanKeyTitle: '店长', linkmanTel: '0571', isAvailable: '1' }
  await admin.ok(path('linkman-create'), person)
  const [{ dmPartnerLinkmanId, ...made }] = await linkmenOf(dmPartnerId)
  expect(made).toMatchObject({ linkmanName: '梁木棉', linkmanKeytitle: '店长', firstSpell: 'lmm', isAvalible: 1 })
  // The name sent here is wrong on purpose: the contact must take its name from the linkman with
  // that id, who has to belong to the same partner.
  const contact = { dmPartnerId, dmPartnerLinkmanId, linkmanName: '别人', contactWords: '看样' }
  expect(await admin.refused(path('contact-create'), { ...contact, dmPartnerId: otherId })).toBe('400 所选的联系人不存在，请重新选择')
  await admin.ok(path('contact-create'), contact)

  // An empty phone number clears the old one, whereas the title, which is not sent, stays.
  await admin.ok(path('linkman-update'), { dmPartnerLinkmanId, linkmanName: '梁棉', linkmanTel: '', isAvailable: '0' })
  expect(await admin.ok(path('linkman-get-by-id'), { dmPartnerLinkmanId })).toMatchObject({
    linkmanTel: '',
    linkmanKeytitle: '店长',
    isAvalible: 0,
  })
  await admin.ok(path('linkman-remove'), { dmPartnerLinkmanId })
  // The contact keeps the name the linkman had when it was noted, despite the later renaming and
  // removal. Only its link is reset to 0.
  expect(await contactsOf(dmPartnerId)).toMatchObject([{ dmPartnerLinkmanId: 0, linkmanName: '梁木棉' }])

  // An opening balance counts as use of the partner and blocks its removal. Contacts do not: the
  // other partner still has one and can be removed.
  await admin.ok('/api/ysyfyj/create-init', { balanceIncPay: 1, ywjyRq: '2026-01-01', dmPartnerId: otherId })
  expect(await admin.refused(path('remove'), { dmPartnerId: otherId })).toBe('400 该对方单位已被使用，不能删除，可以停用')
  await admin.ok(path('remove'), { dmPartnerId })
  expect(await names()).toEqual(['春山茶舍'])
})

it('lets members see and change partners, and all that is noted of them, by their rights and their group', async () => {
  const dmPartnerId = await partnerNamed('木棉酒店')
  await admin.ok(path('linkman-create'), { dmPartnerId, linkmanName: '梁木棉' })
  await admin.ok(path('contact-create'), { dmPartnerId, contactWords: '看样' })
  const [{ dmPartnerLinkmanId }] = await linkmenOf(dmPartnerId)
  const [{ dmPartnerContactId }] = await contactsOf(dmPartnerId)
  const [visitor, clerk] = [await server.newMember(admin.companyId), await server.newMember(admin.companyId, ['7011'])]
  // One body with all the ids serves every path below, so that only the member and the settings
  // differ between the calls.
  const fields = { dmPartnerId, dmPartnerLinkmanId, dmPartnerContactId, dmPartnerIds: dmPartnerId, userId: clerk.userId }
  // The first two need no special right, as the visitor's contact-update shows; the loop below
  // takes the rest, which do.
  const changes = ['contact-update', 'linkman-update', 'update', 'contact-create', 'linkman-create', 'distribute-save', 'remove']
  const sent = { ...fields, partnerName: '木棉', linkmanName: '梁' }
  for (const name of changes.slice(2)) expect([name, await visitor.refused(path(name), sent)]).toEqual([name, '403 您没有这项操作的权限'])
  expect(await visitor.refused(path('contact-update'), sent)).toBe('200 ')

  await admin.configure('ccc_partner_jsons', { edit_self: 1 })
  // With edit_self on, the clerk's right is not enough for records that the admin added, though
  // the partner can still be seen.
  for (const name of changes) expect([name, await clerk.refused(path(name), sent)]).toEqual([name, '403 只能修改自己或同组成员添加的记录'])
  expect(await names({}, clerk)).toEqual(['木棉酒店'])
  await admin.configure('ccc_partner_jsons', { query_self: 1 })
  // With query_self on, a hidden partner is answered as if it did not exist, for changes as well
  // as for reading. Lists are not refused but come back empty.
  for (const name of ['get-by-id', 'contact-query', 'contact-get-by-id', 'linkman-get-by-id', ...changes])
    expect([name, await clerk.refused(path(name), sent)]).toEqual([name, '400 该客户不存在，或者您不能查看'])
  expect([await names({}, clerk), await linkmenOf(dmPartnerId, clerk)]).toEqual([[], []])
})
