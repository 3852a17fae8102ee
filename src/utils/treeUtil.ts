/** Records as master data holds them: in a list, or in a map by their id. */
export type Records<T> = readonly T[] | ReadonlyMap<unknown, T> | null | undefined

/** A copy of a record with the records below it. A leaf has no `_children`. */
export type TreeNode<T> = T & { _children?: TreeNode<T>[] }

function groupBy<T, K extends keyof T>(records: Records<T>, key: K) {
  const groups = new Map<T[K], T[]>()
  for (const record of records?.values() ?? []) {
    const group = groups.get(record[key])
    if (group) group.push(record)
    else groups.set(record[key], [record])
  }
  return groups
}

/** Ids and parent ids are compared with their type: "0" is not 0. */
export function buildTree<T, P extends keyof T>(records: Records<T>, idKey: keyof T, parentKey: P, root: T[P]) {
  const byParent: ReadonlyMap<unknown, T[]> = groupBy(records, parentKey)
  const below = (id: unknown): TreeNode<T>[] =>
    (byParent.get(id) ?? []).map((record) => {
      const _children = below(record[idKey])
      return { ...record, ...(_children.length > 0 && { _children }) }
    })
  return below(root)
}

export function groupTree<T, G extends keyof T, P extends keyof T>(
  records: Records<T>,
  groupKey: G,
  idKey: keyof T,
  parentKey: P,
  root: T[P],
) {
  const groups = Array.from(groupBy(records, groupKey))
  return new Map(groups.map(([group, members]) => [group, buildTree(members, idKey, parentKey, root)]))
}

/** Copies of the nodes that `keep` takes, of all below them, and of those on the way to them. */
export function filterTree<T extends object>(tree: readonly T[], keep: (node: T) => boolean, childrenKey = 'children'): T[] {
  return tree.flatMap((node) => {
    const isKept = keep(node)
    const children = (node as Record<string, T[] | undefined>)[childrenKey]
    const below = children && filterTree(children, isKept ? () => true : keep, childrenKey)
    return isKept || below?.length ? [{ ...node, ...(below && { [childrenKey]: below }) }] : []
  })
}
