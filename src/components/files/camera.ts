/*
 * Takes a photo through the phone's shell, once the permissions are settled, and makes a file of
 * it. Refusals, failures and a missing camera end in undefined, so callers needn't catch them.
 */
import { showFailToast, showToast } from 'vant'
import { phoneShell, type PhoneShell } from '@/app/shell'
import { confirmed } from '@/store/kit/action'
import { dataUrlToFile } from '@/utils/imageUtil'

const reason = '我们需要访问您的相机和存储空间，以便您可以拍摄照片并保存。是否允许申请相应权限？'

async function isAllowed(shell: PhoneShell) {
  if (!shell.requestPermission || (await shell.hasPermission?.('camera'))) return true
  // The order matters: the phone is asked only after the user has agreed to the explanation, and
  // for storage only once the camera is granted.
  const granted = (await confirmed(reason)) && (await shell.requestPermission('camera')) && (await shell.requestPermission('storage'))
  if (!granted) showFailToast('拒绝授予权限')
  return granted
}

/** A photo taken with the phone's camera; nothing when there is none. The user has been told why. */
export async function takePhoto() {
  const shell = phoneShell()
  if (shell && !(await isAllowed(shell).catch(() => false))) return undefined
  if (!shell?.takePhoto) {
    showToast('当前环境不支持')
    return undefined
  }
  try {
    const dataUrl = 'data:image/jpeg;base64,' + (await shell.takePhoto({ quality: 50, width: 960 }))
    return dataUrlToFile(dataUrl, `${dataUrl.length}_${Date.now()}.jpg`)
  } catch (error) {
    showToast(`拍照失败：${error instanceof Error ? error.message : error}`)
    return undefined
  }
}
