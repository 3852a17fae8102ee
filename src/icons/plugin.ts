import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { Plugin } from 'vite'
import { fontIcons, icons } from './names.ts'

const { resolve } = createRequire(import.meta.url)

/** An icon's drawing as an element of the given tag, without the set's own size and line width. */
export function drawing(name: string, file: string, tag: string, attributes: string) {
  let svg: string
  try {
    svg = readFileSync(resolve(`@tabler/icons/outline/${file}.svg`), 'utf8')
  } catch {
    throw new Error(`Icon "${name}": the icon set has no drawing "${file}" (src/icons/names.ts)`)
  }
  return svg
    .replace(/\s+/g, ' ')
    .replace(/ (?:xmlns|width|height|stroke-width|class)="[^"]*"/g, '')
    .replace(/<path stroke="none" [^>]*>/, '')
    .replace(/^<svg/, `<${tag} ${attributes}`)
    .replace(/<\/svg> *$/, `</${tag}>`)
    .replace(/ ?(\/?>) ?/g, '$1')
}

export function sprite() {
  const symbols = Object.entries(icons).map(([name, file]) => drawing(name, file, 'symbol', `id="svg-icon-${name}"`))
  return `<svg xmlns="http://www.w3.org/2000/svg" display="none" aria-hidden="true">${symbols.join('')}</svg>`
}

function styleSheet() {
  const rules = Object.entries(fontIcons).map(([name, file]) => {
    const svg = drawing(name, file, 'svg', 'xmlns="http://www.w3.org/2000/svg" stroke-width="1.5"')
    return `.my-icon-${name}{--my-icon:url("data:image/svg+xml,${encodeURIComponent(svg)}")}`
  })
  return `.my-icon{position:relative;display:inline-block;font-style:normal;vertical-align:-0.125em}
.my-icon::before{content:"";display:block;width:1em;height:1em;background:currentColor;mask:var(--my-icon) center/contain no-repeat}
${rules.join('\n')}`
}

const styles = 'virtual:my-icon.css'

/**
 * Builds the app's icons from the icon set, so that only those in use are shipped. They stand in the page itself:
 * loaded on its own, the sprite would come after the first screen, which would be drawn a second time.
 */
export function iconSet(): Plugin {
  return {
    name: 'icon-set',
    resolveId: (id) => (id === styles ? id : undefined),
    load: (id) => (id === styles ? styleSheet() : undefined),
    transformIndexHtml: (html) => html.replace('</body>', () => `${sprite()}</body>`),
  }
}
