import type { Socket } from 'node:net'
import { setTimeout } from 'node:timers/promises'
import type { FastifyInstance } from 'fastify'
import type { Watch } from '../db/db'

/** Where proxies ask whether the server is there. */
export const readyPath = '/api/ready'

/**
 * A proxy can keep what comes while the server restarts, but not what it has begun to send. So one that asks whether the server
 * is ready is told that it ends while everything is still answered.
 */
export function endGently(app: FastifyInstance, watch?: Watch) {
  let lastAsked = 0
  let tell: (() => void) | undefined
  app.get(readyPath, { logLevel: 'silent' }, async (request, reply) => {
    lastAsked = Date.now()
    tell?.()
    // Where no other server could take over, people are better told by this one that its database is away.
    const isCutOff = 'database' in (request.query as object) && watch?.isSilent
    return reply.status(tell || watch?.isOutdated || isCutOff ? 503 : 204).send()
  })

  // Browsers open connections in advance. One that never asked for anything would keep the server from ending.
  const unused = new Set<Socket>()
  app.server.on('connection', (socket) => {
    unused.add(socket)
    socket.once('close', () => unused.delete(socket))
  })
  app.server.on('request', ({ socket }) => unused.delete(socket))

  app.addHook('preClose', async () => {
    const told = new Promise<void>((resolve) => (tell = resolve))
    if (Date.now() - lastAsked < 5000) {
      await Promise.race([told, setTimeout(5000)])
      await setTimeout(200)
    }
    for (const socket of unused) socket.destroy()
  })
}
