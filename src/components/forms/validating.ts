import type { FormInstance } from 'vant'
import { nextTick } from 'vue'

/** Whether every row is as its rules want it. The first that isn't comes into sight. */
export const validated = (form: FormInstance | null) => async () => {
  try {
    await form?.validate()
    return true
  } catch {
    await nextTick()
    document.querySelector('.van-field__error-message')?.scrollIntoView({ behavior: 'smooth', block: 'center' })
    return false
  }
}
