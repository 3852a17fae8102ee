/*
 * Holds the list of endpoints against what the app asks for. The served paths are compared with
 * the app's own tables of addresses, no method and path may be served twice, and who may use each
 * address is written down and compared with a stored text. For the last, `openings` tries an
 * endpoint's rights with no fields given and branches wherever a field turns out to matter.
 */
import { expect, it } from 'vitest'
import { z } from 'zod'
import { urlTables } from '@/api/kit'
import { right } from '@/utils/rightNames'
import { rightsOfMenu } from '@/utils/rights'
import type { Endpoint } from '../http/endpoint'
import { endpoints } from './index'

// Nothing takes the result: the modules are loaded for what they do on loading, before `urlTables`
// is read.
import.meta.glob(['@/api/*.ts', '!@/api/*.test.ts'], { eager: true })

it('serves every address that the app asks for', () => {
  const served = new Set(endpoints.map(({ path }) => path))
  const asked = urlTables.flatMap((table) => Object.values(table))
  // Empty tables would pass the next check, so a minimum is asked for first.
  expect(asked.length).toBeGreaterThan(30)
  expect(asked.filter((path) => !served.has(path))).toEqual([])
})

it('serves each address once', () => {
  const seen = endpoints.map(({ method, path }) => `${method} ${path}`)
  expect(seen.filter((address, index) => seen.indexOf(address) !== index)).toEqual([])
})

const everybody = { anyone: 'anyone', user: 'any user', member: 'any member' }
const names = new Map<string, string>([...Object.entries(right).map(([name, code]) => [code, name] as const), ...rightsOfMenu(1)])

class Unasked {
  constructor(readonly field: string) {}
}

/** What can be asked for in a field on which rights depend. */
const choices = (field: z.ZodType) =>
  field instanceof z.ZodEnum
    ? field.options
    : [undefined, 1, -1].flatMap((sent) => {
        const { success, data } = field.safeParse(sent)
        return success ? [data] : []
      })

/** Who may use an address; a line for each answer where it depends on what is asked. */
function openings(endpoint: Endpoint, asked: Record<string, unknown> = {}): string[] {
  const { path, who, rights, fields } = endpoint
  // Reading a field that has no value yet throws its name, which is how the catch below learns
  // what the rights depend on.
  const body = new Proxy(asked, {
    get(_, field: string) {
      if (field in asked) return asked[field]
      throw new Unasked(field)
    },
  })
  try {
    const codes = typeof rights === 'function' ? rights(body) : rights
    const about = Object.entries(asked).map(([field, value]) => ` ${field}=${value}`)
    return [`${path}${about.join('')}: ${codes.map((code) => names.get(code) ?? code).join(', ') || everybody[who]}\n`]
  } catch (unasked) {
    if (!(unasked instanceof Unasked)) throw unasked
    const { field } = unasked
    const { shape } = fields as z.ZodObject<Record<string, z.ZodType>>
    // A field with four options gives four calls, and each of these may run into a further field.
    return choices(shape[field]).flatMap((value) => openings(endpoint, { ...asked, [field]: value }))
  }
}

it('opens each address to those whom `rights.txt` names', async () => {
  const lines = new Set(endpoints.flatMap((endpoint) => openings(endpoint)))
  await expect([...lines].sort().join('')).toMatchFileSnapshot('rights.txt')
})
