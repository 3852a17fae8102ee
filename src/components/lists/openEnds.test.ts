import { expect, test } from 'vitest'
import { days } from './conditions'
import { openEnds } from './openEnds'

test('days end today until somebody chooses others', () => {
  const conditions = [days<{ from: string; to: string }>(['from', 'to'], '日期')]
  const list = {}
  const onDay = (day: number) => ({ from: `2027-01-0${day}`, to: `2027-02-0${day}` })
  openEnds(list, conditions).note(onDay(1), onDay(1))
  expect(openEnds(list, conditions).moved(onDay(1), onDay(1))).toBeUndefined()
  expect(openEnds(list, conditions).moved(onDay(1), onDay(2))).toEqual({ to: '2027-02-02' })
  const moved = { ...onDay(1), to: '2027-02-02' }
  expect(openEnds(list, conditions).moved(moved, onDay(3))).toEqual({ to: '2027-02-03' })
  const begun = { ...moved, from: '2026-12-01' }
  openEnds(list, conditions).noteBegin(moved, begun)
  expect(openEnds(list, conditions).moved(begun, onDay(3))).toEqual({ to: '2027-02-03' })
  const chosen = { from: '2027-02-01', to: '2027-02-01' }
  expect(openEnds(list, conditions).moved(chosen, onDay(2))).toBeUndefined()
  const none = { from: '', to: '' }
  openEnds(list, conditions).note(none, none)
  expect(openEnds(list, conditions).moved(none, onDay(2))).toBeUndefined()
  expect(openEnds({}, conditions).moved(onDay(1), onDay(2))).toBeUndefined()
})
