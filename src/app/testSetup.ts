import dayjs from 'dayjs'
import 'dayjs/locale/zh-cn'
import { vi } from 'vitest'

dayjs.locale('zh-cn')

/** A busy machine takes its time. */
const { waitFor } = vi
vi.waitFor = (callback, options = 15_000) => waitFor(callback, options)
