/*
 * Checks how an amount is divided among projects and how the result becomes the fields of a
 * request or a text that says what is wrong. The spreading functions note in `_given` what they
 * wrote, and `requestFields` uses that to tell a zero left by a rule from one that was typed.
 */
import { describe, expect, test } from 'vitest'
import { appendMissing, requestFields, restFor, spreadByWeight, spreadTopDown, type SplitFields, type SplitProject } from './projectSplit'

/**
 * The project id keeps `share()` from counting as an empty record, which spreading would pass
 * over.
 */
const share = (_shouldJe?: number, _rate?: number): SplitProject => ({ dmProjectId: 1, _shouldJe, _rate })
const amounts = (rows: SplitProject[]) => rows.map(({ balanceProjectJe }) => balanceProjectJe)

describe('spreading an amount', () => {
  // In the first case 60 and 30 leave 10 for the project that wants 50. An empty row keeps its
  // undefined amount, and an empty amount counts as zero.
  test.each([
    ['100', [share(60), share(30), share(50)], ['60.00', '30.00', '10.00']],
    [100, [share(60), {}, share(30), share()], ['60.00', undefined, '30.00', '0.00']],
    ['', [share(60)], ['0.00']],
    [0.3, [share(0.1), share(0.2), share(5)], ['0.10', '0.20', '0.00']],
  ])('%s from the top', (amount, rows, expected) => {
    expect(amounts(spreadTopDown(rows, amount))).toEqual(expected)
  })

  // Half of 100 is cut to the 40 due. Three thirds leave a cent undivided. A due of 0 is a limit,
  // a missing one is none.
  test.each([
    [100, [share(40, 0.5), share(50, 0.3), share(50, 0.2)], ['40.00', '30.00', '20.00']],
    [100, [share(50, 1 / 3), share(50, 1 / 3), share(50, 1 / 3)], ['33.33', '33.33', '33.33']],
    // Half a cent for each: the second gets what is left, so that the sum stays within the amount.
    [10.01, [share(50, 0.5), share(50, 0.5)], ['5.01', '5.00']],
    [100, [share(0, 0.5), share(undefined, 0.5), share(50)], ['0.00', '50.00', '0.00']],
  ])('%s by weight', (amount, rows, expected) => {
    expect(amounts(spreadByWeight(rows, amount))).toEqual(expected)
  })

  // The others leave 20 of 100, so a due of 40 gets 20 and a due of 10 gets 10. Overspent rows
  // give zero, not a negative amount.
  test.each([
    [40, [30, 50], '20.00'],
    [10, [30, 50], '10.00'],
    [undefined, [30, 50], '20.00'],
    [40, [60, 60], '0.00'],
    [undefined, ['99.9', ''], '0.10'],
  ])('what is left for a row with %s due beside rows of %s', (due, others, expected) => {
    const rows = [share(due), ...others.map((balanceProjectJe) => ({ balanceProjectJe }))]
    expect(restFor(rows, 0, 100).balanceProjectJe).toBe(expected)
  })
})

test('the projects that are missing follow those that are named', () => {
  const [a, b, c, d] = [1, 2, 3, 4].map((dmProjectId) => ({ dmProjectId }))
  // Named rows keep their order, the empty one goes, and only unnamed projects are added.
  expect(appendMissing([a, {}, b], [a, c, b, d])).toEqual([a, b, c, d])
})

const row = (dmProjectId: number, balanceProjectJe?: string | number) => ({
  dmProjectId,
  projectName: `项目${dmProjectId}`,
  balanceProjectJe,
})

// The total counts rows up to the failing one: 60 and 50 make 110, without the 10 after them.
// Names are compared before amounts are checked.
test.each([
  [[row(1, 60), row(2, 50), row(3, 10)], 100, '归属金额合计（110）\n超过收支金额（100）了'],
  [[row(1, 5)], '', '归属金额合计（5）\n超过收支金额（0）了'],
  [[row(1, 60), row(1, 10)], 100, '重复的归属项目2：项目1'],
  [[row(1, '')], 100, '无效的项目金额1：'],
  [[row(1, '-3')], 100, '无效的项目金额1：-3'],
  [[row(1, 5), {}], 100, '归属项目2 不能为空'],
])('a split that cannot be booked: %j of %s', (projects, amount, problem) => {
  expect(requestFields({ isMultiProject: true, projects }, amount)).toBe(problem)
})

test('rows that got nothing when the amount was divided are left out; nothing that was typed is refused', () => {
  const divided = spreadTopDown(
    [50, 50, 50].map((_shouldJe, index) => ({ ...row(index + 1), _shouldJe })),
    60,
  )
  const [{ multiProjectJson }, typed] = [
    requestFields({ isMultiProject: true, projects: divided }, 60) as SplitFields,
    requestFields({ isMultiProject: true, projects: [divided[0], divided[1], row(3, '0.00')] }, 60),
  ]
  // The 60 went out as 50, 10 and 0.00, and the last row is dropped.
  const booked = Object.values<SplitProject>(JSON.parse(multiProjectJson))
  expect(booked.map(({ dmProjectId, balanceProjectJe }) => [dmProjectId, balanceProjectJe])).toEqual([
    [1, 50],
    [2, 10],
  ])
  expect(typed).toBe('无效的项目金额3：0.00')
  // When no row got anything, none is left out, so the first is refused instead of an empty split
  // being sent.
  expect(requestFields({ isMultiProject: true, projects: spreadTopDown([row(1)], 0) }, 60)).toBe('无效的项目金额1：0.00')
})

test('what a request carries', () => {
  // Added exactly, 0.10 and 0.20 don't exceed 0.30; as plain numbers they would.
  expect(requestFields({ isMultiProject: true, projects: [row(7, '0.10'), row(8, '0.20')] }, '0.30')).toEqual({
    isMultiProject: 1,
    multiProjectJson:
      '{"0":{"dmProjectId":7,"projectName":"项目7","balanceProjectJe":0.1,"orderby":101},"1":{"dmProjectId":8,"projectName":"项目8","balanceProjectJe":0.2,"orderby":102}}',
    dmProjectId: 0,
  })
  expect(requestFields({ isMultiProject: true, projects: [] }, 1)).toEqual({ isMultiProject: 1, multiProjectJson: '{}', dmProjectId: 0 })
  // A single project is sent by its id alone, and the amount isn't checked.
  expect(requestFields({ project1: row(7) }, 1)).toEqual({ isMultiProject: 0, multiProjectJson: '', dmProjectId: 7 })
  expect(requestFields({}, 1)).toEqual({ isMultiProject: 0, multiProjectJson: '', dmProjectId: 0 })
})
