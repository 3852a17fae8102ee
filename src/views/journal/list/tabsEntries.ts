/*
 * Turns journal rows from the tab list into what the detail sheet shows, with user-defined fields
 * resolved to readable text. The enabled fields are prepared once with a lookup for stored values,
 * which is then applied to a list row or to an opened entry.
 */
import type { AccountBalance } from '@/api/journal'
import { useCompanyStore } from '@/store/masterData/company'
import type { JournalSettings } from '@/store/journal/config'
import { userFieldKey } from '@/store/kit/userFields'
import type { useTabsRjzStore } from '@/store/journal/tabsRjz'
import type { CardUserField } from './cardLines'
import type { EntryDetail } from './detailLines'

type UserFields = JournalSettings['customField']

/** The tab's rows hold the ids of chosen options. */
export const tabUserFields = (fields: UserFields = []): CardUserField[] =>
  fields
    .filter(({ enable }) => enable)
    .map(({ id, text, isSelect, columns }) => ({
      id,
      text,
      // Ids are compared as strings, so a stored 2 finds the option '2'. Without a match the
      // stored value itself is shown, except that 0, null and '' become ''.
      nameOf: (stored) =>
        (isSelect && columns.find(({ _key }) => String(_key) === String(stored))?._label) || (Number(stored) === 0 ? '' : stored),
    }))

type Opened = NonNullable<ReturnType<typeof useTabsRjzStore>['detail']['data']>

/**
 * Fields whose value ends up empty are dropped, so the sheet gets no labels without content.
 */
const filled = (entry: Pick<AccountBalance, ReturnType<typeof userFieldKey>>, fields: readonly CardUserField[]) =>
  fields.map(({ id, text, nameOf }) => ({ text, value: nameOf?.(entry[userFieldKey(id)]) ?? '' })).filter(({ value }) => value)

export const openedTabEntry = (opened: Opened | undefined, fields: readonly CardUserField[]): EntryDetail | undefined =>
  opened && { ...opened, userFields: filled(opened, fields) }

/** What a row already tells. */
export function tappedTabEntry(row: AccountBalance, fields: readonly CardUserField[]): EntryDetail {
  const { getUserNameShow } = useCompanyStore()
  // The row brings no projects or detail lines here, so both start as empty lists.
  return {
    ...row,
    projects: [],
    list_abdetail: [],
    createUserName: getUserNameShow(row.createUserid),
    updateUserName: getUserNameShow(row.lastupdate_userId),
    userFields: filled(row, fields),
  }
}
