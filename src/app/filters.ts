import { dateFormat, dateMinFormat, datetimeFormat, monthFormat, numberFormat } from '@/utils/formatUtil'

/** What every template can call as `$filters`. */
export const filters = { numberFormat, datetimeFormat, dateFormat, monthFormat, dateMinFormat }

declare module 'vue' {
  interface ComponentCustomProperties {
    $filters: typeof filters
  }
}
