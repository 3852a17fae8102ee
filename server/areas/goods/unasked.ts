import { post } from '../../http/endpoint'
import { refuse } from '../../http/refusal'

/** Addresses that are kept for later. */
export const unasked = (
  [
    '/api/goods/get-config-by-menu',
    '/api/goods/goods-type-get-by-id',
    '/api/goods/goods-type-update',
    '/api/goods/goods-type-remove',
    '/api/goods/goods-type-top-order',
    '/api/goods/refresh-sl-ye',
    '/api/goods-inout/ysyfyj-has-check',
  ] as const
).map((path) => post(path, {}, () => refuse('暂不支持此操作')))
