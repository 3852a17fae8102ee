/*
 * Builds trees from flat lists, plain or by group, and filters a finished tree, comparing each
 * result with one written by hand. Copies taken beforehand show that building and filtering leave
 * their input unchanged.
 */
import { expect, test } from 'vitest'
import { buildTree, filterTree, groupTree } from './treeUtil'

interface Subject {
  id: number
  parent: number | string
  kind: string
}

const subject = (id: number, parent: number | string, kind = '支出'): Subject => ({ id, parent, kind })

test('children follow their parents in the order of the list', () => {
  // 3 and 4 stand before their parent 2, so parents can't be relied on to come first.
  const list = [subject(3, 2), subject(1, 0), subject(4, 2), subject(2, 1), subject(5, 0)]
  const before = structuredClone(list)
  const node = (id: number, parent: number, ..._children: Subject[]) =>
    _children.length ? { ...subject(id, parent), _children } : subject(id, parent)
  // Strict, so that a leaf with `_children: undefined` would fail: leaves have no such member.
  expect(buildTree(list, 'id', 'parent', 0)).toStrictEqual([node(1, 0, node(2, 1, node(3, 2), node(4, 2))), node(5, 0)])
  expect(list).toEqual(before)
})

test('a parent id as text is not the number', () => {
  expect(buildTree([subject(1, '0')], 'id', 'parent', 0)).toEqual([])
})

test('groups come in the order in which they appear, from lists and maps', () => {
  const list = [subject(1, 0), subject(2, 0, '收入'), subject(3, 1)]
  const expected = new Map([
    ['支出', [{ ...list[0], _children: [list[2]] }]],
    ['收入', [list[1]]],
  ])
  const tree = groupTree(new Map(list.map((item) => [item.id, item])), 'kind', 'id', 'parent', 0)
  // Maps are equal in whatever order their keys stand; as arrays their order counts.
  expect([...tree]).toEqual([...expected])
  expect(groupTree(list, 'kind', 'id', 'parent', 0)).toEqual(expected)
  expect(groupTree<Subject, 'kind', 'parent'>(undefined, 'kind', 'id', 'parent', 0)).toEqual(new Map())
})

test('a search keeps matches, all below them, and the way to them', () => {
  interface Node {
    name: string
    _children?: Node[]
  }
  const tree: Node[] = [
    { name: '办公', _children: [{ name: '文具' }, { name: '耗材', _children: [{ name: '办公纸' }, { name: '墨' }] }] },
    { name: '差旅', _children: [{ name: '机票' }, { name: '住宿' }] },
    { name: '人力', _children: [{ name: '工资' }] },
  ]
  const before = structuredClone(tree)
  // 办公 matches itself and keeps even 墨 below it. 差旅 stays only as the way to 机票 and loses 住宿.
  expect(filterTree(tree, ({ name }) => /办公|机票/.test(name), '_children')).toEqual([
    tree[0],
    { name: '差旅', _children: [{ name: '机票' }] },
  ])
  expect(tree).toEqual(before)
})
