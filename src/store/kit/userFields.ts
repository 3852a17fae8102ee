import type { JournalUserField } from '@/api/journal'
import type { DmCommon } from '@/api/masterData'
import { categoryOption } from '@/utils/optionTables'

type UserFieldNumber = 1 | 2 | 3 | 4 | 5

/** A field that the company has defined. `lbArr`: its options as pickers take them, stopped ones included. */
export interface UserField extends JournalUserField {
  lbArr?: ReturnType<typeof categoryOption<DmCommon>>[]
}

/** By their numbers. */
export type UserFields = Record<string, UserField>

export const userFieldKey = (id: number) => `userField${id as UserFieldNumber}` as const

export const withOptions = (fields: Record<string, JournalUserField> = {}): UserFields =>
  Object.fromEntries(
    Object.entries(fields).map(([number, field]) => [
      number,
      { ...field, lbArr: field.map_lb && Object.values(field.map_lb).map(categoryOption) },
    ]),
  )
