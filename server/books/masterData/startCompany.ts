/*
 * Gives a new company its first records through the handle it is passed: a cash account, a
 * warehouse, code lists and partner categories, and last what beginPay adds. The rows of the first
 * three are completed by the same owner fields, and each name there gets its firstSpell before it
 * is inserted.
 */
import type { DmType } from '@/api/masterData'
import { warehouse } from '../../db/catalogue'
import { account, dmCommon, yuanId } from '../../db/masterData'
import type { Db } from '../../db/db'
import { partnerLbOption } from '../../db/partners'
import { beginPay } from '../salary/templates'
import { firstSpell } from './firstSpell'

const codeLists: Partial<Record<DmType, string[]>> = {
  BAOXIAODAN_TYPE: ['差旅费', '日常费用', '业务招待费', '采购费用', '其他费用'],
  BAOXIAOFEE_TYPE: ['交通费', '住宿费', '餐饮费', '出差补贴', '通讯费', '快递费', '礼品费', '其他费用'],
  YSYFYJTYPE: ['货款', '差旅费', '备用金', '押金'],
  PROJECTTYPE: ['工程类', '服务类', '贸易类', '研发类', '其他类'],
}

/** What partners can be in the first two of their categories. */
const partnerLbs = { 1: ['客户', '供应商', '合作伙伴'], 2: ['重要', '普通'] }

/** What a new company finds in its books, so that it can work at once. */
export async function startCompany(tx: Db, companyId: number, userId: number) {
  const own = { companyId, createUserId: userId, lastupdateUserId: userId }
  const accountName = '现金'
  const cash = { accountType: 'CASH', accountName, firstSpell: await firstSpell(accountName), dmMoneyRateId: yuanId, orderby: 1 }
  await tx.insert(account).values({ ...cash, ...own })

  const storeName = '默认仓库'
  await tx.insert(warehouse).values({ storeId: 1, storeName, firstSpell: await firstSpell(storeName), ...own })

  // Numbers run down from the length of the list: of the five names in BAOXIAODAN_TYPE, 差旅费 gets 5
  // - 0 = 5 and 其他费用 gets 5 - 4 = 1.
  const items = Object.entries(codeLists).flatMap(([dmType, names]) =>
    // The highest number comes first.
    names.map((dmName, index) => ({ dmType, dmName, dmOrderby: names.length - index })),
  )
  const spelled = await Promise.all(items.map(async (item) => ({ ...item, firstSpell: await firstSpell(item.dmName) })))
  await tx.insert(dmCommon).values(spelled.map((item) => ({ ...item, ...own })))

  // Object.entries gives the keys 1 and 2 as strings, so Number turns them back.
  const options = Object.entries(partnerLbs).flatMap(([lbNo, names]) => names.map((lbName) => ({ companyId, lbNo: Number(lbNo), lbName })))
  await tx.insert(partnerLbOption).values(options)

  await beginPay(tx, companyId, userId)
}
