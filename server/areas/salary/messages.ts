/*
 * Offers the routes around pay messages by SMS: what is left to send, a preview, the sending
 * itself and how the last sending went. Sending runs in two steps, preparing in a transaction and
 * handing over after it, so a rollback leaves nothing sent.
 */
import { setTimeout } from 'node:timers/promises'
import { lastStatements, prepareStatements, preview, sendStatements, smsLeft, type Message } from '../../books/salary/messages'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import { rawText, text } from '../../http/fields'
import { once } from '../../http/once'
import { payRights, salaryDetailId, salaryDetailIds, salaryMainId } from './fields'

const sending = '/api/salary/sms-send'

export const messages = [
  post('/api/company-order/get-sms-ye', { rights: payRights }, smsLeft),
  post(
    '/api/salary/sms-preview',
    {
      rights: payRights,
      unread: ['employeeName', 'salaryYyyyMm', 'sfgz'],
      body: { salaryMainId, salaryDetailId, salaryDetailIdCheckCode: checkCode('salaryDetail', 'salaryDetailId') },
    },
    (member) => preview(member, member.body.salaryMainId, member.body.salaryDetailId),
  ),
  /** Answers when all are out, or else after a second: what becomes of the others is read later. */
  post(
    sending,
    {
      rights: payRights,
      transaction: false,
      demo: false,
      body: { salaryMainId, salaryDetailIds, smsTimes: text('发送时间', 100_000).optional(), requestKey: rawText('请求', 200) },
    },
    async ({ tx: db, request, ...member }) => {
      const { salaryMainId, salaryDetailIds, smsTimes, requestKey } = member.body
      const messages: Message[] = []
      // The route runs with transaction false and opens its own here, because sendStatements must
      // start only after the commit.
      const answer = await db.transaction((tx) => {
        const prepare = async () => {
          const prepared = await prepareStatements({ ...member, tx }, salaryMainId, salaryDetailIds, smsTimes?.split(','))
          messages.push(...prepared.messages)
          return { leftOut: prepared.leftOut }
        }
        // Only prepare fills messages, so an answer that once gives without running it sends
        // nothing.
        return requestKey ? once(tx, member.userId, requestKey, [sending, salaryMainId, salaryDetailIds], prepare) : prepare()
      })
      // The catch is attached before the race, so a failure that comes after the answer is still
      // logged.
      const sent = sendStatements(db, member.services, messages).catch((error: Error) =>
        request.log.error(
          { path: sending, message: (error.cause as Error | undefined)?.message ?? error.name },
          'messages not noted as sent',
        ),
      )
      // The timer has ref false and doesn't keep the process alive.
      await Promise.race([sent, setTimeout(1000, undefined, { ref: false })])
      return answer
    },
  ),
  post('/api/salary/sms-send-status-read', { rights: payRights }, lastStatements),
]
