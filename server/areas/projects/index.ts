export { reading } from './reading'
export { records } from './records'
