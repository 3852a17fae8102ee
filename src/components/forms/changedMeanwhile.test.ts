/*
 * Plays two users changing one list: `start` is what the form began with, `held` what it holds now
 * and `stored` what the server has meanwhile. The merged list must be in the model whether
 * takeChanges throws its message or returns the changes. Cases with `sent` add what the user sent
 * without getting an answer.
 */
import { expect, test } from 'vitest'
import { takeChanges, written } from './changedMeanwhile'

type Line = { id?: string; colname?: string; _name?: string; fee?: string; sl?: string; _stored?: { name: string }; stuffSlInout?: string }

const line = (id: string, sl: string): Line => ({ id, sl })
/**
 * The empty id marks a line that isn't stored yet, so it is known by its whole text.
 */
const [one, two, added] = [line('1', '5'), line('2', '5'), line('', '7')]
const replaced = '并替换了您在同一处填写的内容'
const photo = (_name: string): Line => ({ _name })
const fee = (fee: string): Line => ({ fee })
const column = (colname: string, fee: string): Line => ({ colname, fee })

// An empty `told` means that nothing is news to the user. In "added without an answer" the sent 7
// is recognised in the stored 7.00 and takes over its id 2, while the 8 typed later stays as an
// addition. In "changed once more" the 7 is no longer in the form, so its stored line goes and the
// 8 remains.
test.each<[name: string, start: Line[], held: Line[], stored: Line[], becomes: Line[], told: string, sent?: Line[]]>([
  ['what was added stays', [one, two], [one, two, added], [line('1', '9'), two], [line('1', '9'), two, added], '现已填入表单，'],
  [
    'as does what was changed and taken out',
    [one, two],
    [line('2', '6')],
    [one, two, line('3', '1')],
    [line('2', '6'), line('3', '1')],
    '单，',
  ],
  ['what moves by itself is no change', [one], [line('1', '6')], [{ ...one, stuffSlInout: '3' }, two], [line('1', '6'), two], '单，'],
  [
    'of a line that both have changed, his stays who was first',
    [one, two],
    [line('1', '6'), two],
    [line('1', '9'), two],
    [line('1', '9'), two],
    replaced,
  ],
  ['a line that is gone is told', [one, two], [line('1', '6'), two], [two], [two], replaced],
  ['photos', [photo('a')], [photo('a'), { sl: 'new' }], [photo('a'), photo('b')], [photo('a'), photo('b'), { sl: 'new' }], '单，'],
  [
    'fees, which have no ids',
    [fee('1'), fee('2')],
    [fee('1'), fee('2'), fee('3')],
    [fee('1'), fee('4')],
    [fee('1'), fee('4'), fee('3')],
    '单，',
  ],
  [
    'columns keep their places',
    [column('c01', ''), column('c02', '')],
    [column('c01', 'mine'), column('c02', '')],
    [column('c01', ''), column('c02', 'his')],
    [column('c01', 'mine'), column('c02', 'his')],
    '单，',
  ],
  ['a code that both have given', [], [column('c01', 'mine')], [column('c01', 'his')], [column('c01', 'his')], replaced],
  ['a fee that both have changed', [fee('1')], [fee('2')], [fee('3')], [fee('3')], replaced],
  [
    'added without an answer',
    [one],
    [one, added, line('', '8')],
    [one, line('2', '7.00')],
    [one, line('2', '7.00'), line('', '8')],
    '',
    [one, added],
  ],
  ['changed once more', [one], [one, line('', '8')], [one, line('2', '7.00')], [one, line('', '8')], '', [one, added]],
  ['a fee without an answer', [fee('1')], [fee('3')], [fee('2.00')], [fee('3')], '', [fee('2')]],
])('lists that two have changed: %s', (_, start, held, stored, becomes, told, sent) => {
  const model = { lines: held, lastupdateTime: '1' }
  // Kept as JSON texts, so the start stays comparable although both lists share their line
  // objects.
  const began = written({ lines: start, lastupdateTime: '1' })
  const take = () => takeChanges({ lines: stored, lastupdateTime: '2' }, model, began, sent && [{ lines: sent, lastupdateTime: '1' }])
  if (told) expect(take).toThrow(told)
  else expect(take()).toEqual({ lines: becomes, lastupdateTime: '2' })
  // Holds after an error too: the model is filled before the message is thrown, so that the user
  // can check it and save again.
  expect(model.lines).toEqual(becomes)
})
