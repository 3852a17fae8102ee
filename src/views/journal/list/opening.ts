import { onScopeDispose } from 'vue'
import { useCompanyStore } from '@/store/masterData/company'
import { showFailure } from '@/store/kit/action'
import { useRjzStore } from '@/store/journal/rjz'

interface Opening {
  list: () => { failed: boolean }
  /** The next page. */
  load: () => Promise<unknown>
  /** The first one, where it needs more than that. */
  begin?: () => Promise<unknown>
}

/** Reads what a list of the journal needs before its first page. Who has left it by then is asked and told nothing. */
export function useOpening({ list, load, begin = load }: Opening) {
  const company = useCompanyStore()
  const rjz = useRjzStore()
  let opened = false
  let left = false
  onScopeDispose(() => (left = true))

  async function open() {
    list().failed = false
    try {
      await Promise.all([rjz.rjzConfigLoad(), company.dmDefaultLoad()])
      if (left) return
      opened = true
      void begin()
    } catch (error) {
      if (left) return
      list().failed = true
      showFailure('获取失败', error)
    }
  }

  /** What the list's own buttons ask for: the next page, or all that is missing after a failure. */
  return { open, more: () => (opened ? load() : open()) }
}
