import { defineAsyncComponent, defineComponent, h, shallowRef, type Component } from 'vue'
import { CodeMissing } from '@/app/code'
import { uncover } from '@/app/covers'
import { confirmed } from '@/store/kit/action'
import LoadAgain from './LoadAgain.vue'

const isGone = (error: unknown) => error instanceof CodeMissing && error.isGone

/** Offers to try again what didn't open. Where that takes the whole app, whoever has typed something decides when. */
export async function offerAgain(what: string, error: unknown, again: () => unknown, address = location.href) {
  const anew = isGone(error)
  const accepted = await confirmed({
    title: '提示',
    message: anew ? `重新打开簿朗通后，才能打开${what}。没有保存的内容不会保留。` : `${what}没有打开，请检查网络后再试。`,
    confirmButtonText: anew ? '重新打开' : '重新加载',
    cancelButtonText: '留在此页',
  })
  if (!accepted) return false
  if (anew) {
    await uncover()
    location.assign(address)
  } else again()
  return true
}

/** The same for who taps a button that says so already. */
export const again = (what: string, error: unknown, work: () => unknown) => (isGone(error) ? void offerAgain(what, error, work) : work())

/** A part of a screen whose code comes when it is first shown. When it doesn't, a button in its place tries again. */
export function later<Part extends Component>(load: () => Promise<{ default: Part } | Part>) {
  const tryAgain = shallowRef<() => void>()
  const Waiting = defineComponent({
    inheritAttrs: false,
    render: () => tryAgain.value && h(LoadAgain, { onAgain: tryAgain.value }),
  })
  return defineAsyncComponent<Part>({
    loader: load as () => Promise<Part>,
    loadingComponent: Waiting,
    onError(error, retry) {
      tryAgain.value = () =>
        again('这部分内容', error, () => {
          tryAgain.value = undefined
          retry()
        })
    },
  })
}
