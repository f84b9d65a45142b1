/*
 * Checks protectDeviceText with a table of edits against three fixed stretches of typed text,
 * comparing the trimmed edits in order.
 */
import { expect, test } from 'vitest'
import { protectDeviceText } from './deviceText'

const edit = (from: number, to: number, insert = '') => ({ from, to, insert })

test.each([
  ['applies an insertion into typed text', [edit(3, 3, 'x')], [edit(3, 3, 'x')]],
  ['replaces text between two typed stretches', [edit(5, 8, 'x')], [edit(5, 8, 'x')]],
  ['drops a deletion of typed text', [edit(2, 4)], []],
  ['turns a replacement of typed text into an insertion', [edit(2, 4, 'x')], [edit(2, 2, 'x')]],
  [
    'deletes only the text around typed text',
    [edit(4, 13, 'x'), edit(14, 20)],
    [edit(4, 4, 'x'), edit(5, 8), edit(10, 12), edit(16, 20)],
  ],
])('%s', (_name, edits, expected) => {
  // The ranges of the typed text, which must never be deleted.
  const stretches = [
    [0, 5],
    [8, 10],
    [12, 16],
  ] as const
  // In the last case 4..13 meets all three stretches, so the insertion stays at 4 and just the
  // gaps 5..8 and 10..12 are deleted.
  expect(protectDeviceText(edits, stretches)).toEqual(expected)
})
