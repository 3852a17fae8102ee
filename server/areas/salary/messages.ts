import { smsLeft } from '../../books/salary/messages'
import { worked } from './fields'

export const messages = [worked('/api/company-order/get-sms-ye', {}, smsLeft)]
