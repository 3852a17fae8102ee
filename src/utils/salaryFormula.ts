import type { Decimal } from 'decimal.js'
import type { ColumnCode, ColumnValues, SalaryColumn } from '@/api/salary'
import { Exact } from './decimals'

/**
 * Formulas of salary columns, as in `c05>800?(c05-800)*0.2:0`: numbers, columns by their codes, `+ - * /`, brackets, `>` (1 or 0)
 * and `? :`. They are read here and worked out in decimals; nothing in them is ever run.
 */

type Values = ColumnValues
type Term = (values: Values) => Decimal

class NoFormula extends Error {}
const fail = (): never => {
  throw new NoFormula()
}

/** Deeper ones are no formulas of people. */
const deepest = 100

function valueOf(code: string, values: Values) {
  if (!Object.hasOwn(values, code)) return fail()
  const text = String(values[code as ColumnCode] ?? '').trim()
  if (!/^(-?(\d+(\.\d*)?|\.\d+|Infinity)|NaN|)$/.test(text)) return fail()
  return new Exact(text || 0)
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
    return others.length
      ? (values: Values) => others.reduce((result, [operate, other]) => operate(result, other(values)), first(values))
      : first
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
    return (values) => {
      const value = condition(values)
      return value.isNaN() || value.isZero() ? otherwise(values) : then(values)
    }
  }

  function operand(): Term {
    const part = parts[next++] ?? fail()
    if (part === '(') {
      const inner = conditional()
      expect(')')
      return inner
    }
    if (part.startsWith('c') && part.length > 1) return (values) => valueOf(part, values)
    if (!/\d/.test(part)) fail()
    const value = new Exact(part)
    return () => value
  }

  function signed(): Term {
    let negative = false
    while (parts[next] === '-' || parts[next] === '+') if (parts[next++] === '-') negative = !negative
    const value = operand()
    return negative ? (values) => value(values).neg() : value
  }

  const product = chain(signed, { '*': (a, b) => a.times(b), '/': (a, b) => a.div(b) })
  const sum = chain(product, { '+': (a, b) => a.plus(b), '-': (a, b) => a.minus(b) })
  const comparison = chain(sum, { '>': (a, b) => new Exact(a.gt(b) ? 1 : 0) })

  const whole = conditional()
  return next === parts.length ? whole : fail()
}

/** To two decimals, as columns hold it; undefined for what is no formula or can't be worked out over these values. */
export function evaluateFormula(formula: string, values: Values): string | undefined {
  try {
    const result = parse(formula)(values).toDP(2)
    return result.isZero() ? '0.00' : result.toFixed(2)
  } catch (error) {
    if (error instanceof NoFormula) return undefined
    throw error
  }
}

/**
 * Works out the columns that have a formula, in their order, each with what the ones before have given. The first one that can't
 * be worked out ends it: that column and those after it stay as they are.
 */
export function withFormulas<Row extends Values>(columns: readonly SalaryColumn[], row: Row): Row {
  const result: Row = { ...row }
  for (const { colname, f, n } of columns) {
    if (!f || Number(n) !== 1) continue
    const value = evaluateFormula(f, result)
    if (value === undefined) break
    Object.assign(result, { [colname]: value })
  }
  return result
}

const isNumber = (text: string) => text.trim() !== '' && Number.isFinite(Number(text))

/** What a new row begins with: the numbers that the template proposes, and what follows from them. */
export function firstValues(columns: readonly SalaryColumn[]): ColumnValues {
  const proposed = columns.map(({ colname, n, def }) => [colname, Number(n) === 1 && isNumber(def) ? def : ''])
  const values = Object.fromEntries(proposed) as ColumnValues
  return Object.values(values).some(Boolean) ? withFormulas(columns, values) : values
}
