import { h } from 'vue'

/** A record's name that leads to its own page: a tap beside it opens the sheet. */
export const nameLink = (name: string, open: () => unknown) =>
  h(
    'span',
    {
      role: 'link',
      onClick(event: Event) {
        event.stopPropagation()
        open()
      },
    },
    name,
  )
