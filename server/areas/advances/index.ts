export { entries } from './entries'
export { reading } from './reading'
export { records } from './records'
export { writeOffs } from './writeOffs'
