/** Takes over what the form has a place for. An id of 0 names nothing; any other 0 is a value. */
export function filled<Form extends object>(form: Form, record: object): Form {
  const values = Object.entries(record).flatMap(([key, value]) => {
    const held = (form as Record<string, unknown>)[key]
    if (typeof held === 'string') return [[key, value == null || (key.endsWith('Id') && !value) ? '' : String(value)]]
    return typeof held === 'number' ? [[key, Number(value)]] : []
  })
  return Object.assign(form, Object.fromEntries(values))
}
