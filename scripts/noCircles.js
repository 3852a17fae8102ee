import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'

/** A rule for lint: files that import each other in a circle can't be understood, nor moved, one by one. */

const root = join(import.meta.dirname, '..')
const source = /^(?:import|export)\s[^'"]*?from\s+'([^']+)'/gm

let graph

/** What each file imports, types included. */
function imports() {
  const below = (folder) => readdirSync(join(root, folder), { recursive: true }).map((path) => join(root, folder, path))
  const files = new Set(['src', 'server'].flatMap(below).filter((path) => /\.(ts|vue)$/.test(path)))
  const find = (from, to) => {
    const path = to.startsWith('@/') ? join(root, 'src', to.slice(2)) : to.startsWith('.') && resolve(dirname(from), to)
    return path && [path, `${path}.ts`, join(path, 'index.ts')].find((each) => files.has(each))
  }
  return new Map(
    [...files].map((file) => [file, [...readFileSync(file, 'utf8').matchAll(source)].map(([, to]) => find(file, to)).filter(Boolean)]),
  )
}

/** The way from a file back to itself, if there is one. */
function circleOf(file) {
  const cameFrom = new Map([[file, undefined]])
  for (const [from] of cameFrom)
    for (const to of graph.get(from) ?? []) {
      if (to === file) {
        const way = []
        for (let each = from; each; each = cameFrom.get(each)) way.unshift(each.slice(root.length + 1))
        return way
      }
      if (!cameFrom.has(to)) cameFrom.set(to, from)
    }
}

export default {
  create: (context) => ({
    Program(node) {
      graph ??= imports()
      const way = circleOf(context.filename)
      if (way) context.report({ node, message: `Imports go in a circle: ${way.join(' → ')}` })
    },
  }),
}
