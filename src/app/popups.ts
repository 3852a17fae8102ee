import { Popup } from 'vant'
import { getCurrentInstance, type Ref } from 'vue'
import { useCover } from './covers'

type Setup = (props: { show: boolean }, context: { emit: (event: 'update:show', show: false) => void }) => unknown

const popup = Popup as unknown as { setup: Setup }
const { setup } = popup

/** Pickers, sheets, menus and dialogs are all drawn by this component of the library; so are notices, which go by themselves. */
popup.setup = (props, context) => {
  const { parent, proxy } = getCurrentInstance()!

  /** A dialog is answered by 取消, or by its only button. */
  function close() {
    const { value: element } = (proxy as unknown as { popupRef: Ref<HTMLElement | undefined> }).popupRef
    const button = element?.querySelector<HTMLElement>('.van-dialog__cancel, .van-dialog__confirm')
    if (button) button.click()
    else context.emit('update:show', false)
  }

  const isNotice = ['van-toast', 'van-notify'].includes(parent?.type.name ?? '')
  if (!isNotice) useCover(() => props.show, parent?.props.closeOnPopstate === false ? undefined : close)
  return setup(props, context)
}
