import type { Decimal } from 'decimal.js'
import type { DmProject } from '@/api/masterData'
import type { DmOption } from '@/store/masterData/options'
import { isEmptyValue } from '@/utils/commonUtil'
import { Exact } from '@/utils/decimals'
import { toNumber } from '@/utils/valueUtil'

/** A project with its part of an amount. A row without a project is an empty record. */
export interface SplitProject extends Partial<DmOption<DmProject>> {
  /** As typed, or written by a rule: "12.50". */
  balanceProjectJe?: string | number
  /** What a rule has written last. */
  _given?: string
  /** What the record that the amount belongs to owes this project, where it names it. */
  _shouldJe?: number
  /** The project's weight in that record, from 0 to 1. */
  _rate?: number
}

export interface ProjectSplit {
  isMultiProject?: boolean
  /** The one project, or an empty record. */
  project1?: SplitProject
  projects?: SplitProject[]
}

/** As requests carry it. */
export interface SplitFields {
  isMultiProject: 0 | 1
  multiProjectJson: string
  dmProjectId: number
}

type Amount = string | number | undefined

const decimal = (amount: Amount) => new Exact(toNumber(amount))
const zero = new Exact(0)

function withAmount(row: SplitProject, amount: Decimal): SplitProject {
  const given = amount.toFixed(2)
  return { ...row, balanceProjectJe: given, _given: given }
}

/** A rule had nothing left for it. What is typed is meant. */
const isLeftOut = ({ balanceProjectJe, _given }: SplitProject) => _given === balanceProjectJe && Number(_given) === 0

/** Gives each project in turn what it wants, as far as the amount goes. */
function spread(rows: SplitProject[], amount: Amount, wanted: (row: SplitProject) => Decimal) {
  let rest = decimal(amount)
  return rows.map((row) => {
    if (isEmptyValue(row)) return row
    const share = rest.gt(0) ? Exact.min(wanted(row), rest).toDP(2) : zero
    rest = rest.minus(share)
    return withAmount(row, share)
  })
}

export const spreadTopDown = (rows: SplitProject[], amount: Amount) => spread(rows, amount, ({ _shouldJe }) => decimal(_shouldJe))

export const spreadByWeight = (rows: SplitProject[], amount: Amount) =>
  spread(rows, amount, ({ _shouldJe, _rate }) => Exact.min(decimal(amount).times(toNumber(_rate)), _shouldJe ?? Infinity))

/** What the other rows leave of the amount, but no more than is due where something is. */
export function restFor(rows: SplitProject[], index: number, amount: Amount) {
  const rest = rows.reduce(
    (rest, { balanceProjectJe }, other) => (other === index ? rest : rest.minus(decimal(balanceProjectJe))),
    decimal(amount),
  )
  if (rest.lte(0)) return withAmount(rows[index], zero)
  const due = decimal(rows[index]._shouldJe)
  return withAmount(rows[index], due.gt(0) ? Exact.min(due, rest) : rest)
}

export function appendMissing(rows: SplitProject[], offered: readonly SplitProject[]) {
  const named = rows.filter(({ dmProjectId }) => dmProjectId)
  const ids = named.map(({ dmProjectId }) => dmProjectId)
  return [...named, ...offered.filter(({ dmProjectId }) => dmProjectId && !ids.includes(dmProjectId)).map((share) => ({ ...share }))]
}

/** What is wrong when projects are given more than there is. */
export function excess(rows: SplitProject[], amount: Amount) {
  const total = rows.reduce((sum, { balanceProjectJe }) => sum.plus(decimal(balanceProjectJe)), zero)
  return total.gt(decimal(amount)) && `归属金额合计（${total.toFixed()}）\n超过收支金额（${decimal(amount).toFixed()}）了`
}

/** The fields of a request, or what is wrong with the first row that can't be booked. Rows that got nothing are left out beside others. */
export function requestFields({ isMultiProject, project1, projects = [] }: ProjectSplit, amount: Amount): SplitFields | string {
  if (!isMultiProject) return { isMultiProject: 0, multiProjectJson: '', dmProjectId: project1?.dmProjectId ?? 0 }
  const names = new Set<string | undefined>()
  const booked = projects.every(isLeftOut) ? projects : projects.filter((project) => !isLeftOut(project))
  for (const project of booked) {
    const { dmProjectId, projectName, balanceProjectJe } = project
    const row = projects.indexOf(project) + 1
    if (!dmProjectId) return `归属项目${row} 不能为空`
    if (names.has(projectName)) return `重复的归属项目${row}：${projectName}`
    names.add(projectName)
    if (decimal(balanceProjectJe).lte(0)) return `无效的项目金额${row}：${balanceProjectJe ?? ''}`
    const tooMuch = excess(projects.slice(0, row), amount)
    if (tooMuch) return tooMuch
  }
  const rows = booked.map(({ dmProjectId, projectName, balanceProjectJe }, index) => ({
    dmProjectId,
    projectName,
    balanceProjectJe: Number(balanceProjectJe),
    orderby: 101 + index,
  }))
  return { isMultiProject: 1, multiProjectJson: JSON.stringify({ ...rows }), dmProjectId: 0 }
}
