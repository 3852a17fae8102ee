/** Every way to take one element of each list that has any. The first list varies slowest. */
export const cartesianProduct = <T>(lists: Readonly<Record<string, readonly T[]>>) =>
  Object.entries(lists)
    .filter(([, list]) => list.length)
    .reduce<Record<string, T>[]>((ways, [key, list]) => ways.flatMap((way) => list.map((element) => ({ ...way, [key]: element }))), [{}])
