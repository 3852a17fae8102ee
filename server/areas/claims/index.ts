export { payments } from './payments'
export { records } from './records'
