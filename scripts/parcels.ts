import type { Plugin } from 'vite'

/** The form that is opened most, and all that it is made of: known once the build has read it. */
const entryScreen = '/journal/entry/RjzEdit.vue'
const entryModules = new Set<string>()
const entryControls = new Set<string>()

/** Controls are imported from one file that names them all: which ones a module uses is told by their styles. */
const allControls = /vant.es.index/
const controlOf = (id: string) => /vant.es.([\w-]+)/.exec(id)?.[1] ?? ''

/**
 * Screens share hundreds of small modules. Loaded one by one they cost a phone more than what a screen doesn't need, so they come in
 * parcels: ahead of everything, at the start, with the home screen, with the first form, and with the first list.
 */
export const parcels = [
  { name: 'ahead', test: /src.app.(ahead|code)/, priority: 5 },
  { name: 'start', tags: ['$initial' as const], priority: 4 },
  {
    name: 'home',
    test: /vant.es.(popover|badge)|src.(views.dashboard.(?!AccountList|DashboardTabs|TabsAccount)|app.(menus|BasicLayout)|components.(SvgIcon|Menu|WaitOverlay)|store.(dashboard|goods.menus|session.power))/,
    priority: 3,
  },
  { name: 'entry', test: (id: string) => entryModules.has(id) || entryControls.has(controlOf(id)), priority: 2 },
  {
    name: 'parts',
    test: /node_modules.vant|src.(components.(pickers|dates|fields|forms|trees|lists|records)|store.(masterData|kit|journal)|utils|views.journal)/,
    priority: 1,
  },
]

/** Browsers that know this line compile a file's functions while it comes; otherwise each waits for its first call. */
const compileAll = '//# allFunctionsCalledOnLoad\n'
const neededWhole = ['index', 'home', 'entry']

export function packParcels(): Plugin {
  return {
    name: 'parcels',
    apply: 'build',
    buildEnd() {
      const add = (id: string) => {
        if (entryModules.has(id) || allControls.test(id)) return
        entryModules.add(id)
        if (controlOf(id)) entryControls.add(controlOf(id))
        this.getModuleInfo(id)?.importedIds.forEach(add)
      }
      add([...this.getModuleIds()].find((id) => id.endsWith(entryScreen)) ?? this.error(`${entryScreen} isn't there any more`))
    },
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type === 'chunk' && neededWhole.includes(file.name)) file.code = compileAll + file.code
        }
      },
    },
    transformIndexHtml: {
      order: 'post',
      // What comes ahead doesn't wait for the others.
      handler: (page) =>
        page.replace(
          /<link rel="modulepreload" crossorigin href="([^"]*)">/g,
          '<script type="module" async crossorigin src="$1"></script>',
        ),
    },
  }
}
