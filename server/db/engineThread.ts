import type { PGlite } from '@electric-sql/pglite'

export interface Books {
  folder: string
  /** Where the library lies whose version has written them. */
  library: string
}

/** What is sent to the thread; the last time nothing but the wish to end. */
export interface Sent {
  number: number
  bytes: Uint8Array
}

/** The thread ends with it when the disk has no room for the log. */
export const diskIsFull = 76

interface NodeStream {
  nfd: number
  node: object
}

interface Engine {
  FS: {
    getPath(node: object): string
    lookupPath(path: string): { node: { mount: { type: { stream_ops: FileWork } } } }
  }
  HEAPU8: Uint8Array
  /** Where PostgreSQL keeps in mind that a query is to end. */
  _QueryCancelPending: number
  _InterruptPending: number
}

interface FileWork {
  fsync?(stream: NodeStream): void
  write(stream: NodeStream, ...rest: unknown[]): number
}

/** The work of the database's thread, which is given the text of this function: it can use nothing from around it but types. */
export async function workInThread(exitWhenFull: number) {
  const files = process.getBuiltinModule('node:fs')
  const { createRequire } = process.getBuiltinModule('node:module')
  const { parentPort, workerData } = process.getBuiltinModule('node:worker_threads')
  const { folder, library } = workerData as Books
  const port = parentPort!

  const { PGlite: Library } = createRequire(library)(library) as { PGlite: typeof PGlite }
  const startParams = [...Library.defaultStartParams.filter((param) => param !== '-F'), '-c', 'wal_sync_method=fsync']
  const database = await Library.create({ dataDir: folder, startParams })
  const engine = database.Module as unknown as Engine

  // The engine's file layer has no fsync of its own; with this one, a commit is on the disk before it is answered. And where
  // the disk has no room for the log, the engine would wait for ever.
  const work = engine.FS.lookupPath('/pglite/data').node.mount.type.stream_ops
  const { write } = work
  work.fsync = ({ nfd }) => files.fsyncSync(nfd)
  work.write = (stream, ...rest) => {
    try {
      return write(stream, ...rest)
    } catch (error) {
      if (!engine.FS.getPath(stream.node).includes('/pg_wal/')) throw error
      return process.exit(exitWhenFull)
    }
  }

  // The memory is another one each time that it has grown.
  const mark = (address: number, value: number) => (new Int32Array(engine.HEAPU8.buffer)[address / 4] = value)
  let inWork = 0
  /** Called from outside while a query is in work. It may have ended just now: then the next one must not suffer. */
  const endQuery = (number: number) => {
    if (number !== inWork) return
    mark(engine._QueryCancelPending, 1)
    mark(engine._InterruptPending, 1)
  }
  Object.assign(globalThis, { endQuery })

  port.on('message', async ({ number, bytes }: Sent) => {
    if (!bytes) {
      await database.close()
      return port.close()
    }
    const pieces: Uint8Array[] = []
    inWork = number
    // The engine uses the memory again from which it answers. All has come when this returns.
    void database.execProtocolRawStream(bytes, { syncToFs: false, onRawData: (piece) => pieces.push(piece.slice()) })
    inWork = 0
    mark(engine._QueryCancelPending, 0)
    const answer = new Uint8Array(pieces.reduce((size, piece) => size + piece.length, 0))
    let end = 0
    for (const piece of pieces) {
      answer.set(piece, end)
      end += piece.length
    }
    port.postMessage(answer, [answer.buffer])
  })
  port.postMessage('ready')
}
