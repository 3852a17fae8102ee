import { nextTick } from 'vue'
import { today } from '@/utils/dateUtil'
import { sameValue } from '@/utils/sameValue'
import { onNewDay } from '../newDay'
import { written } from './changedMeanwhile'

/** A new record is one of today until somebody begins to fill it in. Call what this returns once the form stands there. */
export function keepOfToday<Model extends object>(model: Model, blank: () => Model) {
  let made = { of: blank(), on: today() }
  let untouched: object | undefined

  function renew() {
    if (made.on === today() || !sameValue(untouched, written(model))) return
    const before = made
    made = { of: blank(), on: today() }
    for (const name of Object.keys(model) as (keyof Model)[]) {
      if (!sameValue(before.of[name], made.of[name])) model[name] = made.of[name]
      else if (model[name] === before.on) model[name] = made.on as Model[typeof name]
    }
    untouched = written(model)
  }
  onNewDay(renew)

  return async () => {
    await nextTick()
    untouched = written(model)
    renew()
  }
}
