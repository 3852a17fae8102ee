import { expect, it } from 'vitest'
import { urlTables } from '@/api/kit'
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
