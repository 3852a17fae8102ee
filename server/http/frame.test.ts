import Fastify from 'fastify'
import { eq } from 'drizzle-orm'
import { expect, it } from 'vitest'
import { companyMember } from '../db/companies'
import { startTestServer } from '../testing'
import { post } from './endpoint'
import { answerErrors, serve } from './frame'

it('keeps the demonstration user from people and messages wherever an endpoint says nothing about it', async () => {
  const server = await startTestServer()
  const sent: string[] = []
  server.services.sms.send = async (mobile) => void sent.push(mobile)
  const app = Fastify()
  answerErrors(app)
  const endpoints = [
    post('/members/rename', { rights: ['9011'] }, ({ tx, company }) =>
      tx.update(companyMember).set({ userAlias: '路人' }).where(eq(companyMember.companyId, company.companyId)),
    ),
    post('/members/list', { rights: ['9011'] }, ({ tx }) => tx.$count(companyMember)),
    post('/payslips/send', { rights: ['8551'] }, ({ services }) => services.sms.send('13800000000', '工资已发')),
  ]
  for (const endpoint of endpoints) serve(app, [''], server.db, server.services, endpoint)

  const visitor = await server.visitor()
  await visitor.post('/api/user-login/loginByDemo')
  const admin = await server.newCompany()
  sent.length = 0
  const answers = async (headers: Record<string, string>, companyId: number) => {
    const replies = endpoints.map(({ path }) => app.inject({ method: 'POST', url: path, headers, payload: { companyId } }))
    return (await Promise.all(replies)).map((reply) => reply.json().msg)
  }
  const refused = '演示账号不支持此操作'
  expect(await answers(visitor.headers, 1)).toEqual([refused, '', refused])
  expect(sent).toEqual([])
  expect(await answers(admin.headers, admin.companyId)).toEqual(['', '', ''])
  expect(sent).toEqual(['13800000000'])
  await app.close()
  await server.stop()
})
