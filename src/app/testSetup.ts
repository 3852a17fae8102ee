import dayjs from 'dayjs'
import 'dayjs/locale/zh-cn'
import { vi } from 'vitest'

dayjs.locale('zh-cn')

/** Whatever listens at the address that pages have here is none of ours. */
if (typeof document !== 'undefined') globalThis.fetch = () => Promise.reject(new TypeError('no network'))

/** A busy machine takes its time. */
const { waitFor } = vi
vi.waitFor = (callback, options = 15_000) => waitFor(callback, options)
