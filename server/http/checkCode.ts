import { z, type ZodRawShape } from 'zod'
import { rawText } from './fields'
import type { CheckCodes, CodeKind } from './secrets'

type Body = Record<string, unknown>

interface Proof {
  kind: CodeKind | ((body: Body) => CodeKind)
  idField: string
}

const proofs = z.registry<Proof>()

/**
 * The check code of the record that another field names: `checkcode: checkCode('balance', 'balanceId')`. Not every request
 * carries one; the frame refuses a wrong one. Several ids come with as many codes, joined by commas in the same order.
 */
export const checkCode = <Asked extends object>(kind: CodeKind | ((body: Asked) => CodeKind), idField: string) =>
  rawText('校验码', 50_000).register(proofs, { kind: kind as Proof['kind'], idField })

/** What checks the codes in requests of this shape. */
export function codeChecks(shape: ZodRawShape = {}) {
  const found = Object.entries(shape).flatMap(([field, schema]) => {
    const proof = proofs.get(schema)
    return proof ? [{ field, ...proof }] : []
  })
  return (body: Body, codes: CheckCodes) => {
    for (const { field, kind, idField } of found) {
      if (!body[field]) continue
      const given = String(body[field]).split(',')
      const ids = [body[idField]].flat().filter(Boolean) as number[]
      ids.forEach((id, index) => codes.check(typeof kind === 'function' ? kind(body) : kind, id, given[index]))
    }
  }
}
