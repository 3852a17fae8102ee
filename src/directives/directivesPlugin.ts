import type { App, Directive } from 'vue'

const directives = import.meta.glob<Directive>(['./*.ts', '!./directivesPlugin.ts', '!./*.test.ts'], { eager: true, import: 'default' })

/** A file here is a directive of the same name: `lazyLoad.ts` is `v-lazy-load`. */
export const directivesPlugin = {
  install(app: App) {
    for (const [file, directive] of Object.entries(directives)) app.directive(file.slice(2, -3), directive)
  },
}
