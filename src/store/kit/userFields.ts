import type { JournalUserField } from '@/api/journal'
import type { DmCommon } from '@/api/masterData'
import { categoryOption } from '@/utils/optionTables'

type UserFieldNumber = 1 | 2 | 3 | 4 | 5

/** A field that the company has defined. `map_lb` holds every option, for the names of stored values; `lbArr` those that can be chosen now. */
export interface UserField extends JournalUserField {
  lbArr?: ReturnType<typeof categoryOption<DmCommon>>[]
}

/** By their numbers. */
export type UserFields = Record<string, UserField>

export const userFieldKey = (id: number) => `userField${id as UserFieldNumber}` as const

/** With the options as pickers take them. */
export const withOptions = (fields: Record<string, JournalUserField> = {}): UserFields =>
  Object.fromEntries(
    Object.entries(fields).map(([number, field]) => {
      const options = field.map_lb && Object.values(field.map_lb).filter(({ isAvalible }) => isAvalible !== 0)
      return [number, { ...field, lbArr: options?.map(categoryOption) }]
    }),
  )
