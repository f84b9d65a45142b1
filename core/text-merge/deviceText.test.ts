import { expect, test } from 'vitest'
import { protectDeviceText } from './deviceText'

const edit = (from: number, to: number, insert = '') => ({ from, to, insert })

test.each([
  ['an insertion in device text', [edit(3, 3, 'x')], [edit(3, 3, 'x')]],
  ['service text beside device text', [edit(5, 8, 'x')], [edit(5, 8, 'x')]],
  ['device text alone', [edit(2, 4)], []],
  ['device text replaced', [edit(2, 4, 'x')], [edit(2, 2, 'x')]],
  [
    'device text in the middle',
    [edit(4, 13, 'x'), edit(14, 20)],
    [edit(4, 4, 'x'), edit(5, 8), edit(10, 12), edit(16, 20)],
  ],
])('keeps %s', (_name, edits, expected) => {
  const stretches = [
    [0, 5],
    [8, 10],
    [12, 16],
  ] as const
  expect(protectDeviceText(edits, stretches)).toEqual(expected)
})
