/*
 * Gives the demonstration its applications for money, each left at a different point of its way.
 * `applicationEvents` supplies the journal with the payments, and `plantApplications` then files
 * each application, has `tell` play its approval and ties the payment to it. Payments are found by
 * the summary that `summaryOf` builds, so the journal must be written first. Days are counted back
 * from today, which keeps the list recent whenever it is planted.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { createApplication } from '../../books/applications/records'
import { payWith } from '../../books/payments/entries'
import { yuanId } from '../masterData'
import type { Db } from '../db'
import { entryNamed, memberNamed, tell, type Story } from './approvals'
import type { Event } from './event'
import { employeeIdOf, me } from './members'

/** What the staff want to spend: asked for, refused, waiting, paid in part and paid. */

interface Application extends Story {
  /**
   * Also the key to the payment's entry, so paid applications need different ones.
   */
  sm: string
  daysAgo: number
  /**
   * In the application's currency: dollars with `isInDollars`, otherwise yuan. The same holds for
   * what is paid.
   */
  je: number
  isInDollars?: boolean
  quantity?: [count: number, unit: string]
  bz?: string
  dmPartnerId?: number
  dmProjectId?: number
  dmDeptId?: number
  /** Days after the application, in its currency. */
  paid?: { je: number; days: number; dmBalanceKmId: number }
}

/**
 * The account in dollars (5) and the currency itself (2) are numbered separately: entries need the
 * first, applications the second.
 */
const [bank, dollars, dollarId] = [1, 5, 2]
const [office, sales, store] = [1, 3, 5]

const applications: Application[] = [
  {
    by: '何大川',
    sm: '仓库货架，首批',
    daysAgo: 38,
    je: 4800,
    quantity: [12, '套'],
    dmPartnerId: 26,
    dmProjectId: 6,
    dmDeptId: store,
    bz: '云麓银行城南支行 重山五金',
    approvers: [me, '沈知夏'],
    answers: ['yes', 'yes'],
    template: '仓库采购',
    paid: { je: 4800, days: 3, dmBalanceKmId: 5500006 },
  },
  {
    by: '周景行',
    sm: '海外礼品展报名费',
    daysAgo: 24,
    je: 600,
    isInDollars: true,
    dmDeptId: sales,
    approvers: ['沈知夏'],
    answers: ['yes'],
    paid: { je: 300, days: 2, dmBalanceKmId: 5600001 },
  },
  {
    sm: '公司团建活动',
    daysAgo: 19,
    je: 8000,
    quantity: [16, '人'],
    dmDeptId: office,
    approvers: ['沈知夏'],
    answers: [['no', '本季度预算已用完']],
  },
  { sm: '更换会议室投影仪', daysAgo: 15, je: 3699, quantity: [1, '台'], dmDeptId: office, approvers: ['沈知夏'], isCancelled: true },
  {
    by: '苏念一',
    sm: '城南店饮料冷柜',
    daysAgo: 11,
    je: 3200,
    quantity: [2, '台'],
    dmProjectId: 2,
    dmDeptId: sales,
    approvers: [me],
    answers: ['yes'],
  },
  { sm: '会员日赠品', daysAgo: 7, je: 1500, quantity: [300, '件'], dmPartnerId: 27, dmProjectId: 7, dmDeptId: sales, isHandedOver: true },
  {
    by: '何大川',
    sm: '租用叉车一周',
    daysAgo: 5,
    je: 980,
    quantity: [7, '天'],
    dmPartnerId: 20,
    dmDeptId: store,
    approvers: [me],
    answers: [['back', '请附上租赁报价单']],
  },
  {
    by: '叶远航',
    sm: '老客户答谢晚宴',
    daysAgo: 3,
    je: 2600,
    quantity: [20, '人'],
    dmPartnerId: 12,
    dmProjectId: 1,
    dmDeptId: sales,
    approvers: ['周景行', me],
    answers: ['yes'],
  },
  { sm: '更换办公椅', daysAgo: 2, je: 2394, quantity: [6, '个'], dmPartnerId: 24, dmDeptId: office, approvers: ['沈知夏'], isAsked: true },
  { sm: '打印机硒鼓', daysAgo: 0, je: 436, quantity: [2, '个'], dmPartnerId: 17, dmDeptId: office },
]

/**
 * Used both to write the entry and to find it again. A different wording on one side would leave
 * the payment unfound.
 */
const summaryOf = ({ sm }: Application) => `${sm}，付款`

/** What the journal has of them. */
export const applicationEvents = (today: Dayjs): Event[] =>
  applications.flatMap((application) => {
    const { by, daysAgo, isInDollars, dmPartnerId, dmProjectId, dmDeptId, paid } = application
    // An empty list vanishes in `flatMap`, so unpaid applications leave no trace in the journal.
    if (!paid) return []
    const named = { dmPartnerId, dmProjectId, dmDeptId, employeeId: employeeIdOf(by), dmBalanceKmId: paid.dmBalanceKmId }
    // The payment follows the application: filed 38 days ago and paid after 3, it is dated 35 days
    // ago.
    const day = today.subtract(daysAgo - paid.days, 'day')
    // Money that goes out is negative in the journal. The fee of 600 dollars has an entry of -300
    // only, which leaves it paid in part.
    return { ...named, accountId: isInDollars ? dollars : bank, day, je: -paid.je, balanceZy: summaryOf(application) }
  })

export async function plantApplications(tx: Db, companyId: number) {
  // Without a name this is the demonstration user, who makes the payments whoever filed the
  // application.
  const cashier = memberNamed(tx, companyId)
  for (const application of applications) {
    // An application without a quantity, such as the fee in dollars, is filed with "0" and an
    // empty unit.
    const { by, sm, bz, daysAgo, je, isInDollars, quantity: [count, unit] = [0, ''], paid } = application
    const { dmPartnerId, dmProjectId, dmDeptId } = application
    const filer = memberNamed(tx, companyId, by)
    const applyId = await createApplication(filer, {
      applyRq: dayjs().subtract(daysAgo, 'day').format('YYYY-MM-DD'),
      applyJe: String(je),
      dmMoneyRateId: isInDollars ? dollarId : yuanId,
      applySl: String(count),
      applySljldw: unit,
      applySm: sm,
      applyBz: bz,
      employeeId: employeeIdOf(by),
      dmPartnerId,
      dmProjectId,
      dmDeptId,
    })
    const record = { ywType: 'APPLY_M', ywId: applyId } as const
    await tell(filer, record, application)
    // Only after `tell`, so the approval is complete when the payment is tied to it. No amount is
    // passed: the entry alone is named.
    if (paid) await payWith(cashier, record, { balanceId: await entryNamed(cashier, summaryOf(application)) })
  }
}
