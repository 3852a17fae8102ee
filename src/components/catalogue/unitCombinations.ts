/*
 * Makes the form rows for a combination of units and derives its name from the labels of the
 * units. The rows work on the model they are handed, while unit list and labels come from the
 * store at each call.
 */
import type { FieldRule } from 'vant'
import type { JldwCombine, Sent } from '@/api/catalogue'
import { offered } from '@/store/catalogue/lists'
import { useStuffStore } from '@/store/catalogue/stuff'
import { combinationName } from '@/utils/combinationName'
import type { FormRow } from '../forms/formTable'
import SearchList from '../pickers/SearchList.vue'
import MultiUnits from './MultiUnits.vue'

type Combination = Sent<JldwCombine>

export const nameOfCombination = (combination: Combination) => combinationName(combination, useStuffStore().getUnitLabel)

const unitMembers = { text: 'jldwName', value: 'dmJldwId' }

/** One of the larger units, and how many of the base unit make one. */
const largerUnit = (slot: 2 | 3, isFit: (combination: Combination) => boolean): FormRow<Combination> => ({
  name: `jldw${slot}`,
  label: `副计量单位${slot - 1}`,
  type: 'control',
  control: MultiUnits,
  // One control edits two members, for slot 2 `jldw2` and `jldw2Rate`, so both handlers write to
  // the model directly.
  props: (model: Combination) => ({
    columns: offered(useStuffStore().unitList, 'dmJldwId', model[`jldw${slot}`]),
    unit: useStuffStore().getUnitLabel(model.jldw1),
    jldw: model[`jldw${slot}`],
    rate: model[`jldw${slot}Rate`],
    'onUpdate:jldw': (unit: number) => (model[`jldw${slot}`] = unit),
    'onUpdate:rate': (rate: string) => (model[`jldw${slot}Rate`] = rate),
    // Judges the whole model, since a slot depends on the others. With base 5, slot 2 empty and
    // slot 3 at 7, slot 2 fails: it has to be filled first. With 5, 7 and 7, slot 3 fails as a
    // repetition. Both slots empty is fine.
    validator: () => isFit(model),
  }),
})

/** The base unit and up to two larger ones, none of them twice. */
export const combinationRows = (baseRule: FieldRule): FormRow<Combination>[] => [
  {
    name: 'jldw1',
    label: '主计量单位',
    placeholder: '请选择主计量单位',
    type: 'control',
    control: SearchList,
    props: ({ jldw1 }) => ({ columns: offered(useStuffStore().unitList, 'dmJldwId', jldw1), mapping: unitMembers, showAdd: 'units' }),
    rules: [baseRule],
  },
  largerUnit(2, ({ jldw1, jldw2, jldw3 }) => (jldw2 ? jldw2 !== jldw1 : !jldw3)),
  largerUnit(3, ({ jldw1, jldw2, jldw3 }) => !jldw3 || (jldw3 !== jldw1 && jldw3 !== jldw2)),
]
