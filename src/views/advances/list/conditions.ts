/*
 * Lists the filters for advances, in the order in which they are returned. The caller names the
 * place, which picks the keyword field and decides whether direction and balance can be cleared;
 * the other filters are the same everywhere.
 */
import { choice, days, keyword, record } from '@/components/lists/conditions'
import type { AdvanceAsked } from '@/store/advances/query'
import type { DateTypeOption, OptionItem } from '@/utils/optionTables'

const dateKinds: DateTypeOption[] = [
  { _key: '', text: '业务日期' },
  { _key: '1', text: '记账日期' },
  { _key: '2', text: '更新日期' },
]

/**
 * The keys are text, though rows carry the direction as a number.
 */
const directions: OptionItem[] = [
  { _key: '1', _label: '预收' },
  { _key: '-1', _label: '预付' },
  { _key: '', _label: '全部' },
]

/**
 * None of these has the key '0'; that one is passed separately as `all` where the filter is built.
 */
const balances: OptionItem[] = [
  { _key: '-1', _label: '余额不为0' },
  { _key: '-2', _label: '余额等于0' },
  { _key: '1', _label: '余额大于0' },
  { _key: '1000', _label: '余额大于1千' },
  { _key: '5000', _label: '余额大于5千' },
  { _key: '10000', _label: '余额大于1万' },
]

/**
 * The keys of this object are also the type of `place`, so a new place starts with an entry here.
 * All three search the same field, `ysyfyjZy`.
 */
const keywords = {
  sheet: keyword<AdvanceAsked>('ysyfyjZy', '请输入摘要或票据关键字'),
  owned: keyword<AdvanceAsked>('ysyfyjZy', '请输入关键字'),
  page: keyword<AdvanceAsked>('ysyfyjZy', '请输入摘要或关键字', '关键字', 'marked'),
}

/** What the list can be asked for, in a sheet over it, over that of a project or department, or on a page of their own. */
export const advanceConditions = (place: keyof typeof keywords) => [
  days<AdvanceAsked>(['beginYwjyRq', 'endYwjyRq'], { name: 'ywjyRqOrCreateRq', columns: dateKinds }),
  keywords[place],
  choice<AdvanceAsked>('balanceIncPay', '方向', directions, { clearable: place !== 'owned' }),
  record<AdvanceAsked>('ysyfyjTypeId', '类别', 'dmYsyfyjTypeNames'),
  choice<AdvanceAsked>('queryYsyfyjYeType', '余额', balances, { all: '0', clearable: place !== 'owned' }),
  record<AdvanceAsked>('dmPartnerId', '对方单位', 'dmPartners'),
  record<AdvanceAsked>('dmProjectId', '归属项目', 'dmProjects'),
  record<AdvanceAsked>('dmDeptId', '归属部门', 'dmDepts'),
  record<AdvanceAsked>('employeeId', '经办人', 'dmEmployees'),
]
