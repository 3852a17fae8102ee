/*
 * Declares the endpoints that tie account entries to advances: counting and listing marked entries
 * not yet read, reading them, and moving single entries in or out. Rights, fields and check codes
 * stand beside each address, and the handlers hand the checked body on to functions of the books.
 */
import { right, toChangeAdvances } from '@/utils/rightNames'
import { countUnread, entriesOf, moveIn, moveOut, readEntries, unreadEntries } from '../../books/advances/entries'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import { agreed, id, ids } from '../../http/fields'
import { ysyfyjId } from './fields'

const toRead = { rights: [right.readAdvances] } as const
/**
 * Each check code refers to its id field by name, so the two have to be renamed together.
 */
const toMove = {
  rights: toChangeAdvances,
  body: {
    ysyfyjId,
    ysyfyjCheckCode: checkCode('ysyfyj', 'ysyfyjId'),
    balanceId: id('日记账记录'),
    balanceCheckCode: checkCode('balance', 'balanceId'),
  },
} as const

/**
 * Moving in passes the whole body, because it also takes the agreed fields; moving out needs just
 * the two ids.
 */
export const entries = [
  post('/api/ysyfyj/ysyfyj-balance-count', toRead, countUnread),
  post('/api/ysyfyj/ysyfyj-balance-read', toRead, unreadEntries),
  post(
    '/api/ysyfyj/ysyfyj-balance-read-create',
    {
      ...toRead,
      body: {
        balanceIds: ids('日记账记录').refine((list) => list.length, '请至少选择一条记录'),
        balanceCheckCodes: checkCode('balance', 'balanceIds'),
      },
    },
    (member) => readEntries(member, member.body.balanceIds),
  ),
  post('/api/ysyfyj/ysyfyj-balance-list', { body: { ysyfyjId } }, (member) => entriesOf(member, member.body.ysyfyjId)),
  post('/api/ysyfyj/ysyfyj-balance-selected-save', { ...toMove, body: { ...toMove.body, ...agreed } }, (member) =>
    moveIn(member, member.body.ysyfyjId, member.body),
  ),
  post('/api/ysyfyj/ysyfyj-balance-selected-remove', toMove, (member) => moveOut(member, member.body.ysyfyjId, member.body.balanceId)),
]
