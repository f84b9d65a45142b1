import { expect, test } from 'vitest'
import { noteTextChangeLine } from './noteTextChange'

const change = { id: 'a', kind: 'words_added', before: '', after: 'Buy milk', content: 'Buy milk' }

test.each([
  ['unchanged text', [change], 'a'],
  ['different spaces', [{ ...change, content: ' Buy  milk\n' }], 'a'],
  ['edited text', [{ ...change, content: 'Buy oat milk' }], undefined],
  ['two changes', [{ ...change, id: 'b' }, change], 'b'],
  ['a change that only a newer server knows', [{ ...change, kind: 'sung' }, change], 'a'],
  ['no changes', [], undefined],
])('finds the change to describe for a note with %s', (_what, changes, changeId) => {
  expect(noteTextChangeLine(changes)?.change.id).toBe(changeId)
})
