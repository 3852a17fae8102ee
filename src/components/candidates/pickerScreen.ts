import { defineComponent, h, type Component } from 'vue'
import { choice, days, record, type Condition } from '../lists/conditions'
import type { OptionItem } from '@/utils/optionTables'
import CandidatePicker from './CandidatePicker.vue'
import type { Candidates } from './candidates'

interface Asked {
  beginRq: string
  endRq: string
  balanceIncPay: string
  dmPartnerId: string
  employeeId: string
}

/** What records with a direction are asked for. `own`: what only some are. */
export const candidateConditions = <Query extends Asked>(
  direction: string,
  directions: readonly OptionItem[],
  own: readonly Condition<Query>[],
): Condition<Query>[] => [
  days(['beginRq', 'endRq'], '查询日期'),
  choice('balanceIncPay', direction, directions, { clearable: false }),
  ...own,
  record('dmPartnerId', '对方单位', 'dmPartners'),
  record('employeeId', '经办人', 'dmEmployees'),
]

interface Picker<Row, Query> {
  title: string
  candidates: Candidates<Row, Query>
  /** Of the area that the record is picked for: what was asked for outlasts the visit. */
  store: { queryCancelParams: Query }
}

/** A screen from which a record is picked for another one. `open` is its set-up. */
export const pickerScreen = <Row extends object, Query extends object>(open: () => Picker<Row, Query>) =>
  defineComponent({
    setup() {
      const { store, ...picker } = open()
      return () =>
        h(CandidatePicker as Component, {
          ...picker,
          query: store.queryCancelParams,
          'onUpdate:query': (query: Query) => (store.queryCancelParams = query),
        })
    },
  })
