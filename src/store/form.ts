import { defineStore } from 'pinia'
import type { HistoryImg } from '@/api/files'

/** What selection screens hand to the screen below them. */
export const useFormStore = defineStore('form', {
  state: () => ({
    imgHistorySelected: [] as HistoryImg | '' | never[],
  }),
})
