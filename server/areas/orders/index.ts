export { reading } from './reading'
export { records } from './records'
export { settlements } from './settlements'
