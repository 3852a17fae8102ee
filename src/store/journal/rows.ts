import type { AccountBalance, ExternalBalance, JournalRecord, ProjectShare } from '@/api/journal'
import { userFieldOption } from './config'
import { withNames } from '../kit/shownNames'
import { userFieldKey, type UserField } from '../kit/userFields'

type UserFields = Record<string, UserField> | undefined

type Named<Row extends AccountBalance> = ReturnType<typeof withNames<Row>>

/** `userFieldIds`: the numbers of the user-defined fields that the row has a value for. Values of lists are names. */
export type JournalRow = Named<AccountBalance> & { userFieldIds: number[] }
export type ExternalRow<Row extends ExternalBalance = ExternalBalance> = Named<Row> & { userFieldIds: number[] }

/** What a user-defined field of the record says: the name of an option, or a text, which may be from before there were options. */
const shownValue = (row: AccountBalance, field: UserField) => {
  const stored = row[userFieldKey(field.id)]
  return field.llb === '1' ? (userFieldOption(field, stored)?.dmName ?? stored) : stored
}

const filled = (row: AccountBalance, fields: UserFields = {}) =>
  Object.values(fields)
    .map(({ id }) => id)
    .filter((id) => row[userFieldKey(id)])

export function journalRow(row: AccountBalance, fields: UserFields = {}): JournalRow {
  const values = Object.values(fields).map((field) => [userFieldKey(field.id), shownValue(row, field)])
  const shown = { ...withNames(row), ...Object.fromEntries(values) }
  return { ...shown, userFieldIds: filled(shown, fields) }
}

/** Other areas are sent the names of chosen options. */
export const externalRow = <Row extends ExternalBalance>(row: Row, fields: UserFields): ExternalRow<Row> => ({
  ...withNames(row),
  userFieldIds: filled(row, fields),
})

const share = (project: ProjectShare) => ({ ...project, _key: project.dmProjectId, _value: project.projectName })

/** An entry with all that a page about it shows. */
export function journalDetail({ accountBalance, ...answer }: JournalRecord, fields: UserFields = {}) {
  const isIncome = accountBalance.balanceIncPay === 1
  return {
    ...answer,
    accountBalance: {
      ...withNames(accountBalance),
      _type: isIncome ? '收入' : '支出',
      _je: isIncome ? accountBalance.balanceJf : accountBalance.balanceDf,
      _class: isIncome ? 'color-green' : 'color-red',
      projects: (answer.projects ?? []).map(share),
      /** The filled user-defined fields, ready to be shown. */
      userFieldIds: Object.values(fields)
        .map((field) => ({ text: field.tlb, value: shownValue(accountBalance, field) }))
        .filter(({ value }) => value),
    },
  }
}

export type JournalDetail = ReturnType<typeof journalDetail>
