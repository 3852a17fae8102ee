// The library's own build for browsers that are some years old, as phones have them.
import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
import workerAddress from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url'

GlobalWorkerOptions.workerSrc = workerAddress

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
  return getDocument({ ...from, BinaryDataFactory: Resources, useWorkerFetch: false, verbosity: 0 })
}
