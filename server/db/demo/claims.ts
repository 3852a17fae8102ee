import dayjs from 'dayjs'
import { and, eq, inArray, sql } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { addApprover, markLast } from '../../books/approvals/chain'
import { cancel, giveBack, sayNo, sayYes } from '../../books/approvals/events'
import { approvalOf } from '../../books/approvals/held'
import { saveTemplate } from '../../books/approvals/templates'
import { createClaim } from '../../books/claims/records'
import { demoUserId } from '../../books/people/users'
import { CompanyAccess, type Member } from '../../http/access'
import { timeZone } from '../../time'
import { shenpi, shenpiLog, shenpiStep } from '../approvals'
import { baoxiao } from '../claims'
import { dmCommon, employee } from '../masterData'
import type { Db } from '../open'
import { idOf } from './members'

/** What the staff want back, in every state that a claim can be in before it is paid. */

type Fee = [type: string, je: string, sm?: string, from?: string, to?: string]
type Answer = 'yes' | ['back' | 'no', opinion: string]

interface Claim {
  /** Left out: the demonstration user. */
  by?: string
  type: string
  sm: string
  daysAgo: number
  fees: Fee[]
  dmPartnerId?: number
  dmProjectId?: number
  /** In their order. None: it was not submitted yet. */
  approvers?: string[]
  /** What those who were asked have said. */
  answers?: Answer[]
  /** The next one is asked already. */
  isAsked?: boolean
  isCancelled?: boolean
  /** The name under which its approvers can be chosen again. */
  template?: string
}

const me = '演示账号'

const claims: Claim[] = [
  {
    ...{ type: '差旅费', sm: '拜访木棉酒店，洽谈客房用品续约', daysAgo: 34, dmPartnerId: 13, approvers: ['沈知夏'], answers: ['yes'] },
    fees: [
      ['交通费', '186', '高铁二等座', '杭州', '宁波'],
      ['住宿费', '328', '一晚'],
      ['餐饮费', '96.5'],
    ],
  },
  {
    ...{ by: '叶远航', type: '差旅费', sm: '春季订货会布展', daysAgo: 27, dmProjectId: 1, approvers: ['周景行', '沈知夏'] },
    answers: ['yes', 'yes'],
    fees: [
      ['交通费', '214', '往返车票', '杭州', '绍兴'],
      ['出差补贴', '200', '两天'],
    ],
  },
  {
    ...{ type: '业务招待费', sm: '供应商来访，晚餐', daysAgo: 21, dmPartnerId: 17, approvers: ['沈知夏'] },
    answers: [['no', '已由销售部报销，请勿重复']],
    fees: [['餐饮费', '468']],
  },
  {
    ...{ type: '其他费用', sm: '线上商城短信费', daysAgo: 18, dmProjectId: 3, approvers: ['沈知夏'], isCancelled: true },
    fees: [['其他费用', '150', '改由公司账户支付']],
  },
  {
    ...{ by: '何大川', type: '采购费用', sm: '仓库货架配件', daysAgo: 12, dmProjectId: 6, approvers: [me], answers: ['yes'] },
    fees: [['其他费用', '372.8', '层板与螺丝']],
  },
  {
    ...{ type: '日常费用', sm: '客户样品寄送', daysAgo: 8, approvers: ['周景行', '沈知夏'], answers: [['back', '请补上快递单照片']] },
    fees: [
      ['快递费', '46', '样品三件'],
      ['快递费', '18'],
    ],
  },
  {
    ...{
      by: '苏念一',
      type: '业务招待费',
      sm: '会员日茶歇',
      daysAgo: 5,
      dmProjectId: 7,
      approvers: [me],
      answers: [['back', '请注明人数']],
    },
    fees: [['餐饮费', '264.4', '点心与饮料']],
  },
  {
    ...{ type: '差旅费', sm: '校园文具直供签约', daysAgo: 4, dmProjectId: 4, approvers: ['周景行', '沈知夏'], answers: ['yes'] },
    template: '部门主管和财务',
    fees: [
      ['交通费', '58', '市内打车', '公司', '学府路'],
      ['礼品费', '199', '纪念册'],
    ],
  },
  {
    ...{ by: '叶远航', type: '差旅费', sm: '海盐餐厅送样', daysAgo: 2, dmPartnerId: 12, approvers: [me], isAsked: true },
    fees: [
      ['交通费', '36.5', '', '公司', '滨江道'],
      ['餐饮费', '32'],
    ],
  },
  {
    ...{ type: '日常费用', sm: '办公室饮用水和绿植', daysAgo: 1, approvers: ['沈知夏'], isAsked: true },
    fees: [['其他费用', '238']],
  },
  {
    ...{ by: '何大川', type: '日常费用', sm: '发货打包耗材', daysAgo: 1, approvers: ['周景行', me], answers: ['yes'], isAsked: true },
    fees: [['其他费用', '127.6', '胶带与气泡膜']],
  },
  {
    ...{ type: '日常费用', sm: '手机话费', daysAgo: 0 },
    fees: [['通讯费', '99']],
  },
]

export async function plantClaims(tx: Db, companyId: number) {
  const userIdOf = (name = me) => (name === me ? demoUserId : idOf(name))
  // What is done here neither shows records nor sends anything.
  const memberNamed = (name?: string) =>
    ({ tx, userId: userIdOf(name), company: new CompanyAccess(companyId, userIdOf(name) === demoUserId, []) }) as Member
  const items = await tx
    .select()
    .from(dmCommon)
    .where(and(eq(dmCommon.companyId, companyId), inArray(dmCommon.dmType, ['BAOXIAODAN_TYPE', 'BAOXIAOFEE_TYPE'])))
  const idOfItem = (dmType: string, name: string) => items.find((item) => item.dmType === dmType && item.dmName === name)!.dmId
  const staff = await tx.select().from(employee).where(eq(employee.companyId, companyId))

  for (const {
    by,
    type,
    sm,
    daysAgo,
    fees,
    dmPartnerId,
    dmProjectId,
    approvers = [],
    answers = [],
    isAsked,
    isCancelled,
    template,
  } of claims) {
    const filer = memberNamed(by)
    const baoxiaoId = await createClaim(filer, {
      baoxiaoTypeDmId: idOfItem('BAOXIAODAN_TYPE', type),
      baoxiaoRq: dayjs().subtract(daysAgo, 'day').format('YYYY-MM-DD'),
      baoxiaoSm: sm,
      employeeId: staff.find(({ userId }) => userId === filer.userId)?.employeeId,
      ...{ dmPartnerId, dmProjectId },
      feeList: fees.map(([feeType, feeJe, feeSm, dzBeg, dzEnd]) => ({
        feeTypeDmId: idOfItem('BAOXIAOFEE_TYPE', feeType),
        ...{ feeJe, feeSm, dzBeg, dzEnd },
      })),
    })
    const record = { ywType: 'BAOXIAO', ywId: baoxiaoId } as const
    const shenpiIdNow = async () => (await approvalOf(filer, 'BAOXIAO', baoxiaoId))?.shenpiId ?? 0
    for (const name of approvers) await addApprover(filer, record, await shenpiIdNow(), userIdOf(name))
    const shenpiId = await shenpiIdNow()
    if (shenpiId) await markLast(filer, shenpiId, true)
    for (const [index, answer] of answers.entries()) {
      await sayYes(filer, shenpiId)
      const approver = memberNamed(approvers[index])
      if (answer === 'yes') await sayYes(approver, shenpiId)
      else await (answer[0] === 'no' ? sayNo : giveBack)(approver, shenpiId, answer[1])
    }
    if (isAsked) await sayYes(filer, shenpiId)
    if (isCancelled) await cancel(filer, shenpiId)
    if (template) await saveTemplate(filer, shenpiId, template, 0)
    await dateBack(tx, baoxiaoId, shenpiId)
  }
}

/** It was filed in the morning of its day, and answered in the afternoon. */
async function dateBack(tx: Db, baoxiaoId: number, shenpiId: number) {
  const at = (time: string) =>
    sql`least(now(), (select ${baoxiao.baoxiaoRq} + ${time}::interval from ${baoxiao} where ${eq(baoxiao.baoxiaoId, baoxiaoId)}) at time zone ${timeZone})`
  const [morning, afternoon] = [at('10:20'), at('15:40')]
  const ifSet = (column: AnyPgColumn) => sql`case when ${column} is not null then ${afternoon} end`
  await tx
    .update(baoxiao)
    .set({ createTime: morning, lastupdateTime: morning, handedTime: ifSet(baoxiao.handedTime) })
    .where(eq(baoxiao.baoxiaoId, baoxiaoId))
  await tx
    .update(shenpi)
    .set({ preOperTime: ifSet(shenpi.preOperTime), spTime: ifSet(shenpi.spTime) })
    .where(eq(shenpi.shenpiId, shenpiId))
  await tx
    .update(shenpiStep)
    .set({ operTime: ifSet(shenpiStep.operTime) })
    .where(eq(shenpiStep.shenpiId, shenpiId))
  await tx.update(shenpiLog).set({ operTime: afternoon }).where(eq(shenpiLog.shenpiId, shenpiId))
}
