/** What the web views of phones from 2020 and 2021 lack of the language, as far as the app uses it. */
const missing: [object, Record<string, (...given: never[]) => unknown>][] = [
  [
    Array.prototype,
    {
      at(this: unknown[], index: number) {
        // In a list of three, -1 becomes 3 + -1 = 2, the last item.
        return this[index < 0 ? this.length + index : index]
      },
      findLast(this: unknown[], fits: (item: unknown, index: number, all: unknown[]) => unknown) {
        for (let index = this.length - 1; index >= 0; index--) if (fits(this[index], index, this)) return this[index]
      },
      toSorted(this: unknown[], compare?: (one: unknown, other: unknown) => number) {
        return [...this].sort(compare)
      },
    },
  ],
  [
    String.prototype,
    {
      replaceAll(this: string, found: string | RegExp, by: string) {
        // A string must be found literally, so its special signs are escaped: `a.b` becomes
        // `a\.b`, whose dot fits only a dot.
        return this.replace(typeof found === 'string' ? new RegExp(found.replace(/[^\w\s]/g, '\\$&'), 'g') : found, by)
      },
    },
  ],
  [Object, { hasOwn: (record: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(record, key) }],
]

for (const [home, functions] of missing) {
  for (const [name, value] of Object.entries(functions)) {
    // What the phone has itself stays. Defined this way the functions aren't enumerable, so a
    // `for...in` over an array doesn't meet them.
    if (!(name in home)) Object.defineProperty(home, name, { value, configurable: true, writable: true })
  }
}
