import { Fragment, h, type VNode } from 'vue'

/** Up to as many signs as a narrow phone has room for. The position of a record in its list stays with a date that follows. */
const number = /((?:^\d+、)?-?\d[\d,.:-]{0,18}\d)/

/** A long text parts no number and no date at the end of a line. */
export function wholeNumbers<Content>(content: Content): Content | VNode {
  const parts = typeof content === 'string' ? content.split(number) : []
  return parts.length > 1
    ? h(
        Fragment,
        parts.map((part, place) => (place % 2 ? h('span', { class: 'amount' }, part) : part)),
      )
    : content
}
