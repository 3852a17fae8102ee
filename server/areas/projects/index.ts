export { reading } from './reading'
export { records } from './records'
export { tabs } from './tabs'
