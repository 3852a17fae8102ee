import type { Decimal } from 'decimal.js'
import type { ColumnCode, ColumnValues, SalaryColumn } from '@/api/salary'
import { Exact } from './decimals'
import { isSet } from './salaryColumns'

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

/** The columns that a pay list pays by. */
export type Paying = Partial<Record<'yfgzColname' | 'sfgzColname', string>>

/** The columns that a formula names. */
export const namesIn = (formula: string) => new Set(formula.match(/c\d+/g))

interface Formula extends SalaryColumn {
  /** None where it can't be read. */
  term?: Term
  names: Set<string>
}

/** Formulas of texts are never worked out. */
const formulasOf = (columns: readonly SalaryColumn[]) =>
  columns
    .filter((column) => column.f && isSet(column.n))
    .map((column): Formula => ({ ...column, term: attempt(() => parse(column.f)), names: namesIn(column.f) }))

/** Those of these codes that have a formula, and all that they follow from. */
function reached(formulas: readonly Formula[], codes: Iterable<string>, found = new Set<Formula>()) {
  for (const code of codes) {
    const next = formulas.find(({ colname }) => colname === code)
    if (next && !found.has(next)) reached(formulas, next.names, found.add(next))
  }
  return found
}

/** A column that is switched off is worked out only where one in use follows from it, or where the list pays by it. */
function formulasInForce(columns: readonly SalaryColumn[], { yfgzColname, sfgzColname }: Paying) {
  const formulas = formulasOf(columns)
  const begin = columns.filter(({ colname, y }) => isSet(y) || colname === yfgzColname || colname === sfgzColname)
  const wanted = reached(
    formulas,
    begin.map(({ colname }) => colname),
  )
  return formulas.filter((formula) => wanted.has(formula))
}

function faultOf({ f, term, names }: Formula, columns: readonly SalaryColumn[]) {
  const missing = [...names].find((code) => columns.every(({ colname }) => colname !== code))
  if (missing) return `公式中的${missing}不存在`
  if (term) return ''
  return f.split('(').length === f.split(')').length ? '公式不正确' : '公式中的括号不成对'
}

const nameOf = ({ colname, t }: SalaryColumn) => (t && t !== colname ? `${colname} ${t}` : colname)

/** Which columns can't be worked out, and why, by their codes. */
export const formulaFaults = (columns: readonly SalaryColumn[], paying: Paying = {}) =>
  new Map(
    formulasInForce(columns, paying).flatMap((formula) => {
      const fault = faultOf(formula, columns)
      return fault ? [[formula.colname, `${nameOf(formula)}：${fault}`]] : []
    }),
  )

/** Columns that are switched off and count all the same, by their codes: in which formulas. */
export function hiddenSteps(columns: readonly SalaryColumn[]) {
  const formulas = formulasInForce(columns, {})
  const usersOf = (code: string) => formulas.filter(({ colname, names }) => colname !== code && names.has(code)).map(nameOf)
  return new Map(
    formulas
      .filter(({ y }) => !isSet(y))
      .map((step) => [step.colname, `${nameOf(step)}已取消启用，但仍计入${usersOf(step.colname).join('、')}的公式`]),
  )
}

/** Each comes after those that it follows from. Else the order of the columns stays, also among those that name each other in a circle. */
function inOrder(formulas: readonly Formula[], columns: readonly SalaryColumn[]) {
  const sound = formulas.filter((formula) => !faultOf(formula, columns))
  const sources = new Map(formulas.map((formula) => [formula, reached(sound, formula.names)]))
  const ordered = new Set<Formula>()
  const place = (formula: Formula) => {
    if (ordered.has(formula)) return
    const circle = formulas.filter((other) => other === formula || (sources.get(formula)!.has(other) && sources.get(other)!.has(formula)))
    for (const source of formulas) if (sources.get(formula)!.has(source) && !circle.includes(source)) place(source)
    for (const each of circle) ordered.add(each)
  }
  formulas.forEach(place)
  return [...ordered]
}

/**
 * Reads the formulas of a template, for as many rows as there are. In each row they are worked out after those that they name; `keeps`
 * says which columns stay as they are. The first one that can't be worked out ends it: that column and those after it stay, too.
 */
export function withFormulas(columns: readonly SalaryColumn[], paying: Paying = {}) {
  const formulas = inOrder(formulasInForce(columns, paying), columns)
  return <Row extends Values>(row: Row, keeps: (code: ColumnCode) => boolean = () => false): Row => {
    const result: Row = { ...row }
    const { read, write } = reader(row)
    for (const { colname, term } of formulas) {
      if (keeps(colname)) continue
      const value = term && attempt(() => fitting(term(read)))
      if (!value) break
      write(colname, value)
      Object.assign(result, { [colname]: value.isZero() ? '0.00' : value.toFixed(2) })
    }
    return result
  }
}

/**
 * What stands in a new row before its formulas are worked out. What has been switched off pays nothing any more, whatever the row that
 * it is copied from has there.
 */
export function withoutStopped(columns: readonly SalaryColumn[], paying: Paying) {
  const inForce = new Set(formulasInForce(columns, paying).map(({ colname }) => colname))
  const stopped = columns.filter(({ colname, y }) => !isSet(y) && !inForce.has(colname))
  const empty = Object.fromEntries(stopped.map(({ colname }) => [colname, '']))
  return <Row extends Values>(row: Row): Row => ({ ...row, ...empty })
}

const isNumber = (text: string) => text.trim() !== '' && Number.isFinite(Number(text))

/** What a new row begins with: what the template proposes or another row has, and what follows from it. */
export function firstValues(columns: readonly SalaryColumn[], paying: Paying, copied?: Values): ColumnValues {
  const proposed = ({ colname, n, def, f, y }: SalaryColumn) => {
    if (copied) return f && isSet(n) ? '' : copied[colname]
    return isSet(y) && isSet(n) && isNumber(def) ? def : ''
  }
  const begin = Object.fromEntries(columns.map((column) => [column.colname, proposed(column) ?? ''])) as ColumnValues
  const values = withoutStopped(columns, paying)(begin)
  return Object.values(values).some(Boolean) ? withFormulas(columns, paying)(values) : values
}
