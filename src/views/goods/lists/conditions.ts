/*
 * Builds the search conditions for goods: one set for the list of items, one for the records of
 * what came in and went out. Both take the menu and its section settings and return an array in
 * which a condition that doesn't apply leaves a falsy entry. The flow conditions start from the
 * shared category and item conditions, which `edited` copies and adjusts, depending on whether an
 * owner, such as a project or department, is given. `usualDays` supplies dates under `beginRq` and
 * `endRq`, the same keys that the `days` condition works on.
 */
import type { GoodsSection } from '@/api/goods'
import { goodsCategory, goodsItem, type GoodsMenuOf } from '@/components/goods/conditions'
import { choice, days, keyword, record, type Condition } from '@/components/lists/conditions'
import type { Entries, Member } from '@/components/lists/listConfig'
import type { MasterMapName } from '@/store/masterData/maps'
import { flowOfCategory, flowOfGoods, type GoodsFlowAsked, type ItemsAsked } from '@/store/goods/query'
import { last1MonthRange, last3MonthsRange } from '@/utils/dateUtil'
import { validateUtil } from '@/utils/validateUtil'
import type { OwnerKind } from '../../owners/owner'

const placeholder = '点击选择'

/** Names and codes have no blanks. */
const word = <Query>(key: Member<Query>, hint: string, label?: string) => keyword<Query>(key, hint, label, 'refused', validateUtil.title)

/**
 * Goes through `Number` because `Boolean('0')` would be true: '0', null and undefined give false,
 * '1' gives true.
 */
const hasCategories = ({ goods_type_valid }: GoodsSection) => Boolean(Number(goods_type_valid))

export const itemConditions = (menu: GoodsMenuOf, section: GoodsSection): Entries<Condition<ItemsAsked>> => [
  hasCategories(section) && goodsCategory(menu),
  word('keyWord', `请输入${menu.title}名称或型号或备注`),
  choice(
    'quantity',
    '数量余额',
    [
      { _key: '1', _label: '余额大于0' },
      { _key: '0', _label: '余额小于等于0' },
      { _key: '-1', _label: '余额低于预警值' },
    ],
    { placeholder: '请选择数量余额' },
  ),
  choice(
    'isAvailable',
    '是否启用',
    [
      { _key: '1', _label: '启用' },
      { _key: '0', _label: '停用' },
    ],
    { placeholder: '请选择是否启用', all: '1', clearable: false },
  ),
]

const directions = [
  { _key: '1', _label: '入库流水' },
  { _key: '-1', _label: '领用流水' },
]

const dateKinds = (entered: string) => [
  { _key: '', text: '业务日期' },
  { _key: '1', text: entered },
  { _key: '2', text: '更新日期' },
]

/**
 * Copies the condition and its field, so the one passed in stays as it was. The merge is one level
 * deep: a `props` given here replaces the former `props` as a whole. The cast is needed because
 * spreading a plain `object` tells the compiler nothing of the result.
 */
const edited = <Query>(condition: Condition<Query>, field: object) =>
  ({ ...condition, field: { ...condition.field, ...field } }) as Condition<Query>

function category<Query extends GoodsFlowAsked>(menu: GoodsMenuOf, section: GoodsSection, owner?: OwnerKind): Condition<Query> | false {
  const condition = goodsCategory<Query>(menu)
  // Without an owner a menu that has no categories yields `false` here, while with an owner a
  // condition is returned in either case.
  if (!owner) return hasCategories(section) && edited(condition, { write: flowOfCategory })
  // Offered there in any case; a menu without categories isn't asked for them.
  const says = (query: Query) => `${condition.says(query)}${hasCategories(section) ? '' : '（未启用）'}`
  // `says` is replaced before `edited` runs, and still calls the one of the untouched `condition`,
  // so it doesn't call itself.
  return edited({ ...condition, says }, { label: '类别', props: { menu: menu.menu, placeholder: '请选择类别' } })
}

const item = <Query extends GoodsFlowAsked>(menu: GoodsMenuOf, owner?: OwnerKind) =>
  owner
    ? edited(goodsItem<Query>(menu), { label: menu.title, props: { ...menu, placeholder } })
    : edited(goodsItem<Query>(menu, true), { write: flowOfGoods })

const named = <Query>(key: Member<Query>, label: string, columns: MasterMapName) => record<Query>(key, label, columns, placeholder)

/** What the records of a menu can be asked for; those of a project or department, by who entered them, too. */
export function flowConditions<Query extends GoodsFlowAsked & { userId?: string }>(
  menu: GoodsMenuOf,
  section: GoodsSection,
  owner?: OwnerKind,
): Entries<Condition<Query>> {
  const { title } = menu
  // The entry chosen in `columns` goes with the key `name`. An owner changes just the wording of
  // the entry '1', not its key.
  const kinds = { name: 'isInoutRq1CreateRq2', columns: dateKinds(owner ? '记账日期' : '登记日期') } as const
  // Array order is the order of the conditions. For 'project' the project condition is `false` and
  // the department stays; without an owner both are there, since undefined differs from either
  // kind.
  return [
    days<Query>(['beginRq', 'endRq'], kinds, ['本日', '本月', '上月', '3日', '7日', '30日']),
    choice<Query>('inOrOut', owner ? '入库与领用' : '流水类型', directions, { placeholder, clearable: !owner }),
    word<Query>('mainCode', '请输入单号', '单号'),
    category<Query>(menu, section, owner),
    item<Query>(menu, owner),
    word<Query>('inoutZy', owner ? '请输入关键字' : `请输入${title}名称或型号或备注`),
    named<Query>('dmPartnerId', '对方单位', 'dmPartners'),
    owner !== 'project' && named<Query>('dmProjectId', '归属项目', 'dmProjects'),
    owner !== 'dept' && named<Query>('dmDeptId', '归属部门', 'dmDepts'),
    named<Query>('employeeId', '经办人', 'dmEmployees'),
    owner && named<Query>('userId', '记账人', 'dmUsers'),
    !owner &&
      choice<Query>(
        'inoutListStyle',
        '显示方式',
        [
          { _key: 'main', _label: '入库单领用单方式' },
          { _key: 'detail', _label: '物品明细方式' },
        ],
        // The usual way is nothing to tell.
        { placeholder, all: section.inout_list_style },
      ),
  ]
}

/** Whoever begins anew with 重置 looks further back. */
export function usualDays(isReset = false) {
  // Renames the range to the query's own keys: three months after a reset, one month otherwise.
  const { startDate: beginRq, endDate: endRq } = isReset ? last3MonthsRange() : last1MonthRange()
  return { beginRq, endRq }
}
