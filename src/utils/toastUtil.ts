/*
 * Wraps Vant's dialog and toast for alerts and for waiting.
 */
import { closeToast, showDialog, showToast } from 'vant'

export function showAlert(title?: string, message?: string) {
  // Vant rejects when a dialog is closed without confirming; the empty catch keeps that from
  // surfacing as unhandled.
  showDialog({ title: title || undefined, message: message || '?' }).catch(() => {})
}

/** Blocks the screen until `clearLoading`, a minute at most. */
export function showLoading(message = '请稍等...') {
  showToast({ type: 'loading', message, overlay: true, overlayStyle: { background: 'none' }, forbidClick: true, duration: 60_000 })
}

export const clearLoading = () => closeToast()
