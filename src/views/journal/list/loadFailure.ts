/*
 * Shows a toast that loading failed, with the reason if known.
 */
import { showToast } from 'vant'
import { failureText } from '@/store/kit/action'

export function tellLoadFailure(error: unknown) {
  const reason = failureText(error, '')
  showToast(['数据加载失败', reason].filter(Boolean).join(':'))
}
