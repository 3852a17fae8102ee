import { defineStore } from 'pinia'
import {
  listAssist,
  listFeeTypes,
  listJldwCombines,
  listJldws,
  listStuffTypes,
  listWarehouses,
  type FeeType,
  type Jldw,
  type JldwCombine,
  type Sent,
  type StuffAssist,
  type Warehouse,
} from '@/api/catalogue'
import { buildTree } from '@/utils/treeUtil'
import { isHeld, loadFollowed } from '../kit/heldList'
import { companyId, useUserStore } from '../session/user'
import * as make from './lists'

/** An id as records hold it, or as an address does. */
type Id = number | string | null | undefined

const slots = [1, 2, 3] as const
type Slot = (typeof slots)[number]

const listsById = {
  stuffType: ['stuffTypes', 'stuffTypesLoad'],
  storeId: ['warehouses', 'warehousesLoad'],
  dmJldwId: ['units', 'unitsLoad'],
  dmJldwCombineId: ['multiUnits', 'multiUnitsLoad'],
  dmAssistId: ['assist', 'assistLoad'],
  dmFeeTypeId: ['feeMap', 'feeTypesLoad'],
} as const

const find = <T>(list: ReadonlyMap<number, T>, id: Id) => (id ? list.get(Number(id)) : undefined)

/** What describes the commodities of the current company: read once, by whatever needs it first. */
export const useStuffStore = defineStore('stuff', {
  state: () => ({
    stuffTypes: make.stuffTypes(),
    warehouses: make.warehouses(),
    units: make.units(),
    multiUnits: make.multiUnits(),
    assist: make.assist(),
    feeMap: make.feeMap(),
    /** What the forms work on: a new record, or a copy of a listed one. */
    currentType: make.newRecords.currentType(),
    currentWarehouse: make.newRecords.currentWarehouse(),
    currentUnit: make.newRecords.currentUnit(),
    currentAssist: make.newRecords.currentAssist(),
    currentFeeType: make.newRecords.currentFeeType(),
    /** Which units are being looked after: 0 single ones, 1 combinations. */
    unitActive: 0,
  }),

  getters: {
    currentCompanyId: () => useUserStore().currentCompanyId,

    warehouseList: ({ warehouses }) => [...warehouses.values()],
    unitList: ({ units }) => [...units.values()],
    multiUnitList: ({ multiUnits }) => [...multiUnits.values()],
    assistList: ({ assist }) => [...assist.values()],
    feeTypeList: ({ feeMap }) => [...feeMap.values()],
    stuffTypeTree({ stuffTypes }) {
      const nodes = Array.from(stuffTypes.values(), (record) => ({
        ...record,
        _key: record.stuffType,
        _label: `${record.stuffType} ${record.stuffTypeName}`,
        _name: record.stuffTypeName,
        _expanded: true,
      }))
      return buildTree(nodes, 'stuffType', 'parentStuffType', 0)
    },

    getStuffTypeLabel: (state) => (code: Id) => find(state.stuffTypes, code)?.stuffTypeName ?? '',
    /** What an attribute of a category is called. */
    getStuffAssist: (state) => (code: Id, slot: Slot) => find(state.stuffTypes, code)?.[`nameStuffAssist${slot}`],
    getAssistList: (state) => (code: Id) => {
      const category = find(state.stuffTypes, code)
      return category ? slots.map((slot) => category[`nameStuffAssist${slot}`]).filter(Boolean) : []
    },
    getAssistLabel: (state) => (id: Id) => find(state.assist, id)?.assistName ?? '',
    getStuffAssistNames: (state) => (ids: Id[]) =>
      ids
        .map((id) => find(state.assist, id)?.assistName)
        .filter(Boolean)
        .join('_'),
    getWarehouseLabel: (state) => (id: Id) => find(state.warehouses, id)?.storeName ?? '',
    getUnit: (state) => (id: Id) => find(state.units, id) ?? {},
    getUnitLabel: (state) => (id: Id) => find(state.units, id)?.jldwName ?? '',
    getMultiUnit: (state) => (id: Id) => (id ? find(state.multiUnits, id) : {}),
    getMultiUnitLabel: (state) => (id: Id) => find(state.multiUnits, id)?.jldwCombineName ?? '',

    /** The attributes of a category, as far as they are named without a gap, and what each can be. */
    getStuffAssistList: (state) => (code: Id) => {
      const category = find(state.stuffTypes, code)
      const unnamed = slots.findIndex((slot) => !category?.[`nameStuffAssist${slot}`])
      return slots.slice(0, unnamed < 0 ? slots.length : unnamed).map((value) => ({
        value,
        text: category![`nameStuffAssist${value}`],
        option: Array.from(state.assist.values())
          .filter(({ stuffType, stuffAssist }) => stuffType === category!.stuffType && stuffAssist === value)
          .map((record) => ({ ...record })),
      }))
    },

    /** The units of a combination, the base unit first: "箱(1 箱=12个)". */
    getMultiUnitList: (state) => (id: Id) => {
      const combination = find(state.multiUnits, id)
      const named = slots.map((slot) => find(state.units, combination?.[`jldw${slot}`]))
      const missing = named.findIndex((unit) => !unit?.jldwName)
      return named.slice(0, missing < 0 ? slots.length : missing).map((unit, index) => {
        const idx = slots[index]
        const [name, rate] = [unit!.jldwName, combination![`jldw${idx}Rate`]]
        const rateText = idx === 1 ? '基本单位' : `1 ${name}=${rate}${named[0]!.jldwName}`
        return {
          value: `jldw${idx}` as const,
          idx,
          text: name,
          _label: name,
          _key: unit!._key,
          rate,
          rateText,
          title: `${name}(${rateText})`,
        }
      })
    },
  },

  actions: {
    stuffTypesLoad() {
      return loadFollowed(this, 'stuffTypes', 's', () => listStuffTypes({ companyId: companyId() }), make.stuffTypes)
    },
    warehousesLoad() {
      return loadFollowed(this, 'warehouses', 's', () => listWarehouses({ companyId: companyId() }), make.warehouses)
    },
    unitsLoad() {
      return loadFollowed(this, 'units', 's', () => listJldws(companyId()), make.units)
    },
    multiUnitsLoad() {
      return loadFollowed(this, 'multiUnits', 's', () => listJldwCombines(companyId()), make.multiUnits)
    },
    assistLoad() {
      return loadFollowed(this, 'assist', 's', () => listAssist(companyId()), make.assist)
    },
    feeTypesLoad() {
      return loadFollowed(this, 'feeMap', 's', () => listFeeTypes(companyId()), make.feeMap)
    },

    /** Reads what is still empty. Never fails: without an answer the labels stay empty. */
    async stuffDefaultLoad() {
      const loads = [
        ['stuffTypes', this.stuffTypesLoad],
        ['warehouses', this.warehousesLoad],
        ['units', this.unitsLoad],
        ['multiUnits', this.multiUnitsLoad],
        ['assist', this.assistLoad],
        ['feeMap', this.feeTypesLoad],
      ] as const
      try {
        for (const [name, load] of loads) if (!isHeld(this[name])) await load()
      } catch {
        // The request client has told what went wrong.
      }
    },

    /** Reads the list anew whose records are named by this id. */
    async renewList(id: string) {
      if (id in listsById) await this[listsById[id as keyof typeof listsById][1]]()
    },

    /** Reads the list anew from which the record came that a form works on, and takes it from there. `id`: by what it is named. */
    async renewCurrentItem(key: keyof typeof make.newRecords, id: keyof typeof listsById) {
      const [list, load] = listsById[id]
      await this[load]()
      const found = find<object>(this[list], (this[key] as Partial<Record<typeof id, Id>>)[id])
      if (found) Object.assign(this, { [key]: { ...found } })
    },

    /** A copy: what is typed and not saved shows nowhere else. */
    setCurrentItem<K extends keyof typeof make.newRecords>(key: K, record: ReturnType<(typeof make.newRecords)[K]>) {
      Object.assign(this, { [key]: { ...record } })
    },
    setCurrentWarehouse(record: Sent<Warehouse>) {
      this.setCurrentItem('currentWarehouse', record)
    },
    setCurrentUnit(record: Sent<Jldw & JldwCombine>) {
      this.setCurrentItem('currentUnit', record)
    },
    setCurrentAssist(record: Sent<StuffAssist>) {
      this.setCurrentItem('currentAssist', record)
    },
    setCurrentFeeType(record: Sent<FeeType>) {
      this.setCurrentItem('currentFeeType', record)
    },
    $resetCurrentType() {
      this.currentType = make.newRecords.currentType()
    },
    $resetCurrentWarehose() {
      this.currentWarehouse = make.newRecords.currentWarehouse()
    },
    $resetCurrentUnit() {
      this.currentUnit = make.newRecords.currentUnit()
    },
    $resetCurrentAssist() {
      this.currentAssist = make.newRecords.currentAssist()
    },
    $resetCurrentFeeType() {
      this.currentFeeType = make.newRecords.currentFeeType()
    },
  },
})
