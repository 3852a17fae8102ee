import { defineStore } from 'pinia'
import { markRaw } from 'vue'
import {
  getAccountsByCompanyId,
  getAccountTypeNamesByCompanyId,
  getBalanceHwsByCompanyId,
  getBalanceKmByCompanyId,
  getBaoxiaodanTypeNames,
  getBxFeeTypeNames,
  getDeptsByCompanyId,
  getDeptTypeNamesByCompanyId,
  getEmployeesByCompanyId,
  getGoodsTypeList,
  getMoneyRateByCompanyId,
  getPartnersByCompanyId,
  getProjectsByCompanyId,
  getProjectTypes,
  getSalermansByCompanyId,
  getUsersByCompanyId,
  getUsersByRightId,
  getYsyfyjTypeNames,
} from '@/api/masterData'
import type { Answer } from '@/api/request'
import { isEmptyValue } from '@/utils/commonUtil'
import { isHeld, loadFollowed, renewalOf } from '../kit/heldList'
import * as make from './options'
import { useUserStore } from '../session/user'

const list = <Data, List extends object>(
  /** Of what it shows, as `Company-Lists` has them. */
  letters: string,
  ask: (companyId: number) => Promise<Answer<Data | undefined>>,
  make: (data?: Data) => List,
) => ({
  empty: () => make(),
  load: <K extends PropertyKey>(store: Record<K, List>, name: K, of?: unknown) =>
    loadFollowed(
      store,
      name,
      letters,
      async () => ask(useUserStore().getCurrentCompanyId()),
      (data) => make(data ?? undefined),
      of,
    ),
})

/** Each gives the store a list and its loader: `dmProjects` and `dmProjectsLoad`. */
const lists = {
  dmProjects: list('j', getProjectsByCompanyId, make.projects),
  dmPartners: list('p', getPartnersByCompanyId, make.partners),
  dmDepts: list('d', getDeptsByCompanyId, make.depts),
  dmDeptTypeNames: list('', getDeptTypeNamesByCompanyId, make.deptTypes),
  dmAccountTypeNames: list('', getAccountTypeNamesByCompanyId, make.accountTypes),
  dmYsyfyjTypeNames: list('c', getYsyfyjTypeNames, make.codes),
  dmBaoxiaodanTypeNames: list('c', getBaoxiaodanTypeNames, make.codes),
  dmBxFeeTypeNames: list('c', getBxFeeTypeNames, make.codes),
  dmProjectTypes: list('c', getProjectTypes, (types) => markRaw([...make.codes(types).values()])),
  dmMoneyRates: list('r', getMoneyRateByCompanyId, make.moneyRates),
  dmBalanceHws: list('c', getBalanceHwsByCompanyId, make.goodsNames),
  dmSalermans: list('e', getSalermansByCompanyId, make.salesmen),
  dmAccounts: list('aru', getAccountsByCompanyId, make.accounts),
  /** Stopped subjects included; `dmBalanceKm` is without them. */
  dmBalanceAllKm: list('k', getBalanceKmByCompanyId, make.subjects),
  /** Who has left included; `dmUsers` is without them. */
  dmAllUsers: list('ue', getUsersByCompanyId, make.users),
  /** `dmEmployees` have the names of their departments, too. */
  dmAllEmployees: list('e', getEmployeesByCompanyId, (employees) => markRaw(Object.values(employees ?? []))),
}

type Lists = { [K in keyof typeof lists]: ReturnType<(typeof lists)[K]['empty']> }
type Loaders = { [K in keyof Lists as `${K}Load`]: () => Promise<Lists[K]> }

const emptyLists = () => Object.fromEntries(Object.entries(lists).map(([name, { empty }]) => [name, empty()])) as Lists

const loaders = Object.fromEntries(
  Object.entries(lists).map(([name, { load }]) => [
    `${name}Load`,
    function (this: Record<string, never>) {
      return load(this, name)
    },
  ]),
) as Loaders

/** What is offered or shown of a whole list. */
const partOf = { dmBalanceKm: 'dmBalanceAllKm', dmUsers: 'dmAllUsers', dmEmployees: 'dmAllEmployees' } as const
type Part = keyof typeof partOf

/** Lists that are asked for by their name alone. */
export type MasterListName = Exclude<keyof Lists, (typeof partOf)[Part]> | Part

const wholeOf = (name: MasterListName) => (name in partOf ? partOf[name as Part] : (name as Exclude<MasterListName, Part>))

const commonLists: MasterListName[] = [
  'dmBalanceKm',
  'dmAccounts',
  'dmProjects',
  'dmPartners',
  'dmDepts',
  'dmEmployees',
  'dmUsers',
  'dmSalermans',
  'dmBalanceHws',
]

const state = () => ({
  ...emptyLists(),
  /** The categories of one goods menu at a time. */
  dmGoodsType: make.goodsTypes(),
  /** The holders of one right at a time. */
  dmTargetUsers: make.users(),
})

type Id = number | null | undefined

const userForms = ['_show', '_showNameAliasRolename', '_showNameMobileAlias', '_showNameMobileAliasRolename'] as const

/** The current company's master data. Screens read it, and load a list only while it is empty: `await company.need('dmUsers')`. */
export const useCompanyStore = defineStore('company', {
  state,

  getters: {
    currentCompanyId: () => useUserStore().currentCompanyId,
    dmBalanceKm: (state) => markRaw(new Map([...state.dmBalanceAllKm].filter(([, { isAvalible }]) => isAvalible))),

    dmUsers: (state) => markRaw(new Map([...state.dmAllUsers].filter(([, { isFormer }]) => !isFormer))),

    dmEmployees: (state) => make.employees(state.dmAllEmployees, state.dmDepts),

    /** Stopped ones included, and what stands for none. */
    subjectOf: (state) => (id: Id) => (id && id > 0 ? state.dmBalanceAllKm.get(id) : make.noSubject),
    getDmBalanceKmName: (state) => (id: Id, parentId?: Id) => {
      const [name, parent] = [id, parentId].map((id) => state.dmBalanceAllKm.get(id ?? 0)?.balanceKmName ?? '')
      return parent ? `${parent}/${name}` : name
    },
    getDmAccountName: (state) => (id: Id) => state.dmAccounts.get(id ?? 0)?.accountName ?? '',
    getDmPartnerName: (state) => (id: Id) => state.dmPartners.get(id ?? 0)?.partnerName ?? '',
    getDmDeptName: (state) => (id: Id) => state.dmDepts.get(id ?? 0)?.deptName ?? '',
    getDmSalermansName: (state) => (id: Id) => state.dmSalermans.get(id ?? 0)?.employeeName ?? '',
    getDmProjectName: (state) => (id: Id) => state.dmProjects.get(id ?? 0)?.projectName ?? '',
    getDmEmployeeName() {
      return (id: Id) => this.dmEmployees.get(id ?? 0)?.employeeName ?? ''
    },
    /** Who has left keeps the name on what he did. */
    userOf: (state) => (id: Id) => state.dmAllUsers.get(id ?? 0),
    /** 1: name and alias; 2: with the role; 3: with the mobile number; 4: with both. */
    getUserNameShow:
      (state) =>
      (id: Id, form = 1) =>
        state.dmAllUsers.get(id ?? 0)?.[userForms[form - 1] ?? '_show'] ?? '',
  },

  actions: {
    ...loaders,

    dmBalanceKmLoad() {
      return this.dmBalanceAllKmLoad()
    },

    dmUsersLoad() {
      return this.dmAllUsersLoad()
    },

    async dmEmployeesLoad() {
      await Promise.all([this.need('dmDepts'), this.dmAllEmployeesLoad()])
      return this.dmEmployees
    },

    dmGoodsTypeLoad(goodsMenu: number) {
      const ask = (companyId: number) => getGoodsTypeList({ companyId, goodsMenu })
      return list('g', ask, make.goodsTypes).load(this, 'dmGoodsType', goodsMenu)
    },

    dmTargetUserLoad(rightId: string) {
      const ask = () => getUsersByRightId(this.currentCompanyId, rightId)
      return loadFollowed(this, 'dmTargetUsers', 'ue', ask, make.users, rightId)
    },

    /** Loads those of the lists that weren't read yet, all at once. Who goes by a list asks for it after the record that names its entries. */
    async need(...names: MasterListName[]) {
      const load = (name: MasterListName) => (isHeld(this[wholeOf(name)]) ? renewalOf(this[wholeOf(name)]) : this[`${name}Load`]())
      await Promise.all(names.map(load))
    },

    /** The categories of this menu, whichever menu the store held before. */
    async needGoodsType(goodsMenu: number) {
      if (!isHeld(this.dmGoodsType, goodsMenu)) return this.dmGoodsTypeLoad(goodsMenu)
      await renewalOf(this.dmGoodsType)
      return this.dmGoodsType
    },

    dmDefaultLoad() {
      return this.need(...commonLists)
    },

    /** Empties lists that a change has outdated: the next reader loads them. */
    forget(...names: MasterListName[]) {
      const empty = state()
      Object.assign(this, Object.fromEntries(names.map(wholeOf).map((name) => [name, empty[name]])))
    },

    /** Reads lists anew after a change. Never fails: the change stands, and what cannot be read is forgotten. */
    async renew(...names: MasterListName[]) {
      // An answer to a request from before the change must not fill an empty list.
      this.forget(...names.filter((name) => isEmptyValue(this[name])))
      await Promise.all(names.map((name) => this[`${name}Load`]().catch(() => this.forget(name))))
    },
  },
})
