import { z } from 'zod'
import { onOrOff, orderNumber, text, whole } from '../../http/fields'

/** What requests about the catalogue carry. Their refusals read as the rules of the forms do. */

export const needed = (message: string) => text('名称').refine(Boolean, message)

const orderby = z
  .unknown()
  .refine((value) => value !== '' && value !== null, '请输入排序号')
  .pipe(orderNumber())

export const placeFields = { isAvailable: onOrOff(), orderby }

/** Some lists send where a page begins as `startLimit`, others as `nextIndex`. */
export const paging = {
  startLimit: whole('页码', { fallback: 0 }),
  nextIndex: whole('页码', { fallback: 0 }),
  countLimit: whole('每页条数', { min: 1, max: 1000, fallback: 30 }),
}

export const startOf = ({ startLimit, nextIndex, countLimit }: Record<keyof typeof paging, number>) => ({
  startLimit: startLimit || nextIndex,
  countLimit,
})
