// The library's own build for browsers that are some years old, as phones have them.
import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
import workerAddress from './pdfWorker?worker&url'

GlobalWorkerOptions.workerSrc = workerAddress

/** The library copies a picture that several pages show. Older phones can't, unless it is plain data. */
const copiesPictures = 'structuredClone' in globalThis
if (!copiesPictures) Object.assign(globalThis, { structuredClone: (picture: object) => ({ ...picture }) })

/** What a PDF may refer to without containing it: Chinese character tables, standard fonts, decoders of scans. */
const resources = import.meta.glob<string>(
  ['/node_modules/pdfjs-dist/cmaps/*.bcmap', '/node_modules/pdfjs-dist/standard_fonts/*.{pfb,ttf}', '/node_modules/pdfjs-dist/wasm/*.wasm'],
  { query: '?url&no-inline', import: 'default', eager: true },
)
const addresses = new Map(Object.entries(resources).map(([path, address]) => [path.slice(path.lastIndexOf('/') + 1), address]))

class Resources {
  async fetch({ filename }: { filename: string }) {
    const answer = await fetch(addresses.get(filename) ?? filename)
    if (!answer.ok) throw new Error(filename)
    return new Uint8Array(await answer.arrayBuffer())
  }
}

export async function load(source: Blob | string) {
  const from =
    typeof source === 'string'
      ? { url: source, httpHeaders: { CLIENT_VERSION: '1' } }
      : { data: new Uint8Array(await source.arrayBuffer()) }
  return getDocument({
    ...from,
    BinaryDataFactory: Resources,
    useWorkerFetch: false,
    isOffscreenCanvasSupported: copiesPictures,
    verbosity: 0,
  })
}
