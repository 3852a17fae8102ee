export { messages } from './messages'
export { rows } from './rows'
export { sheets, withoutUse } from './sheets'
export { templates } from './templates'
