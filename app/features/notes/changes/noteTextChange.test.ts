import { expect, test } from 'vitest'
import { noteTextChangeLine } from './noteTextChange'

const change = { id: 'a', kind: 'words_added', before: '', after: 'Buy milk', content: 'Buy milk' }

test.each([
  ['as it was made', [change], 'a'],
  ['with other spaces', [{ ...change, content: ' Buy  milk\n' }], 'a'],
  ['with another word', [{ ...change, content: 'Buy oat milk' }], undefined],
  ['the latest of two', [{ ...change, id: 'b' }, change], 'b'],
  ['of a kind that only a newer server knows', [{ ...change, kind: 'sung' }, change], 'a'],
  ['none', [], undefined],
])('a note that shows a change %s', (_what, changes, told) => {
  expect(noteTextChangeLine(changes)?.change.id).toBe(told)
})
