/*
 * Covers two kinds of record under one title: single units, and combinations of up to three units
 * with their rates. Each has its own list table and form, but both keep the chosen record in the
 * store's `currentUnit`. The routes add a `category`, 0 for units and 1 for combinations, and the
 * exported screen uses it to pick the form. Both lists are loaded together, since combinations
 * show the names of units.
 */
import {
  createJldw,
  createJldwCombine,
  getMaxJldwCombineOrderby,
  getMaxJldwOrderby,
  removeJldw,
  removeJldwCombine,
  updateJldw,
  updateJldwCombine,
  type Jldw,
  type JldwCombine,
} from '@/api/catalogue'
import { routeTo } from '@/app/routeTable'
import { agreesToKeep, keptAsItIs } from '@/components/catalogue/stocked'
import { nameOfCombination, combinationRows } from '@/components/catalogue/unitCombinations'
import { needed, required } from '@/components/records/fieldRules'
import type { RecordListTable } from '@/components/records/recordKind'
import { useStuffStore } from '@/store/catalogue/stuff'
import { catalogueForm, enabledLine, enabledRow, formBy, listed, orderbyRow } from '../masterData'

const stuff = useStuffStore

const orderLine = { label: '排序号', value: 'orderby' } as const
/**
 * Replaces the `sheetEnd` that other catalogue lists share. Taking out `valueClass` means that a
 * disabled record isn't red in the sheet, while it still is in the list.
 */
const sheetEnd = [
  { ...enabledLine, valueClass: undefined },
  { label: '排序', value: 'orderby' },
] as const

const both = {
  ...listed,
  title: '计量单位管理',
  leaving: '计量单位管理',
}

/**
 * Only an addition resets the current record; an edit needs the one that `choose` has just stored.
 * Both values go into the query: `type` picks between adding and changing, `category` between the
 * two forms.
 */
const form = (type: 'add' | 'edit', category: 0 | 1) => {
  if (type === 'add') stuff().$resetCurrentUnit()
  return routeTo('JldwEdit', { type, category })
}

/** Combinations are named after their units. */
async function load() {
  await stuff().unitsLoad()
  await stuff().multiUnitsLoad()
}

export const unitList: RecordListTable<Jldw, 'dmJldwId'> = {
  ...both,
  id: 'dmJldwId',
  name: 'jldwName',
  held: () => stuff().unitList,
  async load() {
    // This calls the module's function, not the method around it: a method's short name isn't in
    // scope within its own body.
    await load()
    return stuff().unitList
  },
  lines: [enabledLine, orderLine],
  sheetTitle: ({ dmJldwId }) => `计量单位详情(${dmJldwId})`,
  sheet: [{ label: '单位名称', value: 'jldwName' }, ...sheetEnd],
  choose: (unit) => stuff().setCurrentUnit(unit),
  remove: removeJldw,
  add: () => form('add', 0),
  edit: () => form('edit', 0),
}

type Combination = JldwCombine

/**
 * Shared by the list and the sheet, so a change here shows in both. Units are stored as codes and
 * looked up when shown; rates of 1, 12 and 144 read 1:12:144.
 */
const parts = [
  { label: '组合名称', value: 'jldwCombineName' },
  { label: '主计量单位', value: ({ jldw1 }: Combination) => stuff().getUnitLabel(jldw1) },
  { label: '副计量单位1', value: ({ jldw2 }: Combination) => stuff().getUnitLabel(jldw2) },
  { label: '副计量单位2', value: ({ jldw3 }: Combination) => stuff().getUnitLabel(jldw3) },
  { label: '比例', value: ({ jldw1Rate, jldw2Rate, jldw3Rate }: Combination) => [jldw1Rate, jldw2Rate, jldw3Rate].join(':') },
] as const

export const combinationList: RecordListTable<Combination, 'dmJldwCombineId'> = {
  ...both,
  id: 'dmJldwCombineId',
  name: 'jldwCombineName',
  held: () => stuff().multiUnitList,
  async load() {
    await load()
    return stuff().multiUnitList
  },
  lines: [...parts, enabledLine, orderLine],
  sheetTitle: ({ dmJldwCombineId }) => `计量单位组合详情(${dmJldwCombineId})`,
  sheet: [...parts, ...sheetEnd],
  // Goes into the same place as a single unit. What tells them apart later is the id that each
  // form names.
  choose: (combination) => stuff().setCurrentUnit(combination),
  remove: removeJldwCombine,
  add: () => form('add', 1),
  edit: () => form('edit', 1),
}

const titles = ['添加计量单位', '编辑计量单位'] as const

/** The list will show those that were worked on last. */
async function prepare(category: 0 | 1) {
  // The tab is switched only after both loads have succeeded; if one fails, the list stays on the
  // kind it showed before.
  await load()
  stuff().unitActive = category
}

const unitForm = catalogueForm({
  titles,
  record: 'currentUnit',
  id: 'dmJldwId',
  prepare: () => prepare(0),
  fields: (isNew) => [
    !isNew && { name: 'dmJldwId', label: '单位编号', type: 'line', text: ({ dmJldwId }) => String(dmJldwId) },
    { name: 'jldwName', label: '单位名称', ...needed('请输入单位名称') },
    orderbyRow(getMaxJldwOrderby),
    enabledRow,
  ],
  create: createJldw,
  update: updateJldw,
})

/**
 * The form only displays the name that it works out from the units, so the name is worked out
 * again for saving. It stands after the spread to replace the one that the record came with.
 */
const named = <Model extends Parameters<typeof nameOfCombination>[0]>(combination: Model) => ({
  ...combination,
  jldwCombineName: nameOfCombination(combination),
})

const combinationForm = catalogueForm({
  titles,
  record: 'currentUnit',
  id: 'dmJldwCombineId',
  prepare: () => prepare(1),
  fields: (isNew) => [
    !isNew && { name: 'dmJldwCombineId', label: '单位编号', type: 'line', text: ({ dmJldwCombineId }) => String(dmJldwCombineId) },
    ...combinationRows(required('请选择计量单位')),
    {
      name: 'jldwCombineName',
      label: '组合名称',
      type: 'line',
      placeholder: '自动生成',
      text: nameOfCombination,
      rules: [required('请正确选择计量单位')],
    },
    orderbyRow(getMaxJldwCombineOrderby),
    enabledRow,
  ],
  // Asks before a unit that may still be in stock is dropped from a combination. The old id is
  // renamed to the key that the stock query expects, and the rest of the old record serves for
  // comparing.
  hurdles(combination, { dmJldwCombineId: stuffJldwCombine, ...before }) {
    const unitsOf = ({ jldw1, jldw2, jldw3 }: Partial<Record<'jldw1' | 'jldw2' | 'jldw3', unknown>>) =>
      [jldw1, jldw2, jldw3].map(Number).filter(Boolean)
    // Position doesn't count. With units 3, 5 and 8 before, changing to 3 and 5 leaves 8 as gone
    // and asks; changing to 3, 8 and 5 leaves nothing and doesn't ask. Empty slots become 0 and
    // are filtered out.
    const gone = unitsOf(before).filter((unit) => !unitsOf(combination).includes(unit))
    return [gone.length > 0 && (() => agreesToKeep(keptAsItIs, { stuffJldwCombine }, ({ stuffJldw }) => gone.includes(stuffJldw)))]
  },
  create: (combination) => createJldwCombine(named(combination)),
  update: (combination) => updateJldwCombine(named(combination)),
})

/**
 * Two choices in a row: `category` picks the form here, then `type` picks adding or changing
 * within it. Any other category falls back to the unit form.
 */
export const JldwEdit = formBy('category', { 0: unitForm, 1: combinationForm })
