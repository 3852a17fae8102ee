/*
 * Holds the built-in salary templates as constants, their columns made by two small helpers: typed
 * for amounts that are entered, computed for those with a formula over other columns' codes.
 */
import type { SalaryColumn, SalaryTemplate } from '@/api/salary'
import { columnNamed } from '@/utils/salaryColumns'
import type { salaryTemplate } from '../../db/salary'

type Given = Pick<typeof salaryTemplate.$inferSelect, 'tplId' | 'tplMc' | 'tplBzu' | 'yfgzColname' | 'sfgzColname'>

/** What templates can begin with. Nobody changes them, and no sheet is made of them. */
interface DefaultTemplate extends Given {
  columns: SalaryColumn[]
}

/**
 * What rest holds wins over what columnNamed gives.
 */
const typed = (colname: SalaryColumn['colname'], t: string, rest: Partial<SalaryColumn> = {}) => ({ ...columnNamed(colname, t), ...rest })
const computed = (colname: SalaryColumn['colname'], t: string, f: string) => typed(colname, t, { r: 1, f })

/**
 * In the first, 5000 and 1000 make c03 6000; less 500 and 100, c06 is 5400. yfgzColname and
 * sfgzColname must name existing columns, and may name the same one, as in the second.
 */
export const defaultTemplates: DefaultTemplate[] = [
  {
    tplId: 1,
    tplMc: '月工资表',
    tplBzu: '基本工资、奖金补贴、社保公积金、个税',
    yfgzColname: 'c03',
    sfgzColname: 'c06',
    columns: [
      typed('c01', '基本工资'),
      typed('c02', '奖金补贴'),
      computed('c03', '应发工资', 'c01+c02'),
      typed('c04', '社保公积金'),
      typed('c05', '个人所得税'),
      computed('c06', '实发工资', 'c03-c04-c05'),
    ],
  },
  {
    tplId: 2,
    tplMc: '简易工资表',
    tplBzu: '只记实发工资',
    yfgzColname: 'c01',
    sfgzColname: 'c01',
    columns: [typed('c01', '实发工资')],
  },
]

export const unchanged: Pick<SalaryTemplate, 'yvDept' | 'isAvalible'> = { yvDept: '11', isAvalible: 1 }
