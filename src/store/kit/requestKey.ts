/**
 * A key for one record to be made. Sent as `requestKey`, it lets the server tell a second tap from a second record:
 * take a new one whenever a form starts on another record.
 */
export function newRequestKey() {
  return Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')
}
