export { entries } from './entries'
export { reading } from './reading'
