/*
 * Maps the route names of the settings area to functions that load their screens on demand. A
 * screen with a file of its own is imported directly, and one that shares a module goes through
 * `from`, which awaits the module and picks the export by name. Nothing is loaded while the table
 * is built, so opening one screen doesn't cost the code of the others.
 */
import type { Component } from 'vue'
import type { Screens } from '@/app/areaTable'

/** A screen from a module that holds several. */
const from =
  <Module extends Record<Name, Component>, Name extends keyof Module>(load: () => Promise<Module>, name: Name) =>
  async () =>
    (await load())[name]

/**
 * Functions and not promises: the import starts at the first call. Later calls get the same
 * module, so the screens that share it don't evaluate it twice.
 */
const accounts = () => import('./accounts/accounts')
const partners = () => import('./partners')
const projects = () => import('./projects')
const depts = () => import('./depts')
/**
 * This module also exports `held` and `employee`, which are no components. `from` accepts that,
 * because it requires a component only under the name asked for.
 */
const employees = () => import('./employees/employees')
const currencies = () => import('./currencies')
/**
 * One module for fourteen screens. Goods names have a list screen among them but no edit screen,
 * since their list names SettingCustomBalanceTypeEdit.
 */
const codes = () => import('./codes/screens')
/**
 * The edit and detail screens of the advance types come from here, while their list screen comes
 * from `codes`.
 */
const advanceTypes = () => import('./codes/advanceTypes')

/**
 * `satisfies` checks the table against Screens but keeps its exact keys in the type. The export
 * names after `from` are checked as well, so a misspelt one fails to compile.
 */
export const settingsScreens = {
  // The paths are written out in full because a bundler has to read them from the source to split
  // the code.
  SystemSetting: () => import('./menu/SystemSetting.vue'),
  SystemMenuSetting: () => import('./menu/SystemMenuSetting.vue'),
  SettingInOutTreeMain: () => import('./subjects/InOutTreeSettingMain.vue'),

  // Accounts mix both ways: the list has its own component file, while add, edit and detail are
  // exports of one module.
  SettingDmAccountInfoMain: () => import('./accounts/DmAccountInfoSettingMain.vue'),
  SettingDmAccountInfoAdd: from(accounts, 'DmAccountInfoSettingAdd'),
  SettingDmAccountInfoEdit: from(accounts, 'DmAccountInfoSettingEdit'),
  SettingDmAccountInfoDetail: from(accounts, 'DmAccountInfoSettingDetail'),
  // Needs no `from`: the import yields a module whose default export is the component, a form that
  // Vue's lazy loading understands.
  SettingAccountManage: () => import('./accounts/AccountManageSetting.vue'),

  SettingDmpartnerMain: from(partners, 'DmpartnerSettingMain'),
  SettingDmpartnerAdd: from(partners, 'DmpartnerSettingAdd'),
  SettingDmpartnerEdit: from(partners, 'DmpartnerSettingEdit'),
  SettingDmpartnerDetail: from(partners, 'DmpartnerSettingDetail'),
  SettingDmprojectMain: from(projects, 'DmprojectSettingMain'),
  SettingDmprojectAdd: from(projects, 'DmprojectSettingAdd'),
  SettingDmprojectEdit: from(projects, 'DmprojectSettingEdit'),
  SettingDmprojectDetail: from(projects, 'DmprojectSettingDetail'),
  SettingDmdeptMain: from(depts, 'DmdeptSettingMain'),
  SettingDmdeptAdd: from(depts, 'DmdeptSettingAdd'),
  SettingDmdeptEdit: from(depts, 'DmdeptSettingEdit'),
  SettingDmdeptDetail: from(depts, 'DmdeptSettingDetail'),
  // The export names needn't follow the route names: of the two forms below, one export begins
  // with Dmemployee and the other with Employee.
  SettingEmployeeMain: () => import('./employees/DmemployeeSettingMain.vue'),
  SettingEmployeeAdd: from(employees, 'DmemployeeSettingAdd'),
  SettingEmployeeEdit: from(employees, 'EmployeeSettingEdit'),
  SettingEmployeeDetail: () => import('./employees/EmployeeSettingDetail.vue'),
  SettingEmployeeSelectUser: () => import('./employees/EmployeeSelectUser.vue'),

  SettingDmMoneyRateMain: from(currencies, 'DmmoneyRateSettingMain'),
  SettingDmMoneyRateAdd: from(currencies, 'DmMoneyRateSettingAdd'),
  SettingDmMoneyRateEdit: from(currencies, 'DmMoneyRateSettingEdit'),
  SettingDmMoneyRateDetail: from(currencies, 'DmMoneyRateSettingDetail'),

  SettingBaoxiaodanFeeTypeMain: from(codes, 'BaoxiaodanFeeTypeSettingMain'),
  SettingBaoxiaodanTypeMain: from(codes, 'BaoxiaodanTypeSettingMain'),
  SettingProjectTypeMain: from(codes, 'ProjectTypeSettingMain'),
  SettingYsyfyjTypeMain: from(codes, 'YsyfyjTypeSettingMain'),
  SettingBalanceHwMain: from(codes, 'BalanceHwSettingMain'),
  SettingCustomBalanceTypeMain: from(codes, 'CustomBalanceTypeSettingMain'),
  SettingCustomShouldIncTypeMain: from(codes, 'CustomShouldIncTypeSettingMain'),
  SettingCustomShouldPayTypeMain: from(codes, 'CustomShouldPayTypeSettingMain'),
  SettingBaoxiaodanFeeTypeEdit: from(codes, 'BaoxiaodanFeeTypeSettingEdit'),
  SettingBaoxiaodanTypeEdit: from(codes, 'BaoxiaodanTypeSettingEdit'),
  SettingProjectTypeEdit: from(codes, 'ProjectTypeSettingEdit'),
  SettingCustomBalanceTypeEdit: from(codes, 'CustomBalanceTypeSettingEdit'),
  SettingCustomShouldIncTypeEdit: from(codes, 'CustomShouldIncTypeSettingEdit'),
  SettingCustomShouldPayTypeEdit: from(codes, 'CustomShouldPayTypeSettingEdit'),
  SettingYsyfyjTypeEdit: from(advanceTypes, 'YsyfyjTypeSettingEdit'),
  SettingYsyfyjTypeDetail: from(advanceTypes, 'YsyfyjTypeSettingDetail'),
} satisfies Screens
