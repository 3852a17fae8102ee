import type { FastifyInstance, FastifyRequest } from 'fastify'

/** Who asks, and why it can't be done: what the log says of a request that was refused. */
interface Notes {
  userId?: number
  companyId?: number
  msg?: string
  fault?: string
}

const notes = new WeakMap<FastifyRequest, Notes>()

export const note = (request: FastifyRequest, more: Notes) => void notes.set(request, { ...notes.get(request), ...more })

/** A line for each answer. No address, for it can carry a session's id, and nothing of what was sent. */
export function logAnswers(app: FastifyInstance) {
  app.addHook('onResponse', async (request, { statusCode: status, elapsedTime }) => {
    const reason = status >= 400 && notes.get(request)
    request.log.info({ method: request.method, path: pathOf(request), status, ms: Math.round(elapsedTime), ...reason })
  })
}

export const pathOf = (request: FastifyRequest) => request.url.split('?')[0]
