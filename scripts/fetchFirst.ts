import type { Plugin } from 'vite'

const helper = '\0vite/preload-helper.js'
const ownHelper = `
import { importFetched } from '/src/app/code.ts'
export const __vitePreload = importFetched
export const __vitePreloadThunk = (load, names) => importFetched(load, names).then((thunk) => thunk())
`

/** Each `import()` of the build is given the names of the files that it needs, and goes through `src/app/code.ts`. */
export function fetchFirst(): Plugin {
  const resolveDependencies = (file: string, needed: string[]) => (needed.length ? needed : [file])
  return {
    name: 'fetch-first',
    apply: 'build',
    enforce: 'pre',
    config: () => ({ build: { modulePreload: { polyfill: false, resolveDependencies } } }),
    load: (id) => (id === helper ? ownHelper : undefined),
  }
}
