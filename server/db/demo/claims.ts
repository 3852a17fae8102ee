/*
 * Plants sample expense claims and takes each one through filing, the approvers' answers and
 * payment. The same list is used twice: claimEvents turns the money that moved into journal
 * events, and plantClaims files the claims through the functions of the books. The two meet in the
 * summary text, since pay finds a journal entry by the wording that claimEvents gave it. The
 * entries must therefore be in the journal, and the advance named by a claim in its table, before
 * plantClaims runs.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { and, eq, inArray } from 'drizzle-orm'
import type { Submitted } from '../../books/approvals/kinds'
import { createClaim } from '../../books/claims/records'
import { savePayment } from '../../books/payments/claims'
import { payWith } from '../../books/payments/entries'
import { offsetAdvance } from '../../books/payments/offsets'
import type { Member } from '../../http/access'
import { ysyfyj } from '../advances'
import { baoxiao } from '../claims'
import { dmCommon } from '../masterData'
import type { Db } from '../db'
import { entryNamed, memberNamed, tell, type Story } from './approvals'
import type { Event } from './event'
import { employeeIdOf, me } from './members'

/** What the staff want back, in every state that a claim can be in. */

type Fee = [type: string, je: string, sm?: string, from?: string, to?: string]

/**
 * The amount is what was still to be handed over, not the sum of the fees: less what was lent or
 * covered by an advance.
 */
interface Payment {
  je: number
  /** Days after the claim. */
  days: number
  /** What the journal has of it. Without an account nobody has noted it there. */
  entry?: Money
  /**
   * Goes with an amount of 0, when an advance covers the claim in full.
   */
  isNotNeeded?: boolean
}

interface Money {
  accountId: number
  dmBalanceKmId: number
}

/**
 * Type and fee names must match items of the master data exactly. The summary should be unique,
 * because journal entries are looked up by it.
 */
interface Claim extends Story {
  type: string
  sm: string
  daysAgo: number
  fees: Fee[]
  dmPartnerId?: number
  dmProjectId?: number
  paid?: Payment
  /** What the claimant had taken along for it. */
  lent?: Money & { je: number }
  /** The summary of an advance that covers it. */
  advance?: string
}

/**
 * Ids of accounts here, and of journal subjects on the next line, paired with the names by
 * position.
 */
const [bank, alipay, weChat] = [1, 3, 4]
const [travel, treats, loans] = [5700001, 5600002, 1200003]

const claims: Claim[] = [
  {
    type: '差旅费',
    sm: '拜访木棉酒店，洽谈客房用品续约',
    daysAgo: 34,
    dmPartnerId: 13,
    approvers: ['沈知夏'],
    answers: ['yes'],
    paid: { je: 610.5, days: 2, entry: { accountId: bank, dmBalanceKmId: travel } },
    fees: [
      ['交通费', '186', '高铁二等座', '杭州', '宁波'],
      ['住宿费', '328', '一晚'],
      ['餐饮费', '96.5'],
    ],
  },
  {
    by: '叶远航',
    type: '差旅费',
    sm: '春季订货会布展',
    daysAgo: 27,
    dmProjectId: 1,
    approvers: ['周景行', '沈知夏'],
    answers: ['yes', 'yes'],
    paid: { je: 414, days: 4 },
    fees: [
      ['交通费', '214', '往返车票', '杭州', '绍兴'],
      ['出差补贴', '200', '两天'],
    ],
  },
  {
    by: '叶远航',
    type: '差旅费',
    sm: '走访外地客户',
    daysAgo: 20,
    approvers: ['周景行', '沈知夏'],
    answers: ['yes', 'yes'],
    advance: '出差借款',
    paid: { je: 0, days: 1, isNotNeeded: true },
    fees: [
      ['交通费', '642', '高铁往返', '杭州', '南京'],
      ['住宿费', '738', '两晚'],
      ['出差补贴', '300', '三天'],
    ],
  },
  {
    by: '苏念一',
    type: '业务招待费',
    sm: '会员日茶点和抽奖礼品',
    daysAgo: 16,
    dmProjectId: 7,
    approvers: [me],
    answers: ['yes'],
    lent: { je: 300, accountId: weChat, dmBalanceKmId: loans },
    paid: { je: 286.6, days: 3, entry: { accountId: alipay, dmBalanceKmId: treats } },
    fees: [
      ['餐饮费', '326.6', '茶点'],
      ['礼品费', '260', '抽奖礼品'],
    ],
  },
  {
    type: '业务招待费',
    sm: '供应商来访，晚餐',
    daysAgo: 21,
    dmPartnerId: 17,
    approvers: ['沈知夏'],
    answers: [['no', '已由销售部报销，请勿重复']],
    fees: [['餐饮费', '468']],
  },
  {
    type: '其他费用',
    sm: '线上商城短信费',
    daysAgo: 18,
    dmProjectId: 3,
    approvers: ['沈知夏'],
    isCancelled: true,
    fees: [['其他费用', '150', '改由公司账户支付']],
  },
  {
    by: '何大川',
    type: '采购费用',
    sm: '仓库货架配件',
    daysAgo: 12,
    dmProjectId: 6,
    approvers: [me],
    answers: ['yes'],
    fees: [['其他费用', '372.8', '层板与螺丝']],
  },
  {
    by: '周景行',
    type: '差旅费',
    sm: '陪同客户看样品间',
    daysAgo: 10,
    dmPartnerId: 1,
    approvers: ['沈知夏'],
    answers: ['yes'],
    fees: [
      ['交通费', '84.5', '打车两次'],
      ['餐饮费', '156', '客户午餐'],
    ],
  },
  {
    type: '日常费用',
    sm: '客户样品寄送',
    daysAgo: 8,
    approvers: ['周景行', '沈知夏'],
    answers: [['back', '请补上快递单照片']],
    fees: [
      ['快递费', '46', '样品三件'],
      ['快递费', '18'],
    ],
  },
  {
    by: '苏念一',
    type: '业务招待费',
    sm: '会员日茶歇',
    daysAgo: 5,
    dmProjectId: 7,
    approvers: [me],
    answers: [['back', '请注明人数']],
    fees: [['餐饮费', '264.4', '点心与饮料']],
  },
  {
    type: '差旅费',
    sm: '校园文具直供签约',
    daysAgo: 4,
    dmProjectId: 4,
    approvers: ['周景行', '沈知夏'],
    answers: ['yes'],
    template: '部门主管和财务',
    fees: [
      ['交通费', '58', '市内打车', '公司', '学府路'],
      ['礼品费', '199', '纪念册'],
    ],
  },
  {
    by: '叶远航',
    type: '差旅费',
    sm: '海盐餐厅送样',
    daysAgo: 2,
    dmPartnerId: 12,
    approvers: [me],
    isAsked: true,
    fees: [
      ['交通费', '36.5', '', '公司', '滨江道'],
      ['餐饮费', '32'],
    ],
  },
  {
    type: '日常费用',
    sm: '办公室饮用水和绿植',
    daysAgo: 1,
    approvers: ['沈知夏'],
    isAsked: true,
    fees: [['其他费用', '238']],
  },
  {
    by: '何大川',
    type: '日常费用',
    sm: '发货打包耗材',
    daysAgo: 1,
    approvers: ['周景行', me],
    answers: ['yes'],
    isAsked: true,
    fees: [['其他费用', '127.6', '胶带与气泡膜']],
  },
  {
    type: '日常费用',
    sm: '手机话费',
    daysAgo: 0,
    fees: [['通讯费', '99']],
  },
]

/**
 * Days counts forward from the claim, so a negative number lies before it: for a claim 34 days
 * ago, 2 gives 32 days ago and -1 gives 35.
 */
const dayOf = ({ daysAgo }: Claim, today: Dayjs, days = 0) => today.subtract(daysAgo - days, 'day')

/** What the journal has of them. */
export const claimEvents = (today: Dayjs): Event[] =>
  claims.flatMap((claim) => {
    // A claim yields up to two events: the loan a day before it, and the payment if an entry is
    // given. 苏念一 took 300 along 17 days ago and got 286.6 13 days ago, together the 586.6 of the
    // two fees.
    const { by, sm, dmPartnerId, dmProjectId, paid, lent } = claim
    const named = { employeeId: employeeIdOf(by), dmProjectId }
    // Money leaves the account, hence the minus signs, which must follow the spreads to replace
    // the positive amount in lent. The endings 预借 and 报销 tell the two entries of one claim apart,
    // and pay uses the same wording.
    return [
      lent && { ...named, ...lent, je: -lent.je, day: dayOf(claim, today, -1), balanceZy: `${sm}，预借` },
      paid?.entry && { ...named, ...paid.entry, dmPartnerId, je: -paid.je, day: dayOf(claim, today, paid.days), balanceZy: `${sm}，报销` },
    ].filter((event) => event !== undefined)
  })

export async function plantClaims(tx: Db, companyId: number) {
  // Both kinds of items are fetched once and then searched in memory for each claim and fee.
  const items = await tx
    .select()
    .from(dmCommon)
    .where(and(eq(dmCommon.companyId, companyId), inArray(dmCommon.dmType, ['BAOXIAODAN_TYPE', 'BAOXIAOFEE_TYPE'])))
  // The kind is compared as well as the name, so that a claim type and a fee type of the same name
  // are not mixed up. A name that is in neither list ends the planting with an error.
  const idOfItem = (dmType: string, name: string) => items.find((item) => item.dmType === dmType && item.dmName === name)!.dmId
  const today = dayjs()
  const day = (date: Dayjs) => date.format('YYYY-MM-DD')

  // One claim after the other, each finished before the next is filed, all on the one transaction.
  for (const claim of claims) {
    const { by, type, sm, fees, dmPartnerId, dmProjectId } = claim
    const filer = memberNamed(tx, companyId, by)
    const baoxiaoId = await createClaim(filer, {
      baoxiaoTypeDmId: idOfItem('BAOXIAODAN_TYPE', type),
      baoxiaoRq: day(dayOf(claim, today)),
      baoxiaoSm: sm,
      employeeId: employeeIdOf(by),
      dmPartnerId,
      dmProjectId,
      feeList: fees.map(([feeType, feeJe, feeSm, dzBeg, dzEnd]) => ({
        feeTypeDmId: idOfItem('BAOXIAOFEE_TYPE', feeType),
        feeJe,
        feeSm,
        dzBeg,
        dzEnd,
      })),
    })
    const record = { ywType: 'BAOXIAO', ywId: baoxiaoId } as const
    await tell(filer, record, claim)
    // Payment is made by the default member and not by the one who filed the claim.
    await pay(memberNamed(tx, companyId), record, claim, today)
  }
}

/**
 * The order counts. A loan and an advance are settled first, as they can change what the claim has
 * been lent; that amount is then read and saved with the payment, and the payment's own entry is
 * linked last.
 */
async function pay(cashier: Member, record: Submitted, claim: Claim, today: Dayjs) {
  const { sm, paid, lent, advance, dmPartnerId, dmProjectId } = claim
  if (lent) await payWith(cashier, record, { balanceId: await entryNamed(cashier, `${sm}，预借`), purpose: '预借' })
  if (advance) {
    const [{ ysyfyjId }] = await cashier.tx.select().from(ysyfyj).where(eq(ysyfyj.ysyfyjZy, advance))
    await offsetAdvance(cashier, record.ywId, { ysyfyjId })
  }
  // Claims that nobody has paid yet end here, even approved ones such as the 372.8 for shelf
  // parts.
  if (!paid) return
  // Read afresh after the steps above and handed on as it stands, with null as 0, so that saving
  // the payment does not overwrite it with another amount.
  const [{ cnYujieJe }] = await cashier.tx.select().from(baoxiao).where(eq(baoxiao.baoxiaoId, record.ywId))
  await savePayment(cashier, record.ywId, {
    cnShifuRq: dayOf(claim, today, paid.days).format('YYYY-MM-DD'),
    cnShifuJe: String(paid.je),
    cnYujieJe: cnYujieJe ?? '0',
    cnShifuBalanceNotneed: Number(paid.isNotNeeded ?? false),
    dmPartnerId,
    dmProjectId,
  })
  // Without an entry the payment is saved but linked to nothing in the journal, as with the 414
  // for 叶远航.
  if (paid.entry) await payWith(cashier, record, { balanceId: await entryNamed(cashier, `${sm}，报销`) })
}
