export { reading } from './reading'
export { records } from './records'
export { reports } from './reports'
export { settlements } from './settlements'
