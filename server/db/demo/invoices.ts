/*
 * Makes invoices for the recent payments and debts that have a partner and are in yuan. billed
 * collects them in a fixed order, and the position in that order decides what becomes of each: a
 * full invoice, a larger one, a mere receipt, or none yet. plantInvoices gathers invoices, needs
 * and links in memory, with ids it counts itself, and inserts them at the end. The journal and the
 * debts must therefore be planted first.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { and, asc, eq, exists, gte, isNotNull, isNull, not } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import type { InvoicedType, InvoiceType } from '@/api/invoices'
import { demoUserId } from '../../books/people/users'
import { company } from '../companies'
import { shouldIncPay } from '../debts'
import { invoice, invoiceNeed, invoiceRelate } from '../invoices'
import { accountBalance, balanceLink } from '../journal'
import { account, partner, yuanId } from '../masterData'
import type { Db } from '../db'

/** The invoices for what was sold and bought in the last months, as the journal and the debts have it. */

type Row = typeof invoice.$inferInsert

/** What somebody was paid, or is owed, and wants an invoice for. */
interface Billed {
  ywType: InvoicedType
  ywId: number
  /**
   * 1 is money coming in, for which the company itself is the seller; -1 is money going out. The
   * amount in je stays positive either way.
   */
  side: IncPay
  dmPartnerId: number
  je: string
  rq: string
  zy: string
}

/** Businesses can deduct what they pay, and so want the special kind. */
const businesses = [12, 13, 14, 16]
/** By supplier: the others deliver goods. */
const services: Record<number, [type: InvoiceType, rate: number]> = { 20: [1, 0.09], 21: [2, 0.06], 28: [2, 0.09] }
const water = '水电费'

/**
 * The summary is checked before the supplier, since the journal pays both rent and water to
 * partner 28. The other way round, water would get the 9 percent of the rent. A supplier that
 * isn't in services counts as one of goods at 13 percent.
 */
function kindOf({ side, dmPartnerId, zy }: Billed): [type: InvoiceType, rate: number] {
  if (side === 1) return [businesses.includes(dmPartnerId) ? 1 : 2, 0.13]
  return zy === water ? [10, 0] : (services[dmPartnerId] ?? [1, 0.13])
}

async function billed(tx: Db, companyId: number): Promise<Billed[]> {
  const since = dayjs().subtract(100, 'day').format('YYYY-MM-DD')
  const { balanceId, balanceIncPay, balanceJe, balanceRq, balanceZy, accountId, ysyfBj } = accountBalance
  // An entry that pays off a debt is left out, because the debt itself is collected below and
  // would otherwise be billed twice.
  const settlesDebt = exists(tx.select().from(balanceLink).where(eq(balanceLink.balanceId, balanceId)))
  const entries = await tx
    .select({ ywId: balanceId, side: balanceIncPay, dmPartnerId: accountBalance.dmPartnerId, je: balanceJe, rq: balanceRq, zy: balanceZy })
    .from(accountBalance)
    .innerJoin(account, eq(account.accountId, accountId))
    .where(
      and(
        eq(accountBalance.companyId, companyId),
        gte(balanceRq, since),
        isNotNull(accountBalance.dmPartnerId),
        eq(account.dmMoneyRateId, yuanId),
        eq(ysyfBj, 0),
        not(settlesDebt),
      ),
    )
    .orderBy(asc(balanceId))
  // Debts that were split, and the parts of such debts, are both left out. Unlike the entries,
  // debts have no limit on their age.
  const { shouldIncPayId, shouldJe, ywjyRq, shouldZy, hasChildRecord, parentId, dmMoneyRateId } = shouldIncPay
  const debts = await tx
    .select({
      ywId: shouldIncPayId,
      side: shouldIncPay.shouldIncPay,
      dmPartnerId: shouldIncPay.dmPartnerId,
      je: shouldJe,
      rq: ywjyRq,
      zy: shouldZy,
    })
    .from(shouldIncPay)
    .where(and(eq(shouldIncPay.companyId, companyId), eq(dmMoneyRateId, yuanId), eq(hasChildRecord, 0), isNull(parentId)))
    .orderBy(asc(shouldIncPayId))
  // The query for the entries demands a partner, the one for the debts doesn't. Debts must
  // therefore be planted with a partner, as parties looks it up by id.
  const of = (ywType: InvoicedType, rows: (Omit<Billed, 'ywType' | 'dmPartnerId'> & { dmPartnerId: number | null })[]) =>
    rows.map((row) => ({ ...row, ywType, dmPartnerId: row.dmPartnerId! }))
  // The sort is stable, and both lists come ordered by id, so records of the same day keep their
  // places. That matters because plantInvoices decides by position.
  return [...of('BALANCE', entries), ...of('SHOULDINCPAY', debts)].sort((a, b) => a.rq.localeCompare(b.rq))
}

/** Companies of a region that doesn't exist. */
const taxNumber = (id: number) => `91000000MA000${String(id).padStart(4, '0')}X`

async function parties(tx: Db, companyId: number) {
  const [{ name }] = await tx.select({ name: company.companyName }).from(company).where(eq(company.companyId, companyId))
  const found = await tx.select().from(partner).where(eq(partner.companyId, companyId))
  const own = {
    name,
    number: taxNumber(0),
    address: '梧桐路1号，0571-05550100',
    bank: '云麓银行城南支行，6200100200300018',
    issuer: '许清和',
  }
  // Loads nothing more: the partners were read once above, and each call only decides who sells
  // and who buys. The id must belong to a partner of the company.
  return (side: IncPay, id: number) => {
    const { partnerName, partnerAddress, partnerTel, partnerLxr } = found.find(({ dmPartnerId }) => dmPartnerId === id)!
    const other = { name: partnerName, number: taxNumber(id), address: `${partnerAddress}，${partnerTel}`, bank: '', issuer: partnerLxr }
    const [seller, buyer] = side === 1 ? [own, other] : [other, own]
    return {
      issuer: seller.issuer,
      sellerName: seller.name,
      sellerNumber: seller.number,
      sellerAddress: seller.address,
      sellerBank: seller.bank,
      buyerName: buyer.name,
      buyerNumber: buyer.number,
      buyerAddress: buyer.address,
      buyerBank: buyer.bank,
    }
  }
}

/** Taxes are settled in the month after: what is older is done, the rest is open. */
function taxState(day: Dayjs, side: IncPay, type: InvoiceType) {
  // An invoice of 12 May gets 1 June here. During June that is not before the start of the current
  // month, so the invoice is open; from 1 July on it is settled. Only purchases of type 1 are ever
  // deducted, and only sales have their duty paid.
  const month = day.startOf('month').add(1, 'month')
  const isSettled = month.isBefore(dayjs().startOf('month'))
  const isDeducted = isSettled && side === -1 && type === 1
  return { isDeducted, deductDate: isDeducted ? month.format('YYYY-MM-DD') : null, isDutyPaid: isSettled && side === 1 }
}

const untilNow = (time: Dayjs) => (time.isAfter(dayjs()) ? dayjs() : time)

/**
 * Noted at 15:35 on the day of the invoice, or right now if that is still ahead.
 */
const made = (day: Dayjs) => {
  const createTime = untilNow(day.hour(15).minute(35)).toDate()
  return { createUserId: demoUserId, lastupdateUserId: demoUserId, createTime, lastupdateTime: createTime }
}

export async function plantInvoices(tx: Db, companyId: number) {
  const partiesOf = await parties(tx, companyId)
  const rows: (Row & { invoiceId: number })[] = []
  const needs: (typeof invoiceNeed.$inferInsert)[] = []
  const links: (typeof invoiceRelate.$inferInsert)[] = []

  // The total includes the tax; a negative one makes a credit note. The result is the id that the
  // row will have once inserted.
  function add(record: Billed, total: number, day: Dayjs, remark = record.zy) {
    const [invoiceType, rate] = kindOf(record)
    // The net amount is rounded to cents and the tax is what remains, so the two add up to the
    // total. 100 at 13 percent gives 88.50 and 11.50.
    const amounts = Math.round((total / (1 + rate)) * 100) / 100
    const invoiceId = rows.length + 1
    rows.push({
      invoiceId,
      companyId,
      isOutput: record.side === 1,
      invoiceType,
      invoiceDate: day.format('YYYY-MM-DD'),
      dmPartnerId: record.dmPartnerId,
      invoiceNumber: `${day.format('YY')}00${String(2000000000000000 + invoiceId * 7)}`,
      invoiceAmounts: amounts.toFixed(2),
      invoiceRate: String(rate),
      invoiceRateAmounts: (total - amounts).toFixed(2),
      invoiceTotal: total.toFixed(2),
      remark,
      ...partiesOf(record.side, record.dmPartnerId),
      ...taxState(day, record.side, invoiceType),
      ...made(day),
    })
    return invoiceId
  }

  // Ties a record to its single invoice, hence idx and lastIdx are both 1. The spread comes last
  // so that a je from the caller replaces the '0'. Within this function invoice is the parameter,
  // not the table.
  const link = (
    { ywType, ywId, rq }: Pick<Billed, 'ywType' | 'ywId' | 'rq'>,
    invoice: { invoiceId?: number; je?: string; bz?: string },
  ) => {
    needs.push({ companyId, ywType, ywId, isNeeded: true, lastIdx: 1 })
    links.push({ companyId, ywType, ywId, idx: 1, rq, je: '0', createUserId: demoUserId, ...invoice })
  }

  for (const [turn, record] of (await billed(tx, companyId)).entries()) {
    // The invoice is dated zero to two days before the payment or debt.
    const day = dayjs(record.rq).subtract(turn % 3, 'day')
    const je = Number(record.je)
    // The order of the branches matters, as their turns overlap. Turns 5, 17 and 29 have only a
    // receipt, without an invoice id. The next test would match them too, but so gets just 11, 23
    // and 35.
    if (turn % 12 === 5) {
      link(record, { je: record.je, bz: '手写收据' })
    } else if (turn % 6 === 5) {
      // Still to come.
      needs.push({ companyId, ywType: record.ywType, ywId: record.ywId, isNeeded: true })
    } else if (turn % 8 === 3) {
      // Billed with something that isn't paid yet, or was sent back.
      const more = Math.round(je * 0.25)
      link(record, { invoiceId: add(record, je + more, day), je: record.je, bz: '不含尾款' })
      if (turn % 16 === 3 && record.side === 1) add(record, -more, untilNow(day.add(4, 'day')), '部分退货，红字发票')
    } else {
      const invoiceId = add(record, je, day)
      // At turns such as 2, 9 and 16 the invoice exists, but no record is tied to it yet.
      if (turn % 7 !== 2) link(record, { invoiceId })
    }
  }
  // The invoices go in before the links that name their ids.
  await tx.insert(invoice).values(rows)
  await tx.insert(invoiceNeed).values(needs)
  await tx.insert(invoiceRelate).values(links)
}
