import { createHash } from 'node:crypto'
import type { Plugin } from 'vite'

const inlineFont = /url\(["']?data:font\/(woff2)[^,]*,([^)"']+)["']?\)/g

/** What older browsers would fetch from a host that isn't ours. */
const remoteFont = /,\s*url\(["']?(https?:)?\/\/[^)]+\)\s*format\([^)]+\)/g

/** Fonts written into style sheets become files of their own: a browser then loads them only for a page that shows them. */
export function fontFiles(): Plugin {
  return {
    name: 'font-files',
    apply: 'build',
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        for (const asset of Object.values(bundle)) {
          if (asset.type !== 'asset' || !asset.fileName.endsWith('.css')) continue
          asset.source = String(asset.source)
            .replace(remoteFont, '')
            .replace(inlineFont, (_url, kind: string, base64: string) => {
              const source = Buffer.from(base64, 'base64')
              const name = `font-${createHash('sha256').update(source).digest('hex').slice(0, 8)}.${kind}`
              this.emitFile({ type: 'asset', fileName: `built/${name}`, source })
              return `url(${name})`
            })
        }
      },
    },
  }
}
