import type { Dayjs } from 'dayjs'
import type { IncPay, ZyAnalysis } from '@/api/journal'
import type { IncomeOrExpense } from '@/api/masterData'
import { amountsIn } from './amounts'
import { datesIn } from './dates'
import { movementIn } from './movement'
import { namesIn, withoutNames, type Named } from './names'
import { withoutOutlook } from './outlook'
import { withParties } from './parties'

export interface Records {
  account: Named[]
  partner: Named[]
  project: Named[]
  dept: Named[]
  employee: Named[]
  /** Those that entries can stand on. */
  subject: (Named & { kmLb: IncomeOrExpense })[]
}

const incPayOf = ({ kmLb }: { kmLb: IncomeOrExpense }): IncPay => (kmLb === '收入' ? 1 : -1)

const candidates = <Value>(values: Value[]) => values.map((value) => ({ value }))

/** What stands in the place of names: they may hold numbers and words that mean something else, and those of people act. */
const marks = { partner: 'P', employee: 'E', project: ' ', dept: ' ', account: 'A' }
type Kind = keyof typeof marks

/** One sign can stand for a phrase of eighteen: written out, a text would be read for seconds. */
const longest = 2000

/** What a summary in free words says of the entry. */
export function recognise(summary: string, { subject, ...records }: Records, today: Dayjs): ZyAnalysis {
  const text = summary.replaceAll('，', ' ').normalize('NFKC').toLowerCase().slice(0, longest)
  const kinds = Object.keys(marks) as Kind[]
  const named = Object.fromEntries(kinds.map((kind) => [kind, namesIn(text, records[kind])])) as Record<Kind, ReturnType<typeof namesIn>>
  const without = (...kinds: Kind[]) =>
    withoutOutlook(
      kinds.reduce((rest, kind) => withoutNames(rest, named[kind], marks[kind]), text),
      today,
    )
  const marked = withParties(without(...kinds))
  const dates = datesIn(marked, today)
  const rest = dates.reduce((left, { start, end }) => left.slice(0, start) + ' '.repeat(end - start) + left.slice(end), marked)

  // Rent that is neither paid nor received is more likely paid.
  const expensesFirst = [...subject].sort((a, b) => incPayOf(a) - incPayOf(b))
  // A name counts only where nothing else does: that of a haulier for freight, that of an account for takings.
  const withAccounts = without('partner', 'employee', 'project', 'dept')
  const subjectsIn = (...texts: string[]) => texts.map((words) => namesIn(words, expensesFirst)).find((found) => found.length) ?? []
  const possible = [...new Set(subjectsIn(withAccounts, text).map(incPayOf))]
  const movements = [rest, withAccounts].map((words) => movementIn(words, possible.length === 1 ? possible[0] : undefined))
  const { way, subject: meant = '' } = movements.find(({ way }) => way) ?? {}
  const incPays = way ? [way] : possible
  const subjects = subjectsIn(meant, withAccounts, text)
  const ids = (kind: Kind) => candidates(named[kind].map(({ id }) => id))
  const { amounts, isUnsure: isAmountUnsure } = amountsIn(rest)
  return {
    account: ids('account'),
    amount: candidates(amounts),
    isAmountUnsure,
    balanceIncPay: candidates(incPays),
    date: candidates(dates.flatMap(({ value }) => value ?? [])),
    dept: ids('dept'),
    employee: ids('employee'),
    km: candidates(subjects.filter((found) => incPays.includes(incPayOf(found))).map(({ id }) => id)),
    partner: ids('partner'),
    project: ids('project'),
  }
}
