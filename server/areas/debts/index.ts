export { reports } from './reports'
export { settlements } from './settlements'
