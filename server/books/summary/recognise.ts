import type { Dayjs } from 'dayjs'
import type { IncPay, ZyAnalysis } from '@/api/journal'
import type { IncomeOrExpense } from '@/api/masterData'
import { amountsIn } from './amounts'
import { datesIn } from './dates'
import { namesIn, withoutNames, type Named } from './names'

export interface Records {
  account: Named[]
  partner: Named[]
  project: Named[]
  dept: Named[]
  employee: Named[]
  /** Those that entries can stand on. */
  subject: (Named & { kmLb: IncomeOrExpense })[]
}

const came = /收[到款回取入]|[入进到]账|回款|卖|售出|销售|营业[额款]|收(?!货(?!款)|[纳据购支费银件音拾获割集藏])/
const went = /支[付出]|付|花|买|购|采购|缴|交(?![通流易接情际])|报销|垫|归还|还款|(?<!\s)还\s*借款|打款|[款账转]给|发放|发工资|转出|退/

/** Whichever of the two is said first. */
function directionIn(text: string): IncPay | undefined {
  const [income, expense] = [came, went].map((words) => text.search(words))
  if (income < 0 && expense < 0) return undefined
  return expense < 0 || (income >= 0 && income < expense) ? 1 : -1
}

/** After these it is the company that borrows or pays back. */
const isAsked = /[向问找跟从还]\s*$/
/** After these it is the company that borrows, unless somebody pays back. */
const isReceived = /[收到]\s*$/
const borrows = /^((?:向公司|[^,向付收还给银])*?)借(?![入出给用])[款支钱]?/
const paysBack = /^((?:向公司|[^,向付收还给银])*?)归?还[清了]?(?:给?公司)?(?:借?款|钱|(?=\s*\d))/

/** Who works here borrows from the company and pays back to it: the subjects' own names then say so. */
function withLoans(text: string, employees: { word: string }[]) {
  for (const { word } of [...employees, { word: '员工' }]) {
    const [before, ...after] = text.split(word)
    if (!after.length || isAsked.test(before)) continue
    const said = after.join(word).replace(paysBack, '$1收回借款')
    return [before, isReceived.test(before) ? said : said.replace(borrows, '$1借出资金')].join(word)
  }
  return text
}

const incPayOf = ({ kmLb }: { kmLb: IncomeOrExpense }): IncPay => (kmLb === '收入' ? 1 : -1)

const candidates = <Value>(values: Value[]) => values.map((value) => ({ value }))

/** What a summary in free words says of the entry. */
export function recognise(summary: string, records: Records, today: Dayjs): ZyAnalysis {
  const typed = summary.replaceAll('，', ' ').normalize('NFKC').toLowerCase()
  const { subject, ...others } = records
  const text = withLoans(typed, namesIn(typed, others.employee))
  const named = Object.fromEntries(Object.entries(others).map(([kind, list]) => [kind, namesIn(text, list)])) as Record<
    keyof typeof others,
    ReturnType<typeof namesIn>
  >
  const { account, ...parties } = named
  const withoutParties = withoutNames(text, Object.values(parties).flat())
  const rest = withoutNames(withoutParties, account)
  const dates = datesIn(rest, today)
  const withoutDates = dates.reduce((left, { start, end }) => left.slice(0, start) + ' '.repeat(end - start) + left.slice(end), rest)

  // Rent that is neither paid nor received is more likely paid.
  const expensesFirst = [...subject].sort((a, b) => incPayOf(a) - incPayOf(b))
  // A name counts only where nothing else does: that of a haulier for freight.
  const [subjects = []] = [withoutParties, text].map((words) => namesIn(words, expensesFirst)).filter((found) => found.length)
  // Goods are paid for by both: where nothing else is said, the form may know.
  const said = directionIn(rest) ?? (subjects.length ? undefined : directionIn(text))
  const incPays = said ? [said] : [...new Set(subjects.map(incPayOf))]
  const ids = (kind: keyof typeof named) => candidates(named[kind].map(({ id }) => id))
  return {
    account: ids('account'),
    amount: candidates(amountsIn(withoutDates)),
    balanceIncPay: candidates(incPays),
    date: candidates(dates.flatMap(({ value }) => value ?? [])),
    dept: ids('dept'),
    employee: ids('employee'),
    km: candidates(subjects.filter((found) => incPays.includes(incPayOf(found))).map(({ id }) => id)),
    partner: ids('partner'),
    project: ids('project'),
  }
}
