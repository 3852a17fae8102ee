/*
 * Makes the four record choosers out of one component, SelectRecord, which gets its title, record
 * name and columns from here.
 */
import { defineComponent, h } from 'vue'
import SelectRecord from './SelectRecord.vue'

/**
 * The labelled tuple limits name and columns to known words, so a misspelt one fails to compile.
 */
const screen = (
  ...[title, name, columns]: [string, 'partner' | 'project' | 'dept' | 'employee', 'dmPartners' | 'dmProjects' | 'dmDepts' | 'dmEmployees']
) => defineComponent({ setup: () => () => h(SelectRecord, { title, name, columns }) })

export const SelectDept = screen('选择归属部门', 'dept', 'dmDepts')
export const AccountBalanceSelectProject = screen('选择归属项目', 'project', 'dmProjects')
export const AccountBalanceSelectPartner = screen('选择对方单位', 'partner', 'dmPartners')
export const AccountBalanceSelectEmployee = screen('选择经办人', 'employee', 'dmEmployees')
