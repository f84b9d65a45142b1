import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { processorTime } from '../values/testProcessorTime'
import { mergeUpdates } from './mergeUpdates'

test('merges a day’s typing quickly, without losing a letter', () => {
  const note = new Y.Doc()
  const letters: Uint8Array[] = []
  note.on('update', (letter: Uint8Array) => letters.push(letter))
  const words = 'Sow the beans. '.repeat(1000)
  for (const [at, letter] of [...words].entries()) note.getText('body').insert(at, letter)

  let merged: Uint8Array = new Uint8Array()
  // Takes about 40 ms in batches, or 3 seconds all at once.
  expect(processorTime(() => (merged = mergeUpdates(letters)))).toBeLessThan(1000)
  const other = new Y.Doc()
  Y.applyUpdate(other, merged)
  expect(other.getText('body').toString()).toBe(words)
})
