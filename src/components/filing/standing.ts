import { h } from 'vue'
import type { ApprovalOfRecord } from '@/api/approvals'
import { dateMinFormat } from '@/utils/dateUtil'
import { numberFormat } from '@/utils/formatUtil'

/** What a member files to get money for: an expense claim or a fund application. */
export interface Filed extends Omit<ApprovalOfRecord, 'shenpiCheckcode'> {
  /** Null on what others have filed. */
  is_allow_edit: 0 | 1 | null
  /** While the cashier has it, or has paid it. */
  handedTime: string | null
  cnShifuUserid: number | null
  cnShifuRq: string | 0
  cnShifuJe: number | null
  /** What is still to be paid, in its currency: yuan, if none is named. */
  openJe: number
  moneyJldw?: string
  preOperUserName: string
  curOperUserName: string
}

type Standing = 'own' | 'asked' | 'answered' | 'rejected' | 'cancelled' | 'handed' | 'begun' | 'paid'

function standingOf(record: Filed): Standing {
  if (record.cnShifuUserid) return 'paid'
  if (record.cnShifuJe) return 'begun'
  if (record.spStatus === 9) return 'cancelled'
  if (record.spStatus === 8) return 'rejected'
  if (record.handedTime) return 'handed'
  if (record.curOperStepid) return 'asked'
  return (record.preOperStatus ?? -1) > 0 ? 'answered' : 'own'
}

const answers: Record<number, string> = { 2: '退回', 4: '审批同意', 8: '审批不同意' }

/** When, what, and whether it is the end of it. */
type Said = [time: string | 0 | null, text: string, end?: string]

const decided = ({ preOperTime, preOperUserName, preOperStatus }: Filed): [string | null, string, string] => [
  preOperTime,
  `由【${preOperUserName}】`,
  answers[preOperStatus ?? 0] ?? '',
]

/** Behind what was paid, if that wasn't all. */
export const unpaidText = ({ openJe, moneyJldw = '元' }: Pick<Filed, 'openJe' | 'moneyJldw'>) =>
  openJe > 0 ? `，未付${numberFormat(openJe)}${moneyJldw}` : ''

const says: Record<Standing, (record: Filed, handed: string) => Said> = {
  own: () => [null, '无'],
  asked: ({ preOperTime, curOperUserName }) => [preOperTime, `报送给【${curOperUserName}】审批`],
  answered(record) {
    const [time, who, answer] = decided(record)
    return [time, who + answer]
  },
  rejected: decided,
  cancelled: ({ spTime }) => [spTime, '', '取消并终止了审批'],
  handed: ({ handedTime }, handed) => [handedTime, handed],
  begun: (record) => [null, `出纳已实付${numberFormat(record.cnShifuJe)}元${unpaidText(record)}`],
  paid: (record) => [record.cnShifuRq, `出纳已实付${numberFormat(record.cnShifuJe)}元${unpaidText(record)}`],
}

export const releasedText = ({ releasedSm }: Pick<Filed, 'releasedSm'>) => `已退回：${releasedSm}`

/** A day stays a day. */
const shownTime = (time: string | 0 | null) => (time && time.length > 10 ? dateMinFormat(time) : time || null)

/** Where a record stands. `handed` says that the cashier has it; sheets add what the approver thinks. */
export function standingText(record: Filed, handed: string, withOpinion = false) {
  if (record.releasedSm) return releasedText(record)
  const standing = standingOf(record)
  const [time, text, end] = says[standing](record, handed)
  const opinion = withOpinion && ['answered', 'rejected'].includes(standing) && record.preOperSm ? `（${record.preOperSm}）` : ''
  const words = [shownTime(time), text].filter((word) => word !== null).join(' ')
  return end ? h('span', [words, h('span', { class: 'color-red' }, end), opinion]) : words + opinion
}

/** What the filer can do with it now. `approval` leads to its approval, by that name. */
export function stepsOf(record: Filed) {
  const { is_allow_edit, shenpiId, preOperStatus } = record
  const standing = standingOf(record)
  const approval = {
    own: shenpiId ? '报送审批' : '提交审批',
    answered: !shenpiId ? '提交审批' : preOperStatus === 2 ? '重新报送审批' : '继续报送或完成',
    asked: '查看或撤回',
    rejected: '查看',
    cancelled: '查看',
    handed: '查看',
    begun: '查看',
    paid: '查看',
  }[standing]
  return {
    approval,
    change: is_allow_edit === 1,
    handOver: is_allow_edit === 1 && !shenpiId,
    takeBack: is_allow_edit === 0 && standing === 'handed',
    copy: standing === 'rejected',
  }
}
