/*
 * Builds the list of attributes and the form that adds or changes one. The two meet in the
 * catalogue store: the list puts the chosen record there, or resets it for a new one, and then
 * routes to the form with only a `type` in the query. The form finds its record under
 * `currentAssist`.
 */
import { showToast } from 'vant'
import { createAssist, getMaxAssistOrderby, removeAssist, updateAssist, type StuffAssist } from '@/api/catalogue'
import { routeTo } from '@/app/routeTable'
import { category } from '@/components/catalogue/conditions'
import CategoryField from '@/components/catalogue/CategoryField.vue'
import { keyword } from '@/components/lists/conditions'
import { needed } from '@/components/records/fieldRules'
import { recordList } from '@/components/records/recordScreens'
import { useStuffStore } from '@/store/catalogue/stuff'
import AttributeKind from './AttributeKind.vue'
import { catalogueForm, enabledLine, enabledRow, listed, orderbyRow, sheetEnd } from '../masterData'

/**
 * The hook itself, not its result: the store is looked up when a callback runs, not while this
 * module loads.
 */
const stuff = useStuffStore

const categoryOf = ({ stuffType }: StuffAssist) => stuff().getStuffTypeLabel(stuffType)
const kindOf = ({ stuffType, stuffAssist }: StuffAssist) => stuff().getStuffAssist(stuffType, stuffAssist)

export const FzsxManage = recordList<StuffAssist, 'dmAssistId'>({
  ...listed,
  title: '辅助属性管理',
  leaving: '辅助属性管理',
  id: 'dmAssistId',
  name: 'assistName',
  held: () => stuff().assistList,
  // Both loads are finished before the list is returned, because its lines look up the names of
  // categories and kinds in the store.
  async load() {
    await stuff().stuffTypesLoad()
    await stuff().assistLoad()
    return stuff().assistList
  },
  conditions: [
    category<StuffAssist>('stuffType', '商品类别', { stuffAssist: undefined }),
    {
      keys: ['stuffAssist'],
      field: {
        type: 'searchList',
        name: 'stuffAssist',
        label: '属性类型',
        props: ({ stuffType }) => ({ columns: stuff().getStuffAssistList(stuffType) }),
      },
      // A code that the store has no name for is shown as it is, so the condition never reads as
      // empty.
      says: (query) => kindOf(query) || String(query.stuffAssist),
    },
    keyword('assistName', '请输入属性名称', '属性名称', 'free'),
  ],
  lines: [
    { label: '商品类别', value: categoryOf, show: ({ stuffType }) => stuffType },
    { label: '属性类型', value: kindOf, show: ({ stuffAssist }) => stuffAssist },
    enabledLine,
  ],
  sheetTitle: ({ dmAssistId }) => `辅助属性详情(${dmAssistId})`,
  sheet: [
    { label: '商品类型', value: categoryOf, show: categoryOf },
    { label: '属性类型', value: kindOf, show: kindOf },
    { label: '属性名称', value: 'assistName', notSure: true },
    ...sheetEnd,
  ],
  choose: (value) => stuff().setCurrentAssist(value),
  remove: removeAssist,
  add() {
    // Must come before the route changes, or the form for a new attribute would start from the one
    // chosen last.
    stuff().$resetCurrentAssist()
    return routeTo('FzsxEdit', { type: 'add' })
  },
  // Carries no id: the form changes whatever `choose` has put into the store.
  edit: () => routeTo('FzsxEdit', { type: 'edit' }),
})

export const FzsxEdit = catalogueForm({
  titles: ['添加辅助属性', '编辑辅助属性'],
  record: 'currentAssist',
  id: 'dmAssistId',
  lenient: true,
  prepare: () => stuff().stuffTypesLoad(),
  next: {
    text: '创建并再记',
    // Only the name is emptied here; category and kind stay, so several attributes of one kind can
    // be entered in a row.
    then(value) {
      value.assistName = ''
      showToast('创建成功')
    },
  },
  // A new record has no number yet, so its row is left out until there is one to show.
  fields: (isNew) => [
    !isNew && { name: 'dmAssistId', label: '属性编号', type: 'line', text: ({ dmAssistId }) => String(dmAssistId) },
    {
      name: 'stuffType',
      label: '商品类型',
      type: 'control',
      control: CategoryField,
      clearable: false,
      marked: true,
      placeholder: '请选择商品类型',
    },
    {
      name: 'stuffAssist',
      label: '属性类型',
      type: 'control',
      control: AttributeKind,
      clearable: false,
      marked: true,
      // Goes both ways: the field gets the category, and may also set it, which writes to the same
      // model that the category row above uses.
      props: (value) => ({ stuffType: value.stuffType, 'onUpdate:stuffType': (code: number) => (value.stuffType = code) }),
    },
    { name: 'assistName', label: '属性名称', ...needed('请输入属性名称') },
    orderbyRow(getMaxAssistOrderby),
    enabledRow,
  ],
  create: createAssist,
  update: updateAssist,
})
