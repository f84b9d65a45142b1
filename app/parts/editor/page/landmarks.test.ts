import { EditorState } from '@codemirror/state'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { fenceAround, landmarks } from './landmarks'

const part = fc.constantFrom(
  '```',
  '~~~',
  '````',
  '`',
  '\n',
  '\n',
  'js',
  '| a |',
  '| - |',
  '- ',
  ' ',
)
const text = fc.array(part, { maxLength: 14 }).map((parts) => parts.join(''))
const edit = fc.record({ from: fc.nat(60), length: fc.nat(8), insert: text })

test('gives the same result after edits as when parsing the whole note', async () => {
  await fc.assert(
    fc.property(text, fc.array(fc.tuple(edit, edit), { maxLength: 5 }), (before, edits) => {
      let state = EditorState.create({ doc: before, extensions: landmarks })
      for (const pair of edits) {
        let next = 0
        const changes = pair.map(({ from, length, insert }) => {
          const start = Math.min(next + from, state.doc.length)
          next = Math.min(start + length, state.doc.length)
          return { from: start, to: next, insert }
        })
        state = state.update({ changes }).state
      }
      const fresh = EditorState.create({ doc: state.doc, extensions: landmarks })
      expect(state.field(landmarks)).toEqual(fresh.field(landmarks))
    }),
    { seed: 1, numRuns: 2000 },
  )
})

// The last column has an entry for each line of the text: the offset where its code block starts.
// Null outside code and for the fence that opens it.
test.each([
  ['code ends at the next fence', 'a\n```\nb\n```\nc', [null, null, 2, 2, null]],
  ['a shorter fence doesn’t end code', '````\n```\nb\n````\nc', [null, 0, 0, 0, null]],
  [
    'a different fence or one with a language doesn’t end code',
    '~~~\n```\n~~~ js\nb',
    [null, 0, 0, 0],
  ],
  ['code that is never closed continues to the end', '```\nnever closed', [null, 0]],
])('%s', (_what, doc, fences) => {
  const state = EditorState.create({ doc, extensions: landmarks })
  const found = fences.map((_, index) => fenceAround(state, state.doc.line(index + 1).from))
  expect(found).toEqual(fences)
})
