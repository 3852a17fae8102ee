import dayjs from 'dayjs'
import type { z } from 'zod'
import type { Endpoint } from '../http/endpoint'

/** Requests that any endpoint takes, made from the shape of its body alone. */

type Schema = z.ZodType
type Shape = Record<string, Schema>

interface Parts {
  type: string
  in?: Schema
  out?: Schema
  innerType?: Schema
  element?: Schema
  shape?: Shape
}

export const shapeOf = ({ fields }: Endpoint) => (fields as unknown as z.ZodObject).shape as Shape

const partsOf = (schema: Schema) => schema.def as unknown as Parts

/** What a field holds once it has been read: the schema within its conversions. */
function core(schema: Schema): Parts {
  const parts = partsOf(schema)
  const isConverted = parts.out && partsOf(parts.out).type === 'transform'
  const inner = isConverted ? parts.in : (parts.out ?? parts.innerType)
  return inner ? core(inner) : parts
}

/** The fields of an object, or of each line of a list. */
function linesOf(schema: Schema) {
  const { shape, element } = core(schema)
  return { isList: !shape, lines: shape ?? (element && core(element).shape) }
}

/** The fields that name a record, those in the lines of a form included: "multiDetailJson.dmDeptId". */
export const namingFields = (shape: Shape, before = ''): string[] =>
  Object.entries(shape).flatMap(([key, schema]) => {
    const { lines } = linesOf(schema)
    if (lines) return namingFields(lines, `${before}${key}.`)
    const isId = /ids?$/i.test(key) && !/userids?$/i.test(key) && !schema.safeParse('abc').success
    return isId ? [before + key] : []
  })

const today = dayjs().format('YYYY-MM-DD')
const usual = ['1', today, today.slice(0, 7), 'BALANCE', '13800000000', 'lvcha27']

interface Wanted {
  /** With everything that may be left out. */
  whole: boolean
  /** This field is there in any case. */
  field?: string
  idFor: (key: string, path: string) => string
}

export function requestFor(shape: Shape, wanted: Wanted, before = ''): Record<string, unknown> {
  const { whole, field = '', idFor } = wanted
  const fields = Object.entries(shape).map(([key, schema]) => {
    const path = before + key
    const isNeeded = whole || `${field}.`.startsWith(`${path}.`) || !schema.safeParse(undefined).success
    if (!isNeeded || /checkcode/i.test(key)) return []
    const { lines, isList } = linesOf(schema)
    if (lines) {
      const value = requestFor(lines, wanted, `${path}.`)
      const sent = isList ? [value] : value
      return [key, before ? sent : JSON.stringify(sent)]
    }
    const byUser = () => ({ [idFor('userId', '')]: [idFor(key, path)] })
    const values = /ids?$/i.test(key) ? [idFor(key, path), byUser(), ...usual] : usual
    return [key, values.find((value) => schema.safeParse(value).success)]
  })
  return Object.fromEntries(fields.filter(({ length }) => length))
}
