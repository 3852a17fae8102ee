import { journalDocument, type JournalConfig } from '@/store/journal/config'
import type { JournalDetail, JournalRow } from '@/store/journal/rows'
import { userFieldKey } from '@/store/kit/userFields'
import { journalFieldTable } from '@/utils/optionTables'
import { cardLines, type CardUserField } from './cardLines'
import type { EntryDetail } from './detailLines'

/** What the lists of the store `rjz` show of user-defined fields. Their rows hold names, not ids. */
export const listedUserFields = ({ userFieldMap = {} }: Partial<JournalConfig>): CardUserField[] =>
  Object.values(userFieldMap)
    .filter(({ slb }) => slb === '1')
    .map(({ id, tlb }) => ({ id, text: tlb }))

/** What a company has chosen to see of entries outside of the journal: switches, read by their place. `always`: what it can't leave out. */
export function chosenLines(config: Partial<JournalConfig>, always: readonly string[] = []) {
  const marks = String(journalDocument(config).dmcols || '111')
  const shown = journalFieldTable.filter(({ field }, at) => (at < 7 && marks[at] === '1') || always.includes(field))
  return cardLines({
    fields: shown.map((field) => ({ ...field, enable: true, show: true })),
    order: shown.map(({ field }) => field),
    userFields: listedUserFields(config),
    filledOnly: ['accountId', 'dmBalanceKmId'],
  })
}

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
