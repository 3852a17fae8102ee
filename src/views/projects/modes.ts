/*
 * Holds the modes for calculating a project's figures and the texts that explain them. The tables
 * are tied together by position alone.
 */
import { option } from '@/components/config/configTable'

/** What the figures of a project are made of, by its mode. */
export const shouldTypes = [
  option('根据本项目金额及关联日记账计算', '0'),
  option('应收应付及已收已付均从应收应付模块计算', '1'),
  option('应收应付及已收从应收应付模块计算，已付从日记账支出计算', '2'),
  option('应收应付及已付从应收应付模块计算，已收从日记账收入计算', '3'),
]

const inc = '统计应收模块中归属本项目的全部应收金额'
const pay = '统计应付模块中归属本项目的全部应付金额'
const received = '统计应收模块中归属本项目的全部应收记录中的已收金额'
const paid = '统计应收模块中归属本项目的全部应付记录中的已付金额'
const income = '统计日记账中与本项目关联的全部收入金额'
const expense = '统计日记账中与本项目关联的全部支出金额'
const toReceive = '应收模块中归属本项目的未核销金额'
const toPay = '应付模块中归属本项目的未核销金额'

/** What the modes mean, in words. */
export const explained = ['应收总额', '已收金额', '应收余额', '应付总额', '已付金额', '应付余额']
/**
 * Row n explains the mode with key n, and the columns follow `explained`: row 2, column 4 is
 * `expense`, as mode '2' takes the paid amount from the journal.
 */
export const explanations: readonly (readonly string[])[] = [
  ['项目金额作为应收金额', income, '项目金额减去已收金额', '项目金额作为应付金额', expense, '项目金额减去已付金额'],
  [inc, received, toReceive, pay, paid, toPay],
  [inc, received, toReceive, pay, expense, toPay],
  [inc, income, toReceive, pay, paid, toPay],
]
