import type { DmBalanceKm, DmGoodsType } from '@/api/masterData'
import type { DmOption } from '@/store/masterData/options'
import { holds } from '@/utils/searchUtil'
import { filterTree, groupTree, type Records, type TreeNode } from '@/utils/treeUtil'
import { memberText } from '../pickers/listPicker'

/** What a tree reads of its nodes. */
export interface TreeItem {
  _key?: string | number
  _label?: string
  _search?: string
  _children?: readonly TreeItem[]
  /** Also set where those below it aren't in this tree. */
  hasChild?: boolean
  isAvalible?: number | boolean
}

/** What a tree may be given as its value. */
export type Chosen = TreeItem | readonly TreeItem[] | null | undefined

/** A tree for each group, by the group's name. */
export type GroupTree<Node = SubjectNode> = ReadonlyMap<string, readonly Node[]>

export type Subject = DmOption<DmBalanceKm>
export type SubjectNode = TreeNode<Subject>
export type CategoryNode = TreeNode<DmOption<DmGoodsType>>

/** Only lists that are searched with offer what is stopped. */
export const stoppedMark = ({ isAvalible }: TreeItem) => (isAvalible === false || isAvalible === 0 ? ' (已停用)' : '')

/** One tree for 收入 and one for 支出. */
export const subjectTrees = (subjects: Records<Subject>): GroupTree =>
  groupTree(subjects, 'kmLb', 'dmBalanceKmId', 'parentDmBalanceKmId', 0)

/** Names repeat: the text decides only where there is no key. */
export function isSameNode(one: TreeItem, other: TreeItem, label?: string) {
  if (one._key != null && other._key != null) return String(one._key) === String(other._key)
  return memberText(one, label) !== '' && memberText(one, label) === memberText(other, label)
}

/** Those that hold the keyword, with all below them and the way to them. */
export const searchTree = <Node extends TreeItem>(nodes: readonly Node[], keyword: string) =>
  keyword ? filterTree(nodes, ({ _search }) => holds(keyword, _search), '_children') : nodes

/** `chosen` is one node, several or none. */
export const isAmong = (chosen: Chosen, node: TreeItem, label?: string) =>
  ([chosen ?? []].flat() as TreeItem[]).some((one) => isSameNode(one, node, label))

/** A tree as the rows that are seen of it, from top to bottom. */
export function treeRows<Node extends TreeItem>(
  nodes: readonly Node[],
  isOpen: (node: Node) => boolean,
  level = 0,
): { node: Node; level: number }[] {
  return nodes.flatMap((node) => {
    const below = node._children as readonly Node[] | undefined
    return [{ node, level }, ...(below && isOpen(node) ? treeRows(below, isOpen, level + 1) : [])]
  })
}
