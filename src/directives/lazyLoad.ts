import type { ObjectDirective } from 'vue'

/** Watches its element until it comes into view. */
export default {
  beforeMount(element) {
    const observer = new IntersectionObserver((entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) observer.disconnect()
    })
    observer.observe(element)
  },
} satisfies ObjectDirective<Element>
