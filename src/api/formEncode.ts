/** Lists are written as their key repeated; null is sent empty, what is not set is left out. */
export function formEncode(data: unknown) {
  const form = new URLSearchParams()
  for (const [key, value] of Object.entries(data ?? {})) {
    for (const item of Array.isArray(value) ? value : [value]) {
      if (item === undefined) continue
      form.append(key, typeof item === 'object' && item ? JSON.stringify(item) : String(item ?? ''))
    }
  }
  return form.toString()
}
