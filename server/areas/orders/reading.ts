/*
 * Answers what is asked about orders, and reads and saves the company's settings for them. The
 * list and the sum of older orders take the same filter fields, so a client can send one filter to
 * both; only the list adds paging. Single orders are read by id, either as a row or as a view.
 * Saving the settings needs a right, reading them doesn't.
 */
import { right } from '@/utils/rightNames'
import { matchingOrders, olderOrders, orderFilterFields } from '../../books/orders/filter'
import { olderThan, orderPage, orderRow, ordersWithLines, orderView } from '../../books/orders/rows'
import { readDocument, saveDocument } from '../../books/config/documents'
import { post } from '../../http/endpoint'
import { id, ids, text } from '../../http/fields'
import { paging, startOf } from '../catalogue/fields'

/**
 * Row and view of an order are asked for by the same body.
 */
const oneOrder = { body: { stuffOrderId: id('订单') } }

/**
 * Both settings endpoints have to name the same document, or what is saved would not be read back.
 */
export const reading = [
  post(
    '/api/stuff/query-stuff-order',
    { transaction: false, unread: ['stuffOrderSymbol'], body: { ...orderFilterFields, ...paging } },
    (member) => orderPage(member, matchingOrders(member.company.companyId, member.body), startOf(member.body)),
  ),
  post('/api/stuff/query-older-orders', { transaction: false, unread: ['stuffOrderSymbol'], body: orderFilterFields }, (member) =>
    olderThan(member, olderOrders(member.company.companyId, member.body)),
  ),
  post('/api/stuff/get-stuff-order-by-id', oneOrder, (member) => orderRow(member, member.body.stuffOrderId)),
  post('/api/stuff/get-stuff-order-view', oneOrder, (member) => orderView(member, member.body.stuffOrderId)),
  post('/api/stuff/list-stuff-orders-with-detail', { body: { stuffOrderIds: ids('订单') } }, (member) =>
    ordersWithLines(member, member.body.stuffOrderIds),
  ),

  post('/api/stuff/get-stuff-config', {}, async ({ tx, company }) => ({
    companyConfig: await readDocument(tx, company.companyId, 'ccc_stuff_jsons'),
  })),
  post(
    '/api/stuff/set-stuff-config',
    { rights: [right.settings], body: { configValue: text('配置', 100_000) } },
    ({ tx, company, userId, body }) => saveDocument(tx, company.companyId, userId, 'ccc_stuff_jsons', body.configValue),
  ),
]
