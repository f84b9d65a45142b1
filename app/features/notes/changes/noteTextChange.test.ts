import { expect, test } from 'vitest'
import { noteTextChangeLine } from './noteTextChange'

const change = { id: 'a', kind: 'words_added', before: '', after: 'Buy milk', content: 'Buy milk' }

test.each([
  ['text unchanged since the change', [change], 'a'],
  ['only spaces edited since the change', [{ ...change, content: ' Buy  milk\n' }], 'a'],
  ['text edited since the change', [{ ...change, content: 'Buy oat milk' }], undefined],
  ['two changes', [{ ...change, id: 'newer' }, change], 'newer'],
  ['a change that only a newer server knows', [{ ...change, kind: 'sung' }, change], 'a'],
  ['no changes', [], undefined],
])('chooses which automatic change to describe for a note with %s', (_what, changes, changeId) => {
  expect(noteTextChangeLine(changes)?.change.id).toBe(changeId)
})
