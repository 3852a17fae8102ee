import { expect, it } from 'vitest'
import { urlTables } from '@/api/kit'
import { right } from '@/utils/rightNames'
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

/** As it was written, but for what the build has made of its imports. */
const sourceOf = (work: object) =>
  String(work)
    .replace(/\(0, ?(\w+\.\w+)\)/g, '$1')
    .replace(/__vite_ssr_import_\d+__\./g, '')
    .replace(/\s+/g, ' ')

const everybody = { anyone: 'anyone', user: 'any user', member: 'any member' }

it('opens each address to those whom `rights.txt` names', async () => {
  const names = Object.fromEntries(Object.entries(right).map(([name, code]) => [code, name]))
  const lines = endpoints.map(({ path, who, rights }) => {
    const opening = typeof rights === 'function' ? sourceOf(rights) : rights.map((code) => names[code]).join(', ')
    return `${path}: ${opening || everybody[who]}\n`
  })
  await expect(lines.sort().join('')).toMatchFileSnapshot('rights.txt')
})
