import { h, ref } from 'vue'
import TickQuestion from './TickQuestion.vue'

/** For the message of a dialog: a question with one thing to tick, which is ticked at first. `isTicked` is what the user has left there. */
export function tickQuestion(message: string, label: string) {
  const isTicked = ref(true)
  const update = (value: boolean) => (isTicked.value = value)
  return { isTicked, message: () => h(TickQuestion, { message, label, modelValue: isTicked.value, 'onUpdate:modelValue': update }) }
}
