import type { JournalConfig } from '@/store/journal/config'
import type { JournalDetail, JournalRow } from '@/store/journal/rows'
import { userFieldKey } from '@/store/kit/userFields'
import type { CardUserField } from './cardLines'
import type { EntryDetail } from './detailLines'

/** What the lists of the store `rjz` show of user-defined fields. Their rows hold names, not ids. */
export const listedUserFields = ({ userFieldMap = {} }: Partial<JournalConfig>): CardUserField[] =>
  Object.values(userFieldMap)
    .filter(({ slb }) => slb === '1')
    .map(({ id, tlb }) => ({ id, text: tlb }))

/** The entry that the store `rjz` has opened. */
export const openedEntry = (opened?: JournalDetail): EntryDetail | undefined =>
  opened && { ...opened.accountBalance, list_abdetail: opened.list_abdetail ?? [], userFields: opened.accountBalance.userFieldIds }

/** What a row of that store already tells. */
export const tappedEntry = (row: JournalRow, { userFieldMap = {} }: Partial<JournalConfig>): EntryDetail => ({
  ...row,
  projects: [],
  list_abdetail: [],
  userFields: row.userFieldIds.map((id) => ({ text: userFieldMap[id]?.tlb ?? '', value: row[userFieldKey(id)] })),
})
