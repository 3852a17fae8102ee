/** Some of the app's own code didn't come. */
export class CodeMissing extends Error {
  /** It won't, before the app is loaded anew: the server has a newer build, whose files have other names. */
  readonly isGone: boolean

  constructor(isGone = false) {
    super('没有收到服务器的答复，请检查网络后再试。')
    this.isGone = isGone
  }
}

const unreached = () => Promise.reject(new CodeMissing())

async function fetchFile(address: string) {
  const giveUp = new AbortController()
  const timer = setTimeout(() => giveUp.abort(), 30_000)
  try {
    const response = await fetch(address, { signal: giveUp.signal }).catch(unreached)
    // Files that the phone's shell brings along have no status.
    if (response.status >= 400) throw new CodeMissing(response.status === 404)
    // To its end, so that the browser keeps it.
    await response.arrayBuffer().catch(unreached)
  } finally {
    clearTimeout(timer)
  }
}

const addStyle = (address: string) =>
  new Promise((resolve, reject) => {
    const link = document.createElement('link')
    const onerror = () => {
      link.remove()
      // Which tells why.
      fetchFile(address).then(unreached).catch(reject)
    }
    document.head.append(Object.assign(link, { rel: 'stylesheet', crossOrigin: '', href: address, onload: resolve, onerror }))
  })

/** What came with the page but for its style sheet, which browsers never ask for again, looks like nothing. */
export async function pageStyle() {
  if (getComputedStyle(document.documentElement).getPropertyValue('--gap')) return
  const links = document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')
  await Promise.all(Array.from(links, ({ href }) => addStyle(href)))
}

const files = new Map<string, Promise<unknown>>()

/** Each file is fetched once, but for those that came with the page. One that didn't come is asked for again. */
function fetched(name: string) {
  const address = '/' + name
  let file = files.get(name)
  if (!file) {
    const isInPage = document.querySelector(`script[src="${address}"], link[href="${address}"]`)
    file = isInPage ? Promise.resolve() : name.endsWith('.css') ? addStyle(address) : fetchFile(address)
    files.set(name, file)
    file.catch(() => files.delete(name))
  }
  return file
}

/**
 * Every `import()` of the build goes through this. Browsers remember modules that they couldn't fetch, some of them even after the
 * page was loaded anew, and never ask for them again: a module is imported once all its files lie in the browser's cache.
 */
export async function importFetched<Module>(load: () => Promise<Module>, names: string[] = []) {
  await Promise.all(names.map(fetched))
  return load().catch((error: unknown) => {
    console.error(error)
    throw new CodeMissing(true)
  })
}
