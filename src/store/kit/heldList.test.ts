/*
 * Plays the server through a stubbed fetch and checks that the company store reads its lists anew
 * when the Company-Lists header of an answer tells of a change. The tests change the names and the
 * header together, send a request, then compare what the store holds and which paths were asked
 * for. The lists are read once before each test, so there is something to go out of date.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { request } from '@/api/request'
import { useCompanyStore } from '../masterData/company'
import { useUserStore } from '../session/user'

/** What the server has, by the end of the path, and how often it has changed. */
let names: { partner: string; project: string; dept: string }
/**
 * Sent as the header with each answer: first the company, then a count under each letter. A test
 * that changes a name must raise its count too, or nothing is read anew.
 */
let lists: string
let asked: string[]
/** How many milliseconds it takes to read customers, or that they don't come. */
let delay: number

const rows = () => ({
  getPartnersByCompanyId: [{ dmPartnerId: 1, partnerName: names.partner }],
  getProjectsByCompanyId: [{ dmProjectId: 1, projectName: names.project }],
  getDeptsByCompanyId: [{ dmDeptId: 1, deptName: names.dept }],
  getEmployeesByCompanyId: [{ employeeId: 1, employeeName: '李强', dmDeptId: 1 }],
})

beforeEach(async () => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  names = { partner: '大成', project: '新厂房', dept: '销售部' }
  lists = '3 p1 j1'
  delay = 0
  vi.stubGlobal('fetch', async (address: string) => {
    const path = address.split('/').at(-1)!
    asked.push(path)
    const headers = { 'Company-Lists': lists }
    if (path === 'refused') return Response.json({ code: 400, msg: '余额不足' }, { status: 400, headers })
    const data = rows()[path as keyof ReturnType<typeof rows>]
    if (path === 'getPartnersByCompanyId') {
      if (delay < 0) throw new Error('no network')
      if (delay) await new Promise((resolve) => setTimeout(resolve, delay))
    }
    return Response.json({ code: 200, msg: '', data }, { headers })
  })
  asked = []
  await useCompanyStore().need('dmPartners', 'dmProjects', 'dmEmployees')
  // Forgets the first reads, so that the tests count their own requests alone.
  asked = []
})
afterEach(() => vi.unstubAllGlobals())

const ask = (url = '/api/rows') => request({ url, catch: true })

it('reads what others have changed before it hands on an answer, be it a refusal, and nothing else', async () => {
  const company = useCompanyStore()
  await ask()
  expect(asked).toEqual(['rows'])

  names.partner = '大成建材'
  lists = '3 p2 j1'
  // Both answers tell of p2. The first one starts the reading, the second finds that version
  // already sought and waits for the same promise, hence one request for partners.
  await Promise.all([ask(), ask()])
  expect([company.getDmPartnerName(1), asked]).toEqual(['大成建材', ['rows', 'rows', 'rows', 'getPartnersByCompanyId']])

  names.project = '旧厂房'
  lists = '3 p2 j2'
  await expect(ask('/api/refused')).rejects.toThrow('400')
  expect(company.getDmProjectName(1)).toBe('旧厂房')

  names.dept = '市场部'
  // A letter that was missing before changes the version as a higher count does.
  lists = '3 p2 j2 d1'
  await ask()
  expect(company.dmEmployees.get(1)?._value).toBe('市场部')

  asked = []
  // The number in front is another company's, so the held lists of company 3 are left as they are
  // in spite of p9.
  lists = '4 p9'
  await ask()
  expect(asked).toEqual(['rows'])
})

it('waits a second at most, and tries again with the next answer where a list did not come', async () => {
  const company = useCompanyStore()
  names.partner = '大成建材'
  lists = '3 p2 j1'
  // The reading fails, yet the answer is still handed on; the failure clears the sought version,
  // which lets the next answer try again.
  delay = -1
  await ask()
  expect(company.getDmPartnerName(1)).toBe('大成')

  delay = 1400
  const start = Date.now()
  await ask()
  // The first request gives up waiting after 1000 ms. This one meets the same wait, already over,
  // and returns at once: two full waits would take 2000 ms.
  await ask()
  expect(Date.now() - start).toBeLessThan(1300)
  expect(company.getDmPartnerName(1)).toBe('大成')
  await vi.waitFor(() => expect(company.getDmPartnerName(1)).toBe('大成建材'))
  await ask()
  expect(asked.filter((path) => path === 'getPartnersByCompanyId')).toHaveLength(2)
})
