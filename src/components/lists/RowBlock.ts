import {
  defineComponent,
  h,
  onBeforeUnmount,
  onMounted,
  ref,
  useTemplateRef,
  watch,
  withMemo,
  type PropType,
  type Slot,
  type VNode,
} from 'vue'

/** Tall rows are drawn within a frame, a few at a time. */
export const blockSize = 5

/** In longer lists a row is first drawn when it is about to be seen. */
const drawnAtOnce = 100

/** How high blocks were when their screen was left, so that whoever comes back finds the list where it stood. */
const heights = new Map<string, number>()

/**
 * Neighbouring rows of a list. When it grows, only its last block is drawn anew. Out of sight, a block waits until it is seen.
 * `--row` says how high a row is likely to be.
 */
export default defineComponent({
  props: {
    rows: { type: Array as PropType<readonly object[]>, required: true },
    from: { type: Number, required: true },
    to: { type: Number, required: true },
    /** Draws one row. A prop, since a block with a slot of its own would be drawn anew with its list. */
    draw: { type: Function as PropType<Slot<{ item: object; index: number }>>, required: true },
  },
  setup(props) {
    const unseen = ref(false)
    // What a list shrinks to is all drawn, and no event says so.
    watch(
      () => props.rows.length <= blockSize,
      (isShort) => isShort && (unseen.value = false),
    )
    const drawn: VNode[] = []
    let version = 0

    const isNear = ref(props.from < blockSize * 2 || props.rows.length <= drawnAtOnce || !window.IntersectionObserver)
    const block = useTemplateRef<HTMLElement>('block')
    let observer: IntersectionObserver | undefined
    const screen = location.pathname
    const place = () => [screen, props.from, props.to].join()

    onMounted(() => {
      if (isNear.value || !block.value) return
      observer = new IntersectionObserver(
        (entries) => {
          if (!entries.some(({ isIntersecting }) => isIntersecting)) return
          isNear.value = true
          observer?.disconnect()
        },
        { rootMargin: '150% 0px' },
      )
      observer.observe(block.value)
    })
    onBeforeUnmount(() => {
      observer?.disconnect()
      if (block.value) heights.set(place(), block.value.offsetHeight)
    })

    function draw() {
      const indexes = Array.from({ length: props.to - props.from }, (_, place) => props.from + place)
      const known = heights.get(place())
      const height = known ? `${known}px` : `calc(${indexes.length} * var(--row, 130px))`
      return h(
        'div',
        {
          ref: 'block',
          class: 'row-block',
          style: { containIntrinsicSize: `auto ${height}`, minHeight: isNear.value ? undefined : height },
          onContentvisibilityautostatechange: ({ skipped }: ContentVisibilityAutoStateChangeEvent) => (unseen.value = skipped),
        },
        isNear.value ? indexes.map((index) => h('div', { key: index, class: 'row' }, props.draw({ item: props.rows[index], index }))) : [],
      )
    }

    return () => withMemo([unseen.value ? version : ++version], draw, drawn, 0)
  },
})
