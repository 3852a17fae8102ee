export { links } from './links'
export { register } from './register'
