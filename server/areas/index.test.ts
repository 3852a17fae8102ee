import { expect, it } from 'vitest'
import type { ZodObject } from 'zod'
import { urlTables } from '@/api/kit'
import { startTestServer } from '../testing'
import { endpoints } from './index'

import.meta.glob(['@/api/*.ts', '!@/api/*.test.ts'], { eager: true })

it('serves every address that the app asks for', () => {
  const served = new Set(endpoints.map(({ path }) => path))
  const asked = urlTables.flatMap((table) => Object.values(table))
  expect(asked.length).toBeGreaterThan(30)
  expect(asked.filter((path) => !served.has(path))).toEqual([])
})

it('serves each address once', () => {
  const seen = endpoints.map(({ method, path }) => `${method} ${path}`)
  expect(seen.filter((address, index) => seen.indexOf(address) !== index)).toEqual([])
})

it('refuses nonsense in words, whichever field it comes in', { timeout: 120_000 }, async () => {
  const server = await startTestServer()
  const { headers, post } = await server.visitor()
  await post('/api/user-login/loginByDemo')
  const wrong: unknown[] = []
  for (const { method, path, fields } of endpoints.filter(({ path }) => !path.endsWith('/logout'))) {
    const keys = Object.keys((fields as ZodObject).shape)
    const usual = Object.fromEntries(keys.map((key) => [key, /rq|date/i.test(key) ? '2026-01-05' : '1']))
    for (const value of ['a\0', '9'.repeat(20), [{}]]) {
      for (const key of keys) {
        const sent = { companyId: 1, ...usual, [key]: value }
        const response = await server.app.inject({
          method,
          url: path,
          headers,
          ...(method === 'POST' ? { payload: sent } : { query: { [key]: String(value) } }),
        })
        if (response.statusCode >= 500 || (response.statusCode >= 400 && !/\p{Script=Han}/u.test(response.json().msg)))
          wrong.push([path, key, value, response.body])
      }
    }
  }
  expect(wrong).toEqual([])
  await server.stop()
})
