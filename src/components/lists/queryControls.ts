/*
 * Ties the `type` of a query field to the component that edits it. The interface gives the type of
 * each control, from which the props and events of a field are derived; its type-only imports load
 * nothing. `load` holds a dynamic import under each of the same names, and `queryControls` is
 * built from it by wrapping each loader in `later`. `controlDefaults` is a separate table, by the
 * same names, of the props that a control starts from.
 */
import type { Component } from 'vue'
import { later } from '../later'
import type CategoryField from '../catalogue/CategoryField.vue'
import type StuffField from '../catalogue/StuffField.vue'
import type MyDatePickerEasy from '../dates/MyDatePickerEasy.vue'
import type MyQueryDateRangePicker from '../dates/MyQueryDateRangePicker.vue'
import type MyInputRange from '../fields/MyInputRange.vue'
import type MyRadios from '../fields/MyRadios.vue'
import type GoodsCategoryField from '../goods/GoodsCategoryField.vue'
import type GoodsItemField from '../goods/GoodsItemField.vue'
import type MyListPicker from '../pickers/MyListPicker.vue'
import type MyListPickerSearch from '../pickers/MyListPickerSearch.vue'
import type MyListQueryPicker from '../pickers/MyListQueryPicker.vue'
import type MyPageListPicker from '../pickers/MyPageListPicker.vue'
import type MyPicker from '../pickers/MyPicker.vue'
import type SearchList from '../pickers/SearchList.vue'
import type MyBalanceKmTreePicker from '../trees/MyBalanceKmTreePicker.vue'
import type MyGroupTreeTabField from '../trees/MyGroupTreeTabField.vue'
import type MyGroupTreeTabFields from '../trees/MyGroupTreeTabFields.vue'
import type MyTreeListSearchPicker from '../trees/MyTreeListSearchPicker.vue'

/** What a condition can be edited with, beside Vant's text field and switch. */
export interface QueryControls {
  inputRange: typeof MyInputRange
  radios: typeof MyRadios
  datePicker: typeof MyDatePickerEasy
  queryDateRange: typeof MyQueryDateRangePicker
  picker: typeof MyPicker
  listPicker: typeof MyListPicker
  /**
   * Names here don't always follow the component: `recordPicker` is MyListPickerSearch, while
   * `queryListPicker` is MyListQueryPicker.
   */
  recordPicker: typeof MyListPickerSearch
  /**
   * One letter apart from MyGroupTreeTabFields, the component of `subjectFields`. Mixing them up
   * changes the props that a field is checked against.
   */
  treePicker: typeof MyGroupTreeTabField
  subjectPicker: typeof MyBalanceKmTreePicker
  subjectFields: typeof MyGroupTreeTabFields
  treeListPicker: typeof MyTreeListSearchPicker
  queryListPicker: typeof MyListQueryPicker
  searchField: typeof MyPageListPicker
  searchList: typeof SearchList
  categoryField: typeof CategoryField
  stuffField: typeof StuffField
  goodsItem: typeof GoodsItemField
  goodsCategory: typeof GoodsCategoryField
}

/**
 * The component of a Vue file is its default export. The type says no more than `Component`, so it
 * doesn't check which one a loader brings.
 */
type Load = () => Promise<{ default: Component }>

/** Loaded when a query form first shows them. */
const load: Record<keyof QueryControls, Load> = {
  // Each path has to lead to the component that the interface names for the key. The record type
  // demands a loader for each key, but two swapped paths would still compile, and a control would
  // then get props meant for another.
  inputRange: () => import('../fields/MyInputRange.vue'),
  // Like `inputRange`, without an entry in `controlDefaults`: a lookup there gives undefined, as
  // its type admits.
  radios: () => import('../fields/MyRadios.vue'),
  datePicker: () => import('../dates/MyDatePickerEasy.vue'),
  queryDateRange: () => import('../dates/MyQueryDateRangePicker.vue'),
  picker: () => import('../pickers/MyPicker.vue'),
  listPicker: () => import('../pickers/MyListPicker.vue'),
  recordPicker: () => import('../pickers/MyListPickerSearch.vue'),
  treePicker: () => import('../trees/MyGroupTreeTabField.vue'),
  subjectPicker: () => import('../trees/MyBalanceKmTreePicker.vue'),
  subjectFields: () => import('../trees/MyGroupTreeTabFields.vue'),
  treeListPicker: () => import('../trees/MyTreeListSearchPicker.vue'),
  queryListPicker: () => import('../pickers/MyListQueryPicker.vue'),
  searchField: () => import('../pickers/MyPageListPicker.vue'),
  searchList: () => import('../pickers/SearchList.vue'),
  categoryField: () => import('../catalogue/CategoryField.vue'),
  stuffField: () => import('../catalogue/StuffField.vue'),
  goodsItem: () => import('../goods/GoodsItemField.vue'),
  goodsCategory: () => import('../goods/GoodsCategoryField.vue'),
}

/**
 * `Object.fromEntries` loses the exact keys, so the cast opens them to any string and admits
 * undefined. A lookup of `input` or `switch`, field types without a loader here, does give
 * undefined, and the caller has to deal with it.
 */
export const queryControls = Object.fromEntries(Object.entries(load).map(([type, loader]) => [type, later(loader)])) as Record<
  string,
  Component | undefined
>

/** The caption stands above a control, so what is chosen stands at the left. */
const chosen = { inputAlign: 'left', isLink: false, clearable: true }

/** How controls look in a query form, unless an entry says otherwise. */
export const controlDefaults: Record<string, object | undefined> = {
  datePicker: chosen,
  queryDateRange: { theme: 'query', showQuickSelect: true },
  picker: chosen,
  listPicker: chosen,
  recordPicker: { ...chosen, showAdd: false, withStopped: true },
  treePicker: chosen,
  subjectPicker: { ...chosen, label: '' },
  subjectFields: { ...chosen, label: '' },
  treeListPicker: { ...chosen, showAdd: false },
  queryListPicker: chosen,
  searchField: chosen,
  searchList: chosen,
  categoryField: chosen,
  stuffField: chosen,
  goodsItem: chosen,
  goodsCategory: { ...chosen, showAdd: false },
}
