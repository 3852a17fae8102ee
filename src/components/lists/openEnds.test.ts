/*
 * Follows one list through a chain of calls that build on what earlier ones noted, so their order
 * matters.
 */
import { expect, test } from 'vitest'
import { days } from './conditions'
import { openEnds } from './openEnds'

test('days end today until somebody chooses others', () => {
  const conditions = [days<{ from: string; to: string }>(['from', 'to'], '日期')]
  const list = {}
  const onDay = (day: number) => ({ from: `2027-01-0${day}`, to: `2027-02-0${day}` })
  const none = { from: '', to: '' }
  /** At first no days are asked for, after 重置 these. */
  const usual = (day: number) => [none, onDay(day)]
  openEnds(list, conditions).note(onDay(1), usual(1))
  expect(openEnds(list, conditions).moved(onDay(1), usual(1))).toBeUndefined()
  expect(openEnds(list, conditions).moved(onDay(1), usual(2))).toEqual(onDay(2))
  // Known only because the call before stored the days that it moved to.
  expect(openEnds(list, conditions).moved(onDay(2), usual(3))).toEqual(onDay(3))
  const begun = { ...onDay(2), from: '2026-12-01' }
  openEnds(list, conditions).noteBegin(onDay(2), begun)
  // The chosen begin stays at 2026-12-01; only the end moves, from 2027-02-02 to 2027-02-03.
  expect(openEnds(list, conditions).moved(begun, usual(3))).toEqual({ to: '2027-02-03' })
  const chosen = { from: '2027-02-01', to: '2027-02-01' }
  // Both ends make up the key, so this range is unknown although onDay(1) also ends on 2027-02-01.
  expect(openEnds(list, conditions).moved(chosen, usual(2))).toBeUndefined()
  openEnds(list, conditions).note(none, usual(2))
  expect(openEnds(list, conditions).moved(none, usual(2))).toBeUndefined()
  expect(openEnds({}, conditions).moved(onDay(1), usual(2))).toBeUndefined()
})
