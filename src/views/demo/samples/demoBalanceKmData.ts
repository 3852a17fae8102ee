/*
 * Makes sample subjects of two levels from short tuples: family builds a parent with its children,
 * and record fills in the remaining fields. asOptions keys them by position and not by id, because
 * integer keys are walked in ascending order and ids would override the order given.
 */
import type { DmBalanceKm, IncomeOrExpense } from '@/api/masterData'
import { subjects } from '@/store/masterData/options'

type Sample = [id: number, name: string, firstSpell: string]

/**
 * The displayed full name is just the subject's own, without its parent's.
 */
const record = (
  kmLb: IncomeOrExpense,
  parent: number,
  [dmBalanceKmId, balanceKmName, firstSpell]: Sample,
  hasChild = false,
): DmBalanceKm => ({
  dmBalanceKmId,
  parentDmBalanceKmId: parent,
  balanceKmName,
  firstSpell,
  kmLb,
  hasChild,
  fullKmName4show: balanceKmName,
  orderby: 0,
  isAvalible: 1,
  companyId: 0,
  companyKmType: '',
  isAllowAddChild: 0,
  nodbIsAllowStop: 0,
})

/**
 * The parent comes first, under 0; hasChild follows from the children passed, so '采购支出' gets
 * false.
 */
const family = (kmLb: IncomeOrExpense, parent: Sample, ...children: Sample[]) => [
  record(kmLb, 0, parent, children.length > 0),
  ...children.map((child) => record(kmLb, parent[0], child)),
]

/**
 * The pinned ids in topOrderConfig refer to these records, so an id changed here must change
 * there.
 */
const kms = [
  ...family(
    '支出',
    [1300000, '生产成本', 'sccb'],
    [1300001, '材料费', 'clf'],
    [1300002, '外协加工费', 'wxjgf'],
    [1300003, '运输装卸费', 'yszxf'],
  ),
  ...family(
    '支出',
    [5500000, '行政支出', 'xzzc'],
    [5500001, '房租物业', 'fzwy'],
    [5500002, '水电费', 'sdf'],
    [5500003, '文具耗材', 'wjhc'],
  ),
  ...family('支出', [1100000, '采购支出', 'cgzc']),
  ...family('收入', [5100000, '经营收入', 'jysr'], [5100001, '服务收入', 'fwsr'], [5100002, '销售收入', 'xssr']),
  ...family('收入', [5200000, '营业外收入', 'yywsr'], [5200001, '利息收入', 'lxsr'], [5200002, '政府补助', 'zfbz']),
  ...family('收入', [3100000, '初始收入', 'cssr']),
]

/** Sample subjects, alone and with the ids that a company has pinned. */
export const demoBalanceKmData = { subjects: kms, company: { kms, topOrderConfig: '5100000;5500000;5500003' } }

/** As the store `company` would hold them, in the order given. */
export const asOptions = (records: DmBalanceKm[]) => subjects(Object.fromEntries(records.entries()))
