/*
 * Checks the words for where a filed record stands and the steps offered for it, over records
 * built from one base with a few fields changed. Both depend on the order in which the standings
 * are tested, so several cases carry fields of an earlier standing that must no longer count. Each
 * record is read twice, as a row and as a sheet with the approver's opinion.
 */
import { mount } from '@vue/test-utils'
import { h } from 'vue'
import { expect, test } from 'vitest'
import { standingText, stepsOf, type Filed } from './standing'

const filed: Filed = {
  is_allow_edit: 1,
  shenpiId: null,
  spStatus: null,
  spTime: null,
  curOperStepid: 0,
  curOperUserid: null,
  curOperUserName: '',
  preOperUserid: null,
  preOperTime: null,
  preOperStatus: null,
  preOperSm: null,
  releasedSm: null,
  preOperUserName: '',
  handedTime: null,
  cnShifuUserid: null,
  cnShifuRq: 0,
  cnShifuJe: null,
  openJe: 1200,
}
/**
 * A previous status of -1 is no answer, so the record still counts as its filer's own. The
 * approval's id alone changes the wording and takes away handing over.
 */
const approval = { shenpiId: 7, spStatus: -1, preOperStatus: -1 } as const
const by = (preOperStatus: 2 | 4 | 8, preOperSm = '') =>
  ({
    ...approval,
    spStatus: 0,
    preOperUserid: 2,
    preOperUserName: '周景行',
    preOperTime: '2026-03-02 15:40:10',
    preOperStatus,
    preOperSm,
  }) as const
/**
 * The step that is waiting comes before the last answer: of that only the time is still shown.
 */
const asked = { spStatus: 1, curOperStepid: 3, curOperUserid: 5, curOperUserName: '沈知夏' } as const
const gone = { is_allow_edit: 0 } as const
const handed = { ...gone, handedTime: '2026-03-03 09:00:00' }

/**
 * The text may be a plain string or a span with a red end. Mounting makes both comparable.
 */
const textOf = (record: Filed, withOpinion: boolean) =>
  mount({ render: () => h('p', [standingText(record, '已交出纳待付款', withOpinion)]) }).text()

// What follows the bar in a text is the opinion, expected in the sheet alone. The last column
// holds the approval's name and then the steps that are true, in the order of stepsOf. In "paid in
// part" the amount of 1430 without a cashier's id means begun, which goes before handed, and the
// 100 still open is added in its own currency.
test.each<[string, Partial<Filed>, text: string, steps: string]>([
  ['not submitted', {}, '无', '提交审批 change handOver'],
  ['with approvers, not submitted', approval, '无', '报送审批 change'],
  [
    'back from an approver who has lost the right',
    { ...approval, releasedSm: '沈知夏没有审批权限' },
    '已退回：沈知夏没有审批权限',
    '报送审批 change',
  ],
  ['with an approver', { ...by(4), ...asked, ...gone }, '2026-03-02 15:40 报送给【沈知夏】审批', '查看或撤回'],
  ['agreed to', { ...by(4), ...gone }, '2026-03-02 15:40 由【周景行】审批同意', '继续报送或完成'],
  ['returned', by(2, '缺发票'), '2026-03-02 15:40 由【周景行】退回|（缺发票）', '重新报送审批 change'],
  [
    'returned by the cashier, without an approval',
    { ...by(2), shenpiId: null },
    '2026-03-02 15:40 由【周景行】退回',
    '提交审批 change handOver',
  ],
  ['rejected', { ...by(8, '重复'), ...gone, spStatus: 8 }, '2026-03-02 15:40 由【周景行】审批不同意|（重复）', '查看 copy'],
  ['cancelled', { ...by(2), ...gone, spStatus: 9, spTime: '2026-03-04 10:00:00' }, '2026-03-04 10:00 取消并终止了审批', '查看'],
  ['approved', { ...by(4, '好'), ...handed, spStatus: 4 }, '2026-03-03 09:00 已交出纳待付款', '查看 takeBack'],
  ['handed over directly', handed, '2026-03-03 09:00 已交出纳待付款', '查看 takeBack'],
  [
    'paid',
    { ...by(4), ...handed, spStatus: 4, cnShifuUserid: 9, cnShifuRq: '2026-03-05', cnShifuJe: 1200, openJe: 0 },
    '2026-03-05 出纳已实付1,200.00元',
    '查看',
  ],
  ['paid in part', { ...handed, cnShifuJe: 1430, openJe: 100, moneyJldw: '美元' }, '出纳已实付1,430.00元，未付100.00美元', '查看'],
  ["somebody else's", { is_allow_edit: null }, '无', '提交审批'],
])('a record that is %s says so in row and sheet, and offers what can be done', (_, record, text, offered) => {
  const [row, opinion = ''] = text.split('|')
  const whole = { ...filed, ...record }
  expect([textOf(whole, false), textOf(whole, true)]).toEqual([row, row + opinion])
  const { approval, ...steps } = stepsOf(whole)
  const names = Object.entries(steps).flatMap(([name, isOffered]) => (isOffered ? name : []))
  expect([approval, ...names].join(' ')).toBe(offered)
})
