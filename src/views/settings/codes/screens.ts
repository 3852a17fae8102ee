/*
 * Makes the screens of the code lists out of two shared components, one for the list and one for
 * editing. The screens of a kind differ only in the `list` bound to them, so what sets a list
 * apart belongs in codeLists, not here.
 */
import { screenOf } from '@/components/records/recordScreens'
import { codeLists, type CodeList } from './codeLists'
import DmCommonSettingEdit from './DmCommonSettingEdit.vue'
import DmCommonSettingMain from './DmCommonSettingMain.vue'

const main = (list: CodeList) => screenOf(DmCommonSettingMain, { list })
const edit = (list: CodeList) => screenOf(DmCommonSettingEdit, { list })

export const BaoxiaodanFeeTypeSettingMain = main(codeLists.feeTypes)
export const BaoxiaodanTypeSettingMain = main(codeLists.claimTypes)
export const ProjectTypeSettingMain = main(codeLists.projectTypes)
export const YsyfyjTypeSettingMain = main(codeLists.advanceTypes)
export const BalanceHwSettingMain = main(codeLists.goodsNames)
export const CustomBalanceTypeSettingMain = main(codeLists.journalFields)
export const CustomShouldIncTypeSettingMain = main(codeLists.incomeFields)
export const CustomShouldPayTypeSettingMain = main(codeLists.paymentFields)

export const BaoxiaodanFeeTypeSettingEdit = edit(codeLists.feeTypes)
export const BaoxiaodanTypeSettingEdit = edit(codeLists.claimTypes)
export const ProjectTypeSettingEdit = edit(codeLists.projectTypes)
/**
 * Goods names are edited here too, as codeLists.goodsNames names the same edit route. The list
 * bound here has no type of its own, so typesOf has only the asked type to go by.
 */
export const CustomBalanceTypeSettingEdit = edit(codeLists.journalFields)
export const CustomShouldIncTypeSettingEdit = edit(codeLists.incomeFields)
export const CustomShouldPayTypeSettingEdit = edit(codeLists.paymentFields)
