export * from './companies'
export * from './files'
export * from './masterData'
export * from './session'
