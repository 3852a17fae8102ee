/*
 * Turns some of the planted partners into people one deals with: their class and importance, the
 * persons to talk to and dated notes of contacts. The partners in known are worked through one by
 * one, and the rest are taken out of customer care with isFromCrm 0. It needs the partners of
 * masterData.ts, whose own contact person, telephone and address it reads, and the names in
 * members.ts, from which idOf finds who made a note. The contacts are counted again at the end,
 * once they are all in.
 */
import dayjs from 'dayjs'
import { and, eq, inArray, notInArray } from 'drizzle-orm'
import { firstSpell } from '../../books/masterData/firstSpell'
import { recountContacts } from '../../books/partners/contacts'
import { demoUserId } from '../../books/people/users'
import { partner } from '../masterData'
import type { Db } from '../db'
import { partnerContact, partnerLinkman } from '../partners'
import { idOf } from './members'

/** What the sales people know of those they sell to: whom they talk to, and how far each deal has come. */

type Stage = '商机' | '意向' | '立项' | '认可' | '谈判' | '成立'
/**
 * The stage is left out where a contact did not move the deal on.
 */
type Contact = [daysAgo: number, way: '电话' | '见面' | '微信' | '邮件', words: string, stage?: Stage]

interface Known {
  /** Left out: 客户. */
  type?: '供应商' | '合作伙伴'
  /**
   * Stored as 重要 or, when left out, 普通.
   */
  isImportant?: boolean
  remark?: string
  /** Who has noted the contacts. Left out: the demonstration user. */
  by?: string
  /** Of the person whom the partner's own record names. */
  title: string
  /**
   * Further persons besides the one in the partner's record. With hasLeft they are kept but marked
   * as unavailable.
   */
  others?: [name: string, title: string, hasLeft?: boolean][]
  contacts?: Contact[]
}

/**
 * The keys are partner ids from masterData.ts: up to 16 customers, then suppliers, and 30 the one
 * that has closed. A partner gets contact persons here only if its id is a key. The contacts of
 * each stand oldest first, and days count back from the day of planting, so the story stays fresh.
 */
const known: Record<number, Known> = {
  1: {
    title: '店主',
    by: '苏念一',
    remark: '每周一盘点，周二上午下单',
    contacts: [
      [11, '电话', '问外带纸杯的规格和交期', '意向'],
      [4, '见面', '定下纸杯和手提袋的样式，先送一批', '成立'],
    ],
  },
  2: {
    title: '园长',
    by: '叶远航',
    contacts: [
      [22, '微信', '发来美术用品清单，分三批送', '成立'],
      [5, '微信', '第三批已送到，数量无误'],
    ],
  },
  3: {
    title: '店主',
    by: '叶远航',
    isImportant: true,
    others: [['顾一帆', '采购']],
    contacts: [
      [48, '见面', '想做店庆纪念笔记本', '商机'],
      [40, '微信', '发去三款封面，选中第二款', '意向'],
      [33, '电话', '确定做800本，店里报批', '立项'],
      [26, '邮件', '每本15.5元，对方认可报价', '认可'],
      [18, '电话', '希望提前一周交货，分两次送', '谈判'],
      [10, '见面', '签订800本的订单', '成立'],
    ],
  },
  4: {
    title: '老板',
    contacts: [
      [13, '电话', '旺季前要一批伴手礼，先付定金', '成立'],
      [6, '微信', '再加一批，明天补定金'],
    ],
  },
  5: { title: '店主', by: '苏念一', contacts: [[16, '微信', '想换印店名的包装袋，等设计稿', '商机']] },
  6: {
    title: '花艺师',
    by: '苏念一',
    contacts: [
      [8, '微信', '想订花束手提袋，数量待定', '商机'],
      [1, '电话', '明天付定金，样式下周确认', '立项'],
    ],
  },
  7: { title: '店长' },
  8: {
    title: '经理',
    by: '叶远航',
    contacts: [
      [20, '见面', '会员礼品包方案已交，对方在比价', '意向'],
      [9, '电话', '列入下季度采购计划', '立项'],
    ],
  },
  9: {
    title: '店长',
    by: '苏念一',
    contacts: [
      [37, '见面', '订收纳箱60个，月底结款', '成立'],
      [2, '电话', '提醒收纳箱的货款，答应本周付'],
    ],
  },
  10: {
    title: '掌柜',
    by: '叶远航',
    contacts: [
      [24, '见面', '看了茶叶礼盒样品', '意向'],
      [12, '邮件', '礼盒每套68元，对方认可', '认可'],
    ],
  },
  11: {
    title: '校长',
    isImportant: true,
    remark: '按学期结算，发票随货',
    others: [
      ['沈书禾', '教务主任'],
      ['罗文清', '原采购', true],
    ],
    contacts: [
      [43, '电话', '订开学文具包300份', '成立'],
      [20, '见面', '谈下一年的直供，按学期结算', '谈判'],
      [4, '见面', '签订下一年的校园文具直供合同', '成立'],
    ],
  },
  12: {
    title: '店长',
    by: '叶远航',
    contacts: [
      [11, '电话', '想换一批玻璃杯，要看样品', '意向'],
      [2, '见面', '送去样品，店长留下试用', '立项'],
    ],
  },
  13: {
    title: '总经理',
    isImportant: true,
    others: [['许晚舟', '客房部经理']],
    contacts: [
      [34, '见面', '洽谈客房用品续约', '谈判'],
      [14, '电话', '同意续约，首批文具与礼品袋先送', '成立'],
      [1, '微信', '明天付客房用品定金'],
    ],
  },
  14: { title: '设计总监', contacts: [[15, '邮件', '发去品牌手册用纸报价，对方认可', '认可']] },
  15: {
    title: '院长',
    by: '叶远航',
    contacts: [
      [17, '电话', '想订带店名的玻璃罐', '意向'],
      [7, '电话', '希望账期45天，等我们答复', '谈判'],
    ],
  },
  16: {
    title: '总经理',
    isImportant: true,
    by: '周景行',
    remark: '外币结算',
    contacts: [
      [10, '邮件', '外贸礼品订单确认，先付定金', '成立'],
      [6, '邮件', '货已发出，尾款45天内付'],
    ],
  },
  17: { type: '供应商', title: '销售经理', contacts: [[7, '电话', '签字笔下月涨价，老订单不变']] },
  19: { type: '供应商', title: '厂长', isImportant: true, contacts: [[15, '见面', '看过礼品盒打样，定500个', '成立']] },
  23: { type: '合作伙伴', title: '业务经理', contacts: [[3, '微信', '订货会海报月底前印好']] },
  30: { title: '店主', remark: '已停业' },
}

const timeOf = (daysAgo: number) => {
  // 970 minutes after midnight is 16:10. A note of today planted in the morning would lie in the
  // future, so it takes the present time instead.
  const afternoon = dayjs().startOf('day').subtract(daysAgo, 'day').add(970, 'minute')
  return (afternoon.isAfter(dayjs()) ? dayjs() : afternoon).toDate()
}

const made = (daysAgo: number, by?: string) => {
  // A name in by must be one that idOf knows.
  const [userId, time] = [by ? idOf(by) : demoUserId, timeOf(daysAgo)]
  return { createUserId: userId, lastupdateUserId: userId, createTime: time, lastupdateTime: time }
}

export async function plantPartners(tx: Db, companyId: number) {
  // Object keys are strings, the ids in the table numbers.
  const ids = Object.keys(known).map(Number)
  // The others only deliver.
  await tx
    .update(partner)
    .set({ isFromCrm: 0 })
    .where(and(eq(partner.companyId, companyId), notInArray(partner.dmPartnerId, ids)))
  const found = await tx.select().from(partner).where(inArray(partner.dmPartnerId, ids))

  for (const { dmPartnerId, partnerLxr, partnerTel, partnerAddress } of found) {
    const { type = '客户', isImportant, remark = '', by, title, others = [], contacts = [] } = known[dmPartnerId]
    // The remark replaces the 客户 or 供应商 that plantMasterData wrote there, with an empty text where
    // none is given.
    await tx
      .update(partner)
      .set({ partnerLb1: type, partnerLb2: isImportant ? '重要' : '普通', partnerBzu: remark })
      .where(eq(partner.dmPartnerId, dmPartnerId))
    // The person from the partner's record has to come first, because the contacts below are tied
    // to the first row that is inserted.
    const people = [
      { linkmanName: partnerLxr, linkmanKeytitle: title, linkmanTel: partnerTel, linkmanAddress: partnerAddress },
      ...others.map(([linkmanName, linkmanKeytitle, hasLeft]) => ({ linkmanName, linkmanKeytitle, isAvalible: hasLeft ? 0 : 1 })),
    ]
    // Promise.all keeps the order of people, whichever spelling is ready first.
    const spelled = await Promise.all(
      people.map(async (person) => ({ ...person, firstSpell: await firstSpell(person.linkmanName, { isPerson: true }) })),
    )
    // Only the first returned id is used, that of the main person. The persons are dated 60 days
    // back, before the oldest contact, which is 48 days old.
    const [{ dmPartnerLinkmanId }] = await tx
      .insert(partnerLinkman)
      .values(spelled.map((person) => ({ ...person, dmPartnerId, ...made(60, by) })))
      .returning()
    // Partners such as 7 and 30 have no contacts, and drizzle throws on an insert without rows.
    if (contacts.length === 0) continue
    // contactDate holds the day alone, while made gives the time of the note and its author from
    // the same daysAgo.
    await tx.insert(partnerContact).values(
      contacts.map(([daysAgo, contactType, contactWords, salestatusName]) => ({
        dmPartnerId,
        dmPartnerLinkmanId,
        contactType,
        contactWords,
        salestatusName,
        linkmanName: partnerLxr,
        contactDate: dayjs().subtract(daysAgo, 'day').format('YYYY-MM-DD'),
        ...made(daysAgo, by),
      })),
    )
  }
  // Comes after the loop, since it has to see the contacts of all these partners.
  await recountContacts(tx, ids)
}
