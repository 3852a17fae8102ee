import { showNotify } from 'vant'
import { useRoute } from 'vue-router'

/** The ids that a screen is told in its address. It says so at the top when one is missing, which is 0 then. */
export function useQueryIds<Key extends string>(...keys: Key[]) {
  const { query } = useRoute()
  const ids = Object.fromEntries(keys.map((key) => [key, Number(query[key]) || 0])) as Record<Key, number>
  if (keys.some((key) => !ids[key])) showNotify({ type: 'danger', message: '参数非法！' })
  return ids
}
