import type { FormInstance } from 'vant'
import { nextTick } from 'vue'

/** Whether all fields are as their rules want them. If not, the first one that isn't comes into view. */
export async function passes(form: FormInstance) {
  try {
    await form.validate()
    return true
  } catch {
    await nextTick()
    document.querySelector('.van-field__error-message')?.scrollIntoView({ behavior: 'smooth', block: 'center' })
    return false
  }
}
