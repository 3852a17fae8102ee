/*
 * Builds the list of fee types and the form that adds or changes one. Choosing a row stores it as
 * the current fee type, and adding resets that record; either way the form reads `currentFeeType`
 * from the store. The route says only whether it is an addition or a change.
 */
import { createFeeType, getMaxFeeTypeOrderby, removeFeeType, updateFeeType, type FeeType } from '@/api/catalogue'
import { routeTo } from '@/app/routeTable'
import { needed } from '@/components/records/fieldRules'
import { recordList } from '@/components/records/recordScreens'
import { useStuffStore } from '@/store/catalogue/stuff'
import { catalogueForm, enabledLine, enabledRow, listed, orderbyRow, sheetEnd } from '../masterData'

const stuff = useStuffStore

export const FylbManage = recordList<FeeType, 'dmFeeTypeId'>({
  ...listed,
  title: '费用类型管理',
  leaving: '费用类型管理',
  id: 'dmFeeTypeId',
  name: 'feeTypeName',
  held: () => stuff().feeTypeList,
  // Returns the store's list after loading, the same one that `held` gives without a request.
  async load() {
    await stuff().feeTypesLoad()
    return stuff().feeTypeList
  },
  lines: [enabledLine],
  ticking: true,
  sheetTitle: ({ dmFeeTypeId }) => `费用类型详情(${dmFeeTypeId})`,
  sheet: [{ label: '类型名称', value: 'feeTypeName', notSure: true }, ...sheetEnd],
  choose: (feeType) => stuff().setCurrentFeeType(feeType),
  remove: removeFeeType,
  add() {
    // Resetting first keeps the values of the last chosen type out of the new one.
    stuff().$resetCurrentFeeType()
    return routeTo('FylbEdit', { type: 'add' })
  },
  edit: () => routeTo('FylbEdit', { type: 'edit' }),
})

/**
 * Needs no `prepare`, as no row looks up other lists. An edit relies on `choose` having run:
 * without an id in the store, the form opens with no record.
 */
export const FylbEdit = catalogueForm({
  titles: ['添加费用类型', '编辑费用类型'],
  record: 'currentFeeType',
  id: 'dmFeeTypeId',
  lenient: true,
  fields: (isNew) => [
    !isNew && { name: 'dmFeeTypeId', label: '类型编号', type: 'line', text: ({ dmFeeTypeId }) => String(dmFeeTypeId) },
    { name: 'feeTypeName', label: '类型名称', ...needed('请输入类型名称') },
    orderbyRow(getMaxFeeTypeOrderby),
    enabledRow,
  ],
  create: createFeeType,
  update: updateFeeType,
})
