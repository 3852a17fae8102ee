/*
 * Checks the way from an approval's raw statuses to what the submitter is offered, running phaseOf
 * and the layouts table together.
 */
import { expect, test } from 'vitest'
import type { OperStatus, SpStatus } from '@/api/approvals'
import { phaseOf } from '@/components/approvals/phases'
import { layouts } from './layouts'

/**
 * Builds only the fields given here, with the answers in the order of the chain: chain(1, 7, 4,
 * -1) has status 1, step 7 as the current one, a first step answered 4 and a second at -1.
 */
const chain = (spStatus: SpStatus, curOperStepid: number, ...answers: OperStatus[]) =>
  phaseOf({ record: { spStatus, curOperStepid }, stepList: answers.map((operStatus) => ({ operStatus })) })

const building = { edits: true, adds: true, buttons: ['cancel', 'submit'] }
const agreed = { adds: true, buttons: ['cancel', 'finish'] }

test.each([
  ['not handed over yet', chain(-1, 0, -1), building],
  ['returned', chain(0, 0, 4, -1), building],
  ['with an approver', chain(1, 7, 4, -1), {}],
  ['agreed to by all', chain(0, 0, 4, 4), agreed],
  ['completed', chain(4, 0, 4, 4), {}],
  ['rejected', chain(8, 0, 4, 8), {}],
  ['cancelled after all have agreed', chain(9, 0, 4), {}],
])('what the submitter can do with a record that is %s', (_, phase, layout) => {
  // toEqual disregards keys that are undefined, so a layout with `edits: undefined` would still
  // match {}.
  expect(layouts[phase]).toEqual(layout)
})
