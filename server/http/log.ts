import type { FastifyInstance, FastifyRequest } from 'fastify'

/** Who asks, and what for: what the log says of a request beside its path. */
interface Notes {
  userId?: number
  companyId?: number
  /** The records that it removes, by the fields that name them. */
  removed?: Record<string, unknown>
  /** Why it was refused. */
  msg?: string
  fault?: string
}

const notes = new WeakMap<FastifyRequest, Notes>()

export const note = (request: FastifyRequest, more: Notes) => void notes.set(request, { ...notes.get(request), ...more })

/** Whether this is a request to remove something, the path tells. */
export function noteRemoval(request: FastifyRequest, body: Record<string, unknown>) {
  if (!/remove|delete|cancel-last/i.test(pathOf(request))) return
  const named = Object.entries(body).filter(([key, value]) => /ids?$/i.test(key) && [value].flat().every(Number.isInteger))
  note(request, { removed: Object.fromEntries(named) })
}

/** A line for each answer. No query, for it can carry a session's id, and nothing else of what was sent. */
export function logAnswers(app: FastifyInstance) {
  app.addHook('onResponse', async (request, { statusCode: status, elapsedTime }) => {
    const { method, ip } = request
    // Whatever writes or signs in is a POST.
    const who = (method === 'POST' || status >= 400) && { ip, ...notes.get(request) }
    request.log.info({ method, path: pathOf(request), status, ms: Math.round(elapsedTime), ...who })
  })
}

export const pathOf = (request: FastifyRequest) => request.url.split('?')[0]
