/*
 * Turns a table that describes one kind of records into a component that can be mounted without
 * props: each maker binds its table to the common list, page or form, and the type parameters
 * check that table against the row or the model. Attributes and listeners of the owner fall
 * through to the common component.
 */
import { defineComponent, h, type Component } from 'vue'
import type { Member } from '../lists/listConfig'
import RecordDetail from './RecordDetail.vue'
import RecordForm from './RecordForm.vue'
import RecordList from './RecordList.vue'
import type { RecordFormTable, RecordListTable, RecordPageTable } from './recordKind'

/** A screen that is a common component with a table of its own. */
export const screenOf = (component: Component, props: object) => defineComponent({ setup: () => () => h(component, props) })

export const recordList = <Row extends object, Id extends Member<Row>>(table: RecordListTable<Row, Id>) =>
  screenOf(RecordList as Component, { table })

export const recordPage = <Row extends object, Id extends Member<Row>>(table: RecordPageTable<Row, Id>) =>
  screenOf(RecordDetail as Component, { table })

export const recordForm = <Model extends object, Id extends string = never>(table: RecordFormTable<Model, Id>) =>
  screenOf(RecordForm as Component, { table })
