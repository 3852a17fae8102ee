import type { Decimal } from 'decimal.js'
import type { ColumnCode, ColumnValues, SalaryColumn } from '@/api/salary'
import { Exact } from './decimals'

/**
 * Formulas of salary columns, as in `c05>800?(c05-800)*0.2:0`: numbers, columns by their codes, `+ - * /`, brackets, `>` (1 or 0)
 * and `? :`. They are read here and worked out in decimals; nothing in them is ever run.
 */

type Values = ColumnValues
/** What stands in a column. */
type Read = (code: string) => Decimal
type Term = (read: Read) => Decimal

class NoFormula extends Error {}
const fail = (): never => {
  throw new NoFormula()
}

/** Deeper ones are no formulas of people. */
const deepest = 100

/** Each column of the row is read as a number once, however often formulas name it. */
function reader(values: Values) {
  const numbers = new Map<string, Decimal>()
  const read: Read = (code) => {
    const known = numbers.get(code)
    if (known) return known
    if (!Object.hasOwn(values, code)) return fail()
    const text = String(values[code as ColumnCode] ?? '').trim()
    if (!/^(-?(\d+(\.\d*)?|\.\d+|Infinity)|NaN|)$/.test(text)) return fail()
    // Texts may have hundreds of digits; results have no more than these.
    const number = new Exact(text || 0).toSD(Exact.precision)
    numbers.set(code, number)
    return number
  }
  return { read, write: (code: string, number: Decimal) => numbers.set(code, number) }
}

function parse(formula: string): Term {
  const parts = formula.match(/c\d+|\d+\.?\d*|\.\d+|[-+*/>?:()]|\S/g) ?? []
  let next = 0
  let depth = 0
  const taken = (part: string) => parts[next] === part && Boolean(++next)
  const expect = (part: string) => taken(part) || fail()

  /** One or more operands, worked out from the left. */
  const chain = (operand: () => Term, operators: Record<string, (a: Decimal, b: Decimal) => Decimal>) => () => {
    const first = operand()
    const others: [(a: Decimal, b: Decimal) => Decimal, Term][] = []
    while (Object.hasOwn(operators, parts[next] ?? '')) others.push([operators[parts[next++]], operand()])
    return others.length ? (read: Read) => others.reduce((result, [operate, other]) => operate(result, other(read)), first(read)) : first
  }

  function conditional(): Term {
    if (++depth > deepest) fail()
    const condition = comparison()
    if (!taken('?')) {
      depth--
      return condition
    }
    const then = conditional()
    expect(':')
    const otherwise = conditional()
    depth--
    return (read) => {
      const value = condition(read)
      return value.isNaN() || value.isZero() ? otherwise(read) : then(read)
    }
  }

  function operand(): Term {
    const part = parts[next++] ?? fail()
    if (part === '(') {
      const inner = conditional()
      expect(')')
      return inner
    }
    if (part.startsWith('c') && part.length > 1) return (read) => read(part)
    if (!/\d/.test(part)) fail()
    const value = new Exact(part)
    return () => value
  }

  function signed(): Term {
    let negative = false
    while (parts[next] === '-' || parts[next] === '+') if (parts[next++] === '-') negative = !negative
    const value = operand()
    return negative ? (read) => value(read).neg() : value
  }

  const product = chain(signed, { '*': (a, b) => a.times(b), '/': (a, b) => a.div(b) })
  const sum = chain(product, { '+': (a, b) => a.plus(b), '-': (a, b) => a.minus(b) })
  const comparison = chain(sum, { '>': (a, b) => new Exact(a.gt(b) ? 1 : 0) })

  const whole = conditional()
  return next === parts.length ? whole : fail()
}

/** Undefined for what is no formula, or can't be worked out over this row. */
function attempt<Result>(work: () => Result) {
  try {
    return work()
  } catch (error) {
    if (error instanceof NoFormula) return undefined
    throw error
  }
}

/** Columns hold less. */
const tooMuch = new Exact('1e13')

/** To two decimals, as columns hold it; what none of them can hold is infinite. */
function fitting(value: Decimal) {
  const result = value.toDP(2)
  return result.abs().gte(tooMuch) ? new Exact(result.s * Infinity) : result
}

const isNumeric = ({ n }: SalaryColumn) => Number(n) === 1

/**
 * Reads the formulas of a template, for as many rows as there are. In each the columns that have one are worked out in their order,
 * with what the ones before have given. The first one that can't be worked out ends it: that column and those after it stay as they are.
 */
export function withFormulas(columns: readonly SalaryColumn[]) {
  const formulas = columns
    .filter((column) => column.f && isNumeric(column))
    .map(({ colname, f }) => ({ colname, formula: attempt(() => parse(f)) }))
  return <Row extends Values>(row: Row): Row => {
    const result: Row = { ...row }
    const { read, write } = reader(row)
    for (const { colname, formula } of formulas) {
      const value = formula && attempt(() => fitting(formula(read)))
      if (!value) break
      write(colname, value)
      Object.assign(result, { [colname]: value.isZero() ? '0.00' : value.toFixed(2) })
    }
    return result
  }
}

const isNumber = (text: string) => text.trim() !== '' && Number.isFinite(Number(text))

/** What a new row begins with: the numbers that the template proposes, and what follows from them. */
export function firstValues(columns: readonly SalaryColumn[]): ColumnValues {
  const proposed = columns.map((column) => [column.colname, isNumeric(column) && isNumber(column.def) ? column.def : ''])
  const values = Object.fromEntries(proposed) as ColumnValues
  return Object.values(values).some(Boolean) ? withFormulas(columns)(values) : values
}
