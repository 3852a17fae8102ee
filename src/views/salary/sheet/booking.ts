import { question } from '@/components/forms/questions'
import type { Sheet, SheetRow } from '@/store/salary/sheet'
import { decimalAdd } from '@/utils/decimals'

/** Pay is booked under it unless somebody says otherwise. */
export const salarySubject = 5400001

/** What summaries have room for. */
const longest = 126

/** Of one entry that pays all of them. The last names are left out where there are too many. */
export function mergedSummary(rows: readonly SheetRow[], { salaryYyyyMm, salaryMc }: Sheet['salaryMain']) {
  const names = rows.map(({ employeeName }) => employeeName)
  const text = (shown: number) =>
    `工资: ${names.slice(0, shown).join(',')}${shown < names.length ? '等' : ''}共${names.length}位人员 ${salaryYyyyMm}, ${salaryMc}`
  let shown = names.length
  while (shown > 0 && text(shown).length > longest) shown--
  return text(shown).slice(0, longest)
}

export const mergedSum = (rows: readonly SheetRow[]) => decimalAdd(...rows.map(({ sfgzJe }) => sfgzJe)).toFixed(2)

/** The journal keeps what was booked, whatever becomes of the rows. */
export const bookedNote = (booked: number) => booked && `有${booked}行工资已记账，日记账不会随之改变。`

export const countBooked = (rows: readonly SheetRow[]) => rows.filter(({ balanceId }) => balanceId).length

/** Comes before they are changed. */
export function bookedQuestion(rows: readonly SheetRow[]) {
  const note = bookedNote(countBooked(rows))
  return Boolean(note) && question(`${note}\n仍要修改吗？`)
}
