import { setTimeout } from 'node:timers/promises'
import { lastStatements, prepareStatements, preview, sendStatements, smsLeft } from '../../books/salary/messages'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import { rawText } from '../../http/fields'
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
    { rights: payRights, transaction: false, demo: false, body: { salaryMainId, salaryDetailIds, requestKey: rawText('请求', 200) } },
    async ({ tx: db, request, ...member }) => {
      const { salaryMainId, salaryDetailIds, requestKey } = member.body
      const messages: Awaited<ReturnType<typeof prepareStatements>> = []
      await db.transaction(async (tx) => {
        const prepare = async () => void messages.push(...(await prepareStatements({ ...member, tx }, salaryMainId, salaryDetailIds)))
        await (requestKey ? once(tx, member.userId, requestKey, [sending, salaryMainId, salaryDetailIds], prepare) : prepare())
      })
      const sent = sendStatements(db, member.services, messages).catch((error: Error) =>
        request.log.error(
          { path: sending, message: (error.cause as Error | undefined)?.message ?? error.name },
          'messages not noted as sent',
        ),
      )
      await Promise.race([sent, setTimeout(1000, undefined, { ref: false })])
    },
  ),
  post('/api/salary/sms-send-status-read', { rights: payRights }, lastStatements),
]
