import { createPinia, type Store } from 'pinia'
import type { App } from 'vue'

/** Stores in use, by id. One that was never opened has nothing to reset. */
const live = new Map<string, Store>()

export const pinia = createPinia().use(({ store }) => {
  live.set(store.$id, store)
})

export function installStores(app: App) {
  app.use(pinia)
}

/** Filters and lists of the screens of an area: gone when the user opens another area. */
const screenStores = [
  'rjz',
  'checkBank',
  'shouldIncPay',
  'sholudIncPayStatistics',
  'ysyfyj',
  'baoxiaoShenpi',
  'invoice',
  'temporary',
  'query',
  'userManage',
  'setting',
  'form',
  'assets',
  'partner',
  'workLog',
  'goods',
  'stuffOrder',
  'goodsManage',
  'project',
  'salary',
  'reportBalance',
  'dept',
  'apply',
]

/** For a screen that doesn't need the store's code otherwise. */
export const resetStore = (id: string) => live.get(id)?.$reset()

const notOfACompany = ['user', 'tabs']

export const resetScreenStores = () => screenStores.forEach(resetStore)

/** Whatever a store holds of a company goes with the company. */
export function resetCompanyStores() {
  for (const [id, store] of live) if (!notOfACompany.includes(id)) store.$reset()
}
