/**
 * A key for one record to be made. Sent as `requestKey`, it lets the server tell a second tap from a second record:
 * take a new one whenever a form starts on another record.
 */
export function newRequestKey() {
  return Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')
}

/**
 * For forms that close whatever becomes of what they send: without an answer it may have been done, so the same again
 * keeps its key until it is accepted.
 */
export function contentKeys() {
  let last = { content: '', key: '' }
  return {
    keyOf(content: unknown) {
      const text = JSON.stringify(content)
      if (text !== last.content) last = { content: text, key: newRequestKey() }
      return last.key
    },
    renew() {
      last.content = ''
    },
  }
}
