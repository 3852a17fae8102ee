/*
 * Declares the invoice endpoints: post gets a path, the parsers of its fields and a handler, and
 * most handlers hand the parsed body to the invoice functions in books. The field map content
 * serves creation whole and update in part, while asked serves the list query and the sums of
 * older invoices. Both of these build their conditions with matching, so a filter means the same
 * in the two of them. Update splits in two: a check code in the body leads to the tax state, its
 * absence to an ordinary change.
 */
import { and, eq, gt, sql } from 'drizzle-orm'
import { z } from 'zod'
import type { InvoiceType } from '@/api/invoices'
import type { OlderOpen } from '@/api/kit'
import { validateUtil } from '@/utils/validateUtil'
import { changeInvoice, findInvoice, invoicePage, registerInvoice, removeInvoice, setTaxState } from '../../books/invoices/register'
import { between, mentioning, openSums, orNumbered, outside } from '../../db/filters'
import { invoice } from '../../db/invoices'
import { senderOf } from '../../http/attempts'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import {
  amount,
  arrivingFile,
  day,
  flag,
  id,
  optionalAmount,
  optionalDay,
  optionalId,
  page,
  pictures,
  reference,
  safeText,
  text,
  whole,
} from '../../http/fields'

const invoiceId = id('发票')

/**
 * The label names the field and also opens the error message. Give it patterns without the g or y
 * flag, since test() would then keep a position from one request to the next.
 */
const matchingText = (label: string, pattern: RegExp) => text(label).refine((value) => pattern.test(value), `${label}有不合规的字符`)
const title = (label: string) => matchingText(label, validateUtil.title)

/**
 * The refine in content checks against this list before the cast, so a 3 is refused and the cast
 * to InvoiceType holds. A new member of that type has to be added here too.
 */
const types: InvoiceType[] = [1, 2, 10]

const content = {
  isOutput: flag(),
  invoiceType: whole('发票类型')
    .refine((value) => types.includes(value as InvoiceType), '发票类型不正确')
    .transform((value) => value as InvoiceType),
  invoiceDate: day('发票日期'),
  dmPartnerId: reference('对方单位'),
  invoiceCode: text('发票代码'),
  invoiceNumber: text('发票号码'),
  invoiceAmounts: amount('发票金额'),
  invoiceRate: amount('发票税率', 6).refine((value) => Number(value) >= 0 && Number(value) <= 100, '发票税率不正确'),
  invoiceRateAmounts: amount('发票税额'),
  invoiceTotal: amount('含税总金额'),
  sellerName: title('卖方名称'),
  sellerNumber: title('卖方税号'),
  sellerAddress: title('卖方地址电话'),
  sellerBank: title('卖方账号'),
  buyerName: title('买方名称'),
  buyerNumber: title('买方税号'),
  buyerAddress: title('买方地址电话'),
  buyerBank: title('买方账号'),
  receiver: title('收款人'),
  reviewer: title('复核人'),
  issuer: title('开票人'),
  invoiceCheckCode: title('校验码'),
  qrCode: matchingText('二维码内容', validateUtil.specialCode),
  qrType: text('二维码类型', 10),
  remark: safeText('备注信息'),
  isChecked: text('查验标记', 10),
  invoicePics: pictures.transform((value) => value ?? ''),
}

const taxState = { isDeducted: flag(), deductDate: optionalDay('抵扣月'), isDutyPaid: flag() }

/**
 * Each key must also be a column of invoice, because matching looks up invoice[field] by it. A
 * search text under another name, like balanceZy, goes into asked and gets its own condition.
 */
const searched = {
  invoiceCode: text('发票代码'),
  invoiceNumber: text('发票号码'),
  sellerName: text('卖方名称'),
  buyerName: text('买方名称'),
  receiver: text('收款人'),
  issuer: text('开票人'),
  remark: text('备注信息'),
}

/**
 * isOutput has three outcomes: empty text gives undefined and so no condition, '1' or 'true' gives
 * true, and other text such as '0' gives false. An invoiceType of 0, the fallback, also means no
 * condition.
 */
const asked = {
  ...searched,
  balanceZy: text('摘要'),
  invoiceDateBegin: optionalDay('开始日期'),
  invoiceDateEnd: optionalDay('结束日期'),
  dmPartnerId: optionalId('对方单位'),
  invoiceTotal: optionalAmount('发票总金额'),
  invoiceType: whole('发票类型', { fallback: 0 }),
  isOutput: text('进/销项', 5).transform((value) => (value ? ['1', 'true'].includes(value) : undefined)),
  toDeduct: flag(),
}

const { isOutput, isDeducted, invoiceType } = invoice

/**
 * and() leaves out undefined conditions, so a filter that was not asked for drops away. The total
 * is a strict lower bound: 100 finds 100.01 but not 100.00, and 0 still filters because it is
 * compared with undefined. No condition on the company is included; query-older adds its own.
 */
const matching = (body: Partial<z.infer<z.ZodObject<typeof asked>>>) =>
  and(
    orNumbered(between(invoice.invoiceDate, body.invoiceDateBegin, body.invoiceDateEnd), invoice.invoiceNumber, body.invoiceNumber),
    body.isOutput === undefined ? undefined : eq(isOutput, body.isOutput),
    body.invoiceType ? sql`${invoiceType} = ${body.invoiceType}` : undefined,
    body.dmPartnerId ? eq(invoice.dmPartnerId, body.dmPartnerId) : undefined,
    body.invoiceTotal === undefined ? undefined : gt(invoice.invoiceTotal, body.invoiceTotal),
    body.toDeduct ? and(eq(isOutput, false), eq(invoiceType, 1), eq(isDeducted, false)) : undefined,
    ...(Object.keys(searched) as (keyof typeof searched)[]).map((field) => mentioning(invoice[field], body[field])),
    mentioning(invoice.remark, body.balanceZy),
  )

/**
 * In query-older both dates are kept from matching, and the begin date returns inside outside().
 * The having clause turns the one row that sums over nothing would give into an empty list.
 */
export const register = [
  post('/api/invoice/create', { unread: ['isDeducted', 'isDutyPaid', 'idCheckCode', 'deductDate'], body: content }, (member) =>
    registerInvoice(member, member.body),
  ),

  // The register's tax actions send a row of its list, which carries the code; the form sends none.
  post(
    '/api/invoice/update',
    {
      body: {
        ...z.object(content).partial().shape,
        ...taxState,
        invoiceId,
        idCheckCode: checkCode('invoice', 'invoiceId'),
      },
    },
    async (member) => {
      // Taking the tax fields out of changes keeps an ordinary save from touching the tax state,
      // even if it sends them. A deductDate left out becomes null, so setTaxState gets a definite
      // value.
      const { invoiceId, idCheckCode, isDeducted, deductDate = null, isDutyPaid, ...changes } = member.body
      // In the tax branch the rest of the row is dropped, so an outdated list row can't overwrite
      // the invoice's contents.
      if (idCheckCode) await setTaxState(member, invoiceId, { isDeducted, deductDate, isDutyPaid })
      else await changeInvoice(member, invoiceId, changes)
    },
  ),

  post('/api/invoice/remove', { body: { invoiceId } }, (member) => removeInvoice(member, member.body.invoiceId)),

  post('/api/invoice/get-by-id', { body: { invoiceId } }, (member) => findInvoice(member, member.body.invoiceId)),

  post('/api/invoice/query', { transaction: false, body: { ...page, ...asked } }, (member) =>
    invoicePage(member, matching(member.body), member.body),
  ),

  /** Those of which tax can still be deducted, from before the days of a list. */
  post(
    '/api/invoice/query-older',
    { transaction: false, body: asked },
    ({ tx, company, body: { invoiceDateBegin, invoiceDateEnd: _, ...body } }): Promise<OlderOpen[]> =>
      tx
        .select(openSums(invoice.invoiceTotal))
        .from(invoice)
        .where(
          and(
            eq(invoice.companyId, company.companyId),
            matching({ ...body, toDeduct: true }),
            outside(orNumbered(between(invoice.invoiceDate, invoiceDateBegin), invoice.invoiceNumber, body.invoiceNumber)),
          ),
        )
        .having(sql`count(*) > 0`),
  ),

  post(
    '/api/invoice/read-invoice-image',
    { file: 'base64Img', transaction: false, body: { base64Img: arrivingFile('发票图片') } },
    ({ services, userId, request, body: { base64Img: file } }) =>
      services.invoiceReader.read(file.path, senderOf(userId, request.ip)).catch((error: Error) => {
        // The handler then resolves to undefined, so a picture that can't be read leaves a warning
        // in the log instead of failing the request.
        request.log.warn({ message: error.message }, 'invoice not read')
      }),
  ),
]
