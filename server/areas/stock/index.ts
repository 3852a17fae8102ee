export { inouts } from './inouts'
export { quantities } from './quantities'
