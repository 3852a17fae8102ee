import { defineComponent, h, ref, withMemo, type PropType, type Slot, type VNode } from 'vue'

export const blockSize = 20

/** Neighbouring rows of a list. When it grows, only its last block is drawn anew. Out of sight, a block waits until it is seen. */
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
    const drawn: VNode[] = []
    let version = 0

    function draw() {
      const indexes = Array.from({ length: props.to - props.from }, (_, place) => props.from + place)
      return h(
        'div',
        {
          class: 'row-block',
          style: { containIntrinsicSize: `auto ${indexes.length * 130}px` },
          onContentvisibilityautostatechange: ({ skipped }: ContentVisibilityAutoStateChangeEvent) => (unseen.value = skipped),
        },
        indexes.map((index) => h('div', { key: index, class: 'row' }, props.draw({ item: props.rows[index], index }))),
      )
    }

    return () => withMemo([unseen.value ? version : ++version], draw, drawn, 0)
  },
})
