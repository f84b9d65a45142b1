import { EditorState } from '@codemirror/state'
import { expect, test } from 'vitest'
import { wholeCharacters } from './wholeCharacters'

test.each([
  ['the second half of an emoji', '😀', { from: 2, to: 3, insert: '😂'.slice(1) }, '😂'],
  [
    'the first half of an emoji',
    '🌀',
    { from: 1, to: 2, insert: '😀'.slice(0, 1) },
    '😀'.slice(0, 1) + '🌀'.slice(1),
  ],
  [
    'half an emoji and the next letter',
    '😀b',
    { from: 2, to: 4, insert: `${'😂'.slice(1)}c` },
    '😂c',
  ],
  ['a whole emoji', '😀', { from: 1, to: 3, insert: '😂' }, '😂'],
])('writes whole characters when changing %s', (_, before, change, after) => {
  const state = EditorState.create({ doc: `a${before}z`, extensions: wholeCharacters })
  const { changes, newDoc } = state.update({ changes: change })
  expect(newDoc.toString()).toBe(`a${after}z`)
  changes.iterChanges((from, to, _from, _to, inserted) => {
    expect([from, to, inserted.toString()]).toEqual([1, 1 + before.length, after])
  })
})
