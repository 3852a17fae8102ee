import { ref, useTemplateRef, type Ref } from 'vue'
import type { JournalFilters } from './conditions'

/** The sheet with the template ref `query`: it edits copies, so that nothing counts before it is confirmed. */
export function useQuerySheet() {
  const queryShown = ref(false)
  const sheet = useTemplateRef('query') as Readonly<Ref<{ formModel: JournalFilters<string[]> } | null>>

  function editQuery(filters: JournalFilters<string[]>) {
    if (sheet.value) sheet.value.formModel = filters
  }

  function openQuery(filters: JournalFilters<string[]>) {
    editQuery(filters)
    queryShown.value = true
  }

  return { queryShown, editQuery, openQuery }
}
