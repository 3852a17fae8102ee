import { Popup } from 'vant'
import { getCurrentInstance, type Ref } from 'vue'
import { useCover } from './covers'

interface PopupProps {
  show: boolean
  overlay: boolean
  closeOnClickOverlay: boolean
}
type Emit = (event: 'clickOverlay' | 'update:show', value?: unknown) => void
type Setup = (props: PopupProps, context: { emit: Emit }) => unknown

/** As by a tap beside it. */
function dismiss({ overlay, closeOnClickOverlay }: PopupProps, emit: Emit) {
  emit('clickOverlay')
  if (closeOnClickOverlay || !overlay) emit('update:show', false)
}

/** As by 取消, or by its only button. */
function giveUp(element: HTMLElement | undefined, emit: Emit) {
  const button = element?.querySelector<HTMLElement>('.van-dialog__cancel, .van-dialog__confirm')
  if (button) button.click()
  else emit('update:show', false)
}

const popup = Popup as unknown as { setup: Setup }
const { setup } = popup

/** Pickers, sheets, menus and dialogs are all drawn by this component of the library; so are notices, which go by themselves. */
popup.setup = (props, context) => {
  const { emit } = context
  const { parent, proxy } = getCurrentInstance()!
  const element = () => (proxy as unknown as { popupRef: Ref<HTMLElement | undefined> }).popupRef.value
  const name = parent?.type.name
  const close = name === 'van-dialog' ? () => giveUp(element(), emit) : () => dismiss(props, emit)
  const isNotice = name === 'van-toast' || name === 'van-notify'
  if (!isNotice) useCover(() => props.show, parent?.props.closeOnPopstate === false ? undefined : close)
  return setup(props, context)
}
